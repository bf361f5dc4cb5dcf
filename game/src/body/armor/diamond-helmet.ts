// diamond-helmet.ts: a helmet of blue blocks around the head, one block thick, open at the face.

import { Vector3 } from 'three';
import { HEADW, hash3, PieceBuilder, paint, voxels } from './piece-builder';
import type { ArmorPieceDef } from './pieces';

const N = [10, 9, 10] as const;
const LOW = new Vector3(-0.1, 1.53, -0.112); // m
const SIZE = new Vector3(0.02, 0.03, 0.023);

const RIM = paint(0x167577);
const GLINT = paint(0xd2fffc);
const BLUES = [0x5ce8ec, 0x3fd6d8, 0x2bbcbe, 0x8ff3f2, 0x22a4a6].map(paint);

/** k 9 is the front, j 8 the top. */
function diaOcc(i: number, j: number, k: number): boolean {
  if (i < 0 || i > 9 || j < 0 || j > 8 || k < 0 || k > 9) return false;
  if (j === 8) return true;
  const side = i === 0 || i === 9;
  if (k === 9) return j >= (side ? 4 : 6);
  if (k === 0) return j >= 2;
  return side && j >= 3;
}

const FACE = 0.03; // m, z: from there on the side blocks leave the face free
const HIDES = 0.006; // m of the outer face: blocks are thick enough for hair

/** Up to where hair gets below, in the direction of (x, z). */
export function rimOfDiamond(x: number, z: number): Vector3 {
  const aside = -LOW.x - HIDES;
  const along = z < 0 ? -LOW.z - HIDES : LOW.z + N[2] * SIZE.z;
  const [toSide, toEnd] = [aside / Math.max(1e-6, Math.abs(x)), along / Math.max(1e-6, Math.abs(z))];
  const missing = z > FACE ? 6 : toSide < toEnd ? 3 : 2; // layers of blocks
  const k = Math.min(toSide, toEnd);
  return new Vector3(k * x, LOW.y + missing * SIZE.y, k * z);
}

export function buildDiamond(): ArmorPieceDef {
  const ab = new PieceBuilder();
  voxels(ab, {
    n: N,
    occ: diaOcc,
    boxOf: (i, j, k) => ({
      c: new Vector3(i + 0.5, j + 0.5, k + 0.5).multiply(SIZE).add(LOW),
      h: [SIZE.x / 2, SIZE.y / 2, SIZE.z / 2],
    }),
    color(i, j, k) {
      if (j < 8 && !diaOcc(i, j - 1, k)) return RIM;
      const r = hash3(i, j, k);
      return r < 0.07 ? GLINT : BLUES[Math.floor(r * BLUES.length)];
    },
    w: () => HEADW,
  });
  return { geo: ab.geometry(), mat: 'voxel' };
}
