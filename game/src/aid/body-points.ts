// body-points.ts: places on a patient's body where hands and things belong.

import { Vector3 } from 'three';
import { restToWorld, worldDirToRest, worldToRest } from '../body/creature/bone-space';
import type { Creature } from '../body/creature/creature';
import { chestOf, rootOf } from '../body/creature/points';
import { traceSkin } from '../body/health/skin-crossings';
import type { SkinBone } from '../body/shape/body-def';
import { P } from '../body/skeleton/particles';

/** The chest's place and axes: out of the breastbone, toward the head, toward the body's left. */
export interface Chest {
  readonly pos: Vector3;
  readonly fwd: Vector3;
  readonly up: Vector3;
  readonly side: Vector3;
}

export const newChest = (): Chest => ({
  pos: new Vector3(),
  fwd: new Vector3(),
  up: new Vector3(),
  side: new Vector3(),
});

export function chest(c: Creature, out: Chest): Chest {
  const { def, rag } = c;
  const { pos, fwd, up, side } = out;
  chestOf(c, pos);
  if (def.kind === 'human') {
    fwd.fromArray(rag.frames, 16 * def.CHEST_BONE + 8).normalize();
    up.fromArray(rag.frames, 16 * def.CHEST_BONE + 4).normalize();
  } else {
    fwd.set(0, 1, 0);
    rootOf(c, up).sub(pos).negate().setY(0).normalize();
  }
  side.crossVectors(up, fwd).normalize();
  return out;
}

/** Of a person's arms that are still there, the one within reach. */
export function elbowNear({ rag: { x, detached } }: Creature, { x: px, z: pz }: Vector3): number {
  const far = (i: number) => (detached[i] ? 1000 : 0) + Math.hypot(x[3 * i] - px, x[3 * i + 2] - pz);
  return far(P.ELB_R) < far(P.ELB_L) ? P.ELB_R : P.ELB_L;
}

/** A point of the skin that moves with its bone. */
export interface SkinPoint {
  readonly bone: SkinBone;
  readonly rest: Float32Array;
  readonly out: Float32Array; // outward, at rest
}

const REACH = 0.4; // m

/** Where a ray from outside first meets the skin; null when it passes the body. Severed parts don't count. */
export function skinPoint(c: Creature, at: Vector3, outward: Vector3): SkinPoint | null {
  const o = at.clone().addScaledVector(outward, REACH / 2);
  const hits = traceSkin(c, o.x, o.y, o.z, -outward.x, -outward.y, -outward.z, REACH);
  const hit = hits.find(({ entry, bone }) => entry && !c._onPiece(bone));
  if (!hit) return null;
  o.addScaledVector(outward, -hit.t);
  const { bone, nx, ny, nz } = hit;
  return {
    bone,
    rest: worldToRest(c, bone, o.x, o.y, o.z, new Float32Array(3)),
    out: worldDirToRest(c, bone, nx, ny, nz, new Float32Array(3)),
  };
}

const point = new Float32Array(3);
const tip = new Float32Array(3);

/** Where it is now, and which way it faces. */
export function followSkin(c: Creature, { bone, rest, out }: SkinPoint, pos: Vector3, normal: Vector3): void {
  restToWorld(c, bone, rest[0], rest[1], rest[2], point);
  restToWorld(c, bone, rest[0] + out[0], rest[1] + out[1], rest[2] + out[2], tip);
  pos.fromArray(point);
  normal.fromArray(tip).sub(pos).normalize();
}
