// course.ts: the outdoor test course around the lab's hall, with the posts of its people and the places of
// its machines and vehicles. North is +Z, east is +X.
//
//   north   the rail line and its platform
//   east    fall-test stairs, skeet range, windmill
//   west    car park, open ground; the wrecking ball in the south-west
//   south   open ground; in the south-east a yard to take cover in, and the wading pool

import { withinWalls } from '../../bounds';
import { type Course, emptyCourse, type VehicleKind } from '../../course';
import type { World } from '../../world';
import { airbagPost, block, buttonPost, post, type Span } from '../blocks';
import { type Bay, parkingLines, railVisuals } from './decor';
import { PAINT } from './paint';
import { heightLabels } from './signs';

const EAST = Math.PI / 2; // headings
const SOUTH = Math.PI;
const WEST = -Math.PI / 2;

const TRACK_Z = 36; // m
const GAUGE = 1.435; // m
const TUNNEL = { x: 60, len: 14, z0: 33, z1: 39, h: 5.5 };

/** Puts up the course and returns what the game builds on it. */
export function buildCourse(W: World): Course {
  const course = emptyCourse();
  outerWalls(W);
  railway(W, course);
  fallTest(W, course);
  windmill(W, course);
  skeetRange(W, course);
  carPark(W, course);
  wreckingBall(W, course);
  coverYard(W);
  return course;
}

function outerWalls(W: World): void {
  const { x: edge, len, z0, z1, h } = TUNNEL;
  const end = edge + len;
  W.bounds = [
    withinWalls([-edge, edge], [-edge, edge]),
    withinWalls([-end, end], [z0, z1]), // both tunnels
  ];
  const up: Span = [0, 6];
  for (const s of [1, -1]) {
    block(W, [-edge - 0.5, edge + 0.5], up, [s * edge, s * (edge + 0.5)], PAINT.outerWall);
  }
  for (const s of [1, -1]) {
    const wall: Span = [s * edge, s * (edge + 0.5)];
    block(W, wall, up, [-edge, z0], PAINT.outerWall);
    block(W, wall, up, [z1, edge], PAINT.outerWall);
    block(W, wall, [h, 6], [z0, z1], PAINT.outerWall);
    tunnel(W, s);
  }
}

/** Takes the rail line on through the wall, out of sight. */
function tunnel(W: World, s: number): void {
  const { x, len, z0, z1, h } = TUNNEL;
  const end = x + len;
  const along: Span = [s * (x + 0.5), s * end];
  block(W, along, [0, h], [z0 - 0.5, z0], PAINT.tunnel);
  block(W, along, [0, h], [z1, z1 + 0.5], PAINT.tunnel);
  block(W, along, [h, h + 0.5], [z0 - 0.5, z1 + 0.5], PAINT.tunnel);
  block(W, [s * x, s * end], [-0.3, 0], [z0, z1], PAINT.dark); // the floor plane ends at the field's edge
  block(W, [s * end, s * (end + 0.5)], [0, h], [z0 - 0.5, z1 + 0.5], PAINT.tunnel);
}

function railway(W: World, course: Course): void {
  const deep: Span = [38.6, 41.6];
  const high = 0.9;
  block(W, [-14, 14], [0, high], deep, PAINT.platform);
  block(W, [-14, 14], [high, high + 0.01], [38.84, 38.96], PAINT.edgeLine);
  for (const s of [1, -1]) {
    block(W, [s * 14, s * 14.8], [0, 0.6], deep, PAINT.platform);
    block(W, [s * 14.8, s * 15.6], [0, 0.3], deep, PAINT.platform);
  }
  buttonPost(W, 3.5, 40.2, high, 0.35, 0.22);
  course.trainButton = { x: 3.5, y: 1.95, z: 40.2 };

  const end = TUNNEL.x + TUNNEL.len;
  course.track = { z: TRACK_Z, gauge: GAUGE, x0: -end, x1: end };
  railVisuals(W, course.track);
  course.npcs.push({ x: -6, y: high, z: 39.4, heading: 0 }, { x: -2, y: 0, z: TRACK_Z, heading: EAST });
}

/**
 * Ten steps from half a metre to five, with a person on each who looks over the edge. The small stair
 * beside them lets the player walk up: every second tread is level with a step.
 */
function fallTest(W: World, course: Course): void {
  const start = 24; // x of the lowest step
  const long = 1.8; // m, a step
  const front = -8.5; // z
  const back = -11.5;
  for (let k = 1; k <= 10; k++) {
    const x: Span = [start + long * (k - 1), start + long * k];
    const top = 0.5 * k;
    block(W, x, [0, top], [back, front], PAINT.step);
    block(W, x, [top, top + 0.01], [front - 0.16, front], PAINT.red);
    course.stairs.push({ x: start + long * (k - 0.5), y: top, z: -10, heading: 0 });
  }
  const tread = long / 2;
  for (let j = 1; j <= 20; j++) {
    block(W, [start + tread * (j - 1), start + tread * j], [0, 0.25 * j], [-14.1, back], PAINT.concrete);
  }
  heightLabels(W, start, long, front);
}

function windmill(W: World, course: Course): void {
  post(W, 40, 20, 1.6, [0, 10], PAINT.tower);
  block(W, [37, 43], [0, 0.2], [20.9, 23.5], PAINT.concrete);
  buttonPost(W, 42.4, 23.3, 0.2);
  // The lowest blade tip passes 0.75 m above the floor.
  course.windmill = { hub: [40, 8.5, 21.25], len: 7.75, button: { x: 42.4, y: 1.25, z: 23.3 } };
  for (const x of [37.8, 41.6]) course.npcs.push({ x, y: 0.2, z: 21.83, heading: 0 }); // in the blades' plane
}

/** The launcher draws its turret and its scoreboard itself; here they only collide. */
function skeetRange(W: World, course: Course): void {
  block(W, [45.94, 46.06], [0, 0.01], [1, 9], PAINT.firingLine);
  buttonPost(W, 46.8, 9.6);
  course.skeet = {
    turret: { x: 51, z: -1, aim: { x: 56, z: 5 } },
    button: { x: 46.8, y: 1.05, z: 9.6 },
    board: { x: 50, y: 2.6, z: 10, ry: -Math.PI / 2 },
  };
  const unseen = { hidden: true };
  block(W, [50.3, 51.7], [0, 1], [-1.7, -0.3], PAINT.frame, unseen);
  block(W, [50.55, 51.45], [1, 1.8], [-1.45, -0.55], PAINT.frame, unseen);
  block(W, [49.94, 50.06], [1.9, 3.3], [8.7, 11.3], PAINT.frame, unseen);
  for (const z of [8.9, 11.1]) W._box(50, 1.125, z, 0.1, 2.25, 0.1, PAINT.frame, unseen);
}

const BAYS: readonly (Bay & { kind: VehicleKind; color: number; airbags?: boolean })[] = [
  { kind: 'sedan', x: -22, z: -6, len: 6, wid: 3, color: 0xd9d6cf, airbags: true },
  { kind: 'bus', x: -25, z: 6, len: 14, wid: 3.8, color: 0xc4c9cc },
  { kind: 'ev', x: -22, z: -11, len: 6, wid: 3, color: 0xd9d6cf, airbags: true },
  { kind: 'moto', x: -21, z: -15.5, len: 3, wid: 2, color: 0xd9d6cf },
];

function carPark(W: World, course: Course): void {
  for (const { kind, x, z, len, wid, color, airbags } of BAYS) {
    // Outside the bay, on the side towards the middle of the car park.
    const px = x + len / 2 - 0.8;
    const pz = z - Math.sign(z) * (wid / 2 + 0.55);
    const button = airbags ? airbagPost(W, px, pz, 'x') : { x: px, y: 1.05, z: pz };
    if (!airbags) buttonPost(W, px, pz);
    course.cars.push({ kind, x, z, heading: WEST, color, button });
  }
  parkingLines(W, BAYS);
  course.npcs.push(
    { x: -40, y: 0, z: -6, heading: EAST },
    { x: -43, y: 0, z: 2, heading: EAST },
    { x: -38, y: 0, z: 9, heading: EAST },
  );
  course.animals.push(
    { kind: 'animal_l', x: -46, z: -14, heading: 0 },
    { kind: 'animal_s', x: -45, z: 14, heading: SOUTH },
  );
}

function wreckingBall(W: World, course: Course): void {
  for (const x of [-35.2, -28.8]) post(W, x, -30, 0.5, [0, 9.5], PAINT.dark);
  block(W, [-35.7, -28.3], [9.5, 10], [-30.3, -29.7], PAINT.dark);
  buttonPost(W, -28.8, -28.6);
  course.pendulum = {
    pivot: [-32, 9.5, -30],
    len: 8,
    amp: 1.05,
    button: { x: -28.8, y: 1.05, z: -28.6 },
  };
  course.npcs.push({ x: -32, y: 0, z: -30, heading: 0 });
}

const YARD = { x: 33, z: -25 };

// Offset from the yard's centre, length along X and along Z, height, m.
const COVER: readonly (readonly [dx: number, dz: number, sx: number, sz: number, h: number])[] = [
  [-8, -7, 3, 0.3, 1],
  [-2, -7.5, 0.3, 3, 1.9],
  [3, -7, 3, 0.3, 1],
  [8, -6, 0.3, 2.6, 1],
  [-6, -2, 0.3, 3, 1.9],
  [-4.75, -3.35, 2.2, 0.3, 1.9],
  [0.5, -2, 2.6, 0.3, 1],
  [5.5, -1, 3.2, 0.3, 1.9],
  [-9, 2.5, 0.3, 2.6, 1],
  [-3, 3, 2.6, 0.3, 1],
  [2, 3.5, 0.3, 2.6, 1],
  [7.5, 4, 2.6, 0.3, 1],
  [-6, 7.5, 3, 0.3, 1.9],
  [0, 7.5, 2.6, 0.3, 1],
  [5.5, 8, 0.3, 3, 1.9],
  [6.85, 6.65, 2.4, 0.3, 1.9],
];

const YARD_CRATES: readonly (readonly [dx: number, dz: number, side: number])[] = [
  [9.5, 1, 1],
  [-1, -4.6, 0.9],
  [-8, 5.6, 1.1],
  [3.5, -4.4, 0.8],
];

function coverYard(W: World): void {
  for (const [dx, dz, sx, sz, h] of COVER) {
    W._box(YARD.x + dx, h / 2, YARD.z + dz, sx, h, sz, h > 1.5 ? PAINT.concrete : PAINT.paleConcrete);
  }
  for (const [dx, dz, side] of YARD_CRATES) {
    post(W, YARD.x + dx, YARD.z + dz, side, [0, side], PAINT.crate);
  }
}
