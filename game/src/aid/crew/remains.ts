// remains.ts: what a crew packs: severed limbs, and the dead.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { headOf, rootOf } from '../../body/creature/points';
import type { FirstAid } from '../first-aid';
import { bagModel } from '../props/tools';
import { pieceAt } from './hand-points';
import type { EmsTeam, Medic, MedicAction } from './records';

const at = new Vector3();
const to = new Vector3();

const PACKED = 2.4; // s

/** Into a bag of its own, which goes to the medic's hip. */
export function collect(aid: FirstAid, team: EmsTeam, { h }: Medic, act: MedicAction): void {
  const { patient } = team;
  if (act.name === 'limb') {
    act.point = pieceAt(patient, act.d, act.point ?? new Vector3());
    if (act.t < PACKED) return;
    const far = h.world.half + 60;
    patient.erasePiece(act.d, far, 0.3, far + 1.5 * act.d);
    aid.game.audio.med('zipper', act.point);
    aid.say(team, 'fa.do.limb', 3);
    act.name = 'stow';
    act.oneHand = true;
  }
  const { root, heading } = h.loco;
  const [s, c] = [Math.sin(heading), Math.cos(heading)];
  act.point?.set(root.x - 0.28 * c + 0.05 * s, root.y + 0.8, root.z + 0.28 * s + 0.05 * c);
}

export function zip(aid: FirstAid, { patient }: EmsTeam): void {
  aid.game.audio.med('zipper', rootOf(patient, at));
}

export function bagUp(aid: FirstAid, c: Creature): NonNullable<EmsTeam['bag']> {
  const { world } = c;
  rootOf(c, at);
  headOf(c, to);
  const bag = bagModel();
  bag.position.copy(at).add(to).multiplyScalar(0.5);
  bag.position.y = world.groundAt(at.x, at.z, at.y + 0.3) + 0.15;
  bag.rotation.y = Math.atan2(at.z - to.z, to.x - at.x);
  world.scene.add(bag);
  aid.forget(c);
  aid.game.remove(c);
  return bag;
}

/** Hangs from both pairs of hands. */
export function between({ position, quaternion }: NonNullable<EmsTeam['bag']>, a: Medic, b: Medic): void {
  rootOf(a.h, at);
  rootOf(b.h, to);
  position.copy(at).add(to).multiplyScalar(0.5);
  position.y -= 0.2;
  quaternion.setFromUnitVectors(ALONG, to.sub(at).normalize());
}

const ALONG = new Vector3(1, 0, 0);
