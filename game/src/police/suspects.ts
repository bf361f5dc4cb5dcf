// suspects.ts: what an arrest depends on: whether somebody is down, gives up, or has a weapon within reach.

import { Vector3 } from 'three';
import { rootOf } from '../body/creature/points';
import { tazed } from '../body/creature/taser-current';
import type { Human } from '../body/human/human';
import { offFeet } from '../body/human/states';
import type { NpcWeapon } from '../weapons/carried/record';
import { wallBefore } from '../world/sight';

const FAINTS = 0.5; // consciousness
const TASED = 0.3; // strength of the current, 0..1
const IN_REACH = 3; // m from a body to what it has dropped
const OVER = 0.3; // m, hands over who lies there

/** Lies, or is too far gone to act. */
export function lies(h: Human): boolean {
  const { phys, state } = h;
  return phys.dead || phys.conscious < FAINTS || offFeet(h) || state === 'slump' || state === 'cuffkneel';
}

/** Whoever comes may disarm and restrain him at once: also a standing body that current holds. */
export const isDown = (h: Human): boolean => lies(h) || tazed(h) > TASED;

export const isSurrendered = ({ state, fx }: Human): boolean =>
  state === 'surrender' || state === 'cower' || fx?.out === 'surrender';

/** The weapon that somebody holds or could still reach. A blast may throw it onto a roof, or into furniture. */
export function weaponNear(h: Human): NpcWeapon | null {
  const { wpn, world } = h;
  if (!wpn?.mesh || wpn.kind === 'fists') return null;
  if (!wpn.dropped) return wpn;
  rootOf(h, from).y += OVER;
  const d = way.subVectors(wpn.dropAt, from).length();
  if (d > IN_REACH) return null;
  return wallBefore(world, from, way.divideScalar(d || 1), d - OVER) ? null : wpn;
}

const from = new Vector3();
const way = new Vector3();

export function weaponPos({ dropped, dropAt, mesh }: NpcWeapon, out: Vector3): Vector3 {
  return out.copy(dropped || !mesh ? dropAt : mesh.position);
}
