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

/** Lies, or can't act: whoever comes may disarm and restrain it at once. Also a standing body that current holds. */
export function isDown(h: Human): boolean {
  const { phys, state } = h;
  if (phys.dead || phys.conscious < FAINTS || offFeet(h)) return true;
  return state === 'slump' || state === 'cuffkneel' || tazed(h) > TASED;
}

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
