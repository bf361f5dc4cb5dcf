// warm-up.ts: the bodies of a map's cars, one after the other, once the game can be seen, and what may be mounted later.

import type { Mesh } from 'three';
import { nextFrame } from '../core/waiting';
import { compileSafe } from '../fx/compile-safe';
import { appear } from '../fx/draw-unseen';
import { cabinWaterMesh } from '../fx/water/cabin-surface';
import type { Game } from '../game';
import { dress, glaze, shapeOf } from './build';
import { gearMesh } from './details/mount-gear';
import { hullOf } from './water/hull';
import { plateLabel } from './wheels/plate-label';

export async function dressCars(game: Game): Promise<void> {
  const { scene } = game.world;
  const bare = game.bareCars ?? [];
  game.bareCars = null; // a car that is made from now on has a body at once
  for (const car of bare) {
    shapeOf(car.spec);
    await nextFrame(); // what holds frames up must not add up
    hullOf(car.spec);
    await nextFrame();
    dress(car);
    await nextFrame();
    glaze(car);
    await nextFrame();
    await compileSafe(game.renderer, car.group, game.camera, undefined, scene);
    scene.add(car.group);
    await appear(car.group);
  }
}

/** Front gear, the print on weight plates, airbags and the water in a cabin have shaders of their own. */
export function* warmUpEquipment({ cars, blood }: Game): Generator<Mesh> {
  const car = cars.find(({ spec }) => spec.car);
  if (!car) return;
  yield plateLabel(car.spec, 1);
  const gear = gearMesh(car, 'pushbar');
  if (car.mover.blood) blood.surf._patchBody(gear.material, car.mover.blood);
  yield gear;
  yield car.bags[0].mesh.clone();
  const { hull, inv } = car;
  const { cab } = car.spec;
  if (!hull || !cab) return;
  const water = cabinWaterMesh({ hull, inv, spec: { cab } });
  water.visible = true;
  yield water;
}
