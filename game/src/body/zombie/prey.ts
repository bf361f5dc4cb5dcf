// prey.ts: whom the turned hunt, what they eat, and what draws them.

import { Vector3 } from 'three';
import { uniform } from '../../core/random';
import { wallBefore } from '../../world/sight';
import { type AttackParams, heldDown } from '../biting/attack';
import { isShutIn } from '../biting/shut-in';
import type { Creature } from '../creature/creature';
import { chestOf, groundBetween } from '../creature/points';
import { isLiveZombie } from '../human/states';
import { flies } from '../ragdoll/body-blows';
import { infect, isTurning } from './infection';
import type { Zombie } from './record';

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

export const isPrey = (c: Creature): boolean => !c.phys.dead && !isLiveZombie(c) && !isTurning(c);

function nearest(h: Creature, within: number, fits: (c: Creature) => boolean): Creature | null {
  let found: Creature | null = null;
  let best = within;
  for (const c of h.game.creatures) {
    if (c === h || !fits(c)) continue;
    const d = groundBetween(h, c);
    if (d >= best) continue;
    best = d;
    found = c;
  }
  return found;
}

const SIGHT = 30; // m

/** Who sits behind shut doors only when there is nobody else. */
const nearestPrey = (h: Creature): Creature | null =>
  nearest(h, SIGHT, (c) => isPrey(c) && !isShutIn(c, h)) ?? nearest(h, SIGHT, isPrey);

const SCANS = 0.6; // s

/** Now and then it looks round for the nearest. */
export function scan(h: Creature, Z: Zombie, dt: number): void {
  Z.scanT -= dt;
  if (Z.scanT > 0) return;
  Z.scanT = SCANS;
  Z.target = nearestPrey(h);
}

/** Still alive, and still there. */
export const isThere = (h: Creature, prey: Creature | null): prey is Creature =>
  prey !== null && isPrey(prey) && h.game.creatures.includes(prey);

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

/** Nothing between the two chests, and neither stands much higher. Who flies at them knocks them over instead. */
export function canPounce(c: Creature, v: Creature): boolean {
  if (isShutIn(v, c) || flies(v.rag, way)) return false;
  chestOf(c, from);
  chestOf(v, way).sub(from);
  if (Math.abs(c.rag.x[3 * c.def.ROOT + 1] - v.rag.x[3 * v.def.ROOT + 1]) > 1.2) return false;
  const d = way.length() || 1;
  way.divideScalar(d);
  if (wallBefore(c.world, from, way, d - 0.1)) return false;
  return !c.game.doors?.occludes(from, way, d - 0.1);
}
