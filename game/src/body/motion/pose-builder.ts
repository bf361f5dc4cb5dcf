// pose-builder.ts: the tools that whole-body poses are bent with. A pose holds the main particles in the body's own
// axes: +X its left, +Y up, +Z forward, m. Sides: 1 left, -1 right.

import { Vector3 } from 'three';
import type { Particle } from '../shape/body-def';
import { NP, P, RADIUS, REST } from '../skeleton/particles';
import { ik, LIMB_LEN } from './limb-ik';
import { load, save } from './turn';

export type Pose = Float32Array;
export type Side = 1 | -1;
export type Vec = readonly [x: number, y: number, z: number];

export const SIDES: readonly Side[] = [1, -1];
export const MAIN = 24; // particles of a pose

export const HEADS: readonly Particle[] = [P.HEAD, P.FACE];
export const UPPER: readonly Particle[] = [P.SPINE, P.CHEST, P.NECK, P.SHO_L, P.SHO_R, ...HEADS];
export const TORSO_ALL: readonly Particle[] = [P.PELVIS, P.HIP_L, P.HIP_R, ...UPPER];
const ARMS: readonly Particle[] = [P.ELB_L, P.ELB_R, P.WRI_L, P.WRI_R, P.HAND_L, P.HAND_R];
/** What a seated person leans with. */
export const SIT_UPPER: readonly Particle[] = [...UPPER, ...ARMS];

export const emptyPose = (): Pose => new Float32Array(NP * 3);

/** The particle on the given side, named by its left twin. */
export const sided = (left: Particle, side: number): Particle => (side > 0 ? left : left + 1);

export function put(a: Pose, i: Particle, x: number, y: number, z: number): void {
  a[3 * i] = x;
  a[3 * i + 1] = y;
  a[3 * i + 2] = z;
}

export function shift(a: Pose, set: readonly Particle[], x: number, y: number, z: number): void {
  for (let n = 0; n < set.length; n++) {
    const o = 3 * set[n];
    a[o] += x;
    a[o + 1] += y;
    a[o + 2] += z;
  }
}

/** Writes the pose into the world: turned by yaw, its origin at `root`. */
export function toWorld(a: ArrayLike<number>, root: Vector3, yaw: number, out: Float32Array): void {
  const s = Math.sin(yaw);
  const c = Math.cos(yaw);
  for (let o = 0; o < 3 * MAIN; o += 3) {
    const x = a[o];
    const z = a[o + 2];
    out[o] = root.x + x * c + z * s;
    out[o + 1] = root.y + a[o + 1];
    out[o + 2] = root.z - x * s + z * c;
  }
}

// ---- turning. Pivots are lines parallel to an axis

/** A positive angle raises what lies in front of the pivot. */
export function rotX(a: Pose, set: readonly Particle[], y0: number, z0: number, angle: number): void {
  turn(a, set, 2, 1, z0, y0, angle);
}

/** A positive angle raises the left side. */
export function rotZ(a: Pose, set: readonly Particle[], x0: number, y0: number, angle: number): void {
  turn(a, set, 0, 1, x0, y0, angle);
}

/** A positive angle turns the front to the left. */
export function rotY(a: Pose, set: readonly Particle[], x0: number, z0: number, angle: number): void {
  turn(a, set, 2, 0, z0, x0, angle);
}

/** Turns axis p toward axis q about the point (p0, q0). */
function turn(
  a: Pose,
  set: readonly Particle[],
  p: number,
  q: number,
  p0: number,
  q0: number,
  angle: number,
): void {
  const c = Math.cos(angle);
  const s = Math.sin(angle);
  for (let n = 0; n < set.length; n++) {
    const o = 3 * set[n];
    const dp = a[o + p] - p0;
    const dq = a[o + q] - q0;
    a[o + p] = p0 + dp * c - dq * s;
    a[o + q] = q0 + dq * c + dp * s;
  }
}

/** Nods the head about the neck; a positive angle tips the face up. */
export function tipHead(a: Pose, angle: number): void {
  rotX(a, HEADS, a[3 * P.NECK + 1], a[3 * P.NECK + 2], angle);
}

/** A positive angle turns the face to the left of an upright body. */
export function turnHead(a: Pose, angle: number): void {
  rotY(a, HEADS, a[3 * P.NECK], a[3 * P.NECK + 2], angle);
}

// ---- trunk

/** Height and forward offset of the middle between the hips, standing. */
const HIP_Y = REST[3 * P.HIP_L + 1];
const HIP_Z = REST[3 * P.HIP_L + 2];

/** The standing trunk, leaning forward by `pitch`, with the middle between its hips at (hipY, hipZ). */
export function torsoPitched(a: Pose, pitch: number, hipY: number, hipZ = 0): void {
  for (const i of TORSO_ALL) put(a, i, REST[3 * i], REST[3 * i + 1], REST[3 * i + 2]);
  rotX(a, TORSO_ALL, HIP_Y, HIP_Z, -pitch);
  shift(a, TORSO_ALL, 0, hipY - HIP_Y, hipZ - HIP_Z);
}

// ---- limbs

const from = new Vector3();
const end = new Vector3();
const middle = new Vector3();
const pointing = new Vector3();

/** Bends a leg until its ankle is at (ax, ay, az), the knee toward `pole`. */
export function placeLeg(a: Pose, side: number, ax: number, ay: number, az: number, pole: Vector3): void {
  load(from, a, sided(P.HIP_L, side));
  ik(from, end.set(ax, ay, az), LIMB_LEN.thigh, LIMB_LEN.shin, pole, middle, end);
  save(middle, a, sided(P.KNEE_L, side));
  save(end, a, sided(P.ANK_L, side));
}

/** The same for an arm and its wrist; the fingers point along (hdx, hdy, hdz). */
export function placeArm(
  a: Pose,
  side: number,
  wx: number,
  wy: number,
  wz: number,
  pole: Vector3,
  hdx: number,
  hdy: number,
  hdz: number,
): void {
  layArm(a, side, end.set(wx, wy, wz), pole, pointing.set(hdx, hdy, hdz), 1);
}

/** Moves an arm by the share k from where it is to the wrist target. Works in the world as well. */
export function layArm(
  a: Float32Array,
  side: number,
  wrist: Vector3,
  pole: Vector3,
  fingers: Vector3,
  k: number,
): void {
  load(from, a, sided(P.SHO_L, side));
  ik(from, wrist, LIMB_LEN.upper, LIMB_LEN.fore, pole, middle, end);
  near(a, sided(P.ELB_L, side), middle, k);
  near(a, sided(P.WRI_L, side), end, k);
  near(a, sided(P.HAND_L, side), end.addScaledVector(fingers, LIMB_LEN.hand / (fingers.length() || 1)), k);
}

function near(a: Float32Array, i: Particle, to: Vector3, k: number): void {
  const o = 3 * i;
  a[o] += (to.x - a[o]) * k;
  a[o + 1] += (to.y - a[o + 1]) * k;
  a[o + 2] += (to.z - a[o + 2]) * k;
}

/** Heel and toe about the ankle: first pitched (positive: toes down), then turned to the left by yaw. */
export function placeFoot(a: Pose, side: number, pitch: number, yaw: number): void {
  const ankle = 3 * sided(P.ANK_L, side);
  for (const left of FOOT) {
    const o = 3 * sided(left, side);
    const x = REST[o] - REST[ankle];
    const y = REST[o + 1] - REST[ankle + 1];
    const z = REST[o + 2] - REST[ankle + 2];
    const ahead = z * Math.cos(pitch) + y * Math.sin(pitch);
    a[o] = a[ankle] + x * Math.cos(yaw) + ahead * Math.sin(yaw);
    a[o + 1] = a[ankle + 1] + y * Math.cos(pitch) - z * Math.sin(pitch);
    a[o + 2] = a[ankle + 2] - x * Math.sin(yaw) + ahead * Math.cos(yaw);
  }
}

const FOOT = [P.HEEL_L, P.TOE_L];

const sole = new Vector3();
const shin = new Vector3();

/** Heel and toe about the ankle of a leg that lies: the toes point along `toes`, the sole away from the knee. */
export function layFoot(a: Pose, side: number, toes: Vector3): void {
  const ankle = 3 * sided(P.ANK_L, side);
  toes.normalize();
  shin.fromArray(a, ankle).sub(sole.fromArray(a, 3 * sided(P.KNEE_L, side)));
  sole.copy(shin).addScaledVector(toes, -shin.dot(toes)).normalize();
  for (const left of FOOT) {
    const i = sided(left, side);
    const down = REST[ankle + 1] - REST[3 * i + 1];
    const ahead = REST[3 * i + 2] - REST[ankle + 2];
    end
      .fromArray(a, ankle)
      .addScaledVector(sole, down)
      .addScaledVector(toes, ahead)
      .toArray(a, 3 * i);
  }
}

/** Lets an arm hang from a trunk that leans forward by `pitch`. */
export function armDown(a: Pose, side: Side, pitch: number): void {
  const o = 3 * sided(P.SHO_L, side);
  const hang = (left: Particle, out: number, down: number, ahead: number) =>
    put(a, sided(left, side), a[o] + out * side, a[o + 1] - down, a[o + 2] + ahead);
  hang(P.ELB_L, 0.03, 0.29, -0.02 + 0.05 * pitch);
  hang(P.WRI_L, 0.04, 0.54, 0.03 + 0.1 * pitch);
  hang(P.HAND_L, 0.04, 0.71, 0.05 + 0.12 * pitch);
}

// ---- whole poses

/**
 * Lays a body on the floor, `gap` m over it: first the trunk, then the hips, which are narrower than the shoulders,
 * with the legs. Limbs that would reach below are lifted: resting on a knee that swings over to the other side, a
 * rolling body would float.
 */
export function restOnFloor(a: Pose, gap = 0.004): void {
  const drop = clearance(a, TORSO_ALL);
  for (let i = 0; i < MAIN; i++) a[3 * i + 1] -= drop;
  const sag = clearance(a, HIPS);
  for (const i of HIPS_AND_LEGS) a[3 * i + 1] -= sag;
  a[3 * P.SPINE + 1] -= 0.5 * sag;
  for (let i = 0; i < MAIN; i++) a[3 * i + 1] = Math.max(a[3 * i + 1], RADIUS[i]) + gap;
}

const HIPS: readonly Particle[] = [P.PELVIS, P.HIP_L, P.HIP_R];
const HIPS_AND_LEGS: readonly Particle[] = [
  ...HIPS,
  ...[P.KNEE_L, P.KNEE_R, P.ANK_L, P.ANK_R, P.HEEL_L, P.HEEL_R, P.TOE_L, P.TOE_R],
];

/** m between the floor and the lowest of them. */
const clearance = (a: Pose, parts: readonly Particle[]): number =>
  Math.min(...parts.map((i) => a[3 * i + 1] - RADIUS[i]));

/** A new pose with left and right exchanged. */
export function mirrorPose(a: Pose): Pose {
  const mirrored = emptyPose();
  for (let i = 0; i < MAIN; i++) {
    const twin = i + Math.sign(REST[3 * i]); // left particles stand right before their twins
    put(mirrored, twin, -a[3 * i], a[3 * i + 1], a[3 * i + 2]);
  }
  return mirrored;
}
