// cover-fight.ts: where a gunman goes: behind cover, over which he rises or round which he steps to fire; else closer, back
// or to the side.

import { Vector3 } from 'three';
import { chestOf, groundBetween, rootOf } from '../body/creature/points';
import type { Human } from '../body/human/human';
import { isLiveZombie } from '../body/human/states';
import type { Brain } from '../body/mind/brain';
import { findCover, hideLevel } from '../body/mind/cover';
import { LEVELS } from '../body/mind/tables';
import { flat } from '../core/maths';
import { chance, uniform } from '../core/random';
import { isLong } from '../weapons/carried/grip';
import { type GunHabits, isGun } from '../weapons/carried/gun-table';
import { lowReady } from '../weapons/carried/holding';
import type { NpcWeapon } from '../weapons/carried/record';
import { gunOf, reloadTime } from '../weapons/carried/shared-guns';
import { blindFire, startBlind } from './blind-fire';
import type { Fighter, Foe } from './fighter';
import { foeEye } from './foes';
import { lookAt, stand, turnTo } from './goals';

/** What all of one frame go by. */
export interface GunMoment {
  h: Human;
  b: Brain;
  W: NpcWeapon;
  K: GunHabits;
  F: Fighter;
  foe: Foe;
  dt: number;
  vmax: number;
}

/**
 * Refilled by each gunMove call, so what it holds counts only until the next gunman's turn; a
 * helper that kept it would soon read another man's data.
 */
let moment: GunMoment | null = null; // one record for all: nobody keeps it

/** Whether it moves; `done`: it neither aims nor fires in this frame. */
export type Moves = boolean | 'done';

/**
 * Scratch that spot() hands out as its result: use what it returns before anything else writes
 * here.
 */
const at = new Vector3();
const eye = new Vector3();
/**
 * Level and of unit length. It is set just before backAway and sidestep run, so the cover code
 * must not read it: there it may still point at another gunman's foe.
 */
const u = new Vector3(); // to the foe

/**
 * The first case that applies wins: press on, hurry after a foe out of sight, use cover, look for
 * the foe, close in, back off, sidestep. Cover comes before the distance rules, so a man in cover
 * is not pulled out of it because his foe is too near or too far.
 */
export function gunMove(
  h: Human,
  b: Brain,
  W: NpcWeapon,
  K: GunHabits,
  F: Fighter,
  foe: Foe,
  d: number,
  dt: number,
  vmax: number,
): Moves {
  moment ??= { h, b, W, K, F, foe, dt, vmax };
  const m = moment;
  m.h = h;
  m.b = b;
  m.W = W;
  m.K = K;
  m.F = F;
  m.foe = foe;
  m.dt = dt;
  m.vmax = vmax;
  if (F.style === 'advance' && W.los) return advance(m, d);
  if (F.urgent && W.noLosT > 0.3) return search(m, vmax, 0.8, 0.4);
  const hurt = h.phys.vf < 0.88 || F.morale < 0.6 * F.morale0;
  const covered = coverFight(m, hurt);
  if (covered !== null) return covered;
  if (W.noLosT > 0.6 || (!W.los && d > K.far + 2)) return search(m, Math.min(vmax, 3.4), 0.8, 0);
  if (d > K.far + 2) {
    b._steer(rootOf(foe, at).setY(0), Math.min(vmax, d > K.far + 8 ? 3.4 : 2), K.near);
    return true;
  }
  rootOf(foe, u).sub(h.loco.root).setY(0).normalize();
  const turned = isLiveZombie(foe);
  // A zombie is kept at 6 m even if the gun's own near limit is less: with K.near at 4, a man 5 m
  // away retreats from a zombie but only sidesteps before a person.
  if (d < K.near || (turned && d < 6)) return backAway(m, turned);
  return sidestep(m);
}

function advance({ h, b, F, foe, vmax }: GunMoment, d: number): boolean {
  if (d <= 2.5) {
    stand(h);
    return false;
  }
  b._steer(rootOf(foe, at).setY(0), Math.min(vmax, F.urgent ? 2.3 : 1.25), 2.5);
  if (F.urgent) {
    h.loco.crouch = Math.max(0.14, h.loco.crouch);
    h.loco.leanF = Math.max(0.1, h.loco.leanF);
  }
  return true;
}

/** Toward a foe out of sight, without aiming at the wall between. */
function search(m: GunMoment, speed: number, arrive: number, panic: number): 'done' {
  const { h, foe } = m;
  runTo(m, rootOf(foe, at).setY(0), speed, arrive);
  // The goal in this vector is used up by now. It becomes a point ahead along the way he walks, so
  // the lowered gun follows his path and not the hidden foe.
  at.copy(h.loco.root).addScaledVector(h.want, 2);
  lowReady(h, at);
  h.loco.panic = Math.max(panic, h.loco.panic);
  return 'done';
}

const LOOKS = 0.03; // s: half as often as every frame, for this is half of what a running gunman's mind costs

/** Keeps to the way that it has found last. */
function runTo({ h, b, W }: GunMoment, goal: Vector3, speed: number, arrive: number): void {
  // Within this time the stored way is used again even if goal, speed or arrival distance differ
  // from those it was found for.
  if (h.time - W.wayT < LOOKS) {
    h.want.copy(W.way);
    return;
  }
  b._steer(goal, speed, arrive);
  W.way.copy(h.want);
  W.wayT = h.time;
}

/**
 * Free only if _obstacle reports at least the whole metre probed; x and z must therefore be a unit
 * direction.
 */
const free = ({ b, h }: GunMoment, x: number, z: number): boolean =>
  b._obstacle(h.loco.root.x, h.loco.root.z, x, z, 1) >= 1;

function backAway(m: GunMoment, turned: boolean): true {
  const { h, F, vmax } = m;
  const speed = turned ? Math.min(vmax, 2.2) : 1.6;
  // Only before a zombie is the ground behind him probed; if it is blocked he slips off at a right
  // angle, to the side that F.strafe (1 or -1) gives.
  if (!turned || free(m, -u.x, -u.z)) h.want.copy(u).multiplyScalar(-speed);
  else h.want.set(u.z, 0, -u.x).multiplyScalar(speed * F.strafe);
  return true;
}

function sidestep(m: GunMoment): boolean {
  const { h, F, dt } = m;
  F.strafeT -= dt;
  // Every 1 to 3.5 s side and standing still are drawn anew. Skill lowers the chance to stand:
  // 0.45 at skill 0, 0.25 at skill 1.
  if (F.strafeT <= 0) {
    F.strafeT = uniform(1, 3.5);
    if (chance(0.5)) F.strafe = -F.strafe;
    F.still = chance(0.45 - 0.2 * F.skill);
  }
  if (F.skill > 0.6) h.loco.crouch = Math.max(0.18, h.loco.crouch);
  if (F.still) {
    stand(h);
    return false;
  }
  // The probe has the same sign as the step below, so a blocked side is swapped before he walks
  // into it.
  if (!free(m, -u.z * F.strafe, u.x * F.strafe)) F.strafe = -F.strafe;
  h.want.set(-u.z, 0, u.x).multiplyScalar(F.strafe * (0.5 + 0.6 * F.skill));
  return true;
}

// ---- cover

const FARTHEST = 13; // m
const NEAR = 8; // m of a foe: then cover round a corner is too far, as the other side of a wall may be

/** Null when it uses none. */
function coverFight(m: GunMoment, hurt: boolean): Moves | null {
  const { h, b, W, F, foe, dt } = m;
  // Cover is no help against a zombie, so any that is held is given up, and the distance rules in
  // gunMove take over.
  if (isLiveZombie(foe)) return drop(m);
  if (F.style === 'advance' || F.anchor) return null;
  W.covT -= dt;
  const underFire = b.fear > 0.45 || h.time - h.lastHitT < 2.5;
  // Without a reason such as a reload, a wound or fear he still looks once, as long as coverTried
  // is unset.
  if (!W.cov && W.covT <= 0 && (W.reload > 0 || hurt || underFire || !W.coverTried)) lookForCover(m);
  if (!W.cov) return null;
  W.hlT -= dt;
  // lookForCover sets hlT to 0, so new cover is measured in the same call, then every 0.4 s. Below
  // 0 it hides him no more and is dropped, except while he still runs there.
  if (W.hlT <= 0) {
    W.hlT = 0.4;
    W.hl = hideLevel(h.game, foeEye(foe, eye), W.cov.x, W.cov.z, undefined, W.hl);
    if (W.hl < 0 && W.cs !== 'go') return drop(m);
  }
  if (W.dry > 2) return drop(m);
  // The run to cover has no time limit; csT counts for the other phases only.
  if (W.cs !== 'go') W.csT -= dt;
  return PHASES[W.cs](m, hurt);
}

/**
 * Returns null so that coverFight can pass it on as "no cover". The 1 to 2 s in covT keep him from
 * looking again at once.
 */
function drop({ b, W }: GunMoment): null {
  if (!W.cov) return null;
  W.cov = null;
  W.covT = uniform(1, 2);
  b.coverPt = null;
  return null;
}

/** Not all in one frame: the searches of a frame are shared with those who run. */
function lookForCover({ h, b, W, K, F, foe }: GunMoment): void {
  const { nav } = h.game;
  // Refused, he leaves coverTried and covT as they were and asks again in the next frame. Granted,
  // he pays the whole budget.
  if (!nav.mayLook()) return;
  nav.pay(nav.budget);
  const first = !W.coverTried;
  W.coverTried = true;
  W.covT = uniform(2, 3.5);
  // At skill 0.5 the first look goes ahead in 0.8 of cases; otherwise covT makes him wait 2 to 3.5
  // s for the next.
  if (first && !chance(0.6 + 0.4 * F.skill)) return;
  const away = groundBetween(h, foe);
  const cov = findCover(h, foeEye(foe, eye), {
    maxR: Math.min(FARTHEST, away), // nobody runs past a foe to hide
    foe: chestOf(foe, at),
    range: K.far + 4,
    free: (x, z) => !b._inCar(x, z),
  });
  const { root } = h.loco;
  if (!cov || (away < NEAR && !nav.off && !nav.clear(root.x, root.z, cov.x, cov.z))) return;
  W.cov = cov;
  W.cs = 'go';
  W.csT = W.dry = W.hlT = 0;
  W.hl = cov.level;
  b.coverPt = new Vector3(cov.x, 0, cov.z);
}

/**
 * The round is go, hide, then up, peek or blind. From up he returns to hide, but from peek to go,
 * since he has left his spot and must walk back. A phase that returns 'done' does without aim and
 * fire; true or false leaves them to the caller.
 */
const PHASES: Record<NpcWeapon['cs'], (m: GunMoment, hurt: boolean) => Moves> = {
  go(m) {
    const { h, W, F, vmax } = m;
    if (toCover(h, W) <= 0.45) {
      W.cs = 'hide';
      W.csT = uniform(0.5, 1.5);
      stand(h);
      return true;
    }
    runTo(m, spot(W), F.urgent ? vmax : Math.min(vmax, 3.8), 0.35);
    h.loco.crouch = Math.max(0.18, h.loco.crouch);
    return true;
  },
  hide(m, hurt) {
    const { h, W, foe } = m;
    keepSpot(m, 1.4);
    const gun = magazine(m);
    // Tops up below half a magazine: with 30 rounds he reloads at 14 but not at 15.
    if (gun && W.ammo < gun.W.magSize / 2 && W.reload <= 0) W.reload = reloadTime(gun, W);
    // Must come after keepSpot, which may write the cover's place into the same vector.
    rootOf(foe, at);
    turnTo(h, at);
    lowReady(h, at);
    h.loco.tight = true;
    lookAt(h, at.setY(h.loco.root.y + 0.8));
    if (W.csT <= 0 && W.reload <= 0) comeOut(m, hurt);
    return 'done';
  },
  up(m) {
    const { h, W, F } = m;
    stand(h);
    const over = W.cov?.over ?? 0;
    const shouldered = isLong(W.kind) ? 1 : 0; // lower than the eyes, and must clear the top, too
    // Rises one level above what hides him, but no higher than the cover allows. With over 2 and
    // hl 2 a short gun takes level 1, a long one level 0; Math.max keeps the index from falling
    // below 0.
    h.loco.crouch = LEVELS[Math.max(0, Math.min(over, W.hl - 1) - shouldered)].crouch;
    if (W.los) W.saw = true;
    if (W.csT <= 0 || W.ammo <= 0) goBack(W, 'hide', uniform(0.7, 2.2) * (1.3 - 0.5 * F.skill));
    return false;
  },
  peek({ h, b, W }) {
    const { root } = h.loco;
    const peek = W.cov?.peek;
    if (!peek) {
      goBack(W, 'go', 0);
      return false;
    }
    const away = flat(peek.x - root.x, peek.z - root.z) > 0.3;
    if (away) b._steer(at.set(peek.x, 0, peek.z), 1.7, 0.25);
    else stand(h);
    h.loco.crouch = LEVELS[Math.min(2, Math.max(0, W.hl))].crouch;
    if (W.los) W.saw = true;
    if (W.csT <= 0 || W.ammo <= 0) goBack(W, 'go', 0);
    return away;
  },
  blind: (m) => {
    keepSpot(m, 1.2);
    blindFire(m);
    return 'done';
  },
};

const magazine = ({ h, W }: GunMoment) => (isGun(W.kind) ? gunOf(h.game, W.kind) : null);

const spot = ({ cov }: NpcWeapon): Vector3 => at.set(cov?.x ?? 0, 0, cov?.z ?? 0);

const toCover = ({ loco: { root } }: Human, { cov }: NpcWeapon): number =>
  cov ? flat(cov.x - root.x, cov.z - root.z) : 0;

function keepSpot({ h, b, W }: GunMoment, speed: number): void {
  if (toCover(h, W) > 0.35) b._steer(spot(W), speed, 0.25);
  else stand(h);
  const level = Math.max(0, W.hl);
  // A little deeper than the level asks, as a margin; at level 0 there is nothing to add to.
  h.loco.crouch = LEVELS[level].crouch + (level > 0 ? 0.05 : 0);
}

function goBack(W: NpcWeapon, to: 'hide' | 'go', t: number): void {
  // Counts the sorties in a row without sight of the foe. One sight sets it to 0; the third
  // without makes coverFight give the cover up.
  W.dry = W.saw ? 0 : W.dry + 1;
  W.cs = to;
  W.csT = t;
}

/** Out of hiding: blindly, over the top, or round the corner. */
function comeOut(m: GunMoment, hurt: boolean): void {
  const { b, W, F } = m;
  const scared = Math.min(1.5, b.fear) + (hurt ? 0.4 : 0);
  // With fear 1, a wound and skill 0.5, scared is 1.4 and the chance 0.1 + 0.35 + 0.075 = 0.525.
  // The inner cap holds it to 0.7 at most.
  const blind = 0.1 + Math.min(0.45, 0.25 * scared) + 0.15 * (1 - F.skill);
  const { over = -1, peek = null } = W.cov ?? {};
  W.saw = false;
  if ((W.hl >= 2 || peek) && chance(blind)) startBlind(m);
  else if (over >= 0) {
    W.cs = 'up';
    W.csT = 1.1 + uniform(0, 1.4) + 0.4 * F.skill;
  } else if (peek) {
    W.cs = 'peek';
    W.csT = uniform(1.3, 2.6);
  } else {
    // There is no way to fire from here: he stays hidden and tries again, and each try counts as
    // dry, so the cover is soon given up.
    W.csT = 0.8;
    W.dry++;
  }
}
