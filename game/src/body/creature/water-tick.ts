// water-tick.ts: what water does to a body in each frame: how far it is in, how much air lifts it, and what is seen and
// heard of it at the surface.

import { Vector3 } from 'three';
import { chance, uniform } from '../../core/random';
import { S } from '../../core/settings';
import type { Game } from '../../game';
import type { Pool } from '../../world/course';
import { WATER_STATES } from '../human/states';
import type { BodyDef } from '../shape/body-def';
import { corpseWater } from './corpse-water';
import type { Creature } from './creature';

/** States in which a person or an animal swims, holds on or climbs out. */
const WATER_ANY: ReadonlySet<string> = new Set([...WATER_STATES, 'paddle', 'aclimb']);

const REFERENCE = 72; // kg, the person whose lungs the physiology counts
const DEEPER = 0.15; // m that it takes beyond the footing before somebody on the ground begins to swim

export function waterTick(c: Creature, dt: number): void {
  const { rag, phys, world, def } = c;
  c._rollOn = false;
  const takesSteps = !rag.frozen && !rag.sleeping; // else a car may have carried it into the water since
  if (takesSteps && rag.around.dry && rag.wet === 0 && !phys._waterMode) {
    phys.mouthUnder = phys.faceUnder = c.inWater = false; // the last one has seen that no water is near
    return;
  }
  const mouth = 3 * def.MOUTH;
  const depth = world.waterDepth(rag.x[mouth], rag.x[mouth + 1] + 0.01, rag.x[mouth + 2]);
  phys.mouthUnder = depth > 0;
  phys.faceUnder = depth > -0.03;
  c.inWater = swims(c);
  lift(c, dt);
  if (rag.wet === 0 && !phys._waterMode) return;
  if (rag.wet > 0) soak(c, dt);
  crossSurface(c, world.pool, dt);
  breatheBubbles(c, dt);
  bringUpWater(c);
  corpseWater(c, dt);
}

/**
 * Deep enough to swim, and far enough in. The mind chooses its state by this answer alone: two questions would leave
 * people flickering between swimming and standing where a slope comes up under them.
 */
function swims(c: Creature): boolean {
  const { rag, def, world } = c;
  const swimming = WATER_ANY.has(c.state);
  if (!swimming && rag.sub[def.ROOT] <= 0.5 && rag.sub[def.CHEST] <= 0.6) return false;
  const o = 3 * def.ROOT;
  const x = rag.x[o];
  const y = rag.x[o + 1];
  const z = rag.x[o + 2];
  const level = world.waterY(x, y, z); // -Infinity outside the pools
  if (level === Number.NEGATIVE_INFINITY || (swimming && y >= level + 0.35)) return false;
  const deep = level - world.groundAt(x, z, Math.min(y, level));
  return deep > c.swimmer.footing + (swimming ? 0 : DEEPER);
}

// ---- buoyancy

const masses = new WeakMap<BodyDef, number>();

/** kg that the solver moves: the middle of a whole bone rides on its ends. */
function movingMass(def: BodyDef): number {
  let mass = masses.get(def);
  if (mass === undefined) {
    const riding = new Set(def.LONG_BONES.map(({ mid }) => mid));
    mass = def.MASS.reduce((sum, m, i) => (riding.has(i) ? sum : sum + m), 0);
    masses.set(def, mass);
  }
  return mass;
}

function lift(c: Creature, dt: number): void {
  const { rag, phys, def, world } = c;
  const chest = def.CHEST;
  if (rag.sub[chest] > 0.3) c.clothAir -= c.clothAir * Math.min(1, dt * (1 / 70 + phys.exertion / 15));
  const o = 3 * chest;
  const deep = rag.sub[chest] > 0.95 ? world.waterDepth(rag.x[o], rag.x[o + 1], rag.x[o + 2]) : 0;
  const squeezed = 1 + Math.max(0, deep) / 10; // one more atmosphere every 10 m
  // The lungs and the fur of whatever is heavier hold more.
  const mass = def.kind === 'human' ? REFERENCE : Math.min(REFERENCE, phys.mass);
  rag.air = ((phys.lungAir + c.clothAir) * (movingMass(def) / mass)) / squeezed;
}

// ---- fire out, skin washed

function soak(c: Creature, dt: number): void {
  const { rag, def, fuel } = c;
  const { x, px, sub, attached } = rag;
  let way = 0; // m in a substep
  let n = 0;
  for (let i = 0, o = 0; i < def.NP; i++, o += 3) {
    if (sub[i] > 0.4) fuel[i] = 0;
    if (attached[i] || sub[i] <= 0.2) continue;
    const dx = x[o] - px[o];
    const dy = x[o + 1] - px[o + 1];
    const dz = x[o + 2] - px[o + 2];
    way += Math.sqrt(dx * dx + dy * dy + dz * dz);
    n++;
  }
  c.marks.wash(dt, sub, n > 0 ? Math.min(1, ((way / n) * S.sim.physicsHz) / 1.2) : 0);
}

// ---- the surface

const at = new Vector3();
const BIG = 25; // kg m/s, one large splash instead of paddling
const PADDLES = 0.12; // s from one small splash to the next

function crossSurface(c: Creature, pool: Pool, dt: number): void {
  const { rag, def, world, _wside } = c;
  const { x, px, attached } = rag;
  const { water } = c.game;
  let loudest = 0; // kg m/s
  let where = 0;
  for (let i = 0, o = 0; i < def.NP; i++, o += 3) {
    if (attached[i]) continue;
    const hole = world.inHole(x[o], x[o + 2]);
    const side = hole && x[o + 1] < pool.water ? 0 : 1;
    if (hole && side !== _wside[i]) {
      const speed = Math.abs(x[o + 1] - px[o + 1]) * S.sim.physicsHz;
      if (speed > 0.8) {
        const drops = Math.round(Math.min(40, speed * def.MASS[i] * 1.2));
        water.splash(x[o], x[o + 2], drops, Math.min(4, 0.45 * speed), 0.4 + 3 * def.RADIUS[i]);
      } else if (speed > 0.25) water.ripple(x[o], x[o + 2], 0.4 * speed);
      if (speed * def.MASS[i] > loudest) {
        loudest = speed * def.MASS[i];
        where = o;
      }
    }
    _wside[i] = side;
  }
  c._splT -= dt;
  // The feet go in first: their small splash must not swallow that of the body.
  if (loudest <= 1.2 || c._splT > (loudest > BIG ? PADDLES : 0)) return;
  c._splT = loudest > BIG ? 0.5 : PADDLES;
  at.set(x[where], pool.water, x[where + 2]);
  soundSplash(c.game, loudest);
}

function soundSplash({ audio }: Game, momentum: number): void {
  if (momentum > BIG) {
    audio.splash(Math.min(1, 0.55 + momentum / 120), 0, at);
    return;
  }
  const paddle = { pos: at, ref: 1.5, send: 0.2, key: 'paddle', max: 4 };
  const recorded = audio.smp('water_01', {
    ...paddle,
    gain: 0.05 + 0.012 * momentum,
    rate: 1.5 - 0.012 * momentum,
    jit: 0.12,
  });
  if (!recorded) audio.sfx('wSmall', { ...paddle, gain: 0.06 + 0.012 * momentum, rate: 1.4 });
}

// ---- breath

function toMouth({ rag, def }: Creature): Vector3 {
  return at.fromArray(rag.x, 3 * def.MOUTH);
}

function breatheBubbles(c: Creature, dt: number): void {
  const { phys } = c;
  if (!phys.mouthUnder) return;
  const { water, audio } = c.game;
  const { x, y, z } = toMouth(c);
  c._leak += dt * (0.8 + 6 * phys.exertion) * Math.min(1, phys.lungAir) * (phys.dead ? 0.15 : 1);
  while (c._leak >= 1) {
    c._leak--;
    water.bubbles(x, y, z, 1 + Math.floor(3 * Math.random()), 0.004);
    if (chance(0.5)) audio.bubble(at, { gain: 0.18 });
  }
  if (phys.coughEv !== 2) return;
  water.bubbles(x, y, z, 30 + Math.floor(30 * Math.random()), 0.009);
  for (let k = 0; k < 8; k++) audio.bubble(at, { gain: 0.3, at: k * uniform(0.03, 0.08) });
}

/** Who is pulled out in time coughs and retches it up, and the whole chest jerks. */
function bringUpWater(c: Creature): void {
  const { phys, rag, def } = c;
  if (phys.mouthUnder || (phys.coughEv !== 1 && !phys.vomitEv)) return;
  const o = 16 * def.CHEST_BONE + 8;
  const fx = rag.frames[o];
  const fz = rag.frames[o + 2];
  const { x, y, z } = toMouth(c);
  c.game.water.spit(x, y, z, fx, -0.3, fz, phys.vomitEv ? 80 : 10, phys.vomitEv ? 2.2 : 1.6);
  const step = 1 / S.sim.physicsHz;
  rag.impulse(def.CHEST, -3 * fx, -2, -3 * fz, step);
  rag.impulse(def.HEAD, 1.2 * fx, -1.2, 1.2 * fz, step);
  if (phys.coughEv === 1) c.brain?.cough?.(1, false);
}
