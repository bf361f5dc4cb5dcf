// blind-fire.ts: shots from behind cover by somebody who shows nothing but the gun.

import { Vector3 } from 'three';
import { chestOf, rootOf } from '../body/creature/points';
import { flat, wrapPi } from '../core/maths';
import { chance, uniform } from '../core/random';
import { fireOnce, muzzleOf } from '../weapons/carried/fire';
import { isGun } from '../weapons/carried/gun-table';
import { ASTATS } from '../weapons/carried/record';
import { gunOf } from '../weapons/carried/shared-guns';
import type { GunMoment } from './cover-fight';
import { bothArms, lookAt, turnTo } from './goals';

const at = new Vector3();
const muzzle = new Vector3();

export function startBlind({ W, K }: GunMoment): void {
  const up = W.hl >= 2;
  const side = Boolean(W.cov?.peek);
  W.cs = 'blind';
  W.csT = 2.2;
  // Over the top only if the cover allows it. There a rifle always goes up, as does any gun
  // without a peek point; others toss a coin.
  W.blindK = up && (K.rifle || !side || chance(0.5)) ? 'up' : 'side';
  // 4 to 9 shots with burst fire, otherwise 2 to 4.
  W.blindN = K.burst ? 4 + Math.floor(uniform(0, 6)) : 2 + Math.floor(uniform(0, 3));
  W.blind0 = 0.45;
}

/** One frame of it, at the cover. */
export function blindFire(m: GunMoment): void {
  const { h, W, K, foe, dt } = m;
  const { loco } = h;
  // What allowed shooting over the top is gone, so he hides at once.
  if (W.blindK === 'up' && W.hl < 2) {
    W.cs = 'hide';
    W.csT = 0.5;
    return;
  }
  bothArms(h, 'aim');
  loco.aimRifle = K.rifle === true;
  chestOf(foe, loco.aimPt);
  loco.blind = W.blindK;
  if (W.blindK === 'up') turnTo(h, rootOf(foe, at));
  else alongWall(m);
  const { root, heading } = loco;
  lookAt(h, at.set(root.x + 0.8 * Math.sin(heading), root.y + 0.3, root.z + 0.8 * Math.cos(heading)));
  W.blind0 -= dt;
  if (W.blind0 <= 0 && W.cd <= 0 && W.blindN > 0 && W.ammo > 0 && W.mesh) pull(m);
  // Goes on until the shots, the magazine or the 2.2 s run out, whichever is first.
  if (W.blindN > 0 && W.ammo > 0 && W.csT > 0) return;
  W.cs = 'hide';
  W.csT = uniform(0.8, 2.2);
}

/** The gun arm reaches round the corner. */
function alongWall({ h, W, foe }: GunMoment): void {
  const { loco } = h;
  const { cov } = W;
  // A peek point right at the cover gives no direction to face.
  if (!cov?.peek || flat(cov.peek.x - cov.x, cov.peek.z - cov.z) < 1e-6) return;
  h.face = Math.atan2(cov.peek.x - cov.x, cov.peek.z - cov.z);
  h.faceLock = true;
  rootOf(foe, at).sub(loco.root);
  // The sign of the angle from the wall's direction to the foe picks the side.
  loco.blindSide = wrapPi(Math.atan2(at.x, at.z) - h.face) > 0 ? 1 : -1;
}

function pull({ h, W, K, foe }: GunMoment): void {
  if (!isGun(W.kind)) return;
  muzzle.copy(muzzleOf(W));
  chestOf(foe, at);
  // Scatter around the chest, on average 0.18 m too high.
  at.x += uniform(-0.8, 0.8);
  at.y += uniform(-0.27, 0.63);
  at.z += uniform(-0.8, 0.8);
  fireOnce(h, W.kind, muzzle, at, 3 * K.spread + 6);
  ASTATS.shots++;
  W.ammo--;
  W.blindN--;
  // 1.3 times the gun's own interval: 0.13 s at 600 rounds a minute.
  W.cd = K.burst ? (1.3 * 60) / gunOf(h.game, W.kind).W.rpm : uniform(0.2, 0.5);
}
