// flames.ts: the flames and the smoke that a burning vehicle throws. It adds no light: the fire's two shine for the
// largest fires of all.

import { Vector3 } from 'three';
import { clamp } from '../../core/maths';
import { uniform } from '../../core/random';
import type { Game } from '../../game';
import type { Car } from '../car';
import type { CarFire } from './records';

const at = new Vector3();

const USUAL = 4.6; // m, a car: what is longer burns with more and larger flames

export function throwFlames(car: Car, burn: CarFire, h: number): void {
  if (!car.game.fire) return;
  const k = fxK(car);
  const n = Math.max(1, car.spec.len / USUAL) * k * h;
  burn.acc += (12 + 90 * burn.level) * n;
  for (; burn.acc >= 1; burn.acc--) flame(car, burn, sizeOf(car, k));
  burn.sacc += (1.2 + 9 * burn.level) * n;
  for (; burn.sacc >= 1; burn.sacc--) smoke(car, burn, sizeOf(car, k));
}

/** Where fewer are thrown, each is larger. */
const sizeOf = ({ spec }: Car, k: number): number => (Math.max(1, spec.len / USUAL) / k) ** 0.25;

function flame(car: Car, burn: CarFire, size: number): void {
  const { game, spec } = car;
  const L = burn.level;
  at.set(
    within(burn.x, burn.reach, 0.425 * spec.wid),
    spec.y0 / 2 + Math.random() * spec.y1 * (0.4 + 0.6 * L),
    within(burn.z, burn.reach, 0.425 * spec.len),
  ).applyMatrix4(car.mat);
  if (game.world.waterDepth(at.x, at.y, at.z) > 0) return;
  game.fire.flames.spawn(
    at.x,
    at.y,
    at.z,
    uniform(-0.25, 0.25),
    uniform(0.8, 2),
    uniform(-0.25, 0.25),
    (0.15 + 0.45 * L) * size,
    (0.6 + 0.5 * L) * size,
    uniform(0.45, 0.95),
    1,
    2.4,
  );
}

function smoke(car: Car, burn: CarFire, size: number): void {
  const { game, spec } = car;
  const L = burn.level;
  at.set(
    within(burn.x, burn.reach, 0.3 * spec.wid),
    upright(car) ? spec.y1 + 0.2 : spec.y0 - 0.2,
    within(burn.z, burn.reach, 0.3 * spec.len),
  ).applyMatrix4(car.mat);
  game.fire.smoke.spawn(
    at.x,
    at.y,
    at.z,
    uniform(-0.2, 0.2),
    uniform(1.2, 2.2),
    uniform(-0.2, 0.2),
    (0.4 + 0.4 * L) * size,
    0.55 * size,
    uniform(4, 7),
    Math.min(1, 1.35 * (0.55 + 0.35 * L)),
    0.35,
  );
}

const upright = ({ mat }: Car): boolean => mat.elements[5] > 0;

/** Anywhere up to `reach` m from where it began, and up to `end` m from the middle. */
const within = (began: number, reach: number, end: number): number =>
  uniform(clamp(began - reach, -end, end), clamp(began + reach, -end, end));

// ---- how many

const COUNT_EVERY = 0.5; // s

/** Share of its particles that it throws: less among many burning ones, and far from the eye. */
function fxK({ game, pos }: Car): number {
  const d = game.camera.position.distanceTo(pos);
  const far = d > 90 ? 0.35 : d > 45 ? 0.6 : 1;
  return far * Math.min(1, 2.2 / Math.sqrt(Math.max(1, burning(game))));
}

function burning({ _burnN, cars, simTime }: Game): number {
  const age = simTime - _burnN.t;
  if (age >= 0 && age <= COUNT_EVERY) return _burnN.n;
  _burnN.t = simTime;
  _burnN.n = 0;
  for (const { burn } of cars) if (burn) _burnN.n++;
  return _burnN.n;
}
