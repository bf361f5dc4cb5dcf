// lights.ts: two lights for all fires. There are always two, so that no material is compiled again when something burns.

import { PointLight, type Scene } from 'three';
import type { Creature } from '../../body/creature/creature';
import { uniform } from '../../core/random';
import { S } from '../../core/settings';
import type { FireFX } from './fire-fx';

const COLOR = 0xff8a3a;
const RANGE = 9; // m
const BRIGHTEST = 40;
const OFF_WALL = 1; // m: right on a wall, a light would only burn a white spot into it
const RISE = 0.3; // m
const DAZZLED = 0.8; // for each unit of daylight, to which eyes are used: a fire then lights little

/** A fire, as bright as it deserves one of the lights. */
interface Spot {
  x: number;
  y: number;
  z: number;
  score: number;
}

const none = (): Spot => ({ x: 0, y: 0, z: 0, score: 0 });
const first = none();
const second = none();

export function createLights(scene: Scene): PointLight[] {
  return [0, 1].map(() => {
    const light = new PointLight(COLOR, 0, RANGE, 2);
    scene.add(light);
    return light;
  });
}

/** To the two biggest fires of the moment. */
export function placeLights({ game, patches, lights }: FireFX, creatures: readonly Creature[]): void {
  first.score = second.score = 0;
  for (const { x, y, z, nx, ny, nz, r, fuel } of patches) {
    offer(x + OFF_WALL * nx, y + RISE + OFF_WALL * Math.max(0, ny), z + OFF_WALL * nz, r * Math.min(1, fuel));
  }
  for (const { x, y, z, score } of game.oil.lightPts) offer(x, y, z, score);
  for (const { burn, pos, spec } of game.cars) {
    if (burn) offer(pos.x, pos.y + spec.y1, pos.z, 1.6 * burn.level);
  }
  for (const { burning, rag, def } of creatures) {
    if (burning === 0) continue;
    const o = 3 * def.CORE;
    offer(rag.x[o], rag.x[o + 1] + 0.2, rag.x[o + 2], 0.08 * burning);
  }
  const { sun, hemi } = game.world;
  const seen = 1 / (1 + DAZZLED * (sun.intensity + hemi.intensity));
  shine(lights[0], first, seen);
  shine(lights[1], second, seen);
}

/** Among equals the earlier one stays. */
function offer(x: number, y: number, z: number, score: number): void {
  if (score <= second.score) return;
  const spot = score > first.score ? first : second;
  if (spot === first) Object.assign(second, first);
  spot.x = x;
  spot.y = y;
  spot.z = z;
  spot.score = score;
}

function shine(light: PointLight, { x, y, z, score }: Spot, seen: number): void {
  if (score === 0 || !S.fx.muzzleLight) {
    light.intensity = 0;
    return;
  }
  light.position.set(x, y, z);
  light.intensity = seen * Math.min(BRIGHTEST, 8 + 30 * score) * uniform(0.75, 1);
}
