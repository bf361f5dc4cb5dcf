// surroundings.ts: what polished things reflect: the bare world as it is seen from its middle.

import {
  Camera,
  Color,
  CubeCamera,
  HalfFloatType,
  LinearMipmapLinearFilter,
  type Material,
  Mesh,
  type Object3D,
  Scene,
  type Texture,
  WebGLCubeRenderTarget,
  type WebGLRenderer,
} from 'three';
import { compileSafe } from './compile-safe';

const SIDE = 128; // px of one face
const NEAR = 0.1; // m
const FAR = 80; // m
const UNSEEN = 0x7d8487; // what is reflected before anything was captured: the lab's mean colour

/** The texture is there at once, for materials to be made with it; the picture in it once `capture` has been called. */
export interface Surroundings {
  readonly texture: Texture;
  capture(): void;
  /** The same, with one material more at a time: each may hold up the frame in which it is first drawn there. */
  captureInPieces(): Generator<Promise<unknown> | undefined>;
}

/**
 * Everything that now stands in the scene belongs to the bare world. Each smaller copy of the picture serves rougher
 * surfaces. The renderer's own filter for that is finer, which nobody sees on guns and cartridge cases, and took
 * 2.5 s instead of 0.7 where the processor draws.
 */
export function createSurroundings(scene: Scene, renderer: WebGLRenderer): Surroundings {
  const target = emptyPicture(renderer);
  const { texture } = target;
  const fog = new Scene();
  fog.background = new Color(UNSEEN);
  new CubeCamera(NEAR, FAR, target).update(renderer, fog);
  const bare = new Set(scene.children);
  return {
    texture,
    capture: () => capture(scene, renderer, target, bare),
    captureInPieces: () => captureInPieces(scene, renderer, target, bare),
  };
}

function emptyPicture(renderer: WebGLRenderer): WebGLCubeRenderTarget {
  const target = new WebGLCubeRenderTarget(SIDE, {
    type: HalfFloatType,
    generateMipmaps: true,
    minFilter: LinearMipmapLinearFilter,
  });
  renderer.initRenderTarget(target); // before anything is drawn with it, and while it has no list of copies
  Object.assign(target.texture, {
    mipmaps: Array.from({ length: Math.log2(SIDE) + 1 }, (_, n) => ({ width: SIDE >> n, height: SIDE >> n })),
    isPMREMTexture: true, // the copies stand for roughness: taken as they are
  });
  return target;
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
  // Nothing can read the picture that it is drawn into. With another of the same kind no program changes
  const blank = emptyPicture(renderer);
  reflectInstead(bare, target.texture, blank.texture);
  const eye = new CubeCamera(NEAR, FAR, target);
  eye.position.set(0, 1.4, 0);
  const { shadowMap } = renderer;
  shadowMap.autoUpdate = false; // one pass serves all six faces
  shadowMap.needsUpdate = true;
  eye.update(renderer, scene);
  shadowMap.autoUpdate = true;
  reflectInstead(bare, blank.texture, target.texture);
  blank.dispose();
  for (const thing of others) thing.visible = true;
}

function meshesByMaterial(things: Iterable<Object3D>): (readonly Mesh[])[] {
  const looks = new Map<Material | Material[], Mesh[]>();
  for (const thing of things) {
    thing.traverse((part) => {
      if (part instanceof Mesh) looks.set(part.material, [...(looks.get(part.material) ?? []), part]);
    });
  }
  return [...looks.values()];
}

function* captureInPieces(
  scene: Scene,
  renderer: WebGLRenderer,
  target: WebGLCubeRenderTarget,
  bare: ReadonlySet<Object3D>,
): Generator<Promise<unknown> | undefined> {
  const looks = meshesByMaterial(bare);
  const meshes = looks.flat();
  const before = renderer.getRenderTarget();
  renderer.setRenderTarget(target); // programs for the screen would convert colours
  const compiled = meshes.map((mesh) => compileSafe(renderer, mesh, new Camera(), undefined, scene));
  renderer.setRenderTarget(before);
  yield Promise.all(compiled);
  for (const look of looks) {
    const others = meshes.filter((mesh) => !look.includes(mesh));
    const masks = others.map(({ layers }) => layers.mask);
    for (const { layers } of others) layers.disableAll();
    capture(scene, renderer, target, bare);
    others.forEach(({ layers }, i) => {
      layers.mask = masks[i];
    });
    yield;
  }
  capture(scene, renderer, target, bare);
}

function reflectInstead(things: ReadonlySet<Object3D>, old: Texture, other: Texture): void {
  for (const root of things) {
    root.traverse((thing) => {
      if (!(thing instanceof Mesh)) return;
      for (const material of [thing.material].flat()) if (material.envMap === old) material.envMap = other;
    });
  }
}
