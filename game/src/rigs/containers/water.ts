// water.ts: boxes in the water. They float, fill slowly through their door seals and go down.

import { Vector3 } from 'three';
import { pull } from '../../core/gravity';
import { setXYZ } from '../../core/maths';
import { chance, uniform } from '../../core/random';
import type { Game } from '../../game';
import type { ContainerBody } from './body';
import { footprint } from './queries';
import { impulse } from './solver';

const DENSITY = 1000; // kg/m3
const SPLASHES = 2; // m/s
const FILLS = 0.004; // 1/s, fully under water a little more
const HOLDS_AIR = 0.03; // of its buoyancy, however full
const CARGO_LOW = 0.25; // of its height: so far below its middle its weight acts, as cargo lies on the floor

const UP = new Vector3(0, 1, 0);
const arm = new Vector3();

/** One substep of h s. Needs its inertia up to date. */
export function float(game: Game, b: ContainerBody, h: number): void {
  const under = lift(game, b, h);
  if (under === 0) {
    b.wet = false;
    return;
  }
  if (!b.wet && b.vel.y < -SPLASHES) enter(game, b);
  b.wet = true;
  b.flood = Math.min(1, b.flood + h * FILLS * (0.3 + under));
  b.vel.multiplyScalar(Math.exp(-(0.6 + 1.8 * under) * h));
  const flat = (0.5 * DENSITY * b.D.L * b.D.W * Math.abs(b.vel.y)) / b.mass; // 1/s: or it would leap out like a cork
  b.vel.y *= Math.exp(-flat * h);
  b.angVel.multiplyScalar(Math.exp(-(0.8 + 2 * under) * h));
  if (chance(24 * h * b.flood * (1 - b.flood))) bubble(game, b);
}

/**
 * Each of its eight corners floats by its own depth: it lies as deep as it is heavy and rights itself. Returns the share of
 * it that is under water.
 */
function lift({ world }: Game, b: ContainerBody, h: number): number {
  const { half, R, pos, D } = b;
  const e = R.elements;
  const high = (half.x * Math.abs(e[1]) + half.y * Math.abs(e[4]) + half.z * Math.abs(e[7])) / 2; // half a corner's
  const full = DENSITY * pull() * D.L * D.W * D.H * (1 - (1 - HOLDS_AIR) * b.flood); // N
  let under = 0;
  for (let i = 0; i < 8; i++) {
    setXYZ(arm, i & 1 ? half.x : -half.x, i & 2 ? half.y : -half.y, i & 4 ? half.z : -half.z);
    arm.multiplyScalar(0.5).applyMatrix3(R);
    const level = world.openWater(pos.x + arm.x, pos.z + arm.z);
    const share = Math.min(1, (level - pos.y - arm.y + high) / (2 * high)) / 8;
    if (share <= 0) continue;
    under += share;
    setXYZ(arm, arm.x + CARGO_LOW * D.H * e[3], 0, arm.z + CARGO_LOW * D.H * e[5]);
    impulse(b, arm, UP, share * full * h);
  }
  return under;
}

function enter({ water, audio }: Game, b: ContainerBody): void {
  const { pos, vel, half } = b;
  const v = -vel.y;
  water?.splash(pos.x, pos.z, Math.round(40 + 30 * v), 2 + 0.5 * v, 0.6 * half.x);
  water?.ripple(pos.x, pos.z, 3);
  audio?.splash(1, undefined, pos);
  if (water) pressOut(water, b, v);
}

const LUMPS = 48; // of water
const BESIDE = 0.3; // m
const ASIDE = 0.35; // x the speed at which the box strikes,
const UPWARDS = 0.8; // and upwards

/** The water below has to go somewhere: up, along all four sides. */
function pressOut(water: Game['water'], b: ContainerBody, v: number): void {
  const { ax, az, hx, hz } = footprint(b);
  for (let n = 0; n < LUMPS; n++) {
    const side = n % 2 ? 1 : -1;
    const end = n % 6 < 2; // a third of them at the short sides
    const along = end ? side * (hx + BESIDE) : uniform(-hx, hx);
    const aside = end ? uniform(-hz, hz) : side * (hz + BESIDE);
    const out = ASIDE * v * side;
    const [vx, vz] = end ? [out * ax, out * az] : [-out * az, out * ax];
    const x = b.pos.x + along * ax - aside * az;
    water.heave(x, b.pos.z + along * az + aside * ax, vx, UPWARDS * v, vz);
  }
}

function bubble({ water, world }: Game, { pos, D }: ContainerBody): void {
  const x = pos.x + uniform(-D.L, D.L) / 2;
  const z = pos.z + uniform(-D.W, D.W) / 2;
  water?.bubbles(x, world.pool.water - 0.05, z, 3, 0.02);
}
