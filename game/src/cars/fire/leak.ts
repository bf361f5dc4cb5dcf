// leak.ts: fuel that runs out of a tank: onto the ground as a pool or a trail, onto water as a film.

import { Vector3 } from 'three';
import { clamp, flat } from '../../core/maths';
import { uniform } from '../../core/random';
import type { Game } from '../../game';
import type { Car } from '../car';
import type { HiddenTank, OpenTank } from '../specs/spec';
import { startBurn } from './ignition';
import type { FuelHole, FuelTank } from './records';

const ABOVE = 0.03; // m over its level that fuel still slops out
const DRIP = 0.05; // litres that a car which stands lets go at once,
const DRIP_EVERY = 0.25; // and m between two drips of one that moves
const TORN = 1.5; // m: a car that has come further since its last drip begins another trail
const FLOATS = 0.7; // share that water keeps
const BLOB = 0.02; // litres of it that rise as one
const CATCHES = 0.4; // litres that burn under a leak at once

const p = new Vector3();
let rate = 0; // litres/s

export function leak(car: Car, fuel: FuelTank, design: HiddenTank | OpenTank, h: number): void {
  if (fuel.holes.length === 0 || fuel.L <= 0) return;
  const hole = lowestLeak(fuel, design);
  if (!hole) return;
  const lost = Math.min(fuel.L, rate * h);
  fuel.L -= lost;
  fuel.acc += lost;
  if (fuel.acc <= 0) return;
  leakPoint(car, hole, p);
  const { lastP } = fuel;
  const moved = lastP ? flat(p.x - lastP.x, p.z - lastP.z) : Number.POSITIVE_INFINITY;
  if (moved > DRIP_EVERY || fuel.acc > DRIP) drip(car.game, fuel, moved);
}

/** The first of the lowest; writes what all of them let out. The more there is, the harder it presses. */
function lowestLeak({ holes, L }: FuelTank, { tank, L: full }: HiddenTank | OpenTank): FuelHole | null {
  const fill = clamp(L / full, 0, 1);
  const level = tank ? tank.y0 + (tank.y1 - tank.y0) * fill : Number.POSITIVE_INFINITY;
  let lowest: FuelHole | null = null;
  rate = 0;
  for (const hole of holes) {
    if (hole.y > level + ABOVE) continue;
    rate += hole.r;
    if (!lowest || hole.y < lowest.y) lowest = hole;
  }
  if (!tank) rate *= 0.4 + 0.6 * fill;
  return lowest;
}

/** Writes where it drips from, in the world: what leaves a tank under the floor runs along the underside. */
function leakPoint({ spec, mat }: Car, hole: FuelHole, out: Vector3): Vector3 {
  const cap = spec.fuel?.cap;
  if (cap) out.set(0.9 * cap[0], spec.y0, cap[2]);
  else out.set(hole.x, hole.y, hole.z);
  return out.applyMatrix4(mat);
}

/** At `p`. */
function drip(game: Game, fuel: FuelTank, moved: number): void {
  const ground = game.world.groundAt(p.x, p.z, p.y);
  if (isOpenWater(game, ground)) {
    pourOnWater(game, fuel.acc);
    fuel.trail = null;
  } else {
    const link = moved < TORN ? fuel.trail : null;
    fuel.trail = game.fuel?.drip(p.x, ground, p.z, fuel.acc, link) ?? null;
  }
  fuel.acc = 0;
  fuel.lastP ??= { x: 0, y: 0, z: 0 };
  fuel.lastP.x = p.x;
  fuel.lastP.y = p.y;
  fuel.lastP.z = p.z;
}

/** Whether `p` lies over a pool, and over no bridge or jetty there. */
const isOpenWater = ({ world }: Game, ground: number): boolean => ground < world.openWater(p.x, p.z);

function pourOnWater({ oil, world }: Game, litres: number): void {
  const floats = FLOATS * litres;
  if (p.y >= world.openWater(p.x, p.z) - 0.05) {
    oil?.add(p.x, p.z, floats, 0.12);
    return;
  }
  const blobs = clamp(Math.round(litres / BLOB), 1, 4);
  for (let n = 0; n < blobs; n++) {
    const x = p.x + uniform(-0.05, 0.05);
    const z = p.z + uniform(-0.05, 0.05);
    oil?.emit(x, p.y, z, uniform(-0.15, 0.15), uniform(0.1, 0.3), uniform(-0.15, 0.15), floats / blobs);
  }
}

/** What runs out there burns, and the car from underneath. */
export function igniteLeak(car: Car, hole: FuelHole): void {
  const { game } = car;
  leakPoint(car, hole, p);
  const ground = game.world.groundAt(p.x, p.z, p.y);
  if (!isOpenWater(game, ground)) {
    game.fuel?.add(p.x, ground, p.z, CATCHES);
    game.fuel?.ignite(p.x, p.z, 0.3);
  }
  startBurn(car, 0.45);
}
