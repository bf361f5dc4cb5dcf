// scope-pip.ts: an optic that magnifies only inside itself: the world is drawn a second time, for the eyepiece alone, and
// the lens shows that picture.

import {
  MathUtils,
  PerspectiveCamera,
  type Scene,
  Vector2,
  Vector3,
  type WebGLRenderer,
  type WebGLRenderTarget,
} from 'three';
import { zoomedFov } from '../../core/maths';
import type { Censor } from '../../fx/censor/censor';
import { drawSecondView } from '../../fx/second-view';
import { screenTarget } from '../../world/screen-target';
import type { Lens } from '../long-guns/model-data';

const GRAIN = 64; // px: the size grows in such steps,
const SLACK = 1.2; // with room to sway, as every new size costs time
const MARGIN = 1.15; // x the eyepiece
const LEAST = 0.001; // forwards, so that a gun that points aside still has a place on the screen

const size = new Vector2();
const barrel = new Vector2(); // where the gun points on the screen, -1..1
const seen = new Vector3();

/** The part of the magnified picture that the eyepiece shows, px from the lower left. */
const part = { x0: 0, y0: 0, w: 0, h: 0 };

export class ScopePip {
  readonly cam = new PerspectiveCamera();
  rt: WebGLRenderTarget | null = null; // made when it is first needed
  last: Lens | null = null;
  private readonly fitted = new Vector2(); // px, the screen for which it was last sized

  /**
   * Draws the world, magnified z times, into `lens`; without a lens the last one turns back to clear glass. `out`: where
   * the held gun will be drawn, null for the screen. The lens decodes the picture, which holds colours as they are seen.
   */
  render(
    renderer: WebGLRenderer,
    scene: Scene | null,
    camera: PerspectiveCamera | null,
    vmCam: PerspectiveCamera | null,
    lens: Lens | null,
    z: number,
    out: WebGLRenderTarget | null,
    censor: Censor | null | undefined,
  ): void {
    if (this.last && this.last !== lens) this.last.material.uniforms.uPip.value = 0;
    this.last = lens;
    if (!lens || !scene || !camera || !vmCam) return;
    renderer.getDrawingBufferSize(size);
    const { uniforms } = lens.material;
    aimPicture(uniforms.uFwd.value, uniforms.uOff.value, camera, vmCam, z);
    const visible = findEyepiece(lens, vmCam, uniforms.uOff.value);
    uniforms.uPip.value = visible ? 1 : 0;
    if (!visible) return;

    this.rt ??= screenTarget(renderer);
    const { rt } = this;
    this.fit(rt);
    this.magnify(camera, z);
    drawSecondView(renderer, scene, this.cam, rt, censor);
    uniforms.uTex.value = rt.texture;
    uniforms.uWin.value.set(size.x / rt.width, size.y / rt.height, -part.x0 / rt.width, -part.y0 / rt.height);
    if (out) uniforms.uRes.value.set(out.width, out.height);
    else uniforms.uRes.value.copy(size);
  }

  /** As large as the eyepiece needs; smaller only once the screen is another. */
  private fit(rt: WebGLRenderTarget): void {
    const { w, h } = part;
    if (!this.fitted.equals(size) || rt.width < w || rt.height < h) {
      rt.setSize(roomFor(w, size.x), roomFor(h, size.y));
      this.fitted.copy(size);
    }
    rt.scissorTest = true;
    rt.viewport.set(0, 0, w, h);
    rt.scissor.set(0, 0, w, h);
  }

  /** Only what lies in front of the eyepiece is drawn. */
  private magnify(camera: PerspectiveCamera, z: number): void {
    const { cam } = this;
    cam.position.copy(camera.position);
    cam.quaternion.copy(camera.quaternion);
    cam.fov = zoomedFov(camera.fov, z);
    cam.near = camera.near;
    cam.far = camera.far;
    cam.layers.mask = camera.layers.mask;
    cam.setViewOffset(size.x, size.y, part.x0, size.y - part.y0 - part.h, part.w, part.h);
  }
}

const halfHeight = (camera: PerspectiveCamera) => Math.tan(MathUtils.degToRad(camera.fov) / 2);

/**
 * The middle of the eyepiece shows what the barrel points at, also while the gun sways. `offset`: from a place on the
 * screen to the one in the magnified picture that is shown there. Magnifying moves a place away from the middle z times.
 */
function aimPicture(
  fwd: Vector3,
  offset: Vector2,
  camera: PerspectiveCamera,
  vmCam: PerspectiveCamera,
  z: number,
): void {
  const ahead = Math.max(LEAST, -fwd.z);
  const tV = halfHeight(vmCam);
  const tM = halfHeight(camera);
  barrel.set(fwd.x, fwd.y).divideScalar(ahead);
  offset.set(barrel.x * (z / (tM * camera.aspect) - 1 / (tV * vmCam.aspect)), barrel.y * (z / tM - 1 / tV));
}

/** Writes `part`. False when nothing of it is on the screen. */
function findEyepiece(lens: Lens, vmCam: PerspectiveCamera, offset: Vector2): boolean {
  if (!lens.geometry.boundingSphere) lens.geometry.computeBoundingSphere();
  const { center, radius } = lens.geometry.boundingSphere ?? { center: seen, radius: 0 };
  vmCam.updateMatrixWorld();
  seen.copy(center).applyMatrix4(lens.matrixWorld).applyMatrix4(vmCam.matrixWorldInverse);
  const tall = Math.max(0.01, -seen.z) * halfHeight(vmCam);
  const wide = tall * vmCam.aspect;
  const r = radius * lens.matrixWorld.getMaxScaleOnAxis() * MARGIN;
  const x = seen.x / wide + offset.x;
  const y = seen.y / tall + offset.y;
  part.x0 = Math.max(0, Math.floor(pixel(x - r / wide, size.x)));
  part.y0 = Math.max(0, Math.floor(pixel(y - r / tall, size.y)));
  part.w = Math.min(size.x, Math.ceil(pixel(x + r / wide, size.x))) - part.x0;
  part.h = Math.min(size.y, Math.ceil(pixel(y + r / tall, size.y))) - part.y0;
  return part.w > 0 && part.h > 0;
}

/** From -1..1 to 0..length. */
const pixel = (at: number, length: number) => (0.5 + 0.5 * at) * length;

const roomFor = (length: number, most: number) =>
  Math.max(length, Math.min(most, GRAIN * Math.ceil((SLACK * length) / GRAIN)));
