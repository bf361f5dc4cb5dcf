// rubber-balls.ts: the filling of a grenade that is to hurt, not to kill: balls that don't enter a body, but knock it down.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import type { Particle } from '../../body/shape/body-def';
import { chance } from '../../core/random';
import { S } from '../../core/settings';
import type { Game } from '../../game';
import { anyWay, type Target } from './targets';

const MASS = 0.0015; // kg
const REACH = 12; // m
const DECAY = 3.2; // m in which the speed falls to 1 / e
const WIDE = 0.012; // m2: a ball that passes a particle within 11 cm strikes it
const LEAST = 15; // m/s: slower ones aren't felt
const MOST_BRUISES = 5;

/** All balls of one burst that struck one body. */
interface Tally {
  n: number;
  E: number; // J
  head: number; // J
  arm: boolean;
  parts: Map<Particle, number>; // J
  dir: Vector3; // of the first
}

/**
 * Flies every ball first and adds up its hits for each body, then hurts each struck body once. The
 * caps and chances in hurt therefore apply to the whole burst, not to single balls.
 */
export function rubberBalls(
  game: Game,
  targets: readonly Target[],
  centre: Readonly<Vector3>,
  n: number,
  V: number,
): void {
  const struck = new Map<Creature, Tally>();
  for (let i = 0; i < n; i++) throwBall(game, targets, centre, V, struck);
  for (const [c, tally] of struck) hurt(game, c, tally);
}

/**
 * Shared by all balls: strike reads the direction that throwBall has just put here.
 */
const d = new Vector3();
const normal = new Vector3();
const p = new Vector3();

function throwBall(
  { world }: Game,
  targets: readonly Target[],
  o: Readonly<Vector3>,
  V: number,
  struck: Map<Creature, Tally>,
): void {
  anyWay(d);
  // From here on t is the nearest thing met so far, and each particle that is struck shortens it.
  let t = Math.min(REACH, world.rayInFlight(o.x, o.y, o.z, d.x, d.y, d.z, REACH, normal));
  let c: Creature | null = null;
  let part = 0;
  for (const { c: body, root, R } of targets) {
    const along = p.copy(root).sub(o).dot(d);
    // Passes over bodies whose sphere the ball misses. findTargets makes R 0.2 m wider than the
    // outermost particle, more than the 11 cm of a strike, so no hit is lost.
    if (along < -R || along > t + R || p.lengthSq() - along * along > R * R) continue;
    for (let i = 0; i < body.def.NP; i++) {
      if (body.rag.detached[i]) continue;
      const ahead = p
        .fromArray(body.rag.x, 3 * i)
        .sub(o)
        .dot(d);
      if (ahead <= 0 || ahead >= t || p.lengthSq() - ahead * ahead >= WIDE) continue;
      t = ahead;
      c = body;
      part = i;
    }
  }
  // At V = 100 a ball still does 37 m/s after 3.2 m and falls below LEAST at about 6.1 m.
  const v = V * Math.exp(-t / DECAY);
  // An invulnerable body feels nothing, but still stops the ball for those behind it.
  if (c && !c.invuln && v >= LEAST) strike(c, part, v, struck);
}

function strike(c: Creature, part: Particle, v: number, struck: Map<Creature, Tally>): void {
  // Five times the ball's momentum at a scale of 3, which also stands in for 0: 0.45 at 60 m/s.
  const J = (MASS * v * 5 * (S.weapon.impactScale || 3)) / 3;
  c.rag.impulse(part, J * d.x, J * (d.y + 0.1), J * d.z, 1 / S.sim.physicsHz);
  let tally = struck.get(c);
  if (!tally) {
    // A clone, since the next ball overwrites d.
    tally = { n: 0, E: 0, head: 0, arm: false, parts: new Map(), dir: d.clone() };
    struck.set(c, tally);
  }
  const E = 0.5 * MASS * v * v;
  tally.n++;
  tally.E += E;
  tally.parts.set(part, (tally.parts.get(part) ?? 0) + E);
  if (isHead(c, part)) tally.head += E;
  tally.arm ||= c.def.kind === 'human' && c.def.HANDS.some((hand) => hand.includes(part));
}

const isHead = ({ def }: Creature, part: Particle) => part === def.HEAD || part === def.MOUTH;

function hurt(game: Game, c: Creature, { n, E, head, arm, parts, dir }: Tally): void {
  const { phys } = c;
  c.rag.wake();
  phys.pain = Math.min(3, phys.pain + Math.min(2.8, E / 25));
  phys.concuss = Math.min(1, phys.concuss + Math.min(0.95, head / 14) + Math.min(0.35, E / 200));
  const hardest = [...parts].sort(([, a], [, b]) => b - a).slice(0, MOST_BRUISES);
  for (const [part, J] of hardest) c._applyImpact(2.5 + 1.1 * Math.sqrt(J), part);
  phys.scare(1);
  c.lastHitT = c.time;
  c.flinch = Math.max(c.flinch, 0.8);
  // Four balls at 60 m/s bring 10.8 J: 0.36 + 0.2 = 0.56.
  if (c.alive && c.state !== 'fallen' && chance(Math.min(0.97, E / 30 + 0.05 * n))) c.setState('fallen');
  // A struck arm drops the weapon without a roll. Scaling dir in place is harmless, as the tally
  // isn't read again.
  if (c.wpn && (arm || chance(Math.min(0.9, E / 45)))) game.armsKnock?.(c, dir.multiplyScalar(0.4));
  c.brain?.onHit(game.camera.position);
  game.onHumanHit(c);
}
