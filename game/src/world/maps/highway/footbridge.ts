// footbridge.ts: the bridge over the road, with a stair at each end, and on its deck three pillars with the buttons of the
// traffic.

import type { HighwaySpec } from '../../course';
import { about, block, every, post, SIDES, type Side, type Span } from '../blocks';
import { CONC, CONC_D, DECK_Y, type Site, STEEL, STEEL_D } from './site';

const DECK_X = 25.7; // m, half its length
const DECK_Z = 1.5; // m, half its width
const HIDDEN = { hidden: true };
const SLAB = 0.6; // m thick
const STAIR = 2.4; // m wide
const UNDER = 4.9; // m, the lowest part over the road

export function buildFootbridge(site: Site): void {
  deck(site);
  piers(site);
  for (const side of SIDES) {
    parapet(site, side);
    closeEnd(site, side);
    stair(site, side);
  }
  for (const { x, z } of Object.values(pillars)) {
    post(site.W, x, z, 0.3, [DECK_Y, DECK_Y + 1], 0x8d9296);
    post(site.W, x, z, 0.2, [DECK_Y + 1, DECK_Y + 1.06], 0xc8141e);
  }
}

/** Tops of the buttons. Who presses them looks north. */
const pillar = (x: number) => ({ x, y: DECK_Y + 1.05, z: DECK_Z - 0.45, face: -1 });

export const pillars: HighwaySpec['pillars'] = { flow: pillar(-1.3), speed: pillar(0), reset: pillar(1.3) };

function deck({ W, things: k }: Site): void {
  block(W, about(0, 2 * DECK_X), [DECK_Y - SLAB, DECK_Y], about(0, 2 * DECK_Z), CONC);
  k.beam(about(0, 2 * DECK_X - 0.4), [DECK_Y, DECK_Y + 0.004], about(0, 2 * DECK_Z - 0.4), 0x8d8f8a);
  const top = DECK_Y - SLAB;
  for (const z of [-0.8, 0.8]) {
    const long = about(0, 2 * DECK_X - 1);
    k.beam(long, [UNDER, UNDER + 0.05], about(z, 0.34), STEEL_D);
    k.beam(long, [UNDER + 0.05, top - 0.05], about(z, 0.05), STEEL_D);
    k.beam(long, [top - 0.05, top], about(z, 0.34), STEEL_D);
  }
}

function piers({ W, things: k }: Site): void {
  for (const [x, wide] of [
    [0, 0.7],
    [-18.5, 1],
    [18.5, 1],
  ]) {
    block(W, about(x, wide), [0, UNDER], about(0, 1.4), CONC_D);
    k.beam(about(x, wide + 0.5), [UNDER - 0.45, UNDER - 0.005], about(0, 2.4), CONC);
  }
}

// ---- what nobody falls over

const WALL: Span = [DECK_Y, DECK_Y + 0.5];
const AIR: Span = [DECK_Y + 0.5, DECK_Y + 1.2];
const RAILS = [DECK_Y + 0.82, DECK_Y + 1.15]; // m

/** South of the deck it leaves the eastern end open, north of it the western one: there the stairs begin. */
function parapet({ W, things: k }: Site, side: Side): void {
  const x: Span = [-side * DECK_X, side * (DECK_X - STAIR)].sort((a, b) => a - b) as [number, number];
  const z = -1.4 * side;
  block(W, x, WALL, about(z, 0.2), CONC);
  block(W, x, AIR, about(z, 0.06), CONC, HIDDEN);
  for (const y of RAILS) k.beam(x, about(y, 0.05), about(z, 0.05), STEEL);
  for (const at of every(1.6, x[0] + 0.1, x[1])) k.beam(about(at, 0.04), AIR, about(z, 0.04), STEEL);
}

function closeEnd({ W, things: k }: Site, side: Side): void {
  const x = about(25.6 * side, 0.2);
  const z: Span = [-DECK_Z, DECK_Z];
  block(W, x, WALL, z, CONC);
  block(W, about(25.6 * side, 0.06), AIR, z, CONC, HIDDEN);
  for (const y of RAILS) k.beam(about(25.6 * side, 0.05), about(y, 0.05), z, STEEL);
  for (const at of [-1.4, 0, 1.4]) k.beam(about(25.6 * side, 0.04), AIR, about(at, 0.04), STEEL);
}

// ---- the way down

const RISE = 0.2; // m
const GOING = 0.3; // m
const STEPS = Math.round(DECK_Y / RISE) - 1; // the last rise is the one to the ground

/** The eastern one leads south, the western one north. */
function stair({ W, things: k }: Site, side: Side): void {
  const x = (DECK_X - STAIR / 2) * side;
  const way = -side;
  for (let i = 1; i <= STEPS; i++) {
    const z = way * (DECK_Z + GOING * (i - 0.5));
    const top = DECK_Y - RISE * i;
    block(W, about(x, STAIR), [0, top], about(z, GOING + 0.002), i % 2 ? CONC : CONC_D);
    for (const edge of [-STAIR / 2, STAIR / 2]) {
      block(W, about(x + edge, 0.06), [top, top + 1], about(z, GOING), CONC, HIDDEN);
      if (i % 4 === 1) k.beam(about(x + edge, 0.04), [top, top + 0.95], about(z, 0.04), STEEL);
    }
  }
  const foot = DECK_Z + GOING * STEPS;
  for (const edge of [-STAIR / 2, STAIR / 2]) {
    for (const up of [0.5, 0.95]) {
      k.seg(x + edge, DECK_Y + up, way * DECK_Z, x + edge, RISE + up, way * foot, 0.05, STEEL);
    }
  }
}
