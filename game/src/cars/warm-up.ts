// warm-up.ts: the bodies of a map's cars, one after the other, once the game can be seen.

import { nextFrame } from '../core/waiting';
import { compileSafe } from '../fx/compile-safe';
import { appear } from '../fx/draw-unseen';
import type { Game } from '../game';
import { dress, glaze, shapeOf } from './build';

export async function dressCars(game: Game): Promise<void> {
  const { scene } = game.world;
  const bare = game.bareCars ?? [];
  game.bareCars = null; // a car that is made from now on has a body at once
  for (const car of bare) {
    shapeOf(car.spec);
    await nextFrame(); // what holds frames up must not add up
    dress(car);
    await nextFrame();
    glaze(car);
    await nextFrame();
    await compileSafe(game.renderer, car.group, game.camera, undefined, scene);
    scene.add(car.group);
    await appear(car.group);
  }
}
