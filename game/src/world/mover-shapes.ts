// mover-shapes.ts: where a ray or a ball meets a single mover. Most are boxes; those with a `sphere` are balls.

import { Quaternion, Vector3 } from 'three';
import type { Mover } from './movers';

const MISSES = Number.POSITIVE_INFINITY;

const local = new Vector3();
const way = new Vector3();
const nearest = new Vector3();
const back = new Quaternion();

/** Where a ray from outside enters it, m; Infinity where it doesn't within `maxT`. Writes the normal there. */
export function rayMover(m: Mover, o: Vector3, d: Vector3, maxT: number, outN: Vector3): number {
  return m.sphere > 0 ? rayBall(m, o, d, maxT, outN) : rayOBB(m, o, d, maxT, outN);
}

function rayBall({ pos, sphere: r }: Mover, o: Vector3, d: Vector3, maxT: number, outN: Vector3): number {
  const ahead = -local.subVectors(o, pos).dot(d);
  const in2 = r * r - (local.lengthSq() - ahead * ahead);
  if (in2 < 0) return MISSES;
  const t = ahead - Math.sqrt(in2);
  if (t < 0 || t > maxT) return MISSES;
  outN.copy(local).addScaledVector(d, t).divideScalar(r);
  return t;
}

/** `rayMover` for its box alone. */
export function rayOBB(m: Mover, o: Vector3, d: Vector3, maxT: number, outN: Vector3): number {
  local.subVectors(o, m.pos);
  const ahead = -local.dot(d);
  if (ahead < -m.rad || ahead > maxT + m.rad || local.lengthSq() - ahead * ahead > m.rad ** 2) return MISSES;
  back.copy(m.quat).conjugate();
  local.applyQuaternion(back);
  way.copy(d).applyQuaternion(back);
  let enter = Number.NEGATIVE_INFINITY;
  let leave = maxT;
  let side = 0;
  for (let axis = 0; axis < 3; axis++) {
    const at = local.getComponent(axis);
    const along = way.getComponent(axis);
    const half = m.half.getComponent(axis);
    if (Math.abs(along) < 1e-9) {
      if (Math.abs(at) > half) return MISSES;
      continue;
    }
    const near = (-Math.sign(along) * half - at) / along;
    if (near > enter) {
      enter = near;
      side = axis;
    }
    leave = Math.min(leave, (Math.sign(along) * half - at) / along);
  }
  if (enter < 0 || enter > leave) return MISSES; // 0: the last step ended on its face
  outN.setScalar(0).setComponent(side, -Math.sign(way.getComponent(side)));
  outN.applyQuaternion(m.quat);
  return enter;
}

/** How deep a ball of radius r is in it, m; 0 when they don't touch. Writes the way out. */
export function ballInMover(m: Mover, x: number, y: number, z: number, r: number, outN: Vector3): number {
  local.set(x - m.pos.x, y - m.pos.y, z - m.pos.z);
  const reach = (m.sphere || m.rad) + r;
  const far2 = local.lengthSq();
  if (far2 >= reach * reach) return 0;
  if (m.sphere > 0) {
    const far = Math.sqrt(far2);
    if (far > 0) outN.copy(local).divideScalar(far);
    else outN.set(0, 1, 0);
    return reach - far;
  }
  local.applyQuaternion(back.copy(m.quat).conjugate());
  nearest.copy(local).clamp(outN.copy(m.half).negate(), m.half);
  const away = outN.subVectors(local, nearest).length();
  if (away > 1e-6) {
    outN.divideScalar(away).applyQuaternion(m.quat);
    return Math.max(0, r - away);
  }
  return r + outOfBox(m, outN);
}

/** From `local` inside the box to its nearest face, m. */
function outOfBox({ half, quat }: Mover, outN: Vector3): number {
  let side = 0;
  let least = MISSES;
  for (let axis = 0; axis < 3; axis++) {
    const way = half.getComponent(axis) - Math.abs(local.getComponent(axis));
    if (way >= least) continue;
    least = way;
    side = axis;
  }
  outN.setScalar(0).setComponent(side, local.getComponent(side) < 0 ? -1 : 1);
  outN.applyQuaternion(quat);
  return least;
}
