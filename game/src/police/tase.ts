// tase.ts: an officer stops somebody who runs: with the taser, and once its cartridges are gone with his own weight.

import { Vector3 } from 'three';
import { chestOf, rootOf } from '../body/creature/points';
import type { Human } from '../body/human/human';
import type { Brain } from '../body/mind/brain';
import { P } from '../body/skeleton/particles';
import { clamp, clamp01, wrapPi } from '../core/maths';
import { stand } from '../factions/goals';
import { blockedByFriend, canSee } from '../factions/sight';
import { canHold } from '../weapons/carried/grip';
import { lowReady } from '../weapons/carried/holding';
import type { CarriedData } from '../weapons/carried/models';
import type { TaserShot } from '../weapons/taser/cartridge';
import { SPREAD } from '../weapons/taser/launch';
import { aimAt, dropShot, hold, holdDown, isTaken, shout, take, watch } from './drill';
import type { CopState } from './officer';
import { tackle } from './restrain';
import { lies } from './suspects';

const FIRES = 6.5; // m, with 7.6 m of wire
const AIMS = 0.45; // s
const DISCHARGE = 5; // s
const AGAIN = -0.6; // s of aiming more after a miss
const TACKLES = 1.3; // m
const PROBE_V = 57; // m/s

const LEGS = [
  [P.HIP_L, P.KNEE_L],
  [P.KNEE_L, P.ANK_L],
  [P.HIP_R, P.KNEE_R],
  [P.KNEE_R, P.ANK_R],
] as const;

const at = new Vector3();
const way = new Vector3();
const top = new Vector3();
const bottom = new Vector3();

export function tase(h: Human, cop: CopState, b: Brain, s: Human, d: number, dt: number, vmax: number): void {
  if (take(cop, 'taser', s)) cop.blocked = false;
  if (!cop.tz && (cop.carts === 0 || !canHold(h))) runDown(h, cop, b, s, d, vmax);
  else if (!hold(h, cop, 'taser')) approach(h, b, s, d, vmax);
  else if (cop.tz) discharge(h, cop, cop.tz, s, dt);
  else if (d > range(h, cop, s) || !sees(h, cop, s, dt)) {
    cop.aimT = 0;
    approach(h, b, s, d, vmax, cop.see ? STOPS : ROUND);
  } else aim(h, cop, s, d, dt);
}

function runDown(h: Human, cop: CopState, b: Brain, s: Human, d: number, vmax: number): void {
  hold(h, cop, 'glock');
  lowReady(h);
  if (d > TACKLES) {
    b._steer(rootOf(s, at).setY(0), vmax, 0.5);
    return;
  }
  tackle(s, rootOf(s, way).sub(h.loco.root).setY(0).normalize(), 0.8);
}

const WALKS = 1; // m/s
const STOPS = 3; // m
const ROUND = 0.5; // m: past whatever hides him

/** Whoever is about to outrun him is followed as fast as he can. */
function approach(h: Human, b: Brain, s: Human, d: number, vmax: number, near = STOPS): void {
  rootOf(s, at);
  lowReady(h, at);
  const runs = d > 10 || recedes(h, s) > WALKS;
  if (d > near) b._steer(at.setY(0), runs ? vmax : Math.min(vmax, 3.2), near);
}

/** m: a runner must still be within the wires' length when the aim is steady. */
function range(h: Human, { aimT }: CopState, s: Human): number {
  return aimT > 0 ? FIRES : FIRES - Math.max(0, recedes(h, s)) * (AIMS - aimT + TURNS);
}

const TURNS = 0.3; // s until he stands and points there

/** m/s by which somebody gets away from him. */
function recedes({ loco: { root } }: Human, s: Human): number {
  rootOf(s, way).sub(root).setY(0).normalize();
  return s.loco.vel.dot(way);
}

function sees(h: Human, cop: CopState, s: Human, dt: number): boolean {
  cop.seeT -= dt;
  if (cop.seeT <= 0) {
    cop.seeT = 0.3;
    cop.see = canSee(h, s);
  }
  return cop.see;
}

function aim(h: Human, cop: CopState, s: Human, d: number, dt: number): void {
  if (cop.blocked) sidestep(h);
  else stand(h);
  aimAt(h, chestOf(s, at));
  const off = Math.abs(wrapPi((h.face ?? 0) - h.loco.heading));
  if (off < 0.3) cop.aimT += dt;
  else if (cop.aimT > 0) cop.aimT = Math.max(0, cop.aimT - dt);
  const fires = cop.aimT > AIMS && findPorts(h) && fire(h, cop, s, d);
  shout(h, cop, dt, fires ? 'taser' : null, 6);
}

/** To his right. */
function sidestep({ want, loco: { heading } }: Human): void {
  want.set(-Math.cos(heading), 0, Math.sin(heading)).multiplyScalar(1.2);
}

/** False while a friend is in the way: the officer steps aside until there is none. */
function fire(h: Human, cop: CopState, s: Human, d: number): boolean {
  chestOf(s, at).y -= 0.1;
  overLeg(s, d);
  at.addScaledVector(s.loco.vel, d / PROBE_V);
  cop.blocked = blockedByFriend(h, top, at, s);
  if (cop.blocked) {
    cop.aimT = 0.25;
    return false;
  }
  cop.tz = h.game.taser.npcFire(h, top, bottom, way.subVectors(at, top).normalize());
  cop.carts--;
  cop.zapT = 0;
  cop.sndT = -9;
  return true;
}

const HALF_CHEST = 0.1; // m

/**
 * Moves `at` to the side until it is above one of the legs. The lower probe comes down there: aimed at the middle it flew
 * between them in eleven shots of twelve.
 */
function overLeg({ rag: { x } }: Human, d: number): void {
  const low = at.y - d * Math.tan(SPREAD);
  way.subVectors(at, top).setY(0).normalize();
  let aside = Number.POSITIVE_INFINITY;
  for (const [upper, lower] of LEGS) {
    const [a, b] = [3 * upper, 3 * lower];
    const t = clamp01((x[a + 1] - low) / (x[a + 1] - x[b + 1] || 1));
    const px = x[a] + t * (x[b] - x[a]) - at.x;
    const pz = x[a + 2] + t * (x[b + 2] - x[a + 2]) - at.z;
    const off = pz * way.x - px * way.z; // to the right of the way there
    const reaches = low <= x[a + 1] + 0.05 && low >= x[b + 1] - 0.05;
    if (reaches && Math.abs(off) < Math.abs(aside)) aside = off;
  }
  if (!Number.isFinite(aside)) return;
  const k = clamp(aside, -HALF_CHEST, HALF_CHEST);
  at.x -= k * way.z;
  at.z += k * way.x;
}

/** Where the wires leave the taser. False while its model isn't there. */
function findPorts({ wpn }: Human): boolean {
  if (!wpn?.mesh) return false;
  const { muzzle, muzzle2 }: Partial<CarriedData> = wpn.mesh.userData;
  if (!muzzle) return false;
  const { quaternion, position } = wpn.mesh;
  top.copy(muzzle).applyQuaternion(quaternion).add(position);
  bottom
    .copy(muzzle2 ?? muzzle)
    .applyQuaternion(quaternion)
    .add(position);
  return true;
}

// ---- the current

export const isStuck = ({ probes, wires }: TaserShot, s: Human): boolean =>
  probes[0].host?.c === s && probes[1].host?.c === s && !wires[0].broken && !wires[1].broken;

const isFlying = ({ probes }: TaserShot): boolean => probes[0].state === 'fly' || probes[1].state === 'fly';

/** He stands there and keeps the trigger pressed. */
function discharge(h: Human, cop: CopState, shot: TaserShot, s: Human, dt: number): void {
  keepOn(h, shot, s);
  cop.zapT += dt;
  if (cop.zapT < DISCHARGE) {
    if (cop.zapT - cop.sndT > 1.9) {
      cop.sndT = cop.zapT;
      h.game.audio.taserNpc(top, 2);
    }
    h.game.taser.npcZap(shot, dt);
  }
  if (cop.zapT < DISCHARGE && (isFlying(shot) || isStuck(shot, s))) return;
  dropShot(h, cop);
  cop.aimT = AGAIN;
}

/** Aims at whom the wires hold; they leave from his hand. */
function keepOn(h: Human, shot: TaserShot, s: Human): void {
  if (findPorts(h)) {
    shot.anc[0].copy(top);
    shot.anc[1].copy(bottom);
  }
  stand(h);
  aimAt(h, chestOf(s, at));
}

const COVERS = 7; // s
const ONCE_MORE = 2.2; // s

/** Somebody lies there with both probes in him: he gets more of it when he moves, and the cuffs after a while. */
export function cover(h: Human, cop: CopState, s: Human, dt: number): void {
  if (take(cop, 'cover', s)) cop.holdT = cop.reZap = 0;
  if (!hold(h, cop, 'taser') || !cop.tz) {
    watch(h, rootOf(s, at));
    return;
  }
  const { tz } = cop;
  keepOn(h, tz, s);
  cop.holdT += dt;
  const free = !s.cuffing;
  if (free) holdDown(s, 0.6);
  if (cop.reZap <= 0 && (s.state === 'getup' || s.state === 'crawl' || !lies(s))) {
    cop.reZap = ONCE_MORE;
    h.game.audio.taserNpc(top, ONCE_MORE);
  }
  if (cop.reZap > 0) {
    cop.reZap -= dt;
    h.game.taser.npcZap(tz, dt);
  }
  shout(h, cop, dt, cop.holdT < 0.5 ? 'staydown' : null, 8);
  if (cop.holdT < COVERS || !free || isTaken(h, s, 'secure')) return;
  dropShot(h, cop);
  take(cop, 'secure', s);
  holdDown(s, 3); // until he has walked over
}
