// suspects.ts: what an arrest depends on: whether somebody is down, gives up, or has a weapon within reach.

import type { Vector3 } from 'three';
import { tazed } from '../body/creature/taser-current';
import type { Human } from '../body/human/human';
import { offFeet } from '../body/human/states';
import { flat } from '../core/maths';
import type { NpcWeapon } from '../weapons/carried/record';

const FAINTS = 0.5; // consciousness
const TASED = 0.3; // strength of the current, 0..1
const IN_REACH = 3; // m from a body to what it has dropped

/** Lies, or is too far gone to act. */
export function lies(h: Human): boolean {
  const { phys, state } = h;
  return phys.dead || phys.conscious < FAINTS || offFeet(h) || state === 'slump' || state === 'cuffkneel';
}

/** Whoever comes may disarm and restrain him at once: also a standing body that current holds. */
export const isDown = (h: Human): boolean => lies(h) || tazed(h) > TASED;

export const isSurrendered = ({ state, fx }: Human): boolean =>
  state === 'surrender' || state === 'cower' || fx?.out === 'surrender';

/** The weapon that somebody holds or could still reach. */
export function weaponNear({ wpn, rag, def }: Human): NpcWeapon | null {
  if (!wpn?.mesh || wpn.kind === 'fists') return null;
  if (!wpn.dropped) return wpn;
  const o = 3 * def.ROOT;
  const d = flat(wpn.dropAt.x - rag.x[o], wpn.dropAt.z - rag.x[o + 2]);
  return d <= IN_REACH ? wpn : null;
}

export function weaponPos({ dropped, dropAt, mesh }: NpcWeapon, out: Vector3): Vector3 {
  return out.copy(dropped || !mesh ? dropAt : mesh.position);
}
