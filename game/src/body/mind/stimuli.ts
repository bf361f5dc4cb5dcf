// stimuli.ts: what the world does to a mind. Every fright has a cap of its own, and brings a greater fear down to it.

import { Vector3 } from 'three';
import type { Car } from '../../cars/car';
import { flat } from '../../core/maths';
import { chance, uniform } from '../../core/random';
import { S } from '../../core/settings';
import type { ShoveKind } from '../creature/brain-stimuli';
import type { Creature } from '../creature/creature';
import { type HumanState, isLiveZombie } from '../human/states';
import { zombieHear } from '../zombie/prey';
import type { Brain } from './brain';
import { fightsOf, inTeamFight } from './fights';

const HABIT = 0.75; // most that one gets used to noise

const set = (...states: HumanState[]): ReadonlySet<HumanState> => new Set(states);

/** Who runs at once when something comes at them. */
const AVOIDS = set('calm', 'alert', 'hide', 'recover', 'surrender', 'cower');
/**
 * Unlike AVOIDS it leaves out surrender: who has its hands up keeps them up under a load.
 */
const AVOIDS_LOAD = set('calm', 'alert', 'hide', 'recover', 'cower', 'sitchair');
/**
 * REELS holds all of these too, so in onHit this set matters only for those who aren't in the
 * stand mode.
 */
const FLEES_SHOTS = set('calm', 'alert', 'surrender', 'hide', 'recover');
/** Who staggers: from a hit also those who surrender. */
const DUCKS = set('calm', 'alert', 'hide', 'recover', 'flee');
const REELS = set('calm', 'alert', 'surrender', 'hide', 'recover', 'flee');

/**
 * The gate of most stimuli. onHit and onTrauma go without it and leave out only the turned, so
 * that pain still frightens who has fainted.
 */
const notices = ({ h }: Brain): boolean => !isLiveZombie(h) && !h.phys.dead && h.phys.conscious >= 0.5;

// ---- noise

export function onHeard(b: Brain, pos: Vector3, dist: number, loud: number, by?: Creature): void {
  const { h } = b;
  // Comes before the gate, which would turn the live zombies away.
  if (isLiveZombie(h)) zombieHear(h, pos, dist, loud);
  if (!notices(b)) return;
  if (h.fx) fightsOf(h).fightHeard?.(h, pos, dist, loud);
  learnThreat(b, pos, by);
  b.fear = Math.min(1.4, b.fear + loud * 0.5 * Math.exp(-dist / 14) * (1 - b.habit));
  // Comes after the fear, so a shot never dulls itself. Shots within 6 m make no habit at all.
  if (dist > 6) b.habit = Math.min(HABIT, b.habit + 0.06 * loud);
  h.phys.scare(Math.max(0.05, 0.35 * Math.exp(-dist / 15)));
  if (b.fear > 0.12) pricksUp(b, uniform(0.25, 0.75));
}

export function onHorn(b: Brain, car: Car, ahead: number, lat: number, inPath: boolean): void {
  if (!notices(b)) return;
  const close = Math.exp(-ahead / 12);
  // In the path and 8 m ahead, a person without habit gets 0.5 * exp(-8 / 12) = 0.26. Even the
  // strongest habit leaves almost half of that.
  b.fear = Math.min(1.2, b.fear + (inPath ? 0.5 : 0.18) * close * (1 - 0.7 * b.habit));
  b.habit = Math.min(HABIT, b.habit + 0.025);
  b.h.phys.scare(0.25 * close);
  if (inPath) sidestep(b, car, ahead, lat);
  else if (b.fear > 0.1) pricksUp(b, uniform(0.4, 1));
}

/** The danger lies level with the person, just across the car's axis: running from it is a step aside. */
function sidestep(b: Brain, car: Car, ahead: number, lat: number): void {
  // Fixed for each person, so that who stands on the axis doesn't waver between the sides from one
  // hoot to the next.
  const odd = b.h.id % 2 ? 1 : -1;
  const side = Math.abs(lat) > 0.05 ? Math.sign(lat) : odd;
  const along = ahead + car.spec.len / 2;
  const sin = Math.sin(car.heading);
  const cos = Math.cos(car.heading);
  // For a car 4 m long at z = -10 with heading 0, and a person 8 m ahead at x = 0.6, this gives
  // (-0.4, 0, 0): level with the person and across the axis, so fleeing leads along +x.
  b.danger.set(car.pos.x + sin * along - cos * side * 0.4, 0, car.pos.z + cos * along + sin * side * 0.4);
  b.dangerT = Math.max(b.dangerT, uniform(1.3, 1.9));
  run(b, AVOIDS);
}

// ---- bullets

export function onNearMiss(b: Brain, from: Vector3, d: number, by?: Creature): void {
  if (!notices(b)) return;
  const { h } = b;
  const k = 1 - d / 1.5; // 1 at the head
  learnThreat(b, from, by);
  b.fear = Math.min(1.4, b.fear + (0.25 + 0.45 * k) * (1 - 0.4 * b.habit));
  // A close bullet undoes habit, where distant noise builds it up.
  b.habit *= 0.7;
  h.phys.scare(0.25 + 0.3 * k);
  b.startleT = 0.55 + 0.3 * k;
  if (b.fear > 0.6) b._scream('terror', 0.3, 3);
  if (h.state === 'cower') b.cowerT = Math.max(b.cowerT, uniform(2, 4));
  // A shock under way isn't started afresh by the next bullet, while a hit in onHit does prolong
  // it.
  if (!DUCKS.has(h.state) || h.loco.mode !== 'stand' || b.shockT > 0) return;
  awayFrom(b, from, b.shockDir);
  b.shockT = 0.2 + 0.2 * k;
  b.shockFlee = b.fear > 0.5;
}

export function onHit(b: Brain, from: Vector3, frag: boolean, by?: Creature): void {
  const { h } = b;
  if (isLiveZombie(h)) return;
  b._scream('pain', frag ? 0.5 : 0.8, 0.5);
  // The fight takes over from here: no fear, no stagger, and knowsThreat stays as it was.
  if (h.fx && !h.fx.out && inTeamFight(h)) {
    b.threat.copy(from);
    fightsOf(h).fightOnHit?.(h, from);
    return;
  }
  learnThreat(b, from, by);
  // The floor of 0.95 makes a first hit count in full: from 0.2 the fear goes to 1.3, and a second
  // hit stops at 1.5.
  b.fear = Math.min(1.5, Math.max(b.fear, 0.95) + 0.35);
  b.habit *= 0.3;
  if (REELS.has(h.state) && h.loco.mode === 'stand') {
    awayFrom(b, from, b.shockDir);
    // Hits in quick succession add up to 1.2 s at most. A timer that has run below zero counts as
    // 0, or it would shorten the new shock.
    b.shockT = Math.min(1.2, Math.max(b.shockT, 0) + (frag ? 0.25 : 0.45) + 0.3 * Math.random());
    b.shockFlee = true;
  } else if (FLEES_SHOTS.has(h.state)) h.setState('flee');
  b.repath = 0;
}

export function onWitness(b: Brain, pos: Vector3, dist: number): void {
  if (!notices(b)) return;
  // knowsThreat stays false, so this is a guess that the next sight may replace, while a known
  // threat is kept.
  if (!b.knowsThreat) b.threat.copy(pos); // whatever it was: away from there
  b.fear = Math.min(1.4, b.fear + 0.4 * Math.exp(-dist / 8));
  b.habit *= 0.6;
  if (dist < 6) b._scream('terror', 0.2, 4);
}

export function onTrauma(b: Brain, k: number): void {
  if (isLiveZombie(b.h)) return;
  b.fear = Math.min(1.5, b.fear + k);
  b.habit = 0;
  b._scream('agony', 0.9, 0.3);
}

// ---- the player's body

export function onShove(b: Brain, _dx: number, _dz: number, s: number, kind: ShoveKind): void {
  if (!notices(b)) return;
  learnThreat(b, b.h.game.player.position);
  if (kind === 'muzzle') poked(b);
  else bumped(b, s);
}

function poked(b: Brain): void {
  const { h } = b;
  // A floor and not a sum: a muzzle that keeps poking doesn't drive the fear up any further.
  b.fear = Math.min(1.3, Math.max(b.fear, 0.95));
  h.phys.scare(0.35);
  b.pokedT = 0.6;
  // Read before setState changes the state, as lowSurr needs it afterwards.
  const cowers = h.state === 'cower';
  if (h.state === 'surrender' || !b._canSurrender(cowers ? 'cower' : 'calm')) return;
  b.lowSurr = cowers;
  h.setState('surrender');
  b.notAimedT = 0;
}

function bumped(b: Brain, s: number): void {
  // Bumps alone never lift fear over 0.25, and the condition keeps this low cap from calming
  // somebody who is already more afraid. A push with s = 2 adds 0.13.
  if (b.fear < 0.25) b.fear = Math.min(0.25, b.fear + 0.05 + 0.04 * s);
  b.h.phys.scare(0.1 + 0.08 * s);
  b.glareT = uniform(1, 1.8);
}

// ---- things that will fall or go off

export function onDanger(b: Brain, pos: Vector3, radius: number, timeLeft: number): void {
  if (!notices(b)) return;
  const { h } = b;
  const d = distanceTo(b, pos);
  if (d > radius) return;
  b.danger.copy(pos);
  // Has to look at dangerT before the next line raises it: only a new danger brings a scream.
  if (b.dangerT <= 0) b._scream('terror', 0.45, 3);
  b.dangerT = Math.max(b.dangerT, timeLeft + 0.5);
  b.fear = Math.min(1.5, b.fear + 0.6);
  // With 3 s left everybody runs if the state allows it. Below 1.4 s and within 4 m, about half of
  // those on their feet throw themselves down instead.
  const tooLate = timeLeft < 1.4 && d < 4;
  if (tooLate && chance(0.5) && h.state !== 'fallen' && h.loco.mode === 'stand') dropProne(b, pos);
  else run(b, AVOIDS);
  b.repath = 0;
}

const DIVE = 25; // N s
/**
 * Shared by all calls of dropProne and overwritten by each, so nothing may hold on to it.
 */
const away = new Vector3();

function dropProne(b: Brain, pos: Vector3): void {
  const { h } = b;
  h.setState('fallen');
  awayFrom(b, pos, away);
  h.rag.impulse(h.def.CHEST, DIVE * away.x, 0, DIVE * away.z, 1 / S.sim.physicsHz);
}

export function onOverhead(b: Brain, pos: Vector3, radius: number, falling: boolean): void {
  if (!notices(b) || b.h.loco.mode !== 'stand' || distanceTo(b, pos) > radius) return;
  b.danger.set(pos.x, 0, pos.z);
  b.dangerT = Math.max(b.dangerT, falling ? 2.5 : 1.6);
  // Swaying adds up: without habit, three calls make 0.36 if no fear fades in between, and that is
  // enough to run.
  b.fear = Math.min(1.3, b.fear + (falling ? 0.6 : 0.12) * (1 - 0.5 * b.habit));
  if (falling || b.fear > 0.35) run(b, AVOIDS_LOAD);
  else pricksUp(b, uniform(1, 2));
}

// ---- what frights have in common

function learnThreat(b: Brain, pos: Vector3, by: Creature | null = null): void {
  if (by === b.h) return; // its own shot
  b.knowsThreat = true;
  // Null when the caller names nobody, which also forgets an earlier culprit.
  b.threatBy = by;
  // Copied, or the threat would move along with the vector that was passed in, such as the
  // player's position.
  b.threat.copy(pos);
}

/** A calm person stops and looks for t s, and then takes its time to calm down again. So does one on the way to a chair. */
function pricksUp(b: Brain, t: number): void {
  const { state, duty } = b.h;
  if (state !== 'calm' && !(state === 'tochair' && !duty)) return;
  b.calmT = 0;
  b.alertT = t;
  b.h.setState('alert');
}

function run(b: Brain, who: ReadonlySet<HumanState>): void {
  // Other states stay as they are, but repath is reset for them too.
  if (who.has(b.h.state)) b.h.setState('flee');
  b.repath = 0;
}

function distanceTo({ h }: Brain, { x, z }: Vector3): number {
  const { pelvis } = h;
  // Height doesn't count: a danger straight overhead is at distance 0.
  return flat(pelvis.x - x, pelvis.z - z);
}

function awayFrom({ h }: Brain, { x, z }: Vector3, out: Vector3): void {
  const { pelvis } = h;
  // Right on top of the point the direction stays zero, as three.js doesn't divide by a zero
  // length; a dive then gets no push.
  out.set(pelvis.x - x, 0, pelvis.z - z).normalize();
}
