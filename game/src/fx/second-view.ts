// second-view.ts: the world drawn once more in a frame, for a lens or a camera in it.

import type { Camera, Scene, WebGLRenderer, WebGLRenderTarget } from 'three';
import type { Censor } from './censor/censor';

/** Through which a second picture was drawn since somebody last asked. */
export const secondEyes = new Set<Camera>();

export function drawSecondView(
  renderer: WebGLRenderer,
  scene: Scene,
  eye: Camera,
  target: WebGLRenderTarget,
  censor: Censor | null | undefined,
): void {
  secondEyes.add(eye);
  const { shadowMap } = renderer;
  const { autoUpdate } = shadowMap;
  const before = renderer.getRenderTarget();
  shadowMap.autoUpdate = false; // those of the first pass still hold
  try {
    renderer.setRenderTarget(target);
    renderer.clear();
    renderer.render(scene, eye);
    censor?.render(renderer, eye);
  } finally {
    renderer.setRenderTarget(before);
    shadowMap.autoUpdate = autoUpdate;
  }
}
