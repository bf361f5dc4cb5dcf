// trunk.ts: how an animal holds its trunk: low enough for its legs to reach, along the ground, bent into a turn, arched and
// stretched in a gallop, lame, breathing, or flat on the ground where legs no longer carry it.

import { approach, clamp, clamp01, FRACTION } from '../../../core/maths';
import type { Particle } from '../../shape/body-def';
import { Q } from '../quadruped/particles';
import type { QuadLoco } from './quad-loco';
import { legPhase, type Stride } from './stride';

const TRUNK: readonly Particle[] = [
  ...[Q.PELVIS, Q.HIP_L, Q.HIP_R, Q.LUMBAR, Q.CHEST, Q.SHO_L, Q.SHO_R, Q.NECK, Q.TAIL],
];

const SHOULDERS = [Q.CHEST, Q.SHO_L, Q.SHO_R] as const;

const STRETCHED = 0.985; // of a leg's length, used in a full step
const BOWS = 0.34; // x the height, that the shoulders sink until the muzzle is on the ground
const SQUATS = 0.1; // and the hips

/** The trunk of this frame. */
const held = {
  archFront: FRACTION, // rad, nose down, about the loins
  archHind: FRACTION, // rad, rump under the body
  pitch: FRACTION, // rad, nose down
  roll: FRACTION, // rad, left side up
  low: FRACTION, // m, of the loins
};

export function placeTrunk(loco: QuadLoco, stride: Stride, dt: number): void {
  const { def, Z, out, root, _f, _l } = loco;
  const { REST } = def;
  hold(loco, stride, dt);

  const { archFront, archHind, pitch, roll, low } = held;
  const sa = Math.sin(archFront);
  const ca = Math.cos(archFront);
  const sh = Math.sin(archHind);
  const ch = Math.cos(archHind);
  const sp = Math.sin(pitch);
  const cp = Math.cos(pitch);
  const sb = Math.sin(loco._bend);
  const cb = Math.cos(loco._bend);
  const loins = REST[3 * Q.LUMBAR + 1];
  const loinsZ = REST[3 * Q.LUMBAR + 2];
  for (let n = 0; n < TRUNK.length; n++) {
    const i = TRUNK[n];
    const front = REST[3 * i + 2] > loinsZ;
    let x = REST[3 * i];
    let y = REST[3 * i + 1] - loins;
    let z = REST[3 * i + 2] - loinsZ;
    const dy = y;
    if (front) {
      y = dy * ca - z * sa;
      z = z * ca + dy * sa;
    } else {
      y = dy * ch + z * sh;
      z = z * ch - dy * sh;
    }
    const dx = x;
    x = dx * cb + Math.abs(z) * sb; // both ends come round to the inside of the turn
    z = z * cb - (front ? dx : -dx) * sb;
    y += x * roll;
    const up = y;
    y = up * cp - z * sp;
    z = z * cp + up * sp;
    const o = 3 * i;
    out[o] = root.x + x * _l.x + (z + loinsZ) * _f.x;
    out[o + 1] = root.y + loins + y - low;
    out[o + 2] = root.z + x * _l.z + (z + loinsZ) * _f.z;
  }
  breathe(loco, dt);
  if (stride.moving) limp(loco, stride, Z.H);
  wag(loco, stride, dt);
}

/** Works out the heights of shoulders and hips, and what bends in between. */
function hold(loco: QuadLoco, stride: Stride, dt: number): void {
  const { Z, crouch, drag, feet, headDown, weak, _gallop } = loco;
  const { H, len } = Z;
  const step = stride.moving ? Math.min(0.5 * stride.pace * stride.stance, stride.reach) : 0; // m
  const follows = approach(6, dt);
  loco._bow += (clamp01(headDown / 0.85) - loco._bow) * approach(2.2, dt);
  loco._duck += (crouch - loco._duck) * approach(7, dt);
  const lowered = loco._duck * 0.12 * H + _gallop * 0.04 * H + weak * 0.05 * H;
  const deeper = (step * Math.abs(loco._frontGround - loco._hindGround)) / len; // m, of a step down a slope
  let front = sinkFor(feet[0].length, feet[0].high + deeper, step);
  let hind = Math.max(sinkFor(feet[2].length, feet[2].high + deeper, step), 0.4 * front);
  if (drag[0] && drag[1]) {
    front = 0.7 * feet[0].high;
    hind = 0.1 * feet[2].high;
  } else if (drag[2] && drag[3]) {
    front = 0.15 * feet[0].high;
    hind = 0.75 * feet[2].high;
  } else if (drag.includes(true)) {
    front = 0.45 * feet[0].high;
    hind = 0.45 * feet[2].high;
  }
  loco._frontLow += (front + lowered - loco._frontLow) * follows;
  loco._hindLow += (hind + lowered - loco._hindLow) * follows;

  const shoulders = loco._frontGround - loco.root.y - loco._frontLow - loco._bow * BOWS * H;
  const hips = loco._hindGround - loco.root.y - loco._hindLow - loco._bow * SQUATS * H;
  held.pitch = Math.asin(clamp((hips - shoulders) / len, -0.9, 0.9));

  const gathers = -Math.sin(2 * Math.PI * loco.phase) * _gallop; // the hind paws reach under the body
  const arch = (H < 0.8 ? 0.24 : 0.16) * gathers;
  held.archHind = arch;
  held.archFront = 0.6 * arch;
  const rise = 0.2 * len * (Math.sin(arch) + Math.sin(0.6 * arch)); // the ends sink, the loins rise
  held.low = -(hips + shoulders) / 2 - bob(loco, stride) - rise;
  const into = clamp(0.14 * loco.turn * Math.sqrt(H), -0.2, 0.2);
  loco._bend += (into - loco._bend) * approach(5, dt);
  held.roll = FRACTION;
  for (let i = 0; i < 4; i++) held.roll += 0.25 * loco.carry[i] * feet[i].side;
}

/** m, that the top of a leg must sink for a step of so many metres ahead or back. */
function sinkFor(length: number, high: number, step: number): number {
  const reach = (STRETCHED * length) ** 2 - step ** 2;
  return Math.max(0, high - Math.sqrt(Math.max(0, reach)));
}

/** m: the body rises over the standing leg of a walk, and sinks on it in a trot or gallop. */
function bob({ gait, Z }: QuadLoco, { moving, bob: upright }: Stride): number {
  if (!moving) return 0;
  return (gait === 'walk' ? 0.012 * (upright - 0.6) : -0.025 * (upright - 0.4)) * (Z.H / 0.56);
}

function breathe(loco: QuadLoco, dt: number): void {
  const { exertion, out, Z } = loco;
  loco._breath = (loco._breath + dt * (0.3 + 0.9 * exertion)) % 1;
  const rise = Math.sin(2 * Math.PI * loco._breath) * 0.02 * Z.rt * (1 + exertion);
  for (let n = 0; n < SHOULDERS.length; n++) out[3 * SHOULDERS[n] + 1] += rise;
}

/** The head nods up while a sore foreleg carries; a hip is hiked over a sore hind leg. */
function limp(loco: QuadLoco, { air }: Stride, H: number): void {
  const { carry, drag, feet, legCap, out } = loco;
  let nod = 0;
  let hips = 0;
  for (let i = 0; i < 4; i++) {
    if (carry[i] > 0.5 || drag[i] || legCap[i] >= 0.85) continue;
    const sore = Math.min(1, (0.85 - legCap[i]) / 0.5);
    const carries = feet[i].swing ? 0 : Math.sin(Math.PI * clamp01((legPhase(loco, i) - air) / (1 - air)));
    if (i < 2) {
      nod += sore * (carries - 0.35);
      continue;
    }
    out[3 * (i === 2 ? Q.HIP_L : Q.HIP_R) + 1] += sore * carries * 0.045 * H;
    hips += sore * carries;
  }
  out[3 * Q.PELVIS + 1] += hips * 0.02 * H;
  for (let n = 0; n < SHOULDERS.length; n++) out[3 * SHOULDERS[n] + 1] += nod * 0.03 * H;
  out[3 * Q.NECK + 1] += nod * 0.07 * H;
}

/** In a gallop the tail is held still. */
function wag(loco: QuadLoco, { moving }: Stride, dt: number): void {
  const { out, Z, _gallop, _l } = loco;
  loco._wag = (loco._wag + dt * (moving ? 4 : 1.2)) % (2 * Math.PI);
  loco._wagFar += ((moving ? 0.06 : 0.03) - loco._wagFar) * approach(3, dt);
  const aside = Math.sin(loco._wag) * loco._wagFar * Z.H * (1 - _gallop);
  out[3 * Q.TAIL] += aside * _l.x;
  out[3 * Q.TAIL + 2] += aside * _l.z;
}

const SWAYED = [...TRUNK, Q.HEAD, Q.SNOUT, Q.CROWN];

/** Of a hit: the whole trunk, not the legs. */
export function sway(loco: QuadLoco, dt: number): void {
  const { hitDir, hitV, out } = loco;
  if (hitV <= 0.001) return;
  for (const i of SWAYED) {
    out[3 * i] += hitDir.x * hitV;
    out[3 * i + 1] -= 0.5 * hitV;
    out[3 * i + 2] += hitDir.z * hitV;
  }
  loco.hitV *= Math.exp(-6 * dt);
}
