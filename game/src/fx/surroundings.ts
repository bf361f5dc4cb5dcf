// surroundings.ts: what polished things reflect: the bare world as it is seen from one place.

import {
  Camera,
  Color,
  CubeCamera,
  DirectionalLight,
  HalfFloatType,
  HemisphereLight,
  type Light,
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
type Place = readonly [x: number, z: number, ground?: number]; // m
const MIDDLE: Place = [0, 0];
const UNSEEN = 0x7d8487; // what is reflected before anything was captured: the lab's mean colour

/** The texture is there at once, for materials to be made with it; the picture in it once `capture` has been called. */
export interface Surroundings {
  readonly texture: Texture;
  capture(): void;
  /** The same, with one material more at a time: each may hold up the frame in which it is first drawn there. */
  captureInPieces(): Generator<Promise<unknown> | undefined>;
  /** Once a frame: when night falls or lamps go on, the picture is as bright as the world is then. */
  followLight(): void;
}

/**
 * Everything that now stands in the scene belongs to the bare world. Each smaller copy of the picture serves rougher
 * surfaces. The renderer's own filter for that is finer, which nobody sees on guns and cartridge cases, and took
 * 2.5 s instead of 0.7 where the processor draws.
 */
export function createSurroundings(scene: Scene, renderer: WebGLRenderer, from = MIDDLE): Surroundings {
  const target = emptyPicture(renderer);
  const eye = new CubeCamera(NEAR, FAR, target);
  const picture = new Scene(); // nothing but a background
  picture.background = new Color(UNSEEN);
  eye.update(renderer, picture);

  const bare = new Set(scene.children);
  const lights = scene.children.filter(isDaylight);
  const taken = new WebGLCubeRenderTarget(SIDE, { type: HalfFloatType });
  let lightThen = 0; // when the picture was taken
  let lightNow = 0; // in which it is shown
  const take = () => {
    capture(scene, renderer, taken, bare, from);
    lightThen = lightNow = brightness(lights);
    picture.background = taken.texture;
    picture.backgroundIntensity = 1;
    eye.update(renderer, picture);
  };
  return {
    texture: target.texture,
    capture: take,
    *captureInPieces() {
      yield* captureInPieces(scene, renderer, taken, bare, from);
      take();
    },
    followLight() {
      const light = brightness(lights);
      if (lightThen === 0 || light === lightNow) return;
      lightNow = light;
      // Costs next to nothing. To draw the world six times would hold up the frame in which the light changes
      picture.backgroundIntensity = light / lightThen;
      eye.update(renderer, picture);
    },
  };
}

const isDaylight = (thing: Object3D) => thing instanceof HemisphereLight || thing instanceof DirectionalLight;

/** Of sky and sun together, as the eye weighs their colours. */
function brightness(lights: readonly Light[]): number {
  let sum = 0;
  for (let i = 0; i < lights.length; i++) {
    const { color, intensity } = lights[i];
    sum += intensity * (0.21 * color.r + 0.72 * color.g + 0.07 * color.b);
  }
  return sum;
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
  [x, z, ground = 0]: Place,
): void {
  const others = scene.children.filter((thing) => thing.visible && !bare.has(thing));
  for (const thing of others) thing.visible = false;
  const eye = new CubeCamera(NEAR, FAR, target);
  eye.position.set(x, ground + 1.4, z);
  const { shadowMap } = renderer;
  shadowMap.autoUpdate = false; // one pass serves all six faces
  shadowMap.needsUpdate = true;
  eye.update(renderer, scene);
  shadowMap.autoUpdate = true;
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
  from: Place,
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
    capture(scene, renderer, target, bare, from);
    others.forEach(({ layers }, i) => {
      layers.mask = masks[i];
    });
    yield;
  }
}
