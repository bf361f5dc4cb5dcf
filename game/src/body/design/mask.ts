// mask.ts: a square of paper taped over a face.

import {
  type BufferGeometry,
  Float32BufferAttribute,
  type Material,
  Matrix4,
  PlaneGeometry,
  Uint16BufferAttribute,
} from 'three';
import { S } from '../../core/settings';
import type { Creature } from '../creature/creature';
import { FACE_RANGES } from '../shape/human-mesh';
import type { MeshBody } from '../shape/mesh-body';
import { B } from '../skeleton/bones';
import { yoxiPhotoMat } from './photo';
import { wornMesh } from './worn-mesh';

const SIDE = 0.25; // m
const AT = { y: 1.665, z: 0.128 }; // m
const CLEAR = 0.004; // m before the tip of the nose

let shared: BufferGeometry | undefined;

/** In the rest pose of the body, as all that is worn. */
export function maskGeometry(): BufferGeometry {
  if (shared) return shared;
  const bones = [0, 1, 2, 3].flatMap(() => [B.HEAD, 0, 0, 0]);
  const weights = [0, 1, 2, 3].flatMap(() => [1, 0, 0, 0]);
  shared = new PlaneGeometry(SIDE, SIDE)
    .translate(0, AT.y, AT.z)
    .setAttribute('skinIndex', new Uint16BufferAttribute(bones, 4))
    .setAttribute('skinWeight', new Float32BufferAttribute(weights, 4));
  return shared;
}

/** m that the paper has to be further in front, or a long nose would pierce it. */
export function maskShift({ pos }: MeshBody): number {
  const [first, end] = FACE_RANGES.head;
  let tip = 0;
  for (let v = first; v < end; v++) tip = Math.max(tip, pos[3 * v + 2]);
  return Math.max(0, tip + CLEAR - AT.z);
}

/** Does nothing for who wears none, or whose mask is gone. */
export function yoxiMaskOn(c: Creature): void {
  if (c.yoxiMask || c.yoxiMaskGone) return;
  const material = c.yoxiMaskMat ?? (c.yoxiData?.mask ? yoxiPhotoMat() : null);
  if (!material) return;
  c.yoxiMaskMat = material;
  const place = new Matrix4().makeTranslation(0, 0, maskShift(c.def.BODY));
  c.yoxiMask = wornMesh(c, maskGeometry(), material, place);
  c.yoxiMask.castShadow = S.fx.npcShadows;
}

/** Another mask, or with null the person's own again. */
export function yoxiMaskSwap(c: Creature, material: Material | null): void {
  if (material && c._mask0 === undefined) c._mask0 = c.yoxiMaskMat ?? null;
  yoxiMaskOff(c);
  if (material) c.yoxiMaskMat = material;
  else if (c._mask0 !== undefined) {
    c.yoxiMaskMat = c._mask0;
    c._mask0 = undefined;
  }
  yoxiMaskOn(c);
}

/** `gone`: it never comes back. */
export function yoxiMaskOff(c: Creature, gone = false): void {
  if (c.yoxiMask) c.world.scene.remove(c.yoxiMask);
  c.yoxiMask = null;
  if (gone) c.yoxiMaskGone = true;
}
