// compressions.ts: pushing on a chest whose heart stands still, 110 times a minute.

import type { Creature } from '../body/creature/creature';
import { chance } from '../core/random';
import { chest, newChest } from './body-points';

/** Of whoever compresses. */
export interface Rhythm {
  cprPhase: number; // 0..1 of one push
  cprTime: number; // s without a pause
}

const RATE = 110 / 60; // 1/s
const PUSH = 9; // N s, on a person of 70 kg
const STEP = 1 / 120; // s that a push lasts
const LIES = 0.4; // how far up the chest of somebody on the back looks, at least
const TIRES = 20; // s after which ribs may break
const BREAKS = 0.006; // for each push

const at = newChest();
const broken = new WeakSet<Creature>();

/** For one frame of world time. Returns how deep the chest is pressed in, 0..1. */
export function compress(c: Creature, dt: number, rhythm: Rhythm): number {
  const { phys } = c;
  if (dt > 0) phys.cpr = Math.max(1, phys.cpr);
  const before = rhythm.cprPhase;
  rhythm.cprPhase = (before + dt * RATE) % 1;
  rhythm.cprTime += dt;
  if (rhythm.cprPhase < before) push(c, rhythm);
  return Math.max(0, Math.sin(2 * Math.PI * rhythm.cprPhase));
}

function push(c: Creature, { cprTime }: Rhythm): void {
  const { phys, rag, def, game } = c;
  const { pos, fwd } = chest(c, at);
  const J = (-PUSH * def.MASS.reduce((sum, m) => sum + m, 0)) / 70;
  const across = fwd.y > LIES ? 0 : J; // who lies a little on one side would slide over the floor, push by push
  rag.impulse(def.CHEST, across * fwd.x, J * fwd.y, across * fwd.z, STEP);
  rag.wake();
  if (!phys.cardiacArrest) phys.pain = Math.min(3, phys.pain + 0.05);
  game.audio.med('cpr', pos);
  if (cprTime <= TIRES || broken.has(c) || !chance(BREAKS)) return;
  broken.add(c);
  phys.addPlain('fracture', 'a.ribs_cpr', 0.8);
}
