// leading.ts: what scripts of the stop make of somebody's body: he gets out, he stands with raised hands, he watches the player.

import { Vector3 } from 'three';
import type { Human } from '../../body/human/human';
import { S } from '../../core/settings';
import { bothArms, lookAt, stand, turnTo } from '../../factions/goals';
import { roleOf } from './occupant';

const STANDING: ReadonlySet<string> = new Set([
  ...['calm', 'alert', 'flee', 'cower', 'surrender', 'hide', 'recover', 'tochair'],
]);

/** On his feet and his own master: not while he burns, staggers or slides down a wall. */
export const canLead = ({ state }: Human): boolean => STANDING.has(state);

const PUSHES = 0.5; // s

/** Again and again until he is out and has no `ride`: the player may stand in his door, or shut it. */
export function getOut(h: Human): void {
  const role = roleOf(h);
  if (h.time < role.pushAt) return;
  role.pushAt = h.time + PUSHES;
  h.setState('alert');
}

/** m/s that his body still gives when he flees. */
export function runSpeed({ phys, caps }: Human): number {
  const legs = Math.min(1, 0.25 + Math.min(caps.legSup[0], caps.legSup[1]));
  return S.body.runSpeed * Math.min(1, phys.motor) * legs;
}

const at = new Vector3();
const EYES = 1.5; // m

/** Faces the player, and waits to be restrained. */
export function standWithHandsUp(h: Human): void {
  if (h.state !== 'surrender') h.setState('surrender');
  stand(h);
  at.copy(h.game.player.position).setY(EYES);
  turnTo(h, at);
  lookAt(h, at);
  bothArms(h, 'surrender');
}

/** In his seat. */
export function sitWithHandsUp(h: Human): void {
  bothArms(h, 'surrender');
  lookAt(h, h.game.player.eyePos);
}
