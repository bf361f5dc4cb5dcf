// road.ts: the carriageway with its markings and covers, and the pavements beside it.

import type { Kit } from '../../kit';
import { about, block, every, SIDES, type Side, type Span } from '../blocks';
import { atCrossing, CROSSING, END, FACADE, type Site, WALK } from './site';

const LENGTH: Span = [-END, END];
const EDGE = 7; // m, |x|: beside it cars park
const LANE = 3.5; // m

export function buildRoad(site: Site): void {
  const { things } = site;
  for (const [x, z] of MANHOLES) manhole(things, x, z);
  markings(things);
  for (const side of SIDES) {
    stalls(things, side);
    gutter(things, side);
    pavement(site, side);
  }
}

// ---- covers

const MANHOLES = [
  [-3.6, -18],
  [1.8, 6],
  [5.6, 27],
  [-1.7, 34],
  [-5.4, -36],
  [3.4, -27],
  [-2.2, 52],
  [4.1, -55],
  [1.5, 70],
  [-3.8, -72],
] as const;

const IRON = 0x45484b;

/** Each layer lies a little higher than the last: none shares its plane. */
function manhole(k: Kit, x: number, z: number): void {
  k.cyl(0.6, 0.002, 0x1d1e20, x, 0.002, z, 0, 0, 0, 28);
  k.cyl(0.4, 0.003, 0x3a3c3f, x, 0.0035, z, 0, 0, 0, 28);
  k.cyl(0.33, 0.004, 0x2b2d30, x, 0.0045, z, 0, 0, 0, 28);
  for (const r of [0.3, 0.24, 0.18]) k.torus(r, 0.005, IRON, x, 0.006, z, Math.PI / 2, 0, 0, 28);
  for (let i = -2; i <= 2; i++) {
    for (let j = -2; j <= 2; j++) {
      if (Math.abs(i * j) < 4) k.box(0.03, 0.003, 0.03, IRON, x + 0.045 * i, 0.0075, z + 0.045 * j);
    }
  }
  k.cyl(0.018, 0.002, 0x0c0d0e, x + 0.27, 0.0085, z, 0, 0, 0, 8);
}

// ---- markings

const PAINT: Span = [0.003, 0.008]; // m
const WHITE = 0xeeeee8;
const YELLOW = 0xd8b23a;
const ZEBRA = 3.2; // m long

function markings(k: Kit): void {
  const crossing = about(CROSSING, ZEBRA);
  const lines: readonly Span[] = [
    [-END, crossing[0]],
    [crossing[1], END],
  ];
  for (const z of lines) {
    for (const side of SIDES) {
      k.beam(about(0.12 * side, 0.1), PAINT, z, YELLOW);
      k.beam(about(EDGE * side, 0.12), PAINT, z, WHITE);
    }
  }
  for (const z of every(9, -88, 87)) {
    if (atCrossing(z + 1.5, 4)) continue;
    for (const side of SIDES) k.beam(about(LANE * side, 0.12), PAINT, [z, z + 3], WHITE);
  }
  for (let i = 0; i < 18; i++) k.beam(about(-9.5 + 1.1 * i, 0.55), PAINT, crossing, WHITE);
  // Traffic keeps to the right: each side stops on its own approach
  for (const side of SIDES) k.beam(about(3.58 * side, 6.72), PAINT, about(CROSSING + 3.2 * side, 0.4), WHITE);
}

/** Between two cars a mark like a T, in pieces that don't overlap. */
function stalls(k: Kit, side: Side): void {
  for (const z of every(6.4, -87, 87)) {
    if (atCrossing(z, 5)) continue;
    k.beam(about(7.48 * side, 0.84), PAINT, about(z, 0.1), WHITE);
    for (const end of [-1, 1]) k.beam(about(7.45 * side, 0.1), PAINT, about(z + 0.25 * end, 0.4), WHITE);
  }
}

// ---- beside the road

const GUTTER: Span = [10.145, 10.595]; // m, |x|
const KERB: Span = [10.595, 10.845];
const PAVED: Span = [10.85, FACADE];
const JOINT = 0x84878a;

const onSide = ([a, b]: Span, side: Side): Span => [a * side, b * side];

function gutter(k: Kit, side: Side): void {
  k.beam(onSide(GUTTER, side), [0, 0.006], LENGTH, 0x8e9194);
  const x = ((GUTTER[0] + GUTTER[1]) / 2) * side;
  for (const z of every(23, -82, 86)) {
    k.beam(about(x, 0.42), [0.006, 0.009], about(z, 0.85), 0x2b2d30);
    for (let i = -3; i <= 3; i++)
      k.beam(about(x, 0.36), [0.009, 0.013], about(z + 0.11 * i, 0.035), 0x4a4d50);
  }
}

function pavement({ W, things: k }: Site, side: Side): void {
  block(W, onSide(KERB, side), [0, 0.15], LENGTH, 0xa7abae);
  block(W, onSide(PAVED, side), [0, WALK], LENGTH, 0xbfc2c4);
  const joint: Span = [WALK, WALK + 0.0015];
  for (const z of every(1.5, -88.5, END)) k.beam(onSide(PAVED, side), joint, about(z, 0.012), JOINT);
  // In pieces: it would cross those
  for (const z of every(1.5, -END, END))
    k.beam(about(11.3 * side, 0.012), joint, [z + 0.006, z + 1.494], JOINT);

  const pad = 11.2 * side; // felt with the feet
  k.beam(about(pad, 0.6), [WALK, WALK + 0.006], about(CROSSING, 1.6), YELLOW);
  for (let i = -3; i <= 3; i++) {
    for (let j = -1; j <= 1; j++) {
      k.cone(0.05, 0.03, 0.008, 0xc9a531, pad + 0.16 * j, WALK + 0.01, CROSSING + 0.2 * i, 0, 0, 0, 8);
    }
  }
}
