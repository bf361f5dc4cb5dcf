// drop.ts: a weapon leaves its holder's hand.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import type { Human } from '../../body/human/human';
import { isPerson } from '../../body/human/person';
import { loseItem } from './equip';
import { handVelocity } from './grip';
import { initLoose, looseKick } from './loose';

const v = new Vector3();
const ITEM = 0.4; // kg
const FASTEST = 8; // m/s that the hand gives it

/** `J`: N s that strike it at `s`, 0 its grip or stock .. 1 its muzzle or tip. */
export function dropNow(h: Human, J: Vector3 | null = null, s = 0.5): void {
  const { wpn: W, loco, game } = h;
  if (!W?.mesh) return;
  W.swing = W.throwT = loco.swing = loco.throwT = -1;
  W.nd = 0;
  loco.supportOn = loco.rifleHeld = false;
  handVelocity(h, v).clampLength(0, FASTEST);
  if (W.kind === 'thrown' && W.item) {
    if (J) v.addScaledVector(J, 1 / ITEM);
    const { position, quaternion } = W.mesh;
    const dropped = game.grenades.spawn(position, v, Number.POSITIVE_INFINITY, W.item, { inert: true });
    dropped.mesh.quaternion.copy(quaternion);
    loseItem(h, W);
    return;
  }
  W.dropped = true;
  W.dropAt.copy(W.mesh.position);
  initLoose(W, v, 0.9);
  if (J) looseKick(W, J, s, 6);
}

/** False when there is nothing to knock out of the hand. */
export function knockWeapon(c: Creature, J: Vector3 | null = null): boolean {
  const { wpn } = c;
  if (!wpn?.mesh || wpn.dropped || wpn.worn || wpn.kind === 'fists' || !isPerson(c)) return false;
  wpn.why = 'lessLethal';
  dropNow(c, J);
  return true;
}
