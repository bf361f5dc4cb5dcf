// pads.ts: the pads of a defibrillator: soft stickers that take the shape of the chest they lie on, head end up.

import { type BufferGeometry, Matrix4, Mesh, Vector3 } from 'three';
import type { Creature } from '../body/creature/creature';
import { traceSkin } from '../body/health/skin-crossings';
import { followSkin, type SkinPoint } from './body-points';
import { PAD } from './props/devices';

const FROM = 0.08; // m over the middle, from where the skin beside it is felt for
const OVER = 0.002; // m over the skin: between its points that bulges
const DEEPEST = 0.035; // m: no pad bends round an edge

const across = new Vector3();
const along = new Vector3();
const normal = new Vector3();
const from = new Vector3();
const basis = new Matrix4();

/** Turns its printed face outward, and the print's head towards `headwards`. */
export function turnPad({ quaternion }: Mesh, outward: Vector3, headwards: Vector3): void {
  along.copy(headwards).addScaledVector(outward, -headwards.dot(outward)).normalize().negate();
  across.crossVectors(outward, along);
  quaternion.setFromRotationMatrix(basis.makeBasis(across, outward, along));
}

/** Bends it over the skin round its place. */
export function mouldPad(pad: Mesh, c: Creature, spot: SkinPoint, headwards: Vector3): void {
  followSkin(c, spot, pad.position, normal);
  turnPad(pad, normal, headwards);
  const { wide, long, columns, rows } = PAD;
  const heights: number[] = [];
  for (let j = 0; j <= rows; j++) {
    for (let i = 0; i <= columns; i++) {
      from
        .copy(pad.position)
        .addScaledVector(across, wide * (i / columns - 0.5))
        .addScaledVector(along, long * (j / rows - 0.5))
        .addScaledVector(normal, FROM);
      const [skin] = traceSkin(c, from.x, from.y, from.z, -normal.x, -normal.y, -normal.z, FROM + DEEPEST);
      heights.push(skin ? FROM - skin.t + OVER : -DEEPEST);
    }
  }
  eachSheet(pad, (sheet) => bend(sheet, heights));
}

export const disposePad = (pad: Mesh): void => eachSheet(pad, (sheet) => sheet.dispose());

/** The pad itself, and the print on it. */
function eachSheet(pad: Mesh, use: (sheet: BufferGeometry) => void): void {
  pad.traverse((part) => {
    if (part instanceof Mesh) use(part.geometry);
  });
}

/** Its vertices stand on the same grid as the heights. */
function bend(sheet: BufferGeometry, heights: readonly number[]): void {
  const { wide, long, columns, rows } = PAD;
  const { position } = sheet.attributes;
  for (let n = 0; n < position.count; n++) {
    const i = Math.round((position.getX(n) / wide + 0.5) * columns);
    const j = Math.round((position.getZ(n) / long + 0.5) * rows);
    position.setY(n, position.getY(n) + heights[j * (columns + 1) + i]);
  }
  position.needsUpdate = true;
  sheet.computeVertexNormals();
  sheet.computeBoundingSphere();
}
