// picking.ts: where a ray first meets a body.

import type { Vector3 } from 'three';
import type { Capsule, Particle } from '../shape/body-def';
import type { Creature } from './creature';

export interface Pick {
  t: number; // m
  particle: Particle;
}

export interface BodyPick extends Pick {
  c: Creature;
}

const REACH = 2.2; // m, farther from the root than any part of a person of size 1

export function pick(c: Creature, o: Vector3, d: Vector3, maxT: number): Pick | null {
  const { def, rag } = c;
  const { x, detached, pickOff } = rag;
  if (!rag.anyCut && !passesBy(c, o, d, maxT)) return null;
  let best = -1;
  let least = maxT;
  for (let i = 0; i < def.PICK_CAPSULES.length; i++) {
    if (pickOff[i]) continue;
    const capsule = def.PICK_CAPSULES[i];
    const a = capsule[0];
    const b = capsule[1];
    // A piece that lies on or beside the body wins over it.
    const onPiece = detached[a] > 0 && detached[b] > 0;
    let t = rayCapsule(o, d, x, capsule, onPiece);
    if (t === null) continue;
    if (onPiece) t = Math.max(0, t - 0.15);
    if (t >= least) continue;
    least = t;
    best = i;
  }
  if (best < 0) return null;
  const [a, b] = def.PICK_CAPSULES[best];
  const nearB = squaredGap(o, d, least, x, b) < squaredGap(o, d, least, x, a); // a closure would cost every miss
  return { t: least, particle: nearB ? b : a };
}

/** The body that a ray meets first, within `maxT` m. */
export function nearestBody(
  creatures: readonly Creature[],
  o: Vector3,
  d: Vector3,
  maxT: number,
): BodyPick | null {
  let body: Creature | null = null;
  let first: Pick | null = null;
  for (let n = 0; n < creatures.length; n++) {
    const found = creatures[n].pick(o, d, first?.t ?? maxT);
    if (!found) continue;
    body = creatures[n];
    first = found;
  }
  return body && first && { c: body, t: first.t, particle: first.particle };
}

const SCATTERED = 30; // m from the root at which severed parts may lie
/** m of skin from the nearest particle, at most, for each m of `reach`: 0.15 in people of any build and pose, 0.3 in animals. */
const FLESH = { human: 0.25, animal: 0.4 };

/**
 * Whether a ray of `limit` m comes near a body: a cheap question before a trace through its skin, which takes a hundred
 * times as long. First the ball round all of it, then its particles. `d`: a unit vector.
 */
export function mayMeet(c: Creature, o: Vector3, d: Vector3, limit: number): boolean {
  const { x } = c.rag;
  const { ROOT, reach, kind } = c.def;
  const i = 3 * ROOT;
  const r = c.cutMask ? SCATTERED : reach;
  const rx = x[i] - o.x;
  const ry = x[i + 1] - o.y;
  const rz = x[i + 2] - o.z;
  const along = rx * d.x + ry * d.y + rz * d.z;
  if (along < -r || along > limit + r) return false;
  if (rx * rx + ry * ry + rz * rz - along * along > r * r) return false;
  const flesh = reach * (kind === 'human' ? FLESH.human : FLESH.animal);
  for (let o3 = 0; o3 < x.length; o3 += 3) {
    const px = x[o3] - o.x;
    const py = x[o3 + 1] - o.y;
    const pz = x[o3 + 2] - o.z;
    const t = px * d.x + py * d.y + pz * d.z;
    if (t >= -flesh && t <= limit + flesh && px * px + py * py + pz * pz - t * t <= flesh * flesh)
      return true;
  }
  return false;
}

function passesBy({ def, rag: { x } }: Creature, o: Vector3, d: Vector3, maxT: number): boolean {
  const reach = REACH * Math.max(1, def.scale ?? 1);
  const r = 3 * def.ROOT;
  const t = (x[r] - o.x) * d.x + (x[r + 1] - o.y) * d.y + (x[r + 2] - o.z) * d.z;
  return t > -reach && t < maxT + reach && squaredGap(o, d, t, x, def.ROOT) < reach ** 2;
}

/** Between the ray's point at t and particle i, m2. */
function squaredGap(o: Vector3, d: Vector3, t: number, x: Float32Array, i: Particle): number {
  const q = 3 * i;
  return (o.x + d.x * t - x[q]) ** 2 + (o.y + d.y * t - x[q + 1]) ** 2 + (o.z + d.z * t - x[q + 2]) ** 2;
}

/**
 * Where a ray enters a capsule, m; null where it misses or has the capsule behind it. 0 from inside. `eased`: a thicker
 * one, easier to aim at. Takes the sphere round the point of the axis that comes nearest to the ray: exact for its sides.
 */
export function rayCapsule(
  o: Vector3,
  d: Vector3,
  x: Float32Array,
  { 0: a, 1: b, 2: radius }: Capsule, // as a list, or passed alone, each radius would be put on the heap
  eased = false,
): number | null {
  const r = eased ? 1.5 * radius + 0.02 : radius;
  const i = 3 * a;
  const j = 3 * b;
  const wx = o.x - x[i];
  const wy = o.y - x[i + 1];
  const wz = o.z - x[i + 2];
  let ux = x[j] - x[i];
  let uy = x[j + 1] - x[i + 1];
  let uz = x[j + 2] - x[i + 2];
  const length = Math.sqrt(ux * ux + uy * uy + uz * uz); // Math.hypot would cost 60 bytes a call
  const dw = d.x * wx + d.y * wy + d.z * wz;
  let e = 0; // m along the axis, beside the ray's start
  let s = 0; // and beside the ray
  if (length >= 1e-5) {
    ux /= length;
    uy /= length;
    uz /= length;
    const du = d.x * ux + d.y * uy + d.z * uz;
    e = ux * wx + uy * wy + uz * wz;
    const den = 1 - du * du;
    s = Math.min(length, Math.max(0, den < 1e-6 ? e : (e - du * dw) / den));
  }
  let t = s * (ux * d.x + uy * d.y + uz * d.z) - dw;
  if (t < 0) {
    t = 0;
    s = Math.min(length, Math.max(0, e));
  }
  const gx = wx + d.x * t - ux * s;
  const gy = wy + d.y * t - uy * s;
  const gz = wz + d.z * t - uz * s;
  const d2 = gx * gx + gy * gy + gz * gz;
  return d2 > r * r ? null : Math.max(0, t - Math.sqrt(r * r - d2));
}
