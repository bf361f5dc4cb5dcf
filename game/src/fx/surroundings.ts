// surroundings.ts: what polished things reflect: the bare world as it is seen from its middle.

import {
  CubeCamera,
  HalfFloatType,
  LinearMipmapLinearFilter,
  type Scene,
  type Texture,
  WebGLCubeRenderTarget,
  type WebGLRenderer,
} from 'three';

const SIDE = 128; // px of one face
const NEAR = 0.1; // m
const FAR = 80; // m

/**
 * Taken once, before anything but the world stands in the scene. Each smaller copy of the picture serves rougher
 * surfaces. The renderer's own filter for that is finer, which nobody sees on guns and cartridge cases, and took
 * 2.5 s instead of 0.7 where the processor draws.
 */
export function captureSurroundings(scene: Scene, renderer: WebGLRenderer): Texture {
  const target = new WebGLCubeRenderTarget(SIDE, {
    type: HalfFloatType,
    generateMipmaps: true,
    minFilter: LinearMipmapLinearFilter,
  });
  const eye = new CubeCamera(NEAR, FAR, target);
  eye.position.set(0, 1.4, 0);
  const { shadowMap } = renderer;
  shadowMap.autoUpdate = false; // one pass serves all six faces
  shadowMap.needsUpdate = true;
  eye.update(renderer, scene);
  shadowMap.autoUpdate = true;
  return Object.assign(target.texture, {
    mipmaps: Array.from({ length: Math.log2(SIDE) + 1 }, (_, n) => ({ width: SIDE >> n, height: SIDE >> n })),
    isPMREMTexture: true, // the copies stand for roughness: taken as they are
  });
}
