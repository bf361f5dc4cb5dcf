// hall.ts: the steel hall around the house: its walls and columns, and the marks on its floor.

import type { Kit } from '../../kit';
import { about, block, type Span } from '../blocks';
import { fireBoard } from './fire-board';
import { EAVE, type Site, STEEL, STEEL_D } from './site';

export const CLAD = 0xc9ced2;
const CLAD_D = 0xb5bbc0;
const BLOCK = { color: 0x9d9f9a, joints: 0x8a8c87, high: 1.2, thick: 0.25 }; // m
const TRIM = 0xaeb4b9;
export const FACE = BLOCK.thick / 2; // m from a wall's line to the inner face of its blocks,
export const METAL = -0.04; // and to that of the sheet metal

/** The closed door through which trucks would come, in the east wall. */
export const ROLL_UP = { north: 4, wide: 6, high: 5.2 }; // m; north of the ridge

export function buildHall(site: Site): void {
  const { x0, x1, z0, z1, ridge } = site.hall;
  const door: Cut = { along: about(ridge + ROLL_UP.north, ROLL_UP.wide + 0.7), top: ROLL_UP.high + 0.7 };
  hallWall(site, { axis: 'x', c: z0, along: [x0, x1], inward: 1 });
  hallWall(site, { axis: 'x', c: z1, along: [x0, x1], inward: -1 });
  hallWall(site, { axis: 'z', c: x0, along: [z0, z1], inward: 1 });
  hallWall(site, { axis: 'z', c: x1, along: [z0, z1], inward: -1 }, door);
  columns(site);
  floorMarks(site);
}

// ---- walls

interface HallWall {
  axis: 'x' | 'z'; // along which it runs
  c: number; // its line on the other one
  along: Span;
  inward: 1 | -1;
}

/** Where something stands before the wall, up to `top`. */
interface Cut {
  along: Span;
  top: number;
}

/** Blocks below, sheet metal above. They overlap at the corners, or light would come through. */
function hallWall({ W, things }: Site, { axis, c, along, inward }: HallWall, cut?: Cut): void {
  const put = (u: Span, across: Span) => (axis === 'x' ? ([u, across] as const) : ([across, u] as const));
  const long: Span = [along[0] - 0.3, along[1] + 0.3];
  const [bx, bz] = put(long, about(c, BLOCK.thick));
  block(W, bx, [0, BLOCK.high], bz, BLOCK.color, { shadow: false });
  const [cx, cz] = put(long, about(c - 0.08 * inward, 0.08));
  block(W, cx, [BLOCK.high, EAVE], cz, CLAD, { shadow: false });

  const strip = (u: Span, y: Span, deep: number, color: number): void => {
    const face = c + inward * (y[0] < BLOCK.high ? FACE : METAL);
    const [x, z] = put(u, about(face + (inward * deep) / 2, deep));
    things.beam(x, y, z, color);
  };
  for (let u = along[0] + 0.12; u < along[1]; u += 0.25) {
    strip(about(u, 0.06), [BLOCK.high + 0.05, EAVE], 0.025, CLAD_D);
  }
  for (const y of [0.2, 0.4, 0.6, 0.8, 1]) strip(along, about(y, 0.012), 0.002, BLOCK.joints);
  for (const y of [3, 5.5]) {
    for (const part of without(along, cut && cut.top > y ? cut.along : null)) {
      strip(part, about(y, 0.2), COLUMN - 0.15 - METAL, STEEL_D); // as far as the columns
    }
  }
  for (const u of [along[0] + 0.09, along[1] - 0.09]) strip(about(u, 0.18), [BLOCK.high, EAVE], 0.02, TRIM);
}

function without([a, b]: Span, gap: Span | null): Span[] {
  const parts: Span[] = gap
    ? [
        [a, gap[0]],
        [gap[1], b],
      ]
    : [[a, b]];
  return parts.filter(([from, to]) => to - from >= 0.05);
}

// ---- columns

/** Lines across the hall on which its frame stands, the end walls included. */
export function bayLines({ hall: { x0, x1 } }: Site): number[] {
  const bays = Math.max(4, Math.round((x1 - x0) / 6));
  return Array.from({ length: bays + 1 }, (_, i) => x0 + ((x1 - x0) * i) / bays);
}

export const COLUMN = 0.3; // m from a wall to its middle

/** None at the end walls. Every other one carries what is needed in a fire. */
function columns(site: Site): void {
  const { z0, z1 } = site.hall;
  bayLines(site)
    .slice(1, -1)
    .forEach((x, i) => {
      for (const [z, inward] of [[z0 + COLUMN, 1] as const, [z1 - COLUMN, -1] as const]) {
        column(site, site.things, x, z);
        if (i % 2 === 0) fireBoard(site, x, z, inward);
      }
    });
}

/** Its open sides face the hall and the wall. */
function column({ W }: Site, k: Kit, x: number, z: number): void {
  for (const side of [-1, 1]) k.beam(about(x + 0.14 * side, 0.02), [0, EAVE], about(z, 0.3), STEEL);
  k.beam(about(x, 0.28), [0, EAVE], about(z, 0.015), STEEL_D);
  k.box(0.5, 0.03, 0.5, STEEL_D, x, 0.015, z);
  block(W, about(x, 0.3), [0, EAVE], about(z, 0.3), 0, { hidden: true });
}

// ---- the floor

const JOINT = 0x8c8f8b;
const YELLOW = 0xd8b23a;

function floorMarks({ hall, house, things }: Site): void {
  const joint: Span = [0, 0.002];
  for (let x = 4 * Math.ceil(hall.x0 / 4); x < hall.x1; x += 4) {
    things.beam(about(x, 0.01), joint, [hall.z0, hall.z1], JOINT);
  }
  for (let z = 4 * Math.ceil(hall.z0 / 4); z < hall.z1; z += 4) {
    things.beam([hall.x0, hall.x1], joint, about(z, 0.01), JOINT);
  }

  // Saw cuts in the house's own slab
  const cut: Span = [0.0005, 0.0035];
  for (let x = 2 * Math.ceil(house.x0 / 2); x < house.x1; x += 2) {
    things.beam(about(x, 0.012), cut, [house.z0, house.z1], JOINT);
  }
  for (let z = 2 * Math.ceil(house.z0 / 2); z < house.z1; z += 2) {
    things.beam([house.x0, house.x1], cut, about(z, 0.012), JOINT);
  }

  // Nobody walks inside the yellow line without a helmet
  const walkway: Span = [0, 0.003];
  const off = 1.6; // m from the house
  const x: Span = [house.x0 - off, house.x1 + off];
  const z: Span = [house.z0 - off, house.z1 + off];
  for (const line of z) things.beam([x[0] - 0.05, x[1] + 0.05], walkway, about(line, 0.1), YELLOW);
  for (const line of x) things.beam(about(line, 0.1), walkway, [z[0] + 0.05, z[1] - 0.05], YELLOW);
}
