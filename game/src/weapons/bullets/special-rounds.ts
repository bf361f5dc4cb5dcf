// special-rounds.ts: what beanbags, pepper balls and burning magnesium do where they strike. The first two never
// pierce a body.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { nearestPart } from '../../body/creature/nearest-part';
import type { HitRegion } from '../../body/motion/locomotion';
import { P } from '../../body/skeleton/particles';
import { uniform } from '../../core/random';
import { S } from '../../core/settings';
import { rideOn } from '../../fx/fire/hosts';
import type { Game } from '../../game';
import type { Mover } from '../../world/movers';
import { disarm, type FallChance, fell, reel, regionOf } from '../blunt-blow';
import type { Round } from '../profiles';
import type { Weapon } from '../weapon';
import type { ShotState } from './shot-state';

export type LessLethal = 'bean' | 'pepper';

export const isLessLethal = (round: Round | null): round is LessLethal =>
  round === 'bean' || round === 'pepper';

interface Blow {
  fullSpeed: number; // m/s at which it strikes with strength 1
  push: number; // x its momentum
  reel: number; // x that push, for the standing body's reaction
  impact: number; // m/s that the body feels
  pain: number;
  fall: FallChance;
  disarm: number; // chance, unless the arm is hit
  sound: number;
}

const BLOWS: Readonly<Record<LessLethal, Blow>> = {
  bean: {
    fullSpeed: 85,
    push: 7,
    reel: 1.6,
    impact: 6.4,
    pain: 1.4,
    fall: { head: 0.9, leg: 0.6, else: 0.5 },
    disarm: 0.35,
    sound: 0.9,
  },
  pepper: {
    fullSpeed: 90,
    push: 3,
    reel: 1,
    impact: 3.4,
    pain: 0.8,
    fall: { head: 0.4, leg: 0.22, else: 0.22 },
    disarm: 0.25,
    sound: 0.35,
  },
};

const BREATHES_IT: ReadonlySet<number> = new Set([P.HEAD, P.FACE, P.NECK, P.CHEST]);

const DRAGON_FUEL = 2.5; // s
const PUFF = 0.8; // m/s

const entry = new Vector3();

/** The round has come to its end on the skin. */
export function lessHit(w: Weapon, st: ShotState, c: Creature, round: LessLethal): void {
  const { game } = w;
  const { o, dir, speed, W } = st;
  const blow = BLOWS[round];
  const i = nearestPart(c, o);
  const region = regionOf(c, i);
  const k = Math.min(1.6, speed / blow.fullSpeed);
  const J = (W.bulletMass * speed * blow.push * (S.weapon.impactScale || 3)) / 3; // N s
  c.rag.impulse(i, dir.x * J, (dir.y + 0.15) * J, dir.z * J, 1 / S.sim.physicsHz);
  c.rag.wake();
  if (c.rag.detached[i]) {
    game.audio.punch(o, blow.sound);
    return; // nobody feels what is cut off
  }
  reel(c, dir, region, J, blow.reel);
  c._applyImpact(blow.impact * k * (region === 'head' ? 0.9 : 1), i);
  hurt(c, region, k, round);
  fell(c, region, k, blow.fall);
  disarm(game, c, dir, region, J, blow.disarm);
  if (round === 'pepper') {
    breathePepper(c, i);
    pepperPuff(game, o, dir, -PUFF);
  }
  c.brain?.onHit(game.camera.position, false);
  game.onHumanHit(c);
  game.audio.punch(o, blow.sound);
}

/** Burning magnesium stays where it strikes, t m ahead. */
export function setAlight(st: ShotState, c: Creature, t: number): void {
  c.ignite(nearestPart(c, entry.copy(st.o).addScaledVector(st.dir, t)), DRAGON_FUEL);
}

function hurt(c: Creature, region: HitRegion, k: number, round: LessLethal): void {
  const { phys } = c;
  phys.pain = Math.min(3, phys.pain + BLOWS[round].pain * k);
  phys.scare(1);
  if (round === 'bean' && region === 'head') phys.concuss = Math.min(1, phys.concuss + 0.55 * k);
  c.lastHitT = c.time;
  c.flinch = Math.max(c.flinch, 0.7);
}

function breathePepper(c: Creature, i: number): void {
  const { brain } = c;
  const near = c.def.kind === 'human' ? BREATHES_IT.has(i) : i === c.def.HEAD;
  if (brain?.blindT !== undefined) {
    brain.blindT = Math.max(brain.blindT, near ? uniform(5, 8) : uniform(1.5, 2.5));
  }
  brain?.irritate?.(near ? uniform(6, 9) : uniform(2, 3));
}

// ---- on walls and floors

/** A ball bursts at `at`: its powder drifts along `out` at `speed` m/s. */
export function pepperPuff({ fire }: Game, at: Vector3, out: Vector3, speed = PUFF): void {
  for (let k = 0; k < 7; k++) {
    fire.smoke.spawn(
      at.x,
      at.y,
      at.z,
      out.x * speed + uniform(-0.5, 0.5),
      out.y * speed + uniform(0, 0.4),
      out.z * speed + uniform(-0.5, 0.5),
      uniform(0.06, 0.11),
      0.5,
      uniform(1.2, 2.2),
      0.6,
    );
  }
}

/** `on`: the machine that is struck, with which the fire moves on. */
export function dragonSurface(
  { fire }: Game,
  at: Vector3,
  n: Vector3,
  dir: Vector3,
  on: Mover | null = null,
): void {
  const { x, y, z } = at;
  const spot = { r: 0.07, solo: true };
  const patch = on?.drawn ? { ...spot, ...rideOn(on.drawn, at, n) } : spot;
  fire.addPatch(x + 0.01 * n.x, y + 0.01 * n.y, z + 0.01 * n.z, n.x, n.y, n.z, 0.35, patch);
  for (let k = 0; k < 5; k++) {
    fire.flames.spawn(
      x,
      y,
      z,
      n.x * 2 - dir.x + uniform(-1.5, 1.5),
      n.y * 2 - dir.y + uniform(0, 2),
      n.z * 2 - dir.z + uniform(-1.5, 1.5),
      uniform(0.015, 0.03),
      0,
      uniform(0.15, 0.35),
      1.6,
    );
  }
}
