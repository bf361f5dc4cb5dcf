// mirror-world.ts: lets the water on the stage mirror what stands round it, as in the running game.

import { MeshStandardMaterial, PMREMGenerator, type Vector3, type WebGLRenderer } from 'three';
import type { Game } from '../../game/src/game';

export function mirrorWorld(renderer: WebGLRenderer, { world, water }: Game, at: Vector3): void {
  const generator = new PMREMGenerator(renderer);
  for (const surface of water.surfaces) surface.visible = false;
  const { texture } = generator.fromScene(world.scene, 0, 0.1, 100, { position: at });
  for (const surface of water.surfaces) {
    surface.visible = true;
    if (surface.material instanceof MeshStandardMaterial) surface.material.envMap = texture;
  }
  generator.dispose();
}
