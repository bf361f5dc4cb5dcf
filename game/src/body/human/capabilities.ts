// capabilities.ts: what nerves, bones, wounds and burns have left of each limb; and the reaction to a light in the
// eyes.

import { clamp01, FRACTION } from '../../core/maths';
import type { Sides } from '../motion/locomotion';
import { LONG, P } from '../skeleton/particles';
import { armed } from './armed';
import type { Human } from './human';
import { isLiveZombie } from './states';

/** Of the body that is looked at: what reaches its limbs. As arguments, these numbers would be garbage. */
const power = { legs: FRACTION, arms: FRACTION };

const SELDOM = 8; // calls

/** Whoever has no injury is able to do all, but for what heat slowly takes: that is looked up now and then. */
export function caps(h: Human): void {
  const { caps, phys } = h;
  const { cord, nerve, motor } = phys;
  const unhurt = motor >= 1 && phys.injuries.length === 0 && cord.c_high + cord.c_low + cord.t + cord.l === 4;
  if (unhurt && h._able-- > 0) return;
  h._able = unhurt ? SELDOM - 1 : 0;
  power.legs = motor * (cord.c_high * cord.c_low * cord.t * cord.l * (0.4 + 0.6 * nerve.cauda));
  power.arms = motor * (cord.c_high * (0.3 + 0.7 * cord.c_low));
  caps.trunk = Math.min(1, motor * cord.c_high * (0.45 + 0.55 * cord.c_low) * (0.55 + 0.45 * cord.t));
  for (let s = 0; s < 2; s++) {
    leg(h, s);
    arm(h, s);
  }
}

/** How much a leg limps, 0 to 1, that bears so much of its weight. */
export const lameness = (bears: number): number => clamp01((0.9 - bears) / 0.65);

const LEGS = ['legL', 'legR'] as const;
const ARMS = ['armL', 'armR'] as const;

function leg(h: Human, s: number): void {
  const { caps, marks, phys, rag } = h;
  const { femoral, sciatic, peroneal, tibial } = phys.nerve;
  const { fractured, severed } = rag;
  const tissue = 1 - Math.min(0.45, 0.14 * (h.woundCount[LEGS[s]] ?? 0));
  const heat = Math.max(marks.heat[P.KNEE_L + s], marks.heat[P.FEM_L + s]);
  const burnt = 1 - 0.5 * clamp01(2 * (heat - 0.5));
  const motion = power.legs * (0.35 + 0.65 * femoral[s]) * (0.55 + 0.45 * sciatic[s]) * tissue * burnt;
  const foot = motion * sciatic[s] * (0.55 + 0.45 * peroneal[s]) * (0.7 + 0.3 * tibial[s]);
  const bones = fractured[LONG.FEMUR_L + s]
    ? 0
    : (fractured[LONG.TIBIA_L + s] ? 0.06 : 1) * (phys.pelvisIntact ? 1 : 0.2);
  const bears =
    motion * bones * (0.25 + 0.75 * femoral[s]) * (0.6 + 0.4 * sciatic[s]) * (0.75 + 0.25 * tibial[s]);
  const thighOff = severed[LONG.FEMUR_L + s];
  const cut = thighOff || severed[LONG.TIBIA_L + s];
  set(caps.legMot, s, motion * (thighOff ? 0.4 : cut ? 0.7 : 1));
  set(caps.foot, s, cut ? 0 : foot);
  set(caps.legSup, s, cut ? 0 : bears);
}

function arm(h: Human, s: number): void {
  const { caps, phys, rag } = h;
  const { plexus, radial, median, ulnar } = phys.nerve;
  const tissue = 1 - Math.min(0.5, 0.18 * (h.woundCount[ARMS[s]] ?? 0));
  const strength = power.arms * plexus[s] * (0.55 + 0.45 * radial[s]) * tissue;
  const grip = strength * (0.4 + 0.6 * median[s]) * (0.5 + 0.5 * radial[s]) * (0.7 + 0.3 * ulnar[s]);
  const armOff = rag.severed[LONG.HUMERUS_L + s];
  const handOff = armOff || rag.severed[LONG.FOREARM_L + s];
  set(caps.arm, s, armOff ? 0 : strength * (handOff ? 0.35 : 1));
  set(caps.hand, s, handOff ? 0 : grip);
}

/** Adrenaline may lift the motor ability over 1, never a limb's. */
function set(cap: Sides<number>, s: number, value: number): void {
  cap[s] = Math.min(1, value);
}

// ---- a flashlight in the face

const FREE: ReadonlySet<string> = new Set(['swing', 'balance']);

export function glare(h: Human, dt: number): void {
  h.glareT -= dt;
  const { loco, phys, glareFrom, glareSide } = h;
  if (phys.dead || phys.conscious < 0.5 || loco.mode !== 'stand' || isLiveZombie(h) || h.cuffed) return;
  if (h.state === 'fallen' || h.state === 'getup') return;
  const busy = armed(h) || !FREE.has(loco.armMode[0]) || !FREE.has(loco.armMode[1]);
  const turn = glareSide * (busy ? 1.15 : 0.45); // rad away from the lamp
  const { x } = h.rag;
  const hx = x[3 * P.HEAD];
  const hy = x[3 * P.HEAD + 1];
  const hz = x[3 * P.HEAD + 2];
  const dx = glareFrom.x - hx;
  const dz = glareFrom.z - hz;
  const c = Math.cos(turn);
  const s = Math.sin(turn);
  loco.look.set(hx + dx * c - dz * s, hy - (busy ? 0.3 : 0.45), hz + dx * s + dz * c);
  loco.lookActive = true;
  if (!busy) loco.armMode[h.glareHand] = 'eyes';
}
