// collision.ts: boxes for all of a model that stops people.

import { type BakeOptions, type Box, bakeTriangles, sound } from '../bake';
import { triangles } from '../triangles';
import { number } from '../values';
import { roomsAmong } from './rooms';
import type { Unit } from './units';

const CELL = [0.05, 2] as const; // m
const STEP = 1.25; // by how much coarser at least an object becomes at a time
const ATTEMPTS = 12;

interface Solid {
  name: string;
  corners: Float32Array;
  own: BakeOptions;
  coarser: number;
  boxes: Box[];
}

/** `most` boxes or a few less. */
export function collision(
  units: readonly Unit[],
  colRes: unknown,
  most: number,
  options: BakeOptions,
  report: string[],
): Box[] {
  const shapes = solidUnits(units).map((unit) => ({ ...unit, corners: sound(triangles(unit.meshes)) }));
  const rooms = roomsAmong(shapes, units);
  const solids = shapes.map((shape): Solid => {
    const { name, reg, corners } = shape;
    const given = number(reg.colRes || colRes, 0, CELL[1], 0);
    const own = { ...options, res: given && Math.max(CELL[0], given), room: rooms.has(shape) };
    return { name, corners, own, coarser: 1, boxes: bakeTriangles(corners, own) };
  });
  for (let i = 0; i < ATTEMPTS; i++) {
    const share = fairShare(solids, most);
    const greedy = solids.filter(({ boxes }) => boxes.length > share);
    for (const solid of greedy) {
      solid.coarser *= Math.max(STEP, Math.sqrt(solid.boxes.length / share));
      solid.boxes = bakeTriangles(solid.corners, { ...solid.own, coarser: solid.coarser });
    }
  }
  for (const { name, coarser } of solids)
    if (coarser > 1) report.push(`${name}: collisions ${coarser.toFixed(1)} times coarser, to save boxes`);
  return solids.flatMap(({ boxes }) => boxes);
}

/** So many boxes may each object have that all of them together have `most`: a wide country must not cost a house its walls. */
function fairShare(solids: readonly Solid[], most: number): number {
  let left = most;
  const counts = solids.map(({ boxes }) => boxes.length).sort((a, b) => a - b);
  for (const [i, count] of counts.entries()) {
    const share = left / (counts.length - i);
    if (count > share) return Math.max(1, share);
    left -= count;
  }
  return Number.POSITIVE_INFINITY;
}

/** Once an author has made collisions, nothing else that is drawn collides by itself. */
function solidUnits(units: readonly Unit[]): Unit[] {
  const byAuthor = units.some(({ role, reg }) => role === 'col' || reg.collide === true);
  return units.filter(
    ({ role, reg }) => role === 'col' || (role === 'visual' && !!(reg.collide ?? !byAuthor)),
  );
}
