// furnishing.ts: what stands in the rooms of a house: cover to hide behind, and mattresses. Doorways stay free.

import { chance, either, oneOf, uniform } from '../../../core/random';
import type { FloorPoint, HouseRoom, HouseSpot } from '../../course';

export type CoverKind = 'crate' | 'table' | 'cabinet' | 'couch' | 'chair' | 'drum' | 'tires';

export interface Cover extends FloorPoint {
  kind: CoverKind;
  ex: number; // m along X
  ez: number;
  turned: boolean; // by a quarter
  back: -1 | 1; // of a couch: the side of its back, along Z, along X when it is turned
}

export interface Mattress extends FloorPoint {
  turned: boolean;
}

/** Level and square to the axes. */
interface Footprint extends FloorPoint {
  hx: number; // m, half sizes
  hz: number;
}

const SIZES: Record<CoverKind, readonly [long: number, deep: number]> = {
  crate: [1.2, 0.6],
  table: [1.5, 0.75],
  cabinet: [1.2, 0.45],
  couch: [1.9, 0.85],
  chair: [0.66, 0.66],
  drum: [0.6, 0.6],
  tires: [0.75, 0.75],
};
const KINDS: readonly CoverKind[] = [
  'crate',
  'table',
  'cabinet',
  'drum',
  'tires',
  'crate',
  'couch',
  'chair',
  'table',
];
const TRIES = 12;
const APART = 0.15; // m between two of them
const AISLE = 1.4; // m from a doorway's middle to the nearest cover

export interface Furniture {
  cover: Cover[];
  mattresses: Mattress[];
  spots: HouseSpot[];
}

export function furnish(rooms: readonly HouseRoom[], doorways: readonly FloorPoint[]): Furniture {
  const all: Furniture = { cover: [], mattresses: [], spots: [] };
  const taken: Footprint[] = [];
  rooms.forEach((room, i) => {
    if (room.entry) return;
    const count = Math.floor(uniform(0, 3.4)) + (chance(0.35) ? 1 : 0);
    for (let n = 0; n < count; n++) {
      const cover = placeCover(room, doorways, taken);
      if (!cover) continue;
      taken.push(footprintOf(cover));
      all.cover.push(cover);
      all.spots.push(...spotsOn(cover, i));
    }
    const mattress = chance(0.25) ? placeMattress(room, doorways, taken) : null;
    if (mattress) all.mattresses.push(mattress);
  });
  return all;
}

const footprintOf = ({ x, z, ex, ez }: Cover): Footprint => ({ x, z, hx: ex / 2, hz: ez / 2 });

function placeCover(
  room: HouseRoom,
  doorways: readonly FloorPoint[],
  taken: readonly Footprint[],
): Cover | null {
  const kind = oneOf(KINDS);
  for (let n = 0; n < TRIES; n++) {
    const cover = somewhere(room, kind);
    const { x, z, ex, ez } = cover;
    if (isNear(doorways, x, z, AISLE + Math.max(ex, ez) / 2)) continue;
    if (isFree(footprintOf(cover), taken)) return cover;
  }
  return null;
}

function somewhere(room: HouseRoom, kind: CoverKind): Cover {
  const { x0, x1, z0, z1 } = room;
  const [long, deep] = SIZES[kind];
  const turned = chance(0.5);
  const [ex, ez] = turned ? [deep, long] : [long, deep];
  let x = x0 + ex / 2 + 0.1 + uniform(0, Math.max(0, x1 - x0 - ex - 0.2));
  let z = z0 + ez / 2 + 0.1 + uniform(0, Math.max(0, z1 - z0 - ez - 0.2));
  if (kind === 'cabinet' || kind === 'couch') {
    const gap = 0.05; // m to the wall behind it
    if (chance(0.5)) x = either(x0 + ex / 2 + gap, x1 - ex / 2 - gap);
    else z = either(z0 + ez / 2 + gap, z1 - ez / 2 - gap);
  }
  const before = turned ? x < (x0 + x1) / 2 : z < (z0 + z1) / 2;
  return { kind, x, z, ex, ez, turned, back: before ? -1 : 1 };
}

/** Flat on the floor: people walk over it. */
function placeMattress(
  { x0, x1, z0, z1 }: HouseRoom,
  doorways: readonly FloorPoint[],
  taken: Footprint[],
): Mattress | null {
  const x = x0 + 1 + uniform(0, Math.max(0, x1 - x0 - 2));
  const z = z0 + 0.6 + uniform(0, Math.max(0, z1 - z0 - 1.2));
  const turned = chance(0.5);
  const footprint = { x, z, hx: turned ? 0.45 : 0.95, hz: turned ? 0.95 : 0.45 };
  if (isNear(doorways, x, z, 1.8) || !isFree(footprint, taken)) return null;
  taken.push(footprint);
  return { x, z, turned };
}

const isNear = (points: readonly FloorPoint[], x: number, z: number, r: number): boolean =>
  points.some((p) => Math.hypot(p.x - x, p.z - z) < r);

const isFree = ({ x, z, hx, hz }: Footprint, taken: readonly Footprint[]): boolean =>
  !taken.some((t) => Math.abs(x - t.x) < hx + t.hx + APART && Math.abs(z - t.z) < hz + t.hz + APART);

/** Where things can lie on it. */
function spotsOn({ kind, x, z, ex, ez, turned, back }: Cover, room: number): HouseSpot[] {
  switch (kind) {
    case 'crate':
      return [{ x, y: 1.02, z, hx: ex / 2 - 0.18, hz: ez / 2 - 0.15, room }];
    case 'table':
      return [{ x, y: 0.775, z, hx: ex / 2 - 0.2, hz: ez / 2 - 0.15, room }];
    case 'couch': {
      const ahead = -0.1 * back; // m: the back takes part of the seat
      return turned
        ? [{ x: x + ahead, y: 0.45, z, hx: 0.12, hz: ez / 2 - 0.3, room }]
        : [{ x, y: 0.45, z: z + ahead, hx: ex / 2 - 0.3, hz: 0.12, room }];
    }
    case 'chair':
      return [{ x, y: 0.475, z, hx: 0.06, hz: 0.06, room }];
    case 'drum':
      return [{ x, y: 0.895, z, hx: 0.05, hz: 0.05, room }];
    default:
      return [];
  }
}
