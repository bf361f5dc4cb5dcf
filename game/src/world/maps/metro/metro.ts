// metro.ts: the inside of a metro car on the move. The car stands still; the tunnel outside goes by. It is centred on the
// origin and travels toward +X.

import { Mesh, MeshStandardMaterial } from 'three';
import type { Course, PlanEntry, Seat } from '../../course';
import { emptyCourse } from '../../course';
import { Kit } from '../../kit';
import { longBox } from '../../long-box';
import { PALE } from '../../white-box/palette';
import { glass } from '../../white-box/panes';
import type { World } from '../../world';
import { block, fixed, lamp, post, type Span } from '../blocks';
import type { GameMap } from '../maps';
import { tunnel } from './tunnel';

const L = 11; // m, half the length inside
const Z = 1.45; // m, half the width
const H = 2.3; // m
const T = 0.15; // m, walls
const FLOOR = 0.02; // m
const DOORS = [-8.25, -2.75, 2.75, 8.25];
const DOOR = 1.3; // m
/** Of each side wall, between the doors. */
const SEGMENTS: readonly Span[] = [
  [-L, -8.9],
  [-7.6, -3.4],
  [-2.1, 2.1],
  [3.4, 7.6],
  [8.9, L],
];
const WALL = Z + T / 2; // m, middle of a side wall
const BENCH = 0.45; // m over the floor: what is lower is a step, and people climb it in passing
const PLACE = 0.55; // m of bench for each
const RED = 0xc8141e;
/** Panes before the dark tunnel: pale ones would lay the car's own light over it. */
const DIM = { color: 0x1c2226, opacity: 0.2 };

export const metro: GameMap = {
  id: 'metro',
  build(W) {
    W.half = 30;
    W.bg = 0x121416;
    W.floorColor = 0x3a3d40;
    // Daylight never comes here. The weak sun overhead gives furniture and people their shadows.
    W.light = { hemi: 1.75, sun: 0.35, sunPos: [1.5, 16, 1], sky: 0xeaf1fa, ground: 0xe6e4e0 };
    const k = new Kit();
    shell(W);
    for (const side of [-1, 1]) {
      for (const span of SEGMENTS) {
        wallSegment(W, k, side, span);
        bench(W, side, span);
      }
      for (const x of DOORS) door(W, k, side, x);
      grabBar(k, side);
    }
    W.deco.add(fixed(k.mesh({ roughness: 0.5, metalness: 0.2 })));
    const strips = lamps(W);
    const outside = tunnel(W);
    return { ...course(W, outside.move), glowing: [strips, outside.lamps] };
  },
};

function shell(W: World): void {
  block(W, [-L, L], [FLOOR - 0.1, FLOOR], [-Z, Z], PALE.floor2);
  block(W, [-L - 0.2, L + 0.2], [H, H + 0.16], [-Z - 0.2, Z + 0.2], PALE.wall, { shadow: false });
  for (const end of [-1, 1]) {
    const wall: Span = [end * L, end * (L + T)];
    // As far as the side walls' outer faces: at the windows these are thin, and a slit would stay open.
    for (const side of [-1, 1]) block(W, wall, [0, H], [side * 0.45, side * (Z + T)], PALE.wall);
    block(W, wall, [1.9, H], [-0.45, 0.45], PALE.wall);
    W._box(end * (L + T / 2), 1, 0, 0.09, 2, 0.9, PALE.dark);
  }
}

function wallSegment(W: World, k: Kit, side: number, [x0, x1]: Span): void {
  const wall: Span = [side * Z, side * (Z + T)];
  block(W, [x0, x1], [0, 0.9], wall, PALE.wall);
  block(W, [x0, x1], [1.9, H], wall, PALE.wall);
  const [middle, length] = [(x0 + x1) / 2, x1 - x0];
  glass(W, middle, 1.4, side * WALL, length, 1, 0.04, DIM);
  for (const y of [0.9, 1.9]) k.add(longBox(length, 0.04, 0.05), PALE.trim, middle, y, side * (Z - 0.03));
}

function bench(W: World, side: number, [x0, x1]: Span): void {
  const long: Span = [x0 + 0.25, x1 - 0.25];
  const top = FLOOR + BENCH;
  block(W, long, [0, top], [side * 0.96, side * 1.44], PALE.seat);
  block(W, long, [top, top + 0.48], [side * 1.36, side * 1.44], PALE.seat);
  for (const x of long) post(W, x, side * 1.05, 0.04, [0, 1.2], PALE.trim);
  const n = Math.floor((x1 - x0 - 0.5) / PLACE);
  for (let q = 0; q < n; q++) {
    const x = (x0 + x1) / 2 + (q - (n - 1) / 2) * PLACE;
    W.seats.push({ x, y: top, z: side * 1.18, fx: 0, fz: -side, by: null });
  }
}

function door(W: World, k: Kit, side: number, x: number): void {
  W._box(x, 1, side * WALL, DOOR, 2, 0.105, 0xd9dcdd);
  block(W, [x - DOOR / 2, x + DOOR / 2], [2, H], [side * Z, side * (Z + T)], PALE.wall);
  for (const dx of [-0.33, 0.33]) glass(W, x + dx, 1.35, side * (WALL - 0.06), 0.4, 0.8, 0.02, DIM);
  k.box(0.02, 2, 0.01, 0x7a8086, x, 1, side * (WALL - 0.07));
  k.box(DOOR, 0.012, 0.25, RED, x, FLOOR + 0.006, side * 1.32);
  post(W, x, side * 0.55, 0.04, [0, H], PALE.trim);
}

function grabBar(k: Kit, side: number): void {
  const z = side * 0.75;
  k.add(longBox(21.6, 0.035, 0.035), PALE.trim, 0, 1.92, z);
  for (let n = 0; n <= 30; n++) {
    const x = -10.4 + 0.7 * n;
    if (DOORS.some((d) => Math.abs(x - d) < DOOR / 2)) continue; // nobody reaches up in a doorway
    k.box(0.012, 0.16, 0.012, 0xb8bcbf, x, 1.83, z);
    k.torus(0.06, 0.008, 0xf2f2f2, x, 1.69, z, 0, Math.PI / 2);
  }
}

function lamps(W: World): MeshStandardMaterial {
  const k = new Kit();
  for (const z of [-0.45, 0.45]) k.add(longBox(21, 0.03, 0.18), 0xffffff, 0, 2.28, z);
  const glow = new MeshStandardMaterial({ color: 0xffffff, emissive: 0xffffff, emissiveIntensity: 0.9 });
  W.deco.add(fixed(new Mesh(k.geometry(), glow)));
  for (const x of [-5, 5]) lamp(W, 0xf4f6ff, 3, 14, 1.2, x, 2.1, 0);
  return glow;
}

// ---- who is on board

const STANDING: readonly (readonly [x: number, z: number, heading: number])[] = [
  [-6.5, 0.6, 0],
  [-5.8, -0.5, Math.PI],
  [-1.4, 0.3, 2],
  [0.4, -0.55, -1],
  [1.8, 0.7, Math.PI / 2],
  [4.2, -0.4, 0.4],
  [5.6, 0.5, -2.4],
  [9.4, 0, Math.PI / 2],
  [-7.4, -0.6, -Math.PI / 2],
];

const SWAY = 0.9; // rad/s
const JOLT = 3; // of the camera's shake, for each second that one lasts (0.22 s, every 7 s)

function course(W: World, moveTunnel: (dt: number) => void): Course {
  const person = (x: number, z: number, heading: number, mode: PlanEntry['mode']): PlanEntry => {
    return { x, y: FLOOR, z, heading, mode };
  };
  const sitter = (x: number, side: number): PlanEntry => {
    const seat = nearestSeat(W.seats, x, side);
    return { ...person(seat.x, seat.z, side > 0 ? Math.PI : 0, 'chair'), seat };
  };
  let clock = 0;
  return {
    ...emptyCourse(),
    plan: [
      ...STANDING.map(([x, z, heading]) => person(x, z, heading, 'stand')),
      person(-3, 0, 0, 'walk'),
      person(7, 0, 0, 'walk'),
      sitter(-4.1, 1),
      sitter(3.9, -1),
    ],
    spawn: { x: -9.5, y: FLOOR, z: 0, yaw: -Math.PI / 2 },
    walk: { x0: -10.7, x1: 10.7, z0: -0.95, z1: 0.95 },
    animate(dt, game) {
      moveTunnel(dt);
      clock += dt;
      if (game && Math.sin(SWAY * clock) > 0.995) game.player.addShake(JOLT * dt);
    },
  };
}

function nearestSeat(seats: readonly Seat[], x: number, side: number): Seat {
  const there = seats.filter(({ z }) => z * side > 0);
  return there.reduce((best, seat) => (Math.abs(seat.x - x) < Math.abs(best.x - x) ? seat : best));
}
