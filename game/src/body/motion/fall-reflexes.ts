// fall-reflexes.ts: what a conscious person does while falling and lying. Nothing is recorded: every frame the body's
// speed, height and pain choose one instinct, which moves the muscle targets. So no two falls look alike.

import { Vector3 } from 'three';
import { G } from '../../core/gravity';
import { FRACTION, flat } from '../../core/maths';
import { S } from '../../core/settings';
import type { Creature } from '../creature/creature';
import type { Caps, Human, ReflexStrength } from '../human/human';
import { liesOnMover } from '../ragdoll/rest';
import { P } from '../skeleton/particles';
import { catchFall, flail, readAxes, writhe } from './fall-poses';
import { holdOn, isHeld, pullHand, type ReflexGrab, reachForHolds } from './handholds';
import type { Sides } from './locomotion';

/** Made in a person's first fall. */
export interface ReflexState {
  t: number; // s since the fall began
  settled: boolean; // has come to rest since
  fallsT: number; // s of the person's time: the last frame with the hips still high
  grab: Sides<ReflexGrab | false | null>; // null: looks for a hold; false: has let go, for the rest of this fall
  scanT: number; // s until the next look for holds
  readonly ph: number; // s, so that no two people flail in step
  wr: number; // s spent writhing, with a start of its own for the same reason
  stun: number; // s left; until then nobody gets up
  stun0: number; // s, its whole length
  vyMin: number; // m/s, fastest sinking of this descent, 0 or less
  readonly caps: Caps; // the person's
  readonly least: ReflexStrength; // what `_euK` points to while a reflex acts
}

function reflexes(h: Human): ReflexState {
  h.eu ??= {
    t: 0,
    settled: false,
    fallsT: -1,
    grab: [null, null],
    scanT: FRACTION,
    ph: 6 * Math.random(),
    wr: 6 * Math.random(),
    stun: FRACTION,
    stun0: FRACTION,
    vyMin: FRACTION,
    caps: h.caps,
    least: { arm: 0, leg: 0, neck: 0, trunk: 0 },
  };
  return h.eu;
}

const vel = new Vector3(); // of the centre of mass, m/s

/** Height of the pelvis over the ground, m; in a vehicle's seat over the floor of its cabin. */
function height({ rag, world, ride }: Human): number {
  const { x } = rag;
  const y = x[3 * P.PELVIS + 1];
  const ground = ride?.ws.floorY ?? world.footingAt(x[3 * P.PELVIS], x[3 * P.PELVIS + 2], y);
  return Number.isFinite(ground) ? y - ground : y;
}

// ---- hard landings

const FALLING = -3; // m/s
const STOPPED = 2.5; // m/s lost since the fastest moment: a landing takes several frames
const LANDED = 1.1; // m: feet first, the pelvis is still 0.9 m up

/** Every frame, before the mind: it would order a get-up in the very frame of the landing. */
export function euTrack(h: Human, dt: number): void {
  const eu = reflexes(h);
  if (h.rag.steady && eu.stun <= 0 && eu.vyMin === 0) return; // on its feet, or seated
  h.rag.comVel(vel);
  if (h.euQuietT > h.time) eu.vyMin = 0;
  const fastest = Math.min(eu.vyMin, vel.y);
  const stopped = fastest < FALLING && vel.y - fastest > STOPPED;
  if (stopped && h.phys.conscious > 0.3 && height(h) < LANDED) {
    eu.stun = eu.stun0 = Math.max(eu.stun, stunOf(flat(fastest, 0.5 * flat(vel.x, vel.z))));
    eu.vyMin = 0;
    if (h.state === 'getup' || h.state === 'crawl') h.setState('fallen');
  } else eu.vyMin = vel.y < -1 ? fastest : 0;

  h._euLimp = 0;
  if (eu.stun <= 0) return;
  eu.stun -= dt;
  h._euLimp = 0.85 * Math.min(1, 1.6 * Math.max(0, eu.stun / eu.stun0));
}

/** s that a landing at v m/s takes somebody's strength away: 1.9 after a drop of 3 m. */
const stunOf = (v: number): number => Math.min(3, 0.3 + 0.3 * (v - 2.5));

// ---- the fall

/** Sets the targets of a fallen person. False: they lie still, and hold on to nothing. */
export function euFallen(h: Human, dt: number): boolean {
  const eu = reflexes(h);
  if (h.stateT < 1.5 * dt) beginFall(eu);
  eu.t += dt;
  readAxes(h);
  if (eu.stun > 0) return lieStunned(eu);
  if (eu.settled) return holdOn(h, eu, dt);

  h.rag.comVel(vel);
  const speed = flat(vel.x, vel.z);
  const up = height(h);
  const high = up > 0.55;
  if (high) eu.fallsT = h.time;
  if (high && isFast(speed, vel.y) && timeToImpact(up, vel.y) > 0.35) {
    flail(h, eu);
    reachForHolds(h, eu, dt);
    return true;
  }
  if (hasSettled(eu.t, up, speed, vel.y)) {
    eu.settled = true;
    return holdOn(h, eu, dt);
  }
  catchFall(h, eu, vel, speed);
  if (eu.t < 1.5) reachForHolds(h, eu, dt);
  else holdOn(h, eu, dt); // or a hand would never let go
  return true;
}

function beginFall(eu: ReflexState): void {
  eu.t = 0;
  eu.settled = false;
  eu.grab[0] = eu.grab[1] = null;
}

function lieStunned(eu: ReflexState): boolean {
  for (let s = 0; s < 2; s++) if (eu.grab[s]) eu.grab[s] = false;
  eu.settled = true;
  return true;
}

const isFast = (speed: number, vy: number): boolean => speed > 2.5 || vy < -2.5 || vy > 1.5;

/** s until the pelvis, `up` m over the ground, has fallen to 0.2 m: up + vy t - g t2 / 2 = 0.2. */
function timeToImpact(up: number, vy: number): number {
  const drop = Math.max(0, up - 0.2);
  return (vy + Math.sqrt(Math.max(0, vy * vy + 2 * G * drop))) / G;
}

/** Lies still, or rolls on down a slope. */
function hasSettled(t: number, up: number, speed: number, vy: number): boolean {
  return (t > 1.6 && up < 0.6) || (t > 0.4 && up < 0.4 && speed < 0.6 && Math.abs(vy) < 0.6);
}

/**
 * Substeps without contact from which on the muscles move only the parts of the body against each other. In a fall
 * they do so at once: targets that run ahead of a body with one toe on the ground would drag it along at 1 m/s, and
 * lift a runner who trips by 20 cm. Near the ground the hands press on it, and the legs would fly up in return. On a car's
 * roof little holds a body: the same targets would push it off at 4 m/s.
 */
const NO_FOOTING = 7;

/** Once per physics substep: the hands that hold on, and the weight that no muscle may carry. */
export function euPreStep(c: Creature): void {
  const { eu, rag } = c;
  if (!eu || !S.body.euphoria || c.state !== 'fallen' || c.phys.conscious < 0.5) return;
  if (eu.fallsT === c.time || liesOnMover(rag)) rag._air = Math.max(rag._air, NO_FOOTING);
  for (let s = 0; s < 2; s++) {
    const grab = eu.grab[s];
    if (isHeld(grab)) pullHand(rag, s, grab, eu.caps.hand[s]);
  }
}

// ---- lying in pain

/** Moves the targets of somebody who lies in pain; what they do besides goes on underneath. */
export function euWrithe(h: Human, dt: number): void {
  const { eu, phys } = h;
  const { perceivedPain: pain } = phys;
  if (!eu?.settled || phys.conscious < 0.55 || pain < 0.5 || phys.sedation > 0 || h.grabbed) return;
  eu.wr += dt;
  readAxes(h);
  writhe(h, eu, Math.min(1, (pain - 0.5) / 1.2));
}
