// number-plate.ts: a plate, and what it says. Its text is a field of dots, of which each letter blackens some: another text
// only changes their colours, and dents with the body like the last.

import {
  BoxGeometry,
  BufferAttribute,
  type BufferGeometry,
  Color,
  Euler,
  Matrix4,
  PlaneGeometry,
  Quaternion,
  Vector3,
} from 'three';
import { congruential } from '../../core/random';
import type { Kit } from '../../world/kit';
import type { SurfaceParts } from '../shell/merge';
import type { Shades } from './details';
import { SEAL } from './surface-parts';

const WHITE = 0xe8e6c8; // warmer than any white paint, which would take it along when it changes
const W = 0.5; // m
const H = 0.12;

const LETTERS = 7; // on a plate
const HIGH = 7; // dots
const WIDE = 5;
const PITCH = WIDE + 1; // dots from one letter to the next
const COLUMNS = PITCH * LETTERS - 1;
const DOT = 0.0106; // m
const CORNERS = 6; // of a dot, two triangles
const FIELD = COLUMNS * HIGH * CORNERS; // vertices

/** For each letter 5 columns from the left, in hexadecimal: bit 0 is the uppermost dot. */
// biome-ignore format: a table
const GLYPHS: Readonly<Record<string, string>> = {
  A: '7e1111117e', B: '7f49494936', C: '3e41414122', D: '7f4141221c', E: '7f49494941', F: '7f09090901',
  G: '3e4149497a', H: '7f0808087f', J: '2040413f01', K: '7f08142241', L: '7f40404040', M: '7f020c027f',
  N: '7f0408107f', P: '7f09090906', R: '7f09192946', S: '4649494931', T: '01017f0101', U: '3f4040403f',
  V: '1f2040201f', W: '3f4038403f', X: '6314081463', Y: '0708700807', Z: '6151494543', '-': '0008080800',
  0: '3e4141413e', 1: '00427f4000', 2: '4261514946', 3: '2141454b31', 4: '1814127f10', 5: '2745454539',
  6: '3c4a494930', 7: '0171090503', 8: '3649494936', 9: '064949291e',
};

/** Without those that look like a figure. */
const CAPITALS = 'ABCDEFGHJKLMNPRSTUVWXYZ';

/** Two letters and four figures. */
export function drawPlate(random: () => number = Math.random): string {
  const letter = () => CAPITALS[Math.floor(random() * CAPITALS.length)];
  return `${letter()}${letter()}-${1000 + Math.floor(9000 * random())}`;
}

type Place = SurfaceParts['plate'];

const frameOf = ({ p, rx }: Place): Matrix4 =>
  new Matrix4().compose(
    new Vector3(...p),
    new Quaternion().setFromEuler(new Euler(rx, Math.PI, 0, 'XYZ')),
    new Vector3(1, 1, 1),
  );

/** Without its text. */
export function numberPlate(kit: Kit, place: Place, { mid }: Shades): void {
  const sheet = (w: number, h: number, z: number, d: number, color: Shades['mid'] | number) =>
    kit.add(new BoxGeometry(w, h, d).translate(0, 0, z).applyMatrix4(frameOf(place)), color);
  sheet(W + 0.02, H + 0.02, 0, 0.02, mid);
  sheet(W, H, 0.011, 0.004, WHITE);
}

/** The last part of a body's mesh, where `writePlate` finds it. */
export function plateText(place: Place): BufferGeometry {
  const dots = new PlaneGeometry(DOT * COLUMNS, DOT * HIGH, COLUMNS, HIGH).translate(0, 0, 0.0145);
  const geo = dots.toNonIndexed().applyMatrix4(frameOf(place));
  return geo.setAttribute('color', new BufferAttribute(new Float32Array(3 * FIELD), 3));
}

const paper = new Color(WHITE);
const ink = new Color(SEAL);

export function writePlate({ attributes }: BufferGeometry, text: string): void {
  const { color } = attributes;
  const first = color.count - FIELD;
  for (let dot = 0; dot < COLUMNS * HIGH; dot++) {
    const column = dot % COLUMNS;
    const glyph = GLYPHS[text[Math.floor(column / PITCH)]] ?? '';
    const bits = Number.parseInt(glyph.slice(2 * (column % PITCH), 2 * (column % PITCH) + 2) || '0', 16);
    const { r, g, b } = (bits >> Math.floor(dot / COLUMNS)) & 1 ? ink : paper;
    for (let v = 0; v < CORNERS; v++) color.setXYZ(first + CORNERS * dot + v, r, g, b);
  }
  color.needsUpdate = true;
}

/** Its own from the first day on, and the same on every load. */
export const plateOf = (x: number, z: number): string =>
  drawPlate(congruential(Math.round(1000 * x) + 7919 * Math.round(1000 * z)));
