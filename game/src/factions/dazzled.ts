// dazzled.ts: a fighter whom a flash has blinded stumbles about with its hands over its eyes.

import { Vector3 } from 'three';
import { groundBetween, rootOf } from '../body/creature/points';
import type { Human } from '../body/human/human';
import type { Brain } from '../body/mind/brain';
import { chance, uniform } from '../core/random';
import { fireAt } from '../weapons/carried/fire';
import { isLong } from '../weapons/carried/grip';
import { isGun } from '../weapons/carried/gun-table';
import { lowReady } from '../weapons/carried/holding';
import { type Fighter, stopPunches } from './fighter';
import { nearestEnemy } from './foes';
import { bothArms, dropBlows, lookAt, onGuard } from './goals';

const GONE = 0.25; // s left, from which it sees again

export const dazzled = ({ blindT }: Brain): boolean => blindT > GONE;

const at = new Vector3();

export function flashTick(h: Human, b: Brain, F: Fighter, dt: number): true {
  const { loco, want, id } = h;
  onGuard(h, b);
  dropBlows(h);
  // Made in the first blinded frame and kept until flashOver clears it. He first staggers
  // backwards, up to 1 rad to either side.
  F.flash ??= { t: 0, dir: loco.heading + Math.PI + uniform(-1, 1), fireT: uniform(0.8, 1.6) };
  const { flash } = F;
  flash.t += dt;
  // Full for 3 s or more of blindness, then fading: with 1.5 s left it is 0.5, and he crouches by
  // at least 0.245.
  const k = Math.min(1, b.blindT / 3);
  bothArms(h, 'eyes');
  loco.crouch = Math.max(loco.crouch, 0.12 + 0.25 * k);
  loco.leanF += 0.2 * k;
  flash.dir += uniform(-2.5, 2.5) * dt;
  // The sine swings the pace between 0.2 and 1 times its base; the id shifts it, so that several
  // blinded fighters do not sway in step.
  const speed = (flash.t < 1.5 ? 0.25 : 0.45) * (0.6 + 0.4 * Math.sin(2.7 * flash.t + id));
  want.set(Math.sin(flash.dir), 0, Math.cos(flash.dir));
  // Turns by 126 degrees, but want is already set, so the new direction shows in the next frame.
  if (b._obstacle(loco.root.x, loco.root.z, want.x, want.z, 0.6) < 0.6) flash.dir += 0.7 * Math.PI;
  want.multiplyScalar(speed);
  const { heading, root } = loco;
  lookAt(h, at.set(root.x + 1.1 * Math.sin(heading), root.y + 0.5, root.z + 1.1 * Math.cos(heading)));
  if (h.wpn && !h.wpn.dropped && isGun(h.wpn.kind) && flash.t > 0.9) aimBlind(h, F, flash, k, dt);
  return true;
}

/** Somebody who never gives up fires to where it last saw its foe. */
function aimBlind(h: Human, F: Fighter, flash: NonNullable<Fighter['flash']>, k: number, dt: number): void {
  const { loco, wpn } = h;
  if (!wpn) return;
  loco.armMode[1] = 'aim';
  const known = F.lastKnown ?? (F.foe && rootOf(F.foe, at));
  if (!known) {
    // With no place to aim at, the gun is lowered and the other hand goes back over the eyes.
    lowReady(h);
    loco.armMode[0] = 'eyes';
    return;
  }
  loco.aimRifle = isLong(wpn.kind);
  const { t } = flash;
  at.set(
    known.x + 1.5 * Math.sin(1.7 * t),
    loco.root.y + 1 + 0.4 * Math.sin(2.3 * t),
    known.z + 1.5 * Math.cos(1.3 * t),
  );
  loco.aimPt.copy(at);
  // Others only wave the gun about. The countdown to the first shot starts after 1.1 s, so that
  // shot comes about 1.9 to 2.7 s after the flash.
  if (!F.committed || t <= 1.1) return;
  flash.fireT -= dt;
  if (flash.fireT > 0 || wpn.ammo <= 0 || wpn.reload > 0) return;
  flash.fireT = uniform(0.45, 1.35);
  // The last number grows with the blindness left, from 9 up to 15.
  fireAt(h, at, 9 + 6 * k);
}

/** The first frame in which it sees again. True: it gives up. */
export function flashOver(h: Human, b: Brain, F: Fighter): boolean {
  F.flash = null;
  F.alerted = true;
  const enemy = F.committed ? null : nearestEnemy(h);
  // Giving up needs a foe within 7 m and luck; a committed fighter has enemy null and so fights
  // on.
  if (!enemy || groundBetween(h, enemy) >= 7 || !chance(0.55)) return false;
  F.foe = null;
  F.outT = 0;
  F.out = 'surrender';
  stopPunches(h);
  onGuard(h, b);
  return true;
}
