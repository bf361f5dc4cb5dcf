// throws.ts: grenades, fire bottles and rocks, thrown overarm at somebody.

import { Vector3 } from 'three';
import type { Creature } from '../body/creature/creature';
import { groundBetween, headOf, rootOf } from '../body/creature/points';
import type { Human } from '../body/human/human';
import { isPerson, isPlayer } from '../body/human/person';
import { isLiveZombie } from '../body/human/states';
import type { Brain } from '../body/mind/brain';
import { P } from '../body/skeleton/particles';
import { G } from '../core/gravity';
import { clamp, flat } from '../core/maths';
import { uniform } from '../core/random';
import { outOfThrows } from '../weapons/carried/equip';
import { ASTATS, type NpcWeapon } from '../weapons/carried/record';
import type { Fighter, Foe } from './fighter';
import { bothArms, lookAt, stand, turnTo } from './goals';
import { partOf } from './targets';

const THROW = 0.95; // s
const LETS_GO = 0.55; // of the motion
const BLAST = 4.5; // m from the foe where no comrade may stand
const FAR = 15; // m

/**
 * Scratch vectors: `at` is overwritten several times within one frame, so nothing may rely on it
 * across steps.
 */
const at = new Vector3();
const from = new Vector3();

/** False when the foe is too close: then it fights with bare hands. */
export function throwTick(
  h: Human,
  b: Brain,
  F: Fighter,
  foe: Foe,
  d: number,
  dt: number,
  vmax: number,
): boolean {
  const { wpn: W, loco, want, game } = h;
  if (!W) return false;
  W.cd = Math.max(0, W.cd - dt);
  turnTo(h, rootOf(foe, at));
  lookAt(h, headOf(foe, at));
  // A throw under way runs on to its end, even if the foe meanwhile comes too close; throwT is -1
  // when there is none. The pause starts in the frame in which the motion ends.
  if (W.throwT >= 0) {
    if (moveThrow(h, W, dt)) release(h, W, F, foe);
    if (W.throwT < 0) W.cd = uniform(1.2, 2.7);
    return true;
  }
  const bursts = W.item !== 'rock';
  if (d < (bursts ? 6 : 2.5)) return false;
  bothArms(h, 'swing');
  if (d > FAR) {
    b._steer(rootOf(foe, at).setY(0), Math.min(vmax, 3), 12);
    return true;
  }
  // Sidesteps at right angles to the way to the foe until no comrade is within BLAST of that foe.
  if (bursts && friendNear(h, foe)) {
    // Another angle
    rootOf(foe, at).sub(loco.root).setY(0).normalize();
    want.set(-at.z, 0, at.x).multiplyScalar(0.8 * F.strafe);
    return true;
  }
  stand(h);
  // Still true while it waits, so the caller doesn't turn to bare hands between two throws.
  if (W.cd > 0 || !W.mesh) return true;
  W.throwT = 0;
  if (W.item === 'frag') game.audio.pin();
  return true;
}

/** One frame of the motion. True in the one in which the hand opens. */
export function moveThrow(h: Human, W: NpcWeapon, dt: number): boolean {
  const before = W.throwT;
  W.throwT += dt / THROW;
  h.loco.throwT = W.throwT;
  bothArms(h, 'throw');
  stand(h);
  if (W.throwT >= 1) {
    W.throwT = h.loco.throwT = -1;
    if (W.left === 0) outOfThrows(W);
  }
  // A long frame may jump past the end: from 0.5, a dt of 0.5 s leads to 1.03, which is reset to
  // -1. The test for below 0 still catches the release then.
  return before < LETS_GO && (W.throwT >= LETS_GO || W.throwT < 0) && W.mesh !== null;
}

const friendNear = (h: Human, foe: Foe): boolean =>
  h.game.creatures.some(
    (o) => o !== h && o !== foe && isFriend(h, o) && !o.phys.dead && groundBetween(o, foe) < BLAST,
  );

/** Of those without a side everybody but the turned. */
const isFriend = (h: Human, o: Creature): boolean => o.team === h.team && !isLiveZombie(o);

/** The hand, as it lets go. */
export function releasePoint({ rag }: Human, out: Vector3): Vector3 {
  out
    .fromArray(rag.x, 3 * P.WRI_R)
    .add(hand.fromArray(rag.x, 3 * P.HAND_R))
    .multiplyScalar(0.5);
  out.y += 0.05;
  return out;
}

const hand = new Vector3();

function release(h: Human, W: NpcWeapon, { skill }: Fighter, foe: Foe): void {
  const rock = W.item === 'rock';
  releasePoint(h, from);
  // A rock goes for the chest; what bursts goes for the ground beneath the foe.
  at.fromArray(foe.rag.x, 3 * partOf(foe, rock ? P.CHEST : P.PELVIS));
  if (!rock) {
    const ground = h.world.groundAt(at.x, at.z, at.y + 0.5);
    at.y = ground > -100 ? ground : 0;
  }
  const far = flat(at.x - from.x, at.z - from.z);
  // A rock over 8 m takes 0.5 s; over 3 m it would take 0.19, raised to 0.45. The upper limit
  // makes far throws faster instead of longer.
  const T = clamp(far / (rock ? 16 : 11), 0.45, 1.5);
  if (isPlayer(foe) || isPerson(foe)) at.addScaledVector(foe.loco.vel, 0.6 * T);
  // With skill 0.5 at 10 m the error is up to 0.65 * 0.72 = 0.47 m on each axis; even skill 1
  // leaves some.
  const err = (1.15 - skill) * (0.12 + 0.06 * far);
  at.x += uniform(-err, err);
  at.z += uniform(-err, err);
  launch(h, W, from, at, T);
}

const speed = new Vector3();

/** Puts the held item on its way, to arrive after T s. */
export function launch(h: Human, W: NpcWeapon, p: Vector3, to: Vector3, T: number): void {
  const { game, world } = h;
  if (!W.item) return;
  speed.subVectors(to, p).divideScalar(T);
  // Gravity takes 0.5 * G * T² of height during the flight; this extra upward speed makes up for
  // it. T must be above 0.
  speed.y += 0.5 * G * T;
  // Longer than the 1.5 s that release() allows for a flight; the other items get no time limit.
  const fuse = W.item === 'frag' ? uniform(3.4, 4.2) : Number.POSITIVE_INFINITY;
  game.grenades.spawn(p, speed, fuse, W.item);
  if (W.item === 'frag') game.audio.lever();
  else game.audio.swing('heavy', p);
  W.left--;
  // With the mesh gone, throwTick() starts no further throw until there is one in the hand again.
  W.pending = W.left > 0;
  ASTATS.throws++;
  if (W.mesh) world.scene.remove(W.mesh);
  W.mesh = null;
}
