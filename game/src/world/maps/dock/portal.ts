// portal.ts: what the crane stands on: four legs that cars drive between, a deck with a railing, and the stairs up to it.

import { about, block, post, type Span } from '../blocks';
import { DARK, fence, METAL, type Site, YELLOW } from './site';

/** The crane turns about (x, z) on the deck. */
export const CRANE = { x: 4, z: -8, deckY: 7.6, yaw0: 0 } as const;

/**
 * Middles of the legs. The beams repeat their centre (3.9, -8) as numbers and the deck keeps its
 * own edges, so moving a leg means changing those as well.
 */
const LEGS = { x: [0.5, 7.3], z: [-11.6, -4.4] } as const;
const UNDER_DECK = 7.3; // m
const DECK = { x: [-0.25, 8.05], z: [-12.15, -3.85] } as const;
const GREY = 0x8e9396;

export function buildPortal(site: Site): void {
  for (const x of LEGS.x) for (const z of LEGS.z) leg(site, x, z);
  for (const x of LEGS.x) bracing(site, x);
  beams(site);
  deck(site);
  buildStairs(site);
}

function leg({ W, things }: Site, x: number, z: number): void {
  post(W, x, z, 0.9, [0, UNDER_DECK], YELLOW);
  things.box(1.14, 0.12, 1.14, YELLOW, x, UNDER_DECK - 0.86, z);
  // Its travelling gear stands out to both sides along the rail
  things.box(1.1, 0.45, 1.5, DARK, x, 0.42, z);
  for (const along of [-0.45, 0.45]) {
    things.cyl(0.26, 1.14, METAL, x, 0.29, z + along, 0, 0, Math.PI / 2, 20);
    things.cyl(0.09, 1.2, DARK, x, 0.29, z + along, 0, 0, Math.PI / 2, 10);
  }
}

/** High enough for cars to drive through. */
function bracing({ things }: Site, x: number): void {
  // The tie along the bottom is 0.24 thick, so 4.6 - 0.12 = 4.48 m stay clear beneath it.
  const [low, high] = [4.6, 6.85];
  // The legs are 0.9 thick, so 0.4 from their middle is still 5 cm inside them and no gap shows at
  // the ends.
  const [z0, z1] = [LEGS.z[0] + 0.4, LEGS.z[1] - 0.4];
  things.seg(x, low, z0, x, high, z1, 0.16, YELLOW);
  things.seg(x, high, z0, x, low, z1, 0.16, YELLOW);
  things.beam(about(x, 0.24), about(low, 0.24), [z0, z1], YELLOW);
}

function beams({ W }: Site): void {
  const y: Span = [UNDER_DECK - 0.8, UNDER_DECK];
  for (const z of LEGS.z) block(W, about(3.9, 6.4), y, about(z, 0.6), YELLOW);
  for (const x of LEGS.x) block(W, about(x, 0.6), y, about(-8, 6.4), YELLOW);
}

function deck(site: Site): void {
  const { W, things } = site;
  const { x, z, deckY } = CRANE;
  block(W, DECK.x, [UNDER_DECK, deckY], DECK.z, YELLOW);
  for (let at = DECK.x[0] + 0.6; at < DECK.x[1]; at += 1.2) {
    things.beam(about(at, 0.3), [deckY, deckY + 0.004], [DECK.z[0] + 0.15, DECK.z[1] - 0.15], METAL);
  }
  // The drum blocks as a square: half its diagonal is 1.05 * 1.414 = 1.485, so the corners just
  // stay inside the radius of 1.5.
  block(W, about(x, 2.1), [deckY, deckY + 1.3], about(z, 2.1), 0, { hidden: true });
  things.cyl(1.5, 1.3, GREY, x, deckY + 0.65, z, 0, 0, 0, 32);
  things.cyl(1.62, 0.12, DARK, x, deckY + 0.06, z, 0, 0, 0, 32);

  const [west, east] = DECK.x;
  const [south, north] = DECK.z;
  fence(site, DECK.x, [south, south], deckY);
  fence(site, DECK.x, [north, north], deckY);
  fence(site, [east, east], DECK.z, deckY);
  // The west side is in two pieces, leaving z from -11.12 to -9.72 open for the stairs.
  fence(site, [west, west], [south, ARRIVAL[0]], deckY);
  fence(site, [west, west], [ARRIVAL[1], north], deckY);
}

// ---- stairs: up northwards to a landing, then back southwards to the deck

const RISE = 0.2; // m
const GOING = 0.28;
/**
 * Two flights must add up to the deck: 2 * 19 * 0.2 = 7.6 = CRANE.deckY. Along z, 19 * 0.28 = 5.32
 * leads from START at -9.72 to TURN at -4.4 and back. Change one of these alone and a step or a
 * gap appears at a landing.
 */
const RISERS = 19; // of a flight
const HALFWAY = RISE * RISERS;
const START = -9.72; // z
const TURN = -4.4;
const LOWER: Span = [-2.55, -1.5]; // x
const UPPER: Span = [-1.4, -0.3];
const ARRIVAL: Span = [-11.12, START]; // z of the gap in the deck's railing
const TOP_LANDING: Span = [-1.41, -0.24];

function buildStairs(site: Site): void {
  const { W } = site;
  flight(site, LOWER, START, 0, 1);
  flight(site, UPPER, TURN, HALFWAY, -1);

  const x: Span = [LOWER[0], UPPER[1]];
  const z: Span = [TURN, -3];
  block(W, x, [HALFWAY - 0.12, HALFWAY], z, METAL);
  for (const at of [x[0] + 0.07, x[1] - 0.07]) post(W, at, z[1] - 0.07, 0.14, [0, HALFWAY - 0.12], METAL);
  fence(site, x, [z[1], z[1]], HALFWAY);
  // No fence on the south side, where both flights meet the landing.
  for (const at of x) fence(site, [at, at], z, HALFWAY);

  const { deckY } = CRANE;
  block(W, TOP_LANDING, [UNDER_DECK, deckY], ARRIVAL, YELLOW);
  post(W, TOP_LANDING[0] + 0.08, ARRIVAL[0] + 0.08, 0.16, [0, UNDER_DECK], YELLOW);
  // North is left open for the upper flight and east for the deck.
  fence(site, TOP_LANDING, [ARRIVAL[0], ARRIVAL[0]], deckY);
  fence(site, [TOP_LANDING[0], TOP_LANDING[0]], ARRIVAL, deckY);
}

/** Open treads between two stringers. `way` is 1 northwards, -1 southwards. */
function flight({ W, things }: Site, x: Span, from: number, base: number, way: 1 | -1): void {
  // Middle of a tread, counted from 1. In the lower flight the first is at -9.72 + 0.14 = -9.58
  // with its top at 0.2, the last at -4.54 with its top at 3.8, level with the landing.
  const at = (tread: number) => from + way * GOING * (tread - 0.5);
  for (let i = 1; i <= RISERS; i++) {
    const top = base + RISE * i;
    block(W, x, [top - 0.08, top], about(at(i), GOING), METAL);
  }
  for (const side of [x[0] - 0.03, x[1] + 0.03]) {
    const slanted = (up: number, thick: number): void => {
      things.seg(side, base + RISE + up, at(1), side, base + RISE * RISERS + up, at(RISERS), thick, YELLOW);
    };
    // Two bars of 0.08 set 0.08 apart read as one deep stringer below the line of the tread tops;
    // the rails over them run parallel.
    for (const up of [-0.13, -0.05]) slanted(up, 0.08);
    slanted(1, 0.045);
    slanted(0.5, 0.03);
    for (let i = 1; i <= RISERS; i += 4) {
      const top = base + RISE * i;
      things.beam(about(side, 0.045), [top - 0.1, top + 1], about(at(i), 0.045), YELLOW);
    }
  }
}
