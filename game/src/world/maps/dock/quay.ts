// quay.ts: the land's edges: sea walls, the quay and the pier, with all that ships tie up to and people climb out by, and
// the lamps over the land.

import type { PoolLadder } from '../../course';
import { Kit } from '../../kit';
import { about, block, post, type Span } from '../blocks';
import { DARK, EDGE, FOOTING, LIP, line, METAL, PIER, SHORE, type Site, stamp, WHITE, YELLOW } from './site';

const CONCRETE = 0x9a9d9f;
const SEA_WALL = 0x8a8d8f;
const RUBBER = 0x1e1f21;
const ROPE = 0x7a6748;

const TO = { sea: Math.PI / 2, north: 0, south: Math.PI }; // headings
const RAILS = [0.5, 7]; // m, x: the crane could travel on them

export function buildQuay(site: Site): void {
  seaWalls(site);
  block(site.W, [7.4, SHORE], [FOOTING, LIP], [-EDGE, PIER.z[1]], CONCRETE);
  block(site.W, [SHORE, PIER.x1], [FOOTING, LIP], PIER.z, CONCRETE);
  site.things.beam(about(PIER.x1 - 0.4, 0.3), [LIP, LIP + 0.006], PIER.z, YELLOW);
  craneTrack(site);
  bollards(site);
  tyres(site);
  ladders(site);
  lampPosts(site);
}

function seaWalls({ W }: Site): void {
  const high: Span = [FOOTING, 1.1];
  const unseen: Span = [1.1, 8]; // nobody climbs over, and no car with thrusters hops
  block(W, [-36.3, -36], high, [-EDGE, EDGE], SEA_WALL);
  block(W, [-36.3, -36], unseen, [-EDGE, EDGE], 0, { hidden: true });
  for (const side of [-1, 1]) {
    const z: Span = [40 * side, EDGE * side];
    block(W, [-36, 7.4], high, z, SEA_WALL);
    block(W, [-36, 7.4], unseen, z, 0, { hidden: true });
  }
}

function craneTrack(site: Site): void {
  const along: Span = [-40, PIER.z[0]];
  for (const x of RAILS) site.things.beam(about(x, 0.12), [0, 0.05], along, DARK);
  line(site, about(6.6, 0.15), along, YELLOW);
}

function bollards({ W, things }: Site): void {
  const bollard = new Kit()
    .cyl(0.25, 0.04, DARK, 0, 0.02, 0)
    .cyl(0.15, 0.36, DARK, 0, 0.22, 0)
    .cone(0.15, 0.24, 0.06, DARK, 0, 0.43, 0)
    .cyl(0.24, 0.1, DARK, 0, 0.51, 0);
  for (const x of [-0.14, 0.14]) for (const z of [-0.14, 0.14]) bollard.cyl(0.025, 0.06, METAL, x, 0.04, z);

  const at = (x: number, z: number): void => {
    W._box(x, LIP + 0.28, z, 0.3, 0.56, 0.3, 0, { hidden: true });
    stamp(things, bollard, x, LIP, z, 0);
  };
  for (let z = -36; z < PIER.z[0]; z += 8) at(7.7, z);
  for (let x = 12; x < PIER.x1; x += 9) for (const z of [PIER.z[0] + 0.3, PIER.z[1] - 0.3]) at(x, z);
}

// ---- fenders

/** They keep ships off the walls. */
function tyres({ things }: Site): void {
  const pattern = tyre();
  for (let z = -32; z < PIER.z[0] - 1; z += 8) stamp(things, pattern, SHORE, 0, z, TO.sea);
  const onPier = LADDERS.filter(({ dz }) => dz !== 0);
  for (let x = 11; x < PIER.x1 - 1.4; x += 5) {
    if (onPier.every((ladder) => Math.abs(ladder.x - x) > 1.1)) {
      stamp(things, pattern, x, 0, PIER.z[0], TO.south);
    }
    if (x > 25) stamp(things, pattern, x, 0, PIER.z[1], TO.north); // nearer the land it would stand in the sand
  }
}

/** On a wall that faces +z, hanging from two eyes behind its edge. */
function tyre(): Kit {
  const [R, r, y, out] = [0.34, 0.14, -0.75, 0.17];
  const thick = 0.028;
  const k = new Kit().torus(R, r, RUBBER, 0, y, out, 0, 0, 0, 24);
  for (const side of [-1, 1]) {
    const a = 0.6 * side; // rad from its top
    const [x, up] = [Math.sin(a), Math.cos(a)];
    k.torus(r + 0.01, thick / 2, ROPE, R * x, y + R * up, out, Math.PI / 2, Math.PI / 2 - a, 0, 10);
    const knot = [(R + r) * x, y + (R + r) * up, out] as const;
    const edge = [knot[0], LIP + thick / 2, thick / 2] as const;
    const eye = [knot[0], LIP + 0.06, -0.32] as const;
    k.seg(...knot, ...edge, thick, ROPE).seg(...edge, ...eye, thick, ROPE);
    k.torus(0.05, 0.012, METAL, eye[0], LIP + 0.05, eye[2], 0, Math.PI / 2, 0, 10);
  }
  return k;
}

// ---- ladders

const TOP_RUNG = LIP - 0.25;
const RUNG = 0.3; // m from one to the next
const LOWEST = -4;
const HAND_RAIL = 0.9; // m over the edge

const rungs = (x: number, z: number, dx: number, dz: number): PoolLadder => {
  return { x, z, dx, dz, top: TOP_RUNG, step: RUNG, lip: LIP, rail: LIP + HAND_RAIL };
};

/** Where people get out of the harbour's basin. */
export const LADDERS: readonly PoolLadder[] = [
  ...[-26, -18, -10, 2].map((z) => rungs(SHORE, z, -1, 0)),
  ...[29.5, 47.5].map((x) => rungs(x, PIER.z[0], 0, 1)),
];

function ladders({ things }: Site): void {
  const k = new Kit();
  for (const x of [-0.25, 0.25]) {
    k.box(0.05, 4.1, 0.05, YELLOW, x, -1.83, 0.06);
    k.box(0.05, HAND_RAIL, 0.05, YELLOW, x, LIP + HAND_RAIL / 2, -0.15);
    k.box(0.05, 0.05, 0.21, YELLOW, x, LIP + 0.075, -0.045);
  }
  for (let y = TOP_RUNG; y > LOWEST; y -= RUNG) k.cyl(0.016, 0.53, YELLOW, 0, y, 0.08, 0, 0, Math.PI / 2, 8);
  for (const { x, z, dx, dz } of LADDERS) stamp(things, k, x, 0, z, Math.atan2(-dx, -dz));
}

// ---- light

const LAMP_POSTS: readonly Span[] = [
  [-30, -32],
  [-14, -36],
  [-18, 0],
  [-4, 14],
  [5, 34], // not before the eyes of who is taken to the beach
  [-12, 32],
];

function lampPosts({ W, things, lamps }: Site): void {
  for (const [x, z] of LAMP_POSTS) {
    post(W, x, z, 0.25, [0, 10], METAL);
    things.box(0.5, 0.04, 0.5, METAL, x, 0.02, z);
    things.box(0.9, 0.1, 0.1, METAL, x + 0.35, 9.9, z);
    things.box(0.56, 0.06, 0.32, DARK, x + 0.7, 9.88, z);
    lamps.box(0.5, 0.06, 0.26, WHITE, x + 0.7, 9.82, z);
  }
}
