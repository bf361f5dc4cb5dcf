// surroundings.ts: what polished things reflect: the bare world as it is seen from its middle.

import {
  Color,
  CubeCamera,
  HalfFloatType,
  LinearMipmapLinearFilter,
  type Object3D,
  Scene,
  type Texture,
  WebGLCubeRenderTarget,
  type WebGLRenderer,
} from 'three';

const SIDE = 128; // px of one face
const NEAR = 0.1; // m
const FAR = 80; // m
const UNSEEN = 0x7d8487; // what is reflected before anything was captured: the lab's mean colour

/** The texture is there at once, for materials to be made with it; the picture in it once `capture` has been called. */
export interface Surroundings {
  readonly texture: Texture;
  capture(): void;
}

/**
 * Everything that now stands in the scene belongs to the bare world. Each smaller copy of the picture serves rougher
 * surfaces. The renderer's own filter for that is finer, which nobody sees on guns and cartridge cases, and took
 * 2.5 s instead of 0.7 where the processor draws.
 */
export function createSurroundings(scene: Scene, renderer: WebGLRenderer): Surroundings {
  const target = new WebGLCubeRenderTarget(SIDE, {
    type: HalfFloatType,
    generateMipmaps: true,
    minFilter: LinearMipmapLinearFilter,
  });
  renderer.initRenderTarget(target); // before anything is drawn with it, and while it has no list of copies
  const texture = Object.assign(target.texture, {
    mipmaps: Array.from({ length: Math.log2(SIDE) + 1 }, (_, n) => ({ width: SIDE >> n, height: SIDE >> n })),
    isPMREMTexture: true, // the copies stand for roughness: taken as they are
  });
  const fog = new Scene();
  fog.background = new Color(UNSEEN);
  new CubeCamera(NEAR, FAR, target).update(renderer, fog);
  const bare = new Set(scene.children);
  return { texture, capture: () => capture(scene, renderer, target, bare) };
}

/** The same of a scene that is complete, taken at once. */
export function captureSurroundings(scene: Scene, renderer: WebGLRenderer): Texture {
  const surroundings = createSurroundings(scene, renderer);
  surroundings.capture();
  return surroundings.texture;
}

function capture(
  scene: Scene,
  renderer: WebGLRenderer,
  target: WebGLCubeRenderTarget,
  bare: ReadonlySet<Object3D>,
): void {
  const others = scene.children.filter((thing) => thing.visible && !bare.has(thing));
  for (const thing of others) thing.visible = false;
  const eye = new CubeCamera(NEAR, FAR, target);
  eye.position.set(0, 1.4, 0);
  const { shadowMap } = renderer;
  shadowMap.autoUpdate = false; // one pass serves all six faces
  shadowMap.needsUpdate = true;
  eye.update(renderer, scene);
  shadowMap.autoUpdate = true;
  for (const thing of others) thing.visible = true;
}
