// enter-hand.ts: a model joins what the player holds.

import type { Object3D, Scene } from 'three';

/** Hidden until it is taken up. Never culled, as the eye is in its midst, and without a shadow. */
export function enterHand<T extends Object3D>(scene: Scene, model: T): T {
  model.traverse((part) => {
    part.frustumCulled = part.castShadow = false;
  });
  model.visible = false;
  scene.add(model);
  return model;
}
