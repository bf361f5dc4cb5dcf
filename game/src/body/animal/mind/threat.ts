// threat.ts: whom an animal fears, where that is now, and how fear fades.

import type { Vector3 } from 'three';
import { flat } from '../../../core/maths';
import type { Creature } from '../../creature/creature';
import { groundBetween, groundTo, rootOf } from '../../creature/points';
import { isLiveZombie } from '../../human/states';
import { nearestZombie } from '../../zombie/prey';
import type { AnimalBrain } from './animal-brain';

export type Culprit = Creature | 'player';

/**
 * The place is copied but the culprit is kept by reference, so followThreat can move the place
 * along with it. Null means a place that stays put.
 */
export function fears(b: AnimalBrain, at: Vector3, by: Culprit | null): void {
  b.knowsThreat = true;
  b.threatBy = by;
  b.threat.copy(at);
}

const BESIDE = 1.2; // m

/** Who struck from there. */
export function culprit({ a }: AnimalBrain, from: Vector3, by?: Creature): Culprit {
  if (by) return by;
  const { creatures, player } = a.game;
  // The player comes first, even if a creature stands nearer to the place.
  if (player && flat(player.position.x - from.x, player.position.z - from.z) < BESIDE) return 'player';
  // Also the answer when no living creature is within reach of the place.
  let nearest: Culprit = 'player';
  let best = BESIDE;
  for (const c of creatures) {
    if (c === a || c.phys.dead) continue;
    const d = groundTo(c, from.x, from.z);
    if (d >= best) continue;
    best = d;
    nearest = c;
  }
  return nearest;
}

const SENSES = 14; // m
const EVERY = 0.4; // s

export function watchForTurned(b: AnimalBrain, dt: number): void {
  b._zT -= dt;
  if (b._zT > 0) return;
  b._zT = EVERY;
  const { a } = b;
  // Replaces the last find even with null, so one that has gone out of range is forgotten at the
  // next look.
  b.zThreat = nearestZombie(a, SENSES);
  if (!b.zThreat) return;
  b.knowsThreat = true;
  const d = groundBetween(a, b.zThreat);
  // 0.6 at 14 m, 0.9 at 7 m and 1.2 at touch. It is a floor, renewed at each look, so fear can't
  // fade away while one is near.
  b.fear = Math.min(1.5, Math.max(b.fear, 0.6 + (0.6 * (SENSES - d)) / SENSES));
}

/** A culprit who is dead or gone leaves the place where it last was. */
export function followThreat(b: AnimalBrain): void {
  // A turned one goes before any culprit. It is tested again because the last look may be up to
  // 0.4 s old.
  const { threat, threatBy: by, zThreat } = b;
  if (zThreat && isLiveZombie(zThreat)) rootOf(zThreat, threat).setY(1);
  else if (!b.knowsThreat || !by) return;
  else if (by === 'player') threat.copy(b.a.game.player.position);
  else if (!by.phys.dead && b.a.game.creatures.includes(by)) rootOf(by, threat);
}

export function calmDown(b: AnimalBrain, dt: number): void {
  // Pain sets the floor: at 1 fear stays at 0.2 or more, and from 2.5 on at 0.5, which is enough
  // to make it flee.
  b.fear = Math.max(fearOfPain(b), b.fear * Math.exp(-dt / b.temper.calms));
  b.habit *= Math.exp(-dt / 120);
  b.dangerT = Math.max(0, b.dangerT - dt);
}

/** Pain leaves no animal calm. */
export const fearOfPain = ({ a }: AnimalBrain): number => Math.min(0.5, 0.2 * a.phys.perceivedPain);
