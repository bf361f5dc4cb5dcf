// chainmail.ts: a shirt of grey blocks with short sleeves.

import { Vector3 } from 'three';
import { smoothstep } from '../../core/maths';
import { B } from '../skeleton/bones';
import { hash3, PieceBuilder, paint, voxels } from './piece-builder';
import type { ArmorPieceDef } from './pieces';
import { torsoW } from './torso';

/**
 * Block i spans from low + i * size to low + (i + 1) * size on its axis.
 */
interface Grid {
  n: readonly [number, number, number];
  low: Vector3; // m
  size: Vector3; // m, of a block
}

/**
 * Ten blocks of 39.6 mm reach from -0.198 to 0.198 m, so the shirt is symmetrical in x.
 */
const CHN: Grid = {
  n: [10, 13, 6],
  low: new Vector3(-0.198, 0.97, -0.142),
  size: new Vector3(0.0396, 0.04, 0.049),
};
/**
 * The left sleeve. Its top is at 1.25 + 6 * 0.04 = 1.49 m, level with that of the torso.
 */
const ARM: Grid = { n: [4, 6, 4], low: new Vector3(0.128, 1.25, -0.1), size: new Vector3(0.035, 0.04, 0.04) };

const TRIM = paint(0xc4c6c8);
const GAPS = [paint(0x4b4d50), paint(0x55585b)]; // between rings
const LINKS = [paint(0xa9abad), paint(0x9b9d9f), paint(0xb4b6b8)];

const inside = ([ni, nj, nk]: Grid['n'], i: number, j: number, k: number): boolean =>
  i >= 0 && i < ni && j >= 0 && j < nj && k >= 0 && k < nk;

/** Walls, and a top with a hole for the neck. */
function chnOcc(i: number, j: number, k: number): boolean {
  // Must come first: the wall test below looks at i and k alone and would find blocks above and
  // below the grid.
  if (!inside(CHN.n, i, j, k)) return false;
  if (j === 12) return !(i >= 3 && i <= 6 && k >= 1 && k <= 4);
  return i === 0 || i === 9 || k === 0 || k === 5;
}

/**
 * A tube with a closed top layer at the shoulder and an open lower end; its hollow is two by two
 * blocks.
 */
function armOcc(i: number, j: number, k: number): boolean {
  return inside(ARM.n, i, j, k) && (j === 5 || i === 0 || i === 3 || k === 0 || k === 3);
}

function chainColor(i: number, j: number, k: number) {
  const r = hash3(i, j, k);
  if (j === 0) return TRIM;
  // Gaps lie in odd layers at every other block: (0, 1, 1) is one, (0, 2, 1) and (1, 1, 1) are
  // links.
  if ((i + k) % 2 === 1 && j % 2 === 1) return GAPS[r < 0.5 ? 0 : 1];
  if (r < 0.33) return LINKS[0];
  return r < 0.66 ? LINKS[1] : LINKS[2];
}

const boxIn =
  ({ low, size }: Grid, side = 1) =>
  (i: number, j: number, k: number) => {
    const c = new Vector3(i + 0.5, j + 0.5, k + 0.5).multiply(size).add(low);
    // Only the centre changes sides; half sizes stay positive. The innermost sleeve blocks sit at
    // x 0.1455 and -0.1455.
    c.x *= side;
    return { c, h: [size.x / 2, size.y / 2, size.z / 2] as const };
  };

export function buildChainmail(): ArmorPieceDef {
  const ab = new PieceBuilder();
  voxels(ab, { n: CHN.n, occ: chnOcc, boxOf: boxIn(CHN), color: chainColor, w: torsoW });
  for (const side of [1, -1]) {
    const arm = side > 0 ? B.UPARM1_L : B.UPARM1_R;
    voxels(ab, {
      n: ARM.n,
      occ: armOcc,
      boxOf: boxIn(ARM, side),
      // Adding 5 to j also keeps the trim colour, which belongs to j 0, off the sleeve's lower
      // end.
      color: (i, j, k) => chainColor(i + 3, j + 5, k), // goes on with the torso's pattern
      w({ y }) {
        // The chest's share grows from 0 at 1.4 m to a half at 1.48 m; at 1.44 m it is 0.25, with
        // 0.75 for the arm. Both always add up to 1.
        const t = 0.5 * smoothstep(1.4, 1.48, y);
        return [
          [arm, 1 - t],
          [B.CHEST, t],
        ];
      },
      mirrored: side < 0,
    });
  }
  return { geo: ab.geometry(), mat: 'voxel' };
}
