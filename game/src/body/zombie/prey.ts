// prey.ts: whom the turned hunt, what they eat, and what draws them.

import { Vector3 } from 'three';
import { flat } from '../../core/maths';
import { uniform } from '../../core/random';
import { type AttackParams, heldDown } from '../biting/attack';
import type { Creature } from '../creature/creature';
import { isLiveZombie } from '../human/states';
import { infect, isTurning } from './infection';

const enough = (v: Creature): boolean => isLiveZombie(v) || isTurning(v);
const passOn = (v: Creature): void => {
  infect(v, false);
};

export const ZATK: AttackParams = {
  state: 'zbite',
  dmg: 1,
  every: [0.45, 0.35],
  chunkP: 0.3,
  chunks: 2,
  claw: true,
  lunge: 4.6,
  knock: 4.8,
  maxHold: 20,
  freeK: 0.12,
  deadHold: 4,
  onBite: passOn,
  release: enough,
};

/** On a corpse. */
export const ZFEED: AttackParams = {
  ...ZATK,
  every: [0.9, 0.9],
  chunkP: 0.35,
  chunks: 4,
  claw: false,
  lunge: 1.6,
  knock: 0.3,
  maxHold: 45,
  deadHold: 45,
};

export function groundTo(c: Creature, x: number, z: number): number {
  const o = 3 * c.def.ROOT;
  return flat(c.rag.x[o] - x, c.rag.x[o + 2] - z);
}

export const isPrey = (c: Creature): boolean => !c.phys.dead && !isLiveZombie(c) && !isTurning(c);

function nearest(h: Creature, within: number, fits: (c: Creature) => boolean): Creature | null {
  const o = 3 * h.def.ROOT;
  const [x, z] = [h.rag.x[o], h.rag.x[o + 2]];
  let found: Creature | null = null;
  let best = within;
  for (const c of h.game.creatures) {
    if (c === h || !fits(c)) continue;
    const d = groundTo(c, x, z);
    if (d >= best) continue;
    best = d;
    found = c;
  }
  return found;
}

export const nearestPrey = (h: Creature): Creature | null => nearest(h, 30, isPrey);

/** One that nobody eats yet. */
export const nearestCorpse = (h: Creature): Creature | null =>
  nearest(h, 12, (c) => c.phys.dead && !isLiveZombie(c) && !isTurning(c) && !heldDown(c));

/** Whom ordinary minds fear. */
export const nearestZombie = (h: Creature, within: number): Creature | null =>
  nearest(h, within, isLiveZombie);

/** A shot or blast, `dist` m away. */
export function zombieHear({ zombie }: Creature, pos: Vector3, dist: number, loud: number): void {
  if (!zombie || zombie.dead || zombie.target || dist > 45 * loud) return;
  zombie.lure = new Vector3(pos.x + uniform(-1.5, 1.5), 0, pos.z + uniform(-1.5, 1.5));
  zombie.lureT = uniform(25, 40);
}

const from = new Vector3();
const way = new Vector3();
const normal = new Vector3();

/** Nothing between the two chests, and neither stands much higher. */
export function canPounce(c: Creature, v: Creature): boolean {
  from.fromArray(c.rag.x, 3 * c.def.CHEST);
  way.fromArray(v.rag.x, 3 * v.def.CHEST).sub(from);
  if (Math.abs(c.rag.x[3 * c.def.ROOT + 1] - v.rag.x[3 * v.def.ROOT + 1]) > 1.2) return false;
  const d = way.length() || 1;
  way.divideScalar(d);
  if (c.world.look(from.x, from.y, from.z, way.x, way.y, way.z, d, normal) < d - 0.1) return false;
  return !c.game.doors?.occludes(from, way, d - 0.1);
}
