// restrain.ts: hands on a suspect: knocks him down, takes his weapon, puts him in handcuffs or binds his ankles.

import { Vector3 } from 'three';
import type { Human } from '../body/human/human';
import { LONG, P } from '../body/skeleton/particles';
import { S } from '../core/settings';
import { stopPunches } from '../factions/fighter';
import { unequip } from '../weapons/carried/equip';
import { addCuffMeshes, addStrapMeshes } from './cuff-models';
import { weaponPos } from './suspects';
import { CUFF_MAX, STRAP_MAX } from './wrists';

const at = new Vector3();

// ---- down

const TACKLE = 42; // N s
const HELD_DOWN = 3; // s

/** The trunk is driven ahead while the feet are swept back: he pitches over rather than slides away. */
const BLOWS = [
  [P.CHEST, 1],
  [P.SPINE, 0.7],
  [P.PELVIS, 0.45],
  [P.ANK_L, -0.12],
  [P.ANK_R, -0.12],
] as const;

/** Knocks somebody over along a horizontal unit vector. */
export function tackle(h: Human, dir: Vector3, power = 1): void {
  const { rag, phys, brain, game, time } = h;
  const J = TACKLE * power;
  const step = 1 / S.sim.physicsHz;
  for (const [i, k] of BLOWS) {
    rag.impulse(i, k * J * dir.x, i === P.CHEST ? -0.12 * J : 0, k * J * dir.z, step);
  }
  h.setState('fallen');
  h.holdDown = time + HELD_DOWN;
  h.lastHitT = time;
  brain.knowsThreat = true;
  brain.fear = Math.min(1.4, brain.fear + 0.4);
  phys.pain = Math.min(3, phys.pain + 0.4);
  game.audio.punch(at.fromArray(rag.x, 3 * P.CHEST), 0.9);
}

// ---- the weapon

/** False when there was nothing to take. */
export function confiscate(h: Human): boolean {
  const { wpn, game } = h;
  if (!wpn) return false;
  const { mesh } = wpn;
  if (mesh) weaponPos(wpn, at);
  unequip(h);
  if (mesh && !game.audio.confiscate(at)) game.audio.impact('metal', at);
  return true;
}

// ---- restraints

const ARMS = [LONG.HUMERUS_L, LONG.HUMERUS_R, LONG.FOREARM_L, LONG.FOREARM_R];
const LEGS = [LONG.FEMUR_L, LONG.FEMUR_R, LONG.TIBIA_L, LONG.TIBIA_R];
const HANDS = [P.WRI_L, P.WRI_R, P.HAND_L, P.HAND_R];

/** Broken and missing arms are never bent behind a back. */
export function armsCuffable({ rag: { fractured, severed, detached } }: Human): boolean {
  for (const bone of ARMS) if (fractured[bone] || severed[bone]) return false;
  for (const i of HANDS) if (detached[i]) return false;
  return true;
}

/** For good: with handcuffs, or with a strap round the ankles where the arms don't allow them. */
export function restrain(h: Human): void {
  if (h.cuffed) return;
  const strap = !armsCuffable(h);
  h.cuffed = true;
  h.cuffing = null;
  h._restraint = strap ? 'strap' : 'cuffs';
  if (h.wpn) confiscate(h);
  const { rag, fx, brain, game } = h;
  if (strap) bindAnkles(h);
  else {
    tie(h, P.WRI_L, P.WRI_R, CUFF_MAX);
    addCuffMeshes(h);
  }
  rag.wake();
  if (fx) {
    fx.foe = null;
    stopPunches(h);
  }
  brain.knowsThreat = true;
  if (strap) game.audio.zip(at.fromArray(rag.x, 3 * P.ANK_L));
  else game.audio.cuffs(at.fromArray(rag.x, 3 * P.WRI_L));
}

/** A stump slips out: he is only marked as restrained then, and stays down. */
function bindAnkles(h: Human): void {
  if (LEGS.some((bone) => h.rag.severed[bone])) return;
  tie(h, P.ANK_L, P.ANK_R, STRAP_MAX);
  addStrapMeshes(h);
}

/** At the present distance: `cuffTick` draws it tight. */
function tie(h: Human, a: number, b: number, least: number): void {
  const { rag } = h;
  const { x } = rag;
  const apart = Math.hypot(x[3 * a] - x[3 * b], x[3 * a + 1] - x[3 * b + 1], x[3 * a + 2] - x[3 * b + 2]);
  h._tether = { a, b, max: Math.max(least, apart) };
  rag.tethers.push(h._tether);
}
