// platform.ts: an underground station: a platform 1 m above a single track that runs along X, with a tunnel at each end.
// Trains come out of the west.

import { withinWalls } from '../../bounds';
import { type Course, emptyCourse, type PlanEntry } from '../../course';
import { Kit } from '../../kit';
import { longBox } from '../../long-box';
import { PALE } from '../../white-box/palette';
import { plant } from '../../white-box/plants';
import type { World } from '../../world';
import { block, buttonPost, ceilingPlate, fixed, lamp, post, type Span } from '../blocks';
import type { GameMap } from '../maps';

const UP = 1; // m, platform over the track bed
const H = 5.5; // m, ceiling
const LONG: Span = [-34, 34];
const EDGE = 1.7; // m, z of the platform's edge
const BACK = 9.5; // m, z of the back wall
const STAIRS = { wide: 0.9, tread: 0.35, steps: 2 }; // m, up from the track at each end, for who can't jump so high
const MOUTH = 4.3; // m, height of the tunnels
const TUNNELS: Span = [-46.5, 46.5]; // their far ends
const FACES = { wall: -2.95, tunnel: [-3.2, 1.7] } as const; // m, z of the walls beside the track
const EDGE_LONG: Span = [LONG[0] + STAIRS.wide, LONG[1] - STAIRS.wide];
const PILLARS = [-28, -20, -12, -4, 4, 12, 20, 28];
const CONCRETE = 0x35383b;
const PAVING = 0xd6d6d1;
const WHITE = 0xf2f2f2;

export const platform: GameMap = {
  id: 'platform',
  build(W) {
    W.half = 60;
    W.bounds = [withinWalls(LONG, [FACES.wall, BACK]), withinWalls(TUNNELS, FACES.tunnel)]; // a train shoves cars through them
    W.bg = 0x2a2d30;
    W.floorColor = 0x55595c;
    // Most light comes from the three lamps; the weak sun overhead gives people and pillars their shadows.
    W.light = { hemi: 0.95, sun: 0.35, sunPos: [2, 16, 1.5], sky: 0xdfe8f4, ground: 0xe6e4e0 };
    station(W);
    for (const end of [-1, 1]) tunnelMouth(W, end);
    const k = new Kit();
    stripes(k);
    for (const x of PILLARS) pillar(W, k, x);
    const shadeless = new Kit(); // casts no shadow, or the floor under each lamp would be dark
    for (const x of [-20, 0, 20]) {
      ceilingPlate(shadeless, x, H, 5);
      lamp(W, 0xf4f6ff, 5, 18, 1.2, x, 5.1, 5);
    }
    track(W, shadeless);
    W.deco.add(
      fixed(k.mesh({ roughness: 0.7, metalness: 0 })),
      fixed(shadeless.mesh({ roughness: 1, metalness: 0, shadow: false })),
    );
    buttonPost(W, -30, 9.1, UP, 0.35, 0.22);
    return course();
  },
};

function station(W: World): void {
  block(W, EDGE_LONG, [0, UP], [EDGE, BACK], PAVING);
  block(W, [-44, 44], [0, H], [BACK, BACK + 0.5], PALE.wall);
  block(W, [-44, 44], [0, H], [FACES.wall - 0.5, FACES.wall], PALE.wall2);
  block(W, [-44, 44], [H, H + 0.4], [-3.35, 9.65], PALE.wall, { shadow: false });
  for (const end of [-1, 1]) {
    stairs(W, end);
    const wall: Span = [end * 34, end * 34.5];
    block(W, wall, [0, H], [EDGE, BACK + 0.5], PALE.wall);
    block(W, wall, [MOUTH, H], [-3.2, EDGE], PALE.wall);
  }
}

/** Cut into the platform: the train leaves no room beside it. */
function stairs(W: World, end: number): void {
  const { tread, steps } = STAIRS;
  const wide: Span = [end * EDGE_LONG[1], end * LONG[1]];
  for (let n = 0; n < steps; n++) {
    const z = EDGE + n * tread;
    block(W, wide, [0, (UP * (n + 1)) / (steps + 1)], [z, z + tread], PAVING);
  }
  block(W, wide, [0, UP], [EDGE + steps * tread, BACK], PAVING);
}

function tunnelMouth(W: World, end: number): void {
  const far = end * TUNNELS[1];
  const long: Span = [end * 34.5, far];
  const [south, north] = FACES.tunnel;
  const across: Span = [south - 0.5, north + 0.5];
  block(W, long, [0, MOUTH], [south - 0.5, south], CONCRETE);
  block(W, long, [0, MOUTH], [north, north + 0.5], CONCRETE);
  block(W, long, [MOUTH, MOUTH + 0.5], across, CONCRETE);
  block(W, [far, far + 0.5 * end], [0, MOUTH], across, CONCRETE);
}

/** Painted along the edge: where to wait, and where the drop begins. */
function stripes(k: Kit): void {
  const long = EDGE_LONG[1] - EDGE_LONG[0];
  k.add(longBox(long, 0.008, 0.3), PALE.yellow, 0, UP + 0.004, 2.15);
  k.add(longBox(long, 0.008, 0.1), WHITE, 0, UP + 0.004, 1.76);
}

function pillar(W: World, k: Kit, x: number): void {
  post(W, x, 6.5, 0.6, [UP, H], PALE.wall2);
  k.box(1.6, 0.35, 0.04, WHITE, x, 3.6, 6.82);
  k.box(1.6, 0.06, 0.05, 0xc8141e, x, 3.8, 6.82);
  plant(W, k, x + 2, 8.8, 1.1, UP);
}

const TRACK = { z: 0, gauge: 1.435, x0: -46, x1: 46, speed: 20 };
const SLEEPERS = 0.65; // m apart

/** Looks alone: the track bed is floor, and people who fall there walk on it. */
function track(W: World, bed: Kit): void {
  bed.add(longBox(88, 0.03, 3.2), 0x4b4a47, 0, 0.012, 0);
  const rails = new Kit();
  for (let x = -44; x <= 44; x += SLEEPERS) rails.box(0.24, 0.08, 2.6, 0x6b6660, x, 0.05, 0);
  for (const z of [-0.72, 0.72]) rails.add(longBox(88, 0.14, 0.07), 0x8a8d90, 0, 0.16, z);
  W.deco.add(fixed(rails.mesh({ roughness: 0.6, metalness: 0.4 })));
}

// ---- who waits here

const WAITING: readonly (readonly [x: number, z: number])[] = [
  [-18, 2.8],
  [-17.2, 3.1],
  [-9, 2.9],
  [-3.5, 3.2],
  [2, 2.8],
  [2.8, 3.4],
  [10, 3],
  [17, 2.9],
  [24, 3.3],
  [-12, 7.5],
  [13, 8],
];

function course(): Course {
  const person = (x: number, z: number, heading: number, mode: PlanEntry['mode']): PlanEntry => {
    return { x, y: UP, z, heading, mode };
  };
  return {
    ...emptyCourse(),
    plan: [
      ...WAITING.map(([x, z]) => person(x, z, Math.PI, 'stand')),
      person(-6, 5, 0, 'walk'),
      person(6, 5.5, 0, 'walk'),
      person(20, 4.5, 0, 'walk'),
      person(5, 9.1, Math.PI, 'sit'),
    ],
    spawn: { x: -24, y: UP, z: 5, yaw: -Math.PI / 2 },
    walk: { x0: -33, x1: 33, z0: 2.6, z1: 9.1, y: UP },
    track: TRACK,
    trainButton: { x: -30, y: UP + 1.05, z: 9.1 },
    trainEvery: 30,
  };
}
