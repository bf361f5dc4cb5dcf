// shot.ts: what bullets do aboard.

import type { Vector3 } from 'three';
import { uniform } from '../../core/random';
import type { LooseItem } from '../../world/loose/loose';
import { AB } from '../../world/maps/airliner/outline';
import type { Airbus } from '../airliner';
import type { Bin, PlaneHit } from '../records';
import { wear } from './glass';

const STOPPED = 0;
/**
 * From no leak at all, 500 holes of 4e-5 m2 reach the most; further ones add nothing.
 */
const LEAK = { each: 4e-5, most: 0.02 }; // m2
const THIN: readonly string[] = ['cup', 'can', 'bottle'];

/** `E` in J. Returns the share of the bullet's speed that is left. */
export function shot(a: Airbus, hit: PlaneHit, p: Vector3, dir: Vector3, E: number): number {
  const { audio, effects } = a.game;
  switch (hit.kind) {
    case 'win':
      // The part that grows with E is capped from 2400 J on: 1800 J gives 0.1 + 0.09 = 0.19, and
      // no bullet more than 0.22.
      a._crack(hit.o, hit.layer, p, 0.1 + Math.min(0.12, E / 20000));
      audio.glassCrack(p, 0.5);
      wear(a, hit.o, hit.o.perLayer ?? 1);
      return STOPPED;
    case 'screen':
      a.screens.hit(hit.s, hit.u, hit.v, 'bullet');
      effects.arc(p, 0.5);
      return STOPPED;
    case 'eng':
      a.engHit(hit.e, 3 + E / 300, 'bullet');
      audio.impact('metal', p);
      effects.arc(p, 0.6);
      return STOPPED;
    case 'item':
      return throughThing(a, hit.it, p, dir, E);
    case 'bin':
      breakLid(hit.b);
      audio.impact('hard', p);
      return STOPPED;
  }
}

/**
 * The push grows with E up to 30, which 7500 J reaches; 1800 J gives 7.2. A cart is pushed and
 * heard as well, though it lets nothing through.
 */
function throughThing({ loose, game }: Airbus, it: LooseItem, p: Vector3, d: Vector3, E: number): number {
  const J = Math.min(30, 0.004 * E);
  loose.impulse(it, p, J * d.x, J * d.y, J * d.z);
  game.audio.impact(it.kind === 'bag' ? 'soft' : 'metal', p);
  if (it.kind === 'cart') return STOPPED;
  // Shares of speed, not of energy: 0.8 leaves 64 percent of the energy, 0.4 only 16.
  return THIN.includes(it.kind) ? 0.8 : 0.4;
}

/**
 * Each hit unlatches the door and sets it moving. A bin starts with 3 hp, so the third hit bends
 * it, and later ones draw a new bend.
 */
function breakLid(b: Bin): void {
  b.hp--;
  b.latch = 0;
  b.vel = uniform(4, 7);
  if (b.hp <= 0) b.bent = uniform(0.25, 0.55);
}

/** A bullet ends in the wall: a hole, through which the air whistles. */
export function wallShot({ cab, mist }: Airbus, { x, y, z }: Vector3, n: Vector3): void {
  if (Math.abs(z) < AB.CZ - 0.02 || Math.abs(n.z) < 0.5) return;
  cab.leak = Math.min(LEAK.most, cab.leak + LEAK.each);
  for (let i = 0; i < 4; i++) {
    const [vx, vy] = [uniform(-0.15, 0.15), uniform(-0.15, 0.15)];
    mist.spawn(x, y, z, vx, vy, -0.5 * Math.sign(z), 0.05, 0.15, 0.6, 0.6);
  }
}
