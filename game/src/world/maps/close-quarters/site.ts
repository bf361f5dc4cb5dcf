// site.ts: what the builders of the house and of the hall around it build into, and the timber they share.

import { clamp } from '../../../core/maths';
import type { Rect } from '../../course';
import type { Kit } from '../../kit';
import type { SignAtlas } from '../../street/sign-atlas';
import type { World } from '../../world';
import { block, type Span } from '../blocks';
import type { Layout } from './layout';
import type { Plywood } from './plywood';

export interface Site {
  W: World;
  house: Layout;
  hall: Hall;
  things: Kit; // all that only stands there
  marked: Kit; // what shows the blood and the bullet holes of the boxes it hides
  plywood: Plywood; // so does this
  signs: SignAtlas;
}

export interface Hall extends Rect {
  ridge: number; // z of the roof's highest line
}

/** m around the house; the assembly area lies south of it. */
const ROOM = { ends: 9, south: 12, north: 7 };

export function hallAround({ x0, x1, z0, z1 }: Rect): Hall {
  const [south, north] = [z0 - ROOM.south, z1 + ROOM.north];
  return { x0: x0 - ROOM.ends, x1: x1 + ROOM.ends, z0: south, z1: north, ridge: (south + north) / 2 };
}

export const EAVE = 8; // m, where the hall's walls end
export const STEEL = 0x56636e;
export const STEEL_D = 0x47525c;

/** Each sheet of plywood is a slightly different pale wood. */
export const PLY = [0xe6d2ad, 0xe0caa2, 0xead8b6, 0xdcc49b, 0xe3cea8, 0xe8d4b0];
export const LUMBER = 0xd4b07a;
export const LUMBER_D = 0xc29f6b;

type Corner = readonly [x: number, y: number, z: number];

/** A bar of lumber from a to b. */
export function stud(k: Kit, a: Corner, b: Corner, color = LUMBER): void {
  k.seg(...a, ...b, 0.05, color);
}

const ON_BOX = 0.002; // m from a box to the plywood on it

/** A wooden box that stops people and bullets, with sheets on its sides. */
export function plyBox({ W, plywood }: Site, x: Span, y: Span, z: Span, color: number): void {
  block(W, x, y, z, color);
  const out = ([a, b]: Span): Span => [a - ON_BOX, b + ON_BOX];
  plywood.box(out(x), [y[0], y[1] + ON_BOX], out(z), color);
}

interface Words {
  text: string;
  sub?: string;
  fg: string;
  bg: string;
  weight?: number;
}

/** A printed board that faces `ry`. */
export function printed({ signs }: Site, words: Words, [w, h]: Span, [x, y, z]: Corner, ry: number): void {
  const fine = clamp(400 / w, 150, 900);
  signs.add({ kind: 'board', font: 'sans', weight: 800, ...words, w, h, x, y, z, ry, fine });
}
