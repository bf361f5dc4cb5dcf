// officers.ts: police fire the same cartridges; they time their own discharge.

import { Quaternion, Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { rootOf } from '../../body/creature/points';
import { uniform } from '../../core/random';
import type { TaserShot } from './cartridge';
import { throughWires } from './circuit';
import { LOUD, launch, SPREAD } from './launch';
import type { Taser } from './taser';

/**
 * Fires, discharges and drops a cartridge for a creature, using the same shots and the same launch
 * as the player's gun. The owner set at firing ties the steps together: the discharge measures
 * from its root, and the drop clears it.
 */
const UP = new Vector3(0, 1, 0);
const right = new Vector3();
const up = new Vector3();
const low = new Vector3();
const root = new Vector3();

export function npcFire(taser: Taser, h: Creature, top: Vector3, bot: Vector3, dir: Vector3): TaserShot {
  const { game } = taser;
  game.audio.taserShot(top);
  const shot = taser.addShot();
  shot.owner = h;
  shot.anc[0].copy(top);
  shot.anc[1].copy(bot);
  right.crossVectors(dir, UP);
  // Aimed straight up or down, the cross product vanishes and couldn't be normalised, so a fixed
  // level axis takes its place.
  if (right.lengthSq() < 1e-6) right.set(1, 0, 0);
  right.normalize();
  up.crossVectors(right, dir);
  // The negative angle turns it downwards: the lower probe loses about 0.14 m more for every metre
  // of way.
  low.copy(dir).applyAxisAngle(right, -SPREAD);
  launch(shot, 0, top, dir, right, up, 0.005);
  launch(shot, 1, bot, low, right, up, 0.005);
  game.onGunshot(top, LOUD);
  return shot;
}

export function npcZap(shot: TaserShot, simDt: number): Creature | null {
  const { owner } = shot;
  const from = owner && rootOf(owner, root);
  return throughWires(shot, simDt, from).c;
}

/** Its cartridge falls, and the wires stay in place. */
export function npcDrop(shot: TaserShot | null): void {
  // Without an owner it has been dropped already, so a second call doesn't start the fall again.
  if (!shot?.owner) return;
  shot.owner = null;
  const spin = () => uniform(-4, 4);
  shot.drop = {
    p: shot.anc[0].clone(),
    v: new Vector3(uniform(-0.3, 0.3), 0.4, uniform(-0.3, 0.3)),
    q: new Quaternion(),
    w: new Vector3(spin(), spin(), spin()),
    rest: false,
  };
}
