// swarm.ts: the flies of one corpse. They come one by one, burst away when something stirs, and leave when the body does.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { chestOf } from '../../body/creature/points';
import { FRACTION } from '../../core/maths';
import { uniform } from '../../core/random';
import { S } from '../../core/settings';
import { type Fly, newFly, scatter, stepFly, takeOff } from './flight';

export interface Swarm {
  readonly c: Creature;
  readonly born: number; // s of world time
  readonly flies: Fly[];
  nextAt: number; // s of world time, before which none arrives
  scared: number; // s left; 0 while it is calm
  gone: boolean; // on its way out
  away: number; // m to the camera
  lookAround: number; // s until it next minds other people
}

const FAR = 35; // m: beyond it nobody sees a fly
const NEAR = 1.1; // m between the chest and the player's middle
const MIDDLE = 0.9; // m below the eye
const STIRS = 0.6; // m/s of the chest
const PASSES = 0.9; // m, somebody else on the ground
const STOREY = 2; // m: who walks a floor above stirs nothing
const LOOK_EVERY = 0.4; // s
const ONE_MORE = 4; // s after which one more is wanted

const chest = new Vector3();
const moved = new Vector3();

export const newSwarm = (c: Creature, now: number): Swarm => ({
  c,
  born: now,
  flies: [],
  nextAt: FRACTION,
  scared: FRACTION,
  gone: false,
  away: FRACTION,
  lookAround: FRACTION,
});

export const isFar = ({ away }: Swarm): boolean => away > FAR;

export function leave(s: Swarm): void {
  s.gone = true;
  for (const f of s.flies) takeOff(f, 'leave', uniform(3, 5));
}

/** Whether one more came. `now`: s of world time. */
export function arrives(s: Swarm, now: number): boolean {
  if (s.gone || now < s.nextAt || s.flies.length >= wanted(s, now)) return false;
  s.nextAt = now + uniform(1.5, 4.5);
  s.flies.push(newFly(s.c));
  return true;
}

function wanted({ c, born }: Swarm, now: number): number {
  const age = now - born - S.fx.fliesDelay;
  const most = 6 + Math.min(10, c.wounds.length);
  return age < 0 ? 0 : Math.min(most, 1 + Math.floor(age / ONE_MORE));
}

/** Returns how many have left for good. */
export function stepSwarm(s: Swarm, dt: number, eye: Vector3, creatures: readonly Creature[]): number {
  const { c, flies } = s;
  if (s.scared > 0) s.scared = Math.max(0, s.scared - dt);
  else if (!s.gone && isStirred(s, dt, eye, creatures)) {
    s.scared = uniform(3, 6);
    for (const f of flies) scatter(f, s.scared * uniform(0.6, 1.1));
  }
  const before = flies.length;
  for (let i = flies.length - 1; i >= 0; i--) {
    if (!stepFly(flies[i], c, dt, s.scared === 0)) flies.splice(i, 1);
  }
  return before - flies.length;
}

function isStirred(s: Swarm, dt: number, eye: Vector3, creatures: readonly Creature[]): boolean {
  const { rag } = s.c;
  chestOf(s.c, chest);
  s.lookAround -= dt;
  const x = eye.x - chest.x;
  const y = eye.y - MIDDLE - chest.y;
  const z = eye.z - chest.z;
  if (x * x + y * y + z * z < NEAR * NEAR) return true;
  chestOf(s.c, moved, rag.px).sub(chest);
  if (moved.length() * S.sim.physicsHz > STIRS) return true;
  if (s.lookAround > 0) return false;
  s.lookAround = LOOK_EVERY;
  for (let i = 0; i < creatures.length; i++) {
    const other = creatures[i];
    if (other !== s.c && other.alive && passes(other)) return true;
  }
  return false;
}

/** By the chest of the swarm that is being looked at. */
function passes({ rag, def }: Creature): boolean {
  const o = 3 * def.ROOT;
  const dx = rag.x[o] - chest.x;
  const dz = rag.x[o + 2] - chest.z;
  return dx * dx + dz * dz < PASSES * PASSES && Math.abs(rag.x[o + 1] - chest.y) < STOREY;
}
