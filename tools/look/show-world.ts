// show-world.ts: puts a world of the game on the stage, in place of the stage's own floor and light.

import type { Scene } from 'three';
import type { World } from '../../game/src/world/world';

export function showWorld(stage: Scene, world: World): void {
  stage.clear();
  stage.background = world.scene.background;
  stage.fog = world.scene.fog;
  stage.add(world.scene);
}
