// room.ts: the lab's hall, a 32 m square with a doorway in every wall, and what stands in it. The hall's
// centre is the origin; north is +Z, east is +X.

import type { World } from '../../world';
import { block, legs, post, type Span } from '../blocks';
import { buildCornerRooms } from './corner-rooms';
import { PAINT } from './paint';

const SEAT = 0.45; // m, top of a chair's seat

export function buildLabRoom(W: World): void {
  hallWalls(W);
  innerWalls(W);
  pillars(W);
  crates(W);
  for (const z of [-2.2, -4.6]) for (const x of [8.6, 10.4, 12.2]) schoolChair(W, x, z, 0, -1);
  bench(W);
  buildCornerRooms(W);
  table(W);
}

function hallWalls(W: World): void {
  const inside = W.room;
  const outside = inside + 0.5;
  const door = 3; // half its width; 3.2 m high, so that a car drives through
  const up: Span = [0, W.wallH];
  const lintel: Span = [3.2, W.wallH];
  for (const s of [1, -1]) {
    const wall: Span = [s * inside, s * outside];
    block(W, [-outside, -door], up, wall, PAINT.wall);
    block(W, [door, outside], up, wall, PAINT.wall);
    block(W, [-door, door], lintel, wall, PAINT.wall);
    block(W, wall, up, [-inside, -door], PAINT.wall);
    block(W, wall, up, [door, inside], PAINT.wall);
    block(W, wall, lintel, [-door, door], PAINT.wall);
  }
}

function innerWalls(W: World): void {
  block(W, [-7.5, -0.5], [0, 1.1], [2.875, 3.125], PAINT.concrete);
  block(W, [4.875, 5.125], [0, 1.1], [-7, -1], PAINT.concrete);
  block(W, [5, 13], [0, 2.6], [5.85, 6.15], PAINT.wall);
  block(W, [-10.15, -9.85], [0, 2.6], [-10.5, -1.5], PAINT.wall);
}

function pillars(W: World): void {
  post(W, -6, -9, 0.6, [0, 3.8], PAINT.dark);
  post(W, 6, 11, 0.6, [0, 3.8], PAINT.dark);
  post(W, -11, 9, 0.6, [0, 3.8], PAINT.dark);
  post(W, 11, -10, 0.6, [0, 3.8], PAINT.dark);
}

function crates(W: World): void {
  W._box(2, 0.4, 6, 0.8, 0.8, 0.8, PAINT.crate);
  W._box(2.9, 0.4, 6.2, 0.8, 0.8, 0.8, PAINT.crate);
  W._box(2.4, 1.2, 6.1, 0.8, 0.8, 0.8, PAINT.crate); // on the two others
  W._box(-7, 0.5, -2, 1, 1, 1, PAINT.crate);
  W._box(12, 0.35, 2, 1.2, 0.7, 0.9, PAINT.crate);
  W._box(-3, 0.3, -11, 1.6, 0.6, 0.9, PAINT.crate);
}

/** A chair that faces (fx, fz), along one axis, with its desk in front of it. */
function schoolChair(W: World, x: number, z: number, fx: number, fz: number): void {
  // Places a board by its size across and along the facing, `ahead` of the seat's centre.
  const board = (ahead: number, y: Span, across: number, along: number, color: number): void => {
    const [sx, sz] = fx ? [along, across] : [across, along];
    W._box(x + fx * ahead, (y[0] + y[1]) / 2, z + fz * ahead, sx, y[1] - y[0], sz, color);
  };
  board(0, [0.41, SEAT], 0.42, 0.4, PAINT.chair);
  board(-0.2, [0.5, 0.8], 0.4, 0.03, PAINT.chair);
  legs(W, x, z, 0.17, 0.17, 0.025, 0.41, PAINT.chairLegs);
  board(-0.2, [0.44, 0.5], 0.025, 0.025, PAINT.chairLegs);
  W.seats.push({ x, y: SEAT, z, fx, fz, by: null });

  const desk = 1.15; // m ahead
  const [dx, dz] = fx ? [0.19, 0.27] : [0.27, 0.19];
  board(desk, [0.7, 0.73], 0.62, 0.45, PAINT.schoolDesk);
  legs(W, x + fx * desk, z + fz * desk, dx, dz, 0.03, 0.7, PAINT.chairLegs);
}

/** Three seats in a row against the long wall. */
function bench(W: World): void {
  const long: Span = [-8.55, -6.55];
  block(W, [-9.83, -9.37], [0.41, SEAT], long, PAINT.bench);
  block(W, [-9.83, -9.77], [SEAT, 0.91], long, PAINT.bench);
  for (const z of [-8.35, -6.75]) W._box(-9.6, 0.205, z, 0.3, 0.41, 0.05, PAINT.chairLegs);
  for (const z of [-8.2, -7.55, -6.9]) W.seats.push({ x: -9.58, y: SEAT, z, fx: 1, fz: 0, by: null });
}

function table(W: World): void {
  block(W, [-1.8, -0.2], [0.715, 0.765], [-4.4, -3.6], PAINT.frame);
  legs(W, -1, -4, 0.74, 0.34, 0.05, 0.72, PAINT.frame);
}
