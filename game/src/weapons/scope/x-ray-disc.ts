// x-ray-disc.ts: the round window around a followed bullet in which the body it passes is seen through.

import {
  AlwaysStencilFunc,
  CircleGeometry,
  EqualStencilFunc,
  KeepStencilOp,
  type Material,
  Mesh,
  MeshBasicMaterial,
  OrthographicCamera,
  ReplaceStencilOp,
  Scene,
  Vector3,
  type WebGLRenderer,
} from 'three';
import type { XRayEntry } from '../../fx/x-ray/entry';
import type { BulletCamState } from './bullet-camera';
import { ease } from './ease';
import type { Sniper } from './sniper';

/** What is seen in the disc. The world is layer 0. */
export const KC_LAYER = 1;

const RADIUS = 0.38; // half heights of the picture
const INSIDE = 1; // what the stencil buffer holds in the disc

const centre = new Vector3();

export class XRayDisc {
  readonly scene = new Scene();
  readonly camera = new OrthographicCamera(-1, 1, 1, -1, -1, 1);
  private readonly disc = new Mesh(
    new CircleGeometry(1, 48),
    new MeshBasicMaterial({
      colorWrite: false,
      depthWrite: false,
      depthTest: false,
      stencilWrite: true,
      stencilFunc: AlwaysStencilFunc,
      stencilRef: INSIDE,
      stencilFail: ReplaceStencilOp,
      stencilZFail: ReplaceStencilOp,
      stencilZPass: ReplaceStencilOp,
    }),
  );

  constructor() {
    this.disc.frustumCulled = false;
    this.scene.add(this.disc);
  }

  /** Over the finished picture of the world. */
  draw(
    sn: Sniper,
    renderer: WebGLRenderer,
    world: Scene,
    { c, vis }: BulletCamState,
    entry: XRayEntry,
  ): void {
    this.place(sn, vis);
    renderer.clear(false, true, true);
    renderer.render(this.scene, this.camera);
    const looks = [c.mats.xray, entry.mats.opaque, entry.mats.shell];
    for (const look of looks) onlyInside(look, true);
    try {
      drawBody(sn, renderer, world, c.mesh, c.mats.xray, entry);
    } finally {
      for (const look of looks) onlyInside(look, false);
    }
    sn.game.censor?.render(renderer, sn.kcCam, INSIDE); // wounds were drawn anew
  }

  private place(sn: Sniper, at: Vector3): void {
    const { kcCam, _maskC } = sn;
    const { aspect } = kcCam;
    centre.copy(at).project(kcCam);
    _maskC.set(centre.x, centre.y);
    sn._maskR = RADIUS * ease(sn.maskK);
    this.disc.position.set(centre.x * aspect, centre.y, 0);
    this.disc.scale.setScalar(sn._maskR);
    this.camera.left = -aspect;
    this.camera.right = aspect;
    this.camera.updateProjectionMatrix();
  }
}

function onlyInside(look: Material, on: boolean): void {
  look.stencilWrite = on;
  look.stencilFunc = EqualStencilFunc;
  look.stencilRef = INSIDE;
  look.stencilFail = look.stencilZFail = look.stencilZPass = KeepStencilOp;
}

/** Skin, bones, organs and the bullet, and nothing else of the world but its lights. */
function drawBody(
  { kcCam }: Sniper,
  renderer: WebGLRenderer,
  world: Scene,
  body: Mesh,
  skin: Material,
  { anat, shell }: XRayEntry,
): void {
  const { background } = world;
  const { autoUpdate } = renderer.shadowMap;
  const { material } = body;
  const { visible } = skin;
  const things = [body, anat, shell];
  const before = things.map(({ layers, visible }) => ({ mask: layers.mask, visible }));
  try {
    body.material = skin;
    skin.visible = true; // also of who wears an avatar
    body.layers.enable(KC_LAYER);
    for (const inner of [anat, shell]) {
      inner.layers.set(KC_LAYER);
      inner.visible = true;
    }
    world.background = null;
    renderer.shadowMap.autoUpdate = false;
    kcCam.layers.set(KC_LAYER);
    renderer.render(world, kcCam);
  } finally {
    kcCam.layers.set(0);
    kcCam.layers.enable(KC_LAYER);
    world.background = background;
    renderer.shadowMap.autoUpdate = autoUpdate;
    body.material = material;
    skin.visible = visible;
    things.forEach((thing, i) => {
      thing.layers.mask = before[i].mask;
      thing.visible = before[i].visible;
    });
  }
}
