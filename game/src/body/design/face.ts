// face.ts: gives a copy of the standard head the face of a design. One map of the face's front moves skin and features
// alike, so that lids, lips and the nose stay what they are: relief of one skin.
//
// Eyes, nose and mouth each have a region in which everything follows the feature's own formula. The skin between
// follows the nearest of them, and rests 5 cm away. What is moved keeps its height over the plain egg of the head.

import { clamp01, smoothstep } from '../../core/maths';
import { FACE_RANGES } from '../shape/human-mesh';
import type { VertexRange } from '../shape/mesh-builder';
import { faceAt, HEAD_ROWS } from '../shape/person/face-relief';
import { BROW, EAR, EYE } from '../shape/person/measures';
import { bump } from './build';
import { STYLE_T } from './face-styles';
import type { YoxiData } from './tables';

const RAD = Math.PI / 180;

// ---- the egg

const ring = [0, 0, 0, 0];

/** The head's cross-section at the height y: [y, half width, half depth, centre z]. The next call overwrites it. */
export function headRing(y: number): readonly number[] {
  const last = HEAD_ROWS.length - 1;
  let k = 1;
  while (k < last && HEAD_ROWS[k][0] < y) k++;
  const [below, above] = [HEAD_ROWS[k - 1], HEAD_ROWS[k]];
  const t = clamp01((y - below[0]) / (above[0] - below[0]));
  ring[0] = y;
  for (let i = 1; i < 4; i++) ring[i] = below[i] + t * (above[i] - below[i]);
  return ring;
}

/** How much wider a face of this shape is at the height y. */
export function faceW(face: number, y: number): number {
  switch (face) {
    case 1: // round
      return 1 + 0.11 * bump(y, 1.59, 0.045);
    case 2: // long
      return 1 - 0.09 * bump(y, 1.6, 0.05);
    case 3: // a square jaw
      return 1 + 0.15 * smoothstep(1.64, 1.575, y) * (1 - 0.5 * smoothstep(1.565, 1.545, y));
    case 4: // a pointed chin
      return 1 - 0.3 * smoothstep(1.64, 1.55, y);
    case 5: // wide
      return 1 + 0.1 * (1 - smoothstep(1.7, 1.76, y));
    case 6: // a heart
      return 1 + 0.07 * bump(y, 1.68, 0.03) - 0.24 * smoothstep(1.62, 1.55, y);
    default:
      return 1;
  }
}

/** How far in front the egg lies, m. */
function faceZ(face: number, x: number, y: number): number {
  const [, rx, rz, cz] = headRing(y);
  const across = Math.min(0.97, Math.abs(x) / (rx * faceW(face, y)));
  return cz + rz * Math.sqrt(1 - across * across);
}

// ---- the map

/** What the map makes of a point: its place, m beside the egg, and a factor of its height over it. */
interface Moved {
  x: number;
  y: number;
  out: number;
  height: number;
}

interface FaceRegion {
  x: number;
  y: number;
  wide: number; // m to either side
  high: number;
  /** What a design makes of it. */
  shaped(k: YoxiData): Move;
}

type Move = (x: number, y: number, to: Moved) => void;

const eyeRegion = (side: 1 | -1): FaceRegion => ({
  x: side * EYE.c[0],
  y: EYE.c[1],
  wide: 0.014,
  high: 0.009,
  shaped(k) {
    const [wide, high, tilt, drop] = STYLE_T.eye[k.eye];
    const size = 1 + 0.09 * k.eyeS;
    const angle = side * RAD * (tilt + 5 * k.eyeR);
    const cos = Math.cos(angle);
    const sin = Math.sin(angle);
    return (x, y, to) => {
      const dx = ((x - side * EYE.c[0]) * size * wide) / STYLE_T.eye[0][0];
      const dy = ((y - EYE.c[1]) * size * high) / STYLE_T.eye[0][1];
      to.x = side * (EYE.c[0] + 0.0022 * k.eyeX) + dx * cos - dy * sin;
      to.y = EYE.c[1] + 0.0025 * k.eyeY - drop + dx * sin + dy * cos;
    };
  },
});

const TIP = 1.6265; // m, height of the nose's tip

const NOSE: FaceRegion = {
  x: 0,
  y: 1.63,
  wide: 0.013,
  high: 0.013,
  shaped(k) {
    const [wide, projection, high, raised] = STYLE_T.nose[k.nose];
    const size = 1 + 0.1 * k.noseS;
    return (x, y, to) => {
      const tip = Math.exp(-((x / 0.01) ** 2) - ((y - TIP) / 0.012) ** 2);
      to.x = x * wide * size;
      to.y = 1.635 + (y - 1.635) * high * size + 0.0025 * k.noseY + raised * tip;
      to.height = 1 + (projection * size - 1) * tip;
    };
  },
};

const LIPS = 1.585; // m, where they meet

const MOUTH: FaceRegion = {
  x: 0,
  y: LIPS,
  wide: 0.022,
  high: 0.009,
  shaped(k) {
    const [wide, thick, raised, pout] = STYLE_T.mouth[k.mouth];
    const size = 1 + 0.1 * k.mouthS;
    return (x, y, to) => {
      to.x = x * (k.sex ? Math.max(wide, 0.9) : wide) * size;
      const corner = Math.min(1.5, (to.x / 0.02) ** 2);
      to.y = LIPS + 0.0025 * k.mouthY + (y - LIPS) * thick * size + raised * corner;
      to.out = pout - 0.002 * corner * (wide - 1);
    };
  },
};

const REGIONS = [eyeRegion(1), eyeRegion(-1), NOSE, MOUTH];
const movesOf = (k: YoxiData): Move[] => REGIONS.map((region) => region.shaped(k));
const RESTS = 0.05; // m from all features
const SHAPED = 0.02; // m from which the face's shape has its full effect

const clampTo = (x: number, middle: number, half: number) =>
  Math.max(middle - half, Math.min(middle + half, x));

const one: Moved = { x: 0, y: 0, out: 0, height: 1 };
const place: Moved = { x: 0, y: 0, out: 0, height: 1 };

/** Where the point (x, y) of a face's front goes; `front`: 0 beside and behind the face. One record for all. */
function moveOnFace(face: number, moves: readonly Move[], x: number, y: number, front: number): Moved {
  let sum = 0;
  let nearest = RESTS;
  place.x = place.y = place.out = place.height = 0;
  for (let i = 0; i < REGIONS.length; i++) {
    const region = REGIONS[i];
    const nx = clampTo(x, region.x, region.wide);
    const ny = clampTo(y, region.y, region.high);
    const d = Math.hypot(x - nx, y - ny);
    one.out = 0;
    one.height = 1;
    moves[i](nx, ny, one);
    const weight = 1 / Math.max(d, 1e-5) ** 2;
    sum += weight;
    place.x += weight * (one.x - nx);
    place.y += weight * (one.y - ny);
    place.out += weight * one.out;
    place.height += weight * (one.height - 1);
    nearest = Math.min(nearest, d);
  }
  const follows = (front * (1 - smoothstep(0, RESTS, nearest))) / sum;
  const shaped = 1 - front * (1 - smoothstep(0, SHAPED, nearest));
  place.x = x + follows * place.x + shaped * x * (faceW(face, y) - 1);
  place.y = y + follows * place.y;
  place.out *= follows;
  place.height = 1 + follows * place.height;
  return place;
}

// ---- a woman's

/** Of the standard head, which is a man's: larger eyes under finer brows, a smaller nose, fuller lips. In steps. */
const FEMALE = {
  eyeS: 2.2,
  eyeY: -0.3,
  browS: -0.8,
  browY: 1.2,
  noseS: -0.5,
  mouthS: 0.6,
  earS: -1.5,
} as const;

function ofSex(k: YoxiData): YoxiData {
  if (!k.sex) return k;
  const own = { ...k };
  for (const key of Object.keys(FEMALE) as (keyof typeof FEMALE)[]) own[key] += FEMALE[key];
  return own;
}

/** How far her jaw is narrower, and her brow less heavy. */
function soften(pos: Float32Array, [first, end]: VertexRange): void {
  for (let o = 3 * first; o < 3 * end; o += 3) {
    const [x, y, z] = [pos[o], pos[o + 1], pos[o + 2]];
    pos[o] = x * (1 - 0.06 * smoothstep(1.635, 1.56, y));
    if (z < 0.03) continue;
    const ridge = smoothstep(1.67, 1.68, y) * smoothstep(1.705, 1.69, y);
    pos[o + 2] = z - 0.6 * ridge * Math.max(0, z - faceZ(0, x, y));
  }
}

// ---- the face

/** `pos`: a copy of the standard body's vertices, without the swelling of painted hair. */
export function designFace(pos: Float32Array, design: YoxiData): void {
  const { head, lips, nose, eye, brow, ear } = FACE_RANGES;
  const k = ofSex(design);
  if (k.sex) soften(pos, head);
  const moves = movesOf(k);
  for (const part of [head, lips, nose, ...eye]) slide(pos, part, k.face, moves);
  for (let v = nose[0]; v < nose[1]; v++) pos[3 * v + 2] -= CORE;
  const relief = frontRelief(pos, k.face);
  brow.forEach((part, i) => {
    shapeBrow(pos, part, k, i === 0 ? 1 : -1, relief);
  });
  ear.forEach((part, i) => {
    shapeEar(pos, part, k, i === 0 ? 1 : -1);
  });
}

const CORE = 0.01; // m that the nose's core lies deeper, or a flat nose would show it

function slide(pos: Float32Array, [first, end]: VertexRange, face: number, moves: readonly Move[]): void {
  for (let o = 3 * first; o < 3 * end; o += 3) {
    const x = pos[o];
    const y = pos[o + 1];
    const z = pos[o + 2];
    const [, rx] = headRing(y);
    const front = smoothstep(0.01, 0.05, z) * (1 - smoothstep(0.7, 0.95, Math.abs(x) / rx));
    if (front === 0) {
      pos[o] = x * faceW(face, y);
      continue;
    }
    const egg = faceZ(0, x, y);
    const to = moveOnFace(face, moves, x, y, front);
    pos[o] = to.x;
    pos[o + 1] = to.y;
    pos[o + 2] = faceZ(face, to.x, to.y) + to.height * (z - egg) + to.out;
  }
}

/** Where the eye of the left side is, for the shader that paints the iris. */
export function eyeOf(design: YoxiData): [x: number, y: number, z: number] {
  const k = ofSex(design);
  const [x, y, z] = EYE.c;
  const to = moveOnFace(k.face, movesOf(k), x, y, 1);
  return [to.x, to.y, faceZ(k.face, to.x, to.y) + z - faceZ(0, x, y)];
}

/** Brows go their own way, and lie on the skin wherever they come to. */
function shapeBrow(
  pos: Float32Array,
  [first, end]: VertexRange,
  k: YoxiData,
  side: 1 | -1,
  relief: Float64Array,
): void {
  const [wide, high, tilt, arch] = STYLE_T.brow[k.brow];
  const [cx, cy] = BROW.c;
  const size = 1 + 0.09 * k.browS;
  const angle = side * RAD * (tilt + 5 * k.browR);
  const half = (BROW.r[0] * size * wide) / STYLE_T.brow[0][0];
  for (let o = 3 * first; o < 3 * end; o += 3) {
    const lift = pos[o + 2] - faceAt(pos[o], pos[o + 1]);
    const dx = ((pos[o] - side * cx) * size * wide) / STYLE_T.brow[0][0];
    const up = arch * size * (1 - Math.min(1, (dx / half) ** 2));
    const dy = ((pos[o + 1] - cy) * size * high) / STYLE_T.brow[0][1] + up;
    const x = side * (cx + 0.0022 * k.browX) + dx * Math.cos(angle) - dy * Math.sin(angle);
    const y = cy + 0.0025 * k.browY + dx * Math.sin(angle) + dy * Math.cos(angle);
    pos[o] = x;
    pos[o + 1] = y;
    pos[o + 2] = skinAt(relief, k.face, x, y) + lift;
  }
}

/** The moved skin in front: x, y and how far it stands out from the egg, vertex by vertex. */
function frontRelief(pos: Float32Array, face: number): Float64Array {
  const [first, end] = FACE_RANGES.head;
  const relief = new Float64Array(3 * (end - first));
  let count = 0;
  for (let o = 3 * first; o < 3 * end; o += 3) {
    if (pos[o + 2] < 0.03) continue;
    relief[count++] = pos[o];
    relief[count++] = pos[o + 1];
    relief[count++] = pos[o + 2] - faceZ(face, pos[o], pos[o + 1]);
  }
  return relief.subarray(0, count);
}

/** How far in front the moved skin lies: the egg, and the relief of the vertices around. */
function skinAt(relief: Float64Array, face: number, x: number, y: number): number {
  let sum = 0;
  let out = 0;
  for (let o = 0; o < relief.length; o += 3) {
    const d2 = (relief[o] - x) ** 2 + (relief[o + 1] - y) ** 2;
    if (d2 > NEAR ** 2) continue;
    const weight = 1 / (d2 + 1e-7) ** 2;
    sum += weight;
    out += weight * relief[o + 2];
  }
  return faceZ(face, x, y) + (sum > 0 ? out / sum : 0);
}

const NEAR = 0.015; // m

const ROOT = 0.0765; // m from the midline to the ear's flat inner side, just under the skin
const UNDER = 0.002; // m under the skin that it stays

/** Its inner side stays on the head, whatever the ear does. */
function shapeEar(pos: Float32Array, [first, end]: VertexRange, k: YoxiData, side: 1 | -1): void {
  const [thick, high, deep, outward, point] = STYLE_T.ear[k.ear];
  const size = 1 + 0.1 * k.earS;
  const [, cy, cz] = EAR.c;
  const up = 0.003 * k.earY;
  for (let o = 3 * first; o < 3 * end; o += 3) {
    const off = Math.max(0, side * pos[o] - ROOT); // m from the head
    const outer = Math.min(1, off / 0.006);
    let y = cy + up + (pos[o + 1] - cy) * high * size;
    let z = cz + (pos[o + 2] - cz) * deep * size;
    const tip = point * size * Math.max(0, (y - cy - up) / (EAR.r[1] * high * size)) ** 3;
    y += tip;
    z -= 0.6 * tip;
    const flare = outward > 0 ? 0.9 * Math.max(0, cz - z) : 0;
    pos[o] = side * (headSide(k.face, y, z) + off * thick * size + outer * (outward + flare));
    pos[o + 1] = y;
    pos[o + 2] = z;
  }
}

/** m from the midline to just under the skin beside the ear. */
function headSide(face: number, y: number, z: number): number {
  const [, rx, rz, cz] = headRing(y);
  const along = Math.min(0.9, Math.abs((z - cz) / rz));
  const wide = faceW(face, y);
  return Math.min(ROOT * wide, rx * wide * Math.sqrt(1 - along * along) - UNDER);
}
