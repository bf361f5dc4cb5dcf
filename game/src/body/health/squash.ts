// squash.ts: bones crushed out of shape. Only the drawing knows: collision and shots keep the whole body.

import { Matrix4, Vector3 } from 'three';
import { worldDirToBone, worldToBone } from '../creature/bone-space';
import type { Creature } from '../creature/creature';
import type { SkinBone } from '../shape/body-def';

const FLATTER = 0.02; // least change worth a new matrix
const SPREAD = 0.16; // sideways, of what the flattening takes

const local = new Float32Array(3);

/**
 * Flattens what hangs on a bone to the share k of its thickness along a world direction, about a world point. A bone
 * only ever gets flatter; returns whether it did.
 */
export function addSquash(c: Creature, bone: SkinBone, center: Vector3, axis: Vector3, k: number): boolean {
  c.squash ??= [];
  const known = c.squash.find((s) => s.bone === bone);
  if (known && known.k <= k + FLATTER) return false;

  const at = new Vector3().fromArray(worldToBone(c, bone, center.x, center.y, center.z, local));
  const n = new Vector3().fromArray(worldDirToBone(c, bone, axis.x, axis.y, axis.z, local)).normalize();
  const M = flattening(at, n, k);
  if (known) Object.assign(known, { M, k });
  else c.squash.push({ bone, M, k });
  return true;
}

/** S = wide I + (k - wide) n nT about the centre c, so the shift is c - S c. */
function flattening(c: Vector3, n: Vector3, k: number): Matrix4 {
  const wide = 1 + (1 - k) * SPREAD;
  const f = k - wide;
  const S = new Matrix4().set(
    ...[wide + f * n.x * n.x, f * n.x * n.y, f * n.x * n.z, 0],
    ...[f * n.x * n.y, wide + f * n.y * n.y, f * n.y * n.z, 0],
    ...[f * n.x * n.z, f * n.y * n.z, wide + f * n.z * n.z, 0],
    ...[0, 0, 0, 1],
  );
  return S.setPosition(c.clone().sub(c.clone().applyMatrix4(S)));
}
