// reflex-shots.ts: shots that nobody means: a hit, a fall or a struggle closes the finger on the trigger.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import type { Human } from '../../body/human/human';
import { isPerson } from '../../body/human/person';
import type { Particle } from '../../body/shape/body-def';
import { P } from '../../body/skeleton/particles';
import { chance, uniform } from '../../core/random';
import { S } from '../../core/settings';
import { dropNow } from './drop';
import { fireOnce, muzzleOf } from './fire';
import { hasFallen, isLong } from './grip';
import { GUN, isGun } from './gun-table';
import { ASTATS, type NpcWeapon } from './record';
import { gunOf } from './shared-guns';

/**
 * Queues unmeant shots on the weapon record and lets them off over later frames. A hit, or a
 * struggle on the ground, sets the count nd and the delay ndT; reflexTick runs the delay down and
 * fires one shot each time it ends. Hits never fire by themselves, so nothing goes off unless the
 * tick keeps running.
 */
const AGAIN = 0.2; // s between two reflexes

/** Somebody has just been hit by anything. */
export function hitReflex(c: Creature): void {
  const W = c.wpn;
  if (!W?.mesh || W.dropped || W.worn || c.phys.dead || !isPerson(c) || c.time - W.refT < AGAIN) return;
  // Set before the chances are drawn, so a hit without effect also blocks others for 0.2 s.
  W.refT = c.time;
  const down = hasFallen(c);
  if (down && W.gs !== null) W.gs -= uniform(0.12, 0.42) * (c.possessed ? 0.3 : 1);
  if (!down && chance(0.04)) {
    W.why = 'hitStanding';
    dropNow(c);
    return;
  }
  if (!isGun(W.kind) || W.ammo <= 0) return;
  const onTrigger = c.loco.armMode[1] === 'aim' && c.team && c.game.factions.fighting;
  // Standing and not aiming in a fight gives 0.12; aiming in one, fallen and barely conscious
  // gives 0.3 + 0.14 + 0.06 = 0.5.
  const pulls = (onTrigger ? 0.3 : 0.12) + (down ? 0.14 : 0) + (c.phys.conscious < 0.5 ? 0.06 : 0);
  if (!chance(pulls)) return;
  // Another hit may bring a waiting shot forward, but never puts it off.
  W.ndT = W.nd > 0 ? Math.min(W.ndT, uniform(0.02, 0.12)) : uniform(0.02, 0.12);
  // The larger count wins instead of the sum, so repeated hits don't pile up shots: 1 to 4 with a
  // burst gun, else 1 or 2.
  W.nd = Math.max(W.nd, GUN[W.kind].burst ? 1 + Math.floor(4 * Math.random()) : chance(0.15) ? 2 : 1);
}

/** Once a frame while it is held. */
export function reflexTick(h: Human, W: NpcWeapon, dt: number, down: boolean): void {
  if (!isGun(W.kind) || dt <= 0) return;
  const auto = GUN[W.kind].burst !== undefined;
  if (W.nd > 0) {
    W.ndT -= dt;
    if (W.ndT > 0) return;
    W.nd--;
    if (W.ammo <= 0) {
      W.nd = 0;
      h.game.audio.click(0.15);
      return;
    }
    reflexShot(h, W);
    const { rpm } = gunOf(h.game, W.kind).W;
    W.ndT = auto ? (60 / rpm) * uniform(1, 1.4) : uniform(0.15, 0.45);
    return;
  }
  const { phys, state, flinch } = h;
  if (!down || phys.dead || W.ammo <= 0) return;
  const moves = state === 'roll' ? 0.6 : state === 'crawl' ? 0.2 : 0;
  const struggle = Math.min(1, flinch + 0.35 * phys.perceivedPain + moves);
  const rate = phys.conscious < 0.3 ? 0.01 : 0.02 + 0.12 * struggle;
  // The rate is per second: a full struggle gives 0.14, about 0.0023 in a frame of 1/60 s.
  if (!chance(rate * dt)) return;
  W.nd = auto && chance(0.5) ? 2 : 1;
  W.ndT = 0;
}

const muzzle = new Vector3();
const ahead = new Vector3();
const above = new Vector3();
const at = new Vector3();

/** How much of the recoil each joint of the arm takes, unbraced. */
const THROWN: readonly (readonly [Particle, number])[] = [
  [P.HAND_R, 1],
  [P.WRI_R, 0.8],
  [P.ELB_R, 0.45],
];

/** Wherever the muzzle points. */
function reflexShot(h: Human, W: NpcWeapon): void {
  if (!isGun(W.kind) || !W.mesh) return;
  muzzle.copy(muzzleOf(W));
  ahead.set(0, 0, -1).applyQuaternion(W.mesh.quaternion);
  above.set(0, 1, 0).applyQuaternion(W.mesh.quaternion);
  fireOnce(h, W.kind, muzzle, at.copy(muzzle).addScaledVector(ahead, 60), 0.4);
  W.ammo--;
  ASTATS.shots++;
  ASTATS.reflex++;
  const long = isLong(W.kind);
  const k = long ? 2.6 : 1.8;
  // From here on this vector is no longer the target but the kick that push reads, so fireOnce
  // must come first. A short gun gives 1.8 back and 1.26 up.
  at.copy(ahead)
    .multiplyScalar(-k)
    .addScaledVector(above, 0.7 * k);
  h.rag.wake();
  for (const [i, share] of THROWN) push(h, i, share);
  if (long) push(h, P.SHO_R, 0.25);
  h.flinch = Math.max(h.flinch, 0.4);
  h.brain.onHeard(muzzle, 0.5, 2);
}

function push({ rag, def }: Human, i: Particle, share: number): void {
  const k = def.MASS[i] * share;
  rag.impulse(i, at.x * k, at.y * k, at.z * k, 1 / S.sim.physicsHz);
}
