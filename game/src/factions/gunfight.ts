// gunfight.ts: how somebody fights with a gun: moves, aims as long as it needs to, and fires where no friend stands.

import { Vector3 } from 'three';
import { rootOf } from '../body/creature/points';
import type { Human } from '../body/human/human';
import type { Brain } from '../body/mind/brain';
import type { Particle } from '../body/shape/body-def';
import { P } from '../body/skeleton/particles';
import { clamp01, flat, wrapPi } from '../core/maths';
import { chance, uniform } from '../core/random';
import { AT_HAND, fireOnce, shotFrom } from '../weapons/carried/fire';
import { GUN, type GunHabits, type GunKind, isGun } from '../weapons/carried/gun-table';
import { lowReady } from '../weapons/carried/holding';
import { ASTATS, type NpcWeapon } from '../weapons/carried/record';
import { gunOf, npcReload, reloadTime } from '../weapons/carried/shared-guns';
import { gunMove } from './cover-fight';
import type { Fighter, Foe, Post } from './fighter';
import { bothArms, lookAt, stand, turnTo } from './goals';
import { blockedByFriend, isOpen } from './sight';
import { partOf } from './targets';

/**
 * Between looks W.los keeps its last answer, so it can be up to a quarter of a second old.
 */
const LOOKS = 0.25; // s
const RUNS = 2.6; // m/s, from which nobody aims

/**
 * Written once per gunTick, then read by watch, aim, pointsThere and shoot without being passed
 * along, so nothing between may overwrite it.
 */
const target = new Vector3();
const at = new Vector3();

/**
 * Runs in a fixed order: timers, target point, sight, movement, aim, shot. Each stage may end the
 * frame early, and the answer is true in every case, even without a gun.
 */
export function gunTick(h: Human, b: Brain, F: Fighter, foe: Foe, d: number, dt: number, vmax: number): true {
  const { wpn: W, loco } = h;
  if (!W || !isGun(W.kind)) return true;
  const K = GUN[W.kind];
  tickGun(h, W, dt);
  target.fromArray(foe.rag.x, 3 * partOf(foe, F.finish ? P.HEAD : W.part));
  // Needs the target point set just above, and must come before the test of W.los that sends a
  // holder back to its post.
  watch(h, W, F, foe, dt);
  if (F.style === 'hold' && F.post && !W.los) {
    holdPost(h, b, W, W.kind, F, F.post);
    return true;
  }
  const moves = F.finish
    ? still(h)
    : F.anchor && F.post
      ? anchored(h, b, W, F, F.post, vmax)
      : gunMove(h, b, W, K, F, foe, d, dt, vmax);
  if (moves === 'done') return true;
  if (flat(loco.vel.x, loco.vel.z) > RUNS) {
    lowReady(h, target);
    h.face = Math.atan2(target.x - loco.root.x, target.z - loco.root.z);
    // With aimT at zero, a runner that slows down has to raise the gun for the full time again
    // before it can fire.
    W.aimT = 0;
    return true;
  }
  if (aim(h, W, K, F, foe, dt)) shoot(h, b, W, W.kind, K, F, foe, moves);
  return true;
}

/** What runs on whatever the holder does. */
export function tickGun(h: Human, W: NpcWeapon, dt: number): void {
  W.cd = Math.max(0, W.cd - dt);
  // Added spread fades by 3 a second, so the 1.5 from one shotgun shot is gone after half a
  // second.
  W.spreadAdd = Math.max(0, W.spreadAdd - 3 * dt);
  if (npcReload(h, W, dt)) W.aimT /= 2;
}

function watch(h: Human, W: NpcWeapon, F: Fighter, foe: Foe, dt: number): void {
  W.losT -= dt;
  if (W.losT <= 0) {
    W.losT = LOOKS;
    eye.fromArray(h.rag.x, 3 * P.HEAD);
    // The fallback of 1 avoids a division by zero when the eye is exactly on the target.
    const far = at.subVectors(target, eye).length() || 1;
    W.los = isOpen(h.game, eye, at.divideScalar(far), far);
  }
  W.noLosT = W.los ? 0 : W.noLosT + dt;
  if (!W.los) return;
  // The vector is made once and then overwritten in place. It follows the foe in every frame while
  // W.los holds, and freezes when sight is lost; holdPost then aims there.
  F.lastKnown ??= new Vector3();
  rootOf(foe, F.lastKnown).setY(0);
}

const eye = new Vector3();

const still = (h: Human): false => {
  stand(h);
  return false;
};

// ---- at a post

function holdPost(h: Human, b: Brain, W: NpcWeapon, kind: GunKind, F: Fighter, post: Post): void {
  const { loco } = h;
  const { root } = loco;
  const away = flat(post.x - root.x, post.z - root.z);
  if (away > 0.6) b._steer(at.set(post.x, 0, post.z), 2.2, 0.4);
  else stand(h);
  // Without a last known place it watches a point 4 m ahead in the direction of the post.
  if (F.lastKnown) at.copy(F.lastKnown);
  else at.set(root.x + 4 * Math.sin(post.face), 0, root.z + 4 * Math.cos(post.face));
  at.y = root.y + 1.3;
  aimAt(h, GUN[kind], at);
  lookAt(h, at);
  turnTo(h, at);
  if (post.crouch && away < 0.7) loco.crouch = 0.45;
  const gun = gunOf(h.game, kind);
  // Tops up while nobody is in view, once less than half is left: with a magazine of 30, from 14
  // rounds down. The test of W.reload keeps a running reload from starting over.
  if (W.ammo < gun.W.magSize / 2 && W.reload <= 0) W.reload = reloadTime(gun, W);
}

/** Behind the front of its own car: ducks, and rises to fire over it. */
function anchored(h: Human, b: Brain, W: NpcWeapon, F: Fighter, post: Post, vmax: number): boolean | 'done' {
  const { loco } = h;
  const { root } = loco;
  const [next] = F.via;
  if (next) {
    // Within 0.6 m the waypoint is dropped, and the next one is steered to from the following
    // frame on.
    if (flat(next.x - root.x, next.z - root.z) < 0.6) F.via.shift();
    else b._steer(at.set(next.x, 0, next.z), Math.min(vmax, F.urgent ? 4.2 : 3.2), 0.4);
    lowReady(h, at.set(post.x, 0, post.z));
    loco.crouch = Math.max(0.2, loco.crouch);
    // This answer ends gunTick before aiming, so nobody shoots on the way round the car.
    return 'done';
  }
  const away = flat(post.x - root.x, post.z - root.z) > 0.35;
  if (away) b._steer(at.set(post.x, 0, post.z), 1.6, 0.25);
  else stand(h);
  // Stays deep behind the car while it reloads, waits more than 0.3 s for the next shot or sees
  // nobody; otherwise it rises far enough to fire.
  loco.crouch = W.reload > 0 || W.cd > 0.3 || !W.los ? 0.62 : 0.12;
  return away;
}

// ---- aiming

export function aimAt(h: Human, { rifle }: GunHabits, p: Vector3): void {
  bothArms(h, 'aim');
  h.loco.aimRifle = rifle === true;
  h.loco.aimPt.copy(p);
}

/** True when it may fire in this frame. */
function aim(h: Human, W: NpcWeapon, K: GunHabits, F: Fighter, foe: Foe, dt: number): boolean {
  aimAt(h, K, target);
  // The body's heading counts here, not the gun's; pointsThere tests the barrel later.
  const off = Math.abs(wrapPi(turnTo(h, rootOf(foe, at)) - h.loco.heading));
  lookAt(h, target);
  // Aim builds up only with a clear view and the body within 0.35 rad of the foe. It drains twice
  // as fast: 0.4 s of aiming is lost in 0.2 s.
  W.aimT = W.los && off < 0.35 ? W.aimT + dt : Math.max(0, W.aimT - 2 * dt);
  if (W.reload > 0 || W.ammo <= 0) {
    // Starts the reload only once; in later frames W.reload is above 0 and tickGun runs it down.
    if (W.reload <= 0 && isGun(W.kind)) W.reload = emptyReload(h, W.kind);
    lowReady(h, target);
    return false;
  }
  // Less skill takes longer: at skill 0.5 this is 0.275 s, so with RAISES it fires after 0.575 s;
  // at skill 1 after 0.3 s.
  const finds = 0.55 * (1 - F.skill);
  if (W.aimT < RAISES + finds || W.cd > 0) return false;
  if (pointsThere(W)) return true;
  W.aimT = finds; // out of cover, or reloaded: it knows where the foe is, but the gun is still down
  return false;
}

const RAISES = 0.3; // s that a gun takes to come up
/**
 * Kept as a cosine so that pointsThere can compare a dot product with it and needs no arc cosine.
 */
const ON_LINE = Math.cos(0.35);

/** Whether the gun that everybody sees is already on the target. */
function pointsThere({ mesh }: NpcWeapon): boolean {
  // Without a mesh there is no barrel to compare, so the aim time alone decides.
  if (!mesh) return true;
  // The barrel runs along the mesh's own negative z axis.
  barrel.set(0, 0, -1).applyQuaternion(mesh.quaternion);
  const far = at.subVectors(target, mesh.position).length();
  // The dot product is distance times cosine, hence the factor `far`. A target nearer than AT_HAND
  // passes at any angle.
  return far < AT_HAND || at.dot(barrel) > ON_LINE * far;
}

const barrel = new Vector3();

/**
 * Shell by shell it takes 0.8 of the full count: 6 shells at 0.5 s each give 2.4 s. Any other gun
 * takes its whole reload time and a tenth more.
 */
function emptyReload({ game }: Human, kind: GunKind): number {
  const { shellReload, magSize, reloadTime: whole = 0 } = gunOf(game, kind).W;
  return shellReload ? 0.8 * magSize * shellReload : 1.1 * whole;
}

// ---- firing

const muzzle = new Vector3();

function shoot(
  h: Human,
  b: Brain,
  W: NpcWeapon,
  kind: GunKind,
  K: GunHabits,
  F: Fighter,
  foe: Foe,
  moves: boolean,
): void {
  muzzle.copy(shotFrom(h, W, target));
  if (blockedByFriend(h, muzzle, target, foe)) {
    // Costs neither a round nor cooldown, and aimT stays, so the shot is tried again in the next
    // frame.
    F.strafeT = 0;
    return;
  }
  const arm = armSteady(h);
  // Fear widens the cone by at most about half: from 1.5 upward the factor stays at 1.525.
  const fear = 1 + 0.35 * Math.min(1.5, b.fear);
  // At skill 0.6, standing, without fear and with sound arms, the cone is just K.spread; moving
  // makes it 1.7 times as wide. Recoil is added after the division, so weak arms don't enlarge it.
  const cone = (K.spread * (1.6 - F.skill) * (moves ? 1.7 : 1) * fear) / arm + W.spreadAdd;
  fireOnce(h, kind, muzzle, target, cone * F.spreadK * (F.finish ? 0.4 : 1));
  ASTATS.shots++;
  W.ammo--;
  if (K.burst) afterBurstShot(h, W, kind, K.burst, F);
  else if (K.every) {
    // Skill shortens the wait by up to 0.25 s, and rateK scales all of it.
    W.cd = (K.every[0] + Math.random() * K.every[1] + 0.25 * (1 - F.skill)) * F.rateK;
    W.spreadAdd += kind === 'shotgun' ? 1.5 : kind === 'revolver' ? 1.7 : 0.8;
    if (chance(0.4)) W.part = pickPart(F);
  }
}

/** 0.35..1, how well both arms hold a gun. */
export const armSteady = ({ caps: { arm } }: Human): number =>
  Math.max(0.35, clamp01(arm[1] * (0.5 + 0.5 * arm[0])));

function afterBurstShot(
  h: Human,
  W: NpcWeapon,
  kind: GunKind,
  [least, more]: readonly [number, number],
  F: Fighter,
): void {
  // W.burst counts the rounds still to come. This shot is the first of a new burst, hence the
  // minus 1: with [3, 3] a burst has 3 to 5 rounds, and 2 to 4 remain here.
  W.burst = W.burst > 0 ? W.burst - 1 : least + Math.floor(Math.random() * more) - 1;
  W.spreadAdd += 0.7;
  if (W.burst > 0) {
    // Rounds per minute become seconds per round: 600 gives 0.1 s.
    W.cd = 60 / gunOf(h.game, kind).W.rpm;
    return;
  }
  // The pause between bursts: at skill 0.4 it lies between 0.35 and 1.05 s, and more skill
  // shortens the upper end.
  W.cd = 0.35 + uniform(0, 0.7) * (1.4 - F.skill);
  W.part = pickPart(F);
}

function pickPart({ skill }: Fighter): Particle {
  const r = Math.random();
  // One random number serves all the limits. At skill 1 the head gets 12 % and the chest 68 %; at
  // skill 0.5, 6 % and 74 %. Spine and pelvis keep 12 % and 8 %.
  if (r < 0.12 * skill) return P.HEAD;
  return r < 0.8 ? P.CHEST : r < 0.92 ? P.SPINE : P.PELVIS;
}
