// seat-fire.ts: somebody shoots out of his seat, until he gets out to fight on foot.

import { Vector3 } from 'three';
import { armed } from '../../body/human/armed';
import type { Human } from '../../body/human/human';
import { uniform } from '../../core/random';
import { lookAt } from '../../factions/goals';
import { fireAt, muzzleOf } from '../../weapons/carried/fire';
import type { NpcWeapon } from '../../weapons/carried/record';
import { npcReload } from '../../weapons/carried/shared-guns';
import { wallBefore } from '../../world/sight';
import { able, isHere, roleOf, type SeatFire } from './occupant';
import type { TrafficStop } from './stop';

const RELOADS = 2.2; // s
const CONE = 3.5; // degrees
const CHEST = 0.35; // m under the player's eyes
const PATIENCE = 2; // s with somebody in the line
const OVER = 0.45; // m that he points higher, so that the gun comes over who ducks before him

export function attackFromSeat(stop: TrafficStop, h: Human): void {
  if (!able(h)) return;
  stop._hostile(h, 'glock', { style: 'advance' });
  roleOf(h).winShoot = { t: stop.event === 'idgun' ? 0.5 : 0.25, n: 0, last: 5, blockedT: 0, over: 0 };
}

const at = new Vector3();

/** Each frame while he does. True: it drove him. */
export function shootFromSeat(stop: TrafficStop, h: Human, dt: number): boolean {
  const role = roleOf(h);
  const { wpn, loco } = h;
  const fire = role.winShoot;
  if (!fire) return false;
  if (!wpn || !armed(h)) {
    role.winShoot = null; // shot out of his hand
    return false;
  }
  const { eye } = stop.target;
  if (wpn.ammo === 0 && wpn.reload <= 0) wpn.reload = RELOADS;
  npcReload(h, wpn, dt);
  if (wpn.reload > 0) {
    lookAt(h, at.copy(loco.root).setY(loco.root.y + 0.5));
    return true;
  }
  lookAt(h, eye);
  at.copy(eye).y -= CHEST;
  loco.armMode[1] = 'aim';
  loco.aimRifle = false;
  loco.aimPt.copy(at).y += fire.over;
  fire.t -= dt;
  const sees = seesPlayer(stop, h);
  if (fire.t <= 0 && sees) pull(stop, h, wpn, fire, dt);
  if (fire.n >= fire.last || fire.blockedT > PATIENCE || (!sees && fire.n >= 3)) role.winShoot = null; // out, and on
  return true;
}

function pull({ people }: TrafficStop, h: Human, wpn: NpcWeapon, fire: SeatFire, dt: number): void {
  muzzle.copy(muzzleOf(wpn));
  if (isBetween(people, h)) {
    fire.blockedT += dt;
    fire.over = Math.min(OVER, fire.over + dt);
    return;
  }
  fire.blockedT = 0;
  fireAt(h, at, CONE);
  fire.n++;
  fire.t = uniform(0.35, 0.6);
  fire.last = 5 + Math.floor(uniform(0, 3));
}

const muzzle = new Vector3();
const way = new Vector3();

/** Whether somebody else in the cabin would be hit. */
function isBetween(people: readonly Human[], h: Human): boolean {
  const far = way.subVectors(at, muzzle).length();
  way.divideScalar(far || 1);
  return people.some((o) => o !== h && isHere(o) && o.pick(muzzle, way, far));
}

const ABOVE = 1.2; // m over his feet, where he looks from

function seesPlayer({ target }: TrafficStop, { loco, game }: Human): boolean {
  from.copy(loco.root).y += ABOVE;
  const far = way.subVectors(target.eye, from).length();
  return target.active && !wallBefore(game.world, from, way.divideScalar(far || 1), far - 0.15);
}

const from = new Vector3();
