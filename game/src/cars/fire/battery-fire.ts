// battery-fire.ts: what is seen of a battery that runs away: white smoke from under both sides, jets of flame with burning
// drops in them, and cells that burst.

import { Vector3 } from 'three';
import { chance, either, uniform } from '../../core/random';
import type { Car } from '../car';
import type { Battery, FlameJet } from './records';

/**
 * Scratch vectors that smokeUnder, flame and burstCells overwrite; no value lasts from one call to
 * the next.
 */
const at = new Vector3();
const way = new Vector3();

const SMOKE = 0.5; // density

/** One puff, thrown sideways at v m/s. */
export function smokeUnder(car: Car, v: number): void {
  const { game, mat, spec } = car;
  if (!spec.batt || !game.ext) return;
  const { hx, y0 } = spec.batt;
  const side = either(1, -1);
  at.set(side * hx, y0 + 0.1, uniform(-0.3, 0.3) * spec.len).applyMatrix4(mat);
  // The direction turns with the car, while the 0.4 added to the speed below is upwards in the
  // world, however the car lies.
  way.set(side, 0.3, 0).transformDirection(mat);
  game.ext.powder.mist.spawn(
    at.x,
    at.y,
    at.z,
    way.x * v,
    way.y * v + 0.4,
    way.z * v,
    0.15,
    0.9,
    uniform(2, 4),
    SMOKE,
    0.25,
  );
}

// ---- jets

const EMITS = 30; // times/s

/**
 * The jets change place every 2 to 5 s. At 60 steps a second acc grows by 0.5 a step, so every
 * second step throws one flame from each jet.
 */
export function throwJets(car: Car, batt: Battery, h: number): void {
  batt.jetT -= h;
  if (batt.jetT <= 0) {
    batt.jetT = uniform(2, 5);
    chooseJets(car, batt);
  }
  if (!car.game.fire) return;
  batt.acc += EMITS * h;
  // What is left of acc below 1 carries over, which keeps the rate at 30 a second for other step
  // lengths too.
  for (; batt.acc >= 1; batt.acc--) for (const jet of batt.jets) flame(car, jet);
}

function chooseJets({ spec: { batt: box } }: Car, { jets }: Battery): void {
  if (!box) return;
  jets.length = 0;
  // Rounding down gives 2, 3 or 4 jets, each on a side of its own choosing, so all may lie on the
  // same one.
  for (let n = Math.floor(uniform(2, 5)); n > 0; n--) {
    jets.push({ sg: either<1 | -1>(1, -1), z: uniform(box.z0, box.z1), k: uniform(0.6, 1.2) });
  }
}

function flame({ game: { fire, world }, mat, spec: { batt: box } }: Car, { sg, z, k }: FlameJet): void {
  if (!box) return;
  at.set(sg * (box.hx + 0.04), box.y0 + 0.08, z).applyMatrix4(mat);
  // Tested for each jet by itself: in a car half in the water, those above the surface go on
  // burning.
  if (world.waterDepth(at.x, at.y, at.z) > 0) return;
  way.set(sg, uniform(0.12, 0.27), uniform(-0.15, 0.15)).transformDirection(mat);
  const v = uniform(5, 9) * k;
  fire.flames.spawn(
    at.x,
    at.y,
    at.z,
    way.x * v,
    way.y * v + 0.5,
    way.z * v,
    uniform(0.1, 0.18),
    0.9,
    uniform(0.3, 0.55),
    1.5,
    0.6,
  );
  // They land within 2 m: a car parked further away doesn't catch fire from them.
  if (chance(0.12)) {
    // A drop has only 0.35 of the flame's speed sideways: at most about 3.8 m/s of 10.8.
    fire.fuelDrop(at.x, at.y, at.z, 0.35 * way.x * v, 0.5 * way.y * v + 0.8, 0.35 * way.z * v, 0.3);
  }
}

// ---- cells

const LAST_CELL = 150; // s
const SPARKS = 14;

/**
 * Bursts follow each other after 0.4 to 3 s, until the battery's own time reaches LAST_CELL.
 */
export function burstCells(car: Car, batt: Battery, h: number): void {
  const box = car.spec.batt;
  if (!box) return;
  batt.popT -= h;
  if (batt.popT > 0 || batt.t >= LAST_CELL) return;
  batt.popT = uniform(0.4, 3);
  at.set(uniform(-0.9, 0.9) * box.hx, box.y0 + 0.05, uniform(box.z0, box.z1)).applyMatrix4(car.mat);
  // Read out before the explosion, so that the sparks start from the burst even if the shared
  // vector is used again meanwhile.
  const { x, y, z } = at;
  car.game.explode(at, { tnt: uniform(0.003, 0.009), frags: 4, noCar: car });
  // Each burst jolts the car upwards and rolls it a little to either side.
  car.vy += uniform(0.15, 0.4);
  car.rollV += uniform(-0.2, 0.2);
  for (let n = 0; n < SPARKS; n++) spark(car, x, y, z);
}

/**
 * Without a fire system there are no sparks, but the burst and its jolt still happen.
 */
function spark({ game: { fire } }: Car, x: number, y: number, z: number): void {
  fire?.flames.spawn(
    x,
    y,
    z,
    uniform(-4.5, 4.5),
    uniform(0, 6),
    uniform(-4.5, 4.5),
    uniform(0.015, 0.03),
    0,
    uniform(0.12, 0.32),
    1.6,
  );
}
