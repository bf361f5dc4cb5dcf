// walls.ts: the walls of the house: plywood on studs, with frames, doors and panes in their openings.

import type { Kit } from '../../kit';
import { glass } from '../../white-box/panes';
import { about, block, type Span } from '../blocks';
import { type Hole, type Layout, POST, WALL, type Wall } from './layout';
import { SHEET } from './plywood';
import { LUMBER, LUMBER_D, PLY, type Site, stud } from './site';

const HALF = WALL.thick / 2;
const SKIN = 0.005; // m from the wall to a sheet's face
const SEAM = { wide: 0.008, off: 0.006, color: 0x8a7356 }; // m
const DOOR = { front: 0xb88f5c, other: 0xcdb084, top: 2.018, lift: 0.012 }; // m

export function buildWalls(site: Site): void {
  const { W, house, marked, things } = site;
  for (const wall of house.walls) {
    for (const part of solidParts(wall)) {
      const [x, z] = spans(wall, part.along, about(wall.c, WALL.thick));
      block(W, x, part.y, z, PLY[0]);
      for (const side of [-1, 1]) skin(site, wall, part, side);
    }
    for (const hole of wall.holes) fillHole(site, wall, hole);
    timber(
      site.marked,
      wall,
      [wall.u0 - 0.06, wall.u1 + 0.06],
      [WALL.high, WALL.high + 0.045],
      0,
      0.14,
      LUMBER,
    );
    if (wall.out) framing(site, wall, house);
  }
  for (const { x, z } of house.posts) {
    block(W, about(x, POST), [0, WALL.high], about(z, POST), LUMBER);
    marked.box(POST + 0.004, WALL.high, POST + 0.004, LUMBER, x, WALL.high / 2, z); // without the world's grid
  }
  for (const x of [house.x0 - HALF, house.x1 + HALF]) {
    for (const z of [house.z0 - HALF, house.z1 + HALF])
      things.box(0.14, WALL.high, 0.14, LUMBER, x, WALL.high / 2, z);
  }
}

/** What runs along the wall and across it, as x and z. */
function spans({ axis }: Wall, along: Span, across: Span): [x: Span, z: Span] {
  return axis === 'x' ? [along, across] : [across, along];
}

/** A piece of lumber, `deep` across the wall, whose middle lies `off` m beside the wall's own. */
function timber(k: Kit, wall: Wall, along: Span, y: Span, off: number, deep: number, color: number): void {
  const [x, z] = spans(wall, along, about(wall.c + off, deep));
  k.beam(x, y, z, color);
}

interface Part {
  along: Span;
  y: Span;
}

/** The wall without its holes. */
function solidParts({ u0, u1, holes }: Wall): Part[] {
  const parts: Part[] = [];
  let from = u0;
  for (const { a, b, sill, top } of holes) {
    parts.push({ along: [from, a], y: [0, WALL.high] });
    parts.push({ along: [a, b], y: [top, WALL.high] }, { along: [a, b], y: [0, sill] });
    from = b;
  }
  parts.push({ along: [from, u1], y: [0, WALL.high] });
  const long = ([a, b]: Span) => b - a >= SKIN;
  return parts.filter(({ along, y }) => long(along) && long(y));
}

/** The sheets lie on a grid of their own, as if the openings had been sawn out of them. */
function skin({ plywood }: Site, { axis, c }: Wall, { along: [a, b], y }: Part, side: number): void {
  const plane = c + side * (HALF + SKIN);
  for (let i = Math.floor(a / SHEET.wide); i * SHEET.wide < b; i++) {
    const sheet: Span = [Math.max(a, i * SHEET.wide), Math.min(b, (i + 1) * SHEET.wide)];
    if (sheet[1] - sheet[0] > 0.01) plywood.upright(axis, plane, side, sheet, y, toneOf(i, side));
    const edge = i * SHEET.wide;
    if (edge <= a + 0.01 || edge >= b - 0.01) continue;
    plywood.upright(axis, c + side * (HALF + SEAM.off), side, about(edge, SEAM.wide), y, SEAM.color);
  }
}

function toneOf(i: number, side: number): number {
  const n = (7 * i + 3 * side) % PLY.length;
  return PLY[(n + PLY.length) % PLY.length];
}

// ---- openings

function fillHole(site: Site, wall: Wall, hole: Hole): void {
  const { W, marked } = site;
  const { a, b, kind, sill, top } = hole;
  if (kind === 'open') {
    stubs(site, wall, hole);
    return;
  }
  frame(marked, wall, hole);
  if (kind === 'door' || kind === 'front') hang(site, wall, hole);
  if (!hole.glazed) return;
  const [x, z] = spans(wall, about((a + b) / 2, b - a - 0.01), about(wall.c, 0.02));
  const [sx, sz] = [x[1] - x[0], z[1] - z[0]];
  glass(W, (x[0] + x[1]) / 2, (sill + top) / 2, (z[0] + z[1]) / 2, sx, top - sill - 0.01, sz);
}

/** Where two rooms are one, the ends of the wall between them are seen. */
function stubs({ plywood }: Site, { axis, c }: Wall, { a, b, top }: Hole): void {
  const deep = about(c, WALL.thick + 2 * SKIN);
  const across = axis === 'x' ? 'z' : 'x';
  plywood.upright(across, a + SKIN, 1, deep, [0, top], PLY[3]);
  plywood.upright(across, b - SKIN, -1, deep, [0, top], PLY[3]);
}

/** It reaches 4 mm into the opening, off the faces of the wall beside it. */
function frame(k: Kit, wall: Wall, { a, b, sill, top }: Hole): void {
  const deep = 0.15; // m
  for (const u of [a - 0.0205, b + 0.0205]) {
    timber(k, wall, about(u, 0.049), [sill, top], 0, deep, LUMBER);
  }
  const across: Span = [a - 0.045, b + 0.045];
  if (top < WALL.high) timber(k, wall, across, [top - 0.004, top + 0.09], 0, deep, LUMBER_D);
  if (sill > 0) timber(k, wall, across, about(sill + 0.022, 0.045), 0, 0.18, LUMBER);
}

/** A leaf that fills its frame but for 8 mm at the hinge and 12 mm at the other side. */
function hang({ W }: Site, { axis, c }: Wall, { a, b, kind }: Hole): void {
  const hinge = b - 0.008;
  W.doorSpecs.push({
    kind: 'wood',
    style: 'ply',
    ...(axis === 'x' ? { x: hinge, z: c, a0: Math.PI } : { x: c, z: hinge, a0: Math.PI / 2 }),
    y: DOOR.lift,
    w: b - a - 0.02,
    h: DOOR.top,
    color: kind === 'front' ? DOOR.front : DOOR.other,
  });
}

// ---- what holds the outer walls up

const STUD = { apart: 0.406, off: 0.085 }; // m
const BRACE = { first: 1.2, apart: 2.44, up: 1.85, out: 1.45 }; // m
const LADDER = 1.1; // m that no brace comes near it

function framing({ things, marked }: Site, wall: Wall, { ladder }: Layout): void {
  const { axis, c, u0, u1, out } = wall;
  const open = (u: number, y?: number) =>
    wall.holes.some(
      ({ a, b, sill, top }) => u > a - 0.05 && u < b + 0.05 && (y === undefined || (y > sill && y < top)),
    );
  for (let u = u0 + 0.05; u <= u1 - 0.04; u += STUD.apart) {
    if (!open(u)) timber(marked, wall, about(u, 0.038), [0, WALL.high], out * STUD.off, 0.05, LUMBER);
  }
  for (const y of [0.03, 1.22, 2.41]) {
    for (const along of around(wall, y)) {
      timber(marked, wall, along, about(y, 0.05), out * (STUD.off + 0.04), 0.04, LUMBER_D);
    }
  }
  const at = (u: number, y: number, away: number) => {
    const across = c + out * (STUD.off + away);
    return axis === 'x' ? ([u, y, across] as const) : ([across, y, u] as const);
  };
  for (let u = u0 + BRACE.first; u < u1 - 0.6; u += BRACE.apart) {
    const top = at(u, BRACE.up, 0);
    if ([u - 0.3, u, u + 0.3].some((near) => open(near))) continue;
    if (Math.hypot(top[0] - ladder.x, top[2] - ladder.z) < LADDER) continue;
    stud(things, top, at(u, 0.05, BRACE.out));
    const [x, , z] = at(u, 0, BRACE.out + 0.05);
    things.box(0.07, 0.35, 0.07, LUMBER_D, x, 0.12, z);
  }
}

/** The stretches of the wall that no opening interrupts at a height. */
function around({ u0, u1, holes }: Wall, y: number): Span[] {
  const parts: Span[] = [];
  let from = u0;
  for (const { a, b, sill, top } of holes) {
    if (y < sill || y > top) continue;
    parts.push([from, a]);
    from = b;
  }
  parts.push([from, u1]);
  return parts.filter(([a, b]) => b - a >= 0.05);
}
