// bodycam-post.ts: the picture of a cheap recorder on the player's chest. The world and what the player holds are drawn
// apart, at half the size, and put together through its lens.

import {
  Color,
  Euler,
  HalfFloatType,
  LinearFilter,
  MathUtils,
  NearestFilter,
  type PerspectiveCamera,
  Quaternion,
  Vector2,
  type WebGLRenderer,
  WebGLRenderTarget,
} from 'three';
import { approach, FRACTION } from '../../core/maths';
import { screenTarget } from '../../world/screen-target';
import { lensDirt } from './lens-dirt';
import { exposurePass, shrinkPass } from './passes';
import { picturePass } from './picture';

const FOCUS = 6; // 1/s
const SMEAR = 0.8; // of the way that the picture went since the last one
const CUT = 0.5; // rad: turned by more, the camera was put elsewhere

const size = new Vector2();
const clearColour = new Color();
const turn = new Quaternion();
const angles = new Euler();

export class BodycamPost {
  /** What the player holds. */
  readonly gunRt: WebGLRenderTarget;
  private readonly world: WebGLRenderTarget;
  private readonly softWorld = smallTarget();
  private readonly softHeld = smallTarget();
  private readonly shrink = shrinkPass();
  private readonly exposure = exposurePass();
  private readonly picture = picturePass(lensDirt());
  private adapted = adaptedTarget();
  private adaptedBefore = adaptedTarget();
  private readonly facing = new Quaternion(); // of the camera in the last picture
  private aim = FRACTION; // 0..1
  private anew = true; // the eye gets used to the next picture at once
  private held = false; // the player's hands are in this picture

  constructor(renderer: WebGLRenderer) {
    this.world = screenTarget(renderer, { width: 4, height: 4 });
    this.gunRt = screenTarget(renderer, { width: 4, height: 4 });
  }

  /** From here on the world is drawn, until `beginGun` or `end`. */
  begin(renderer: WebGLRenderer): void {
    renderer.getDrawingBufferSize(size);
    this.fit(Math.max(4, Math.round(size.x / 2)), Math.max(4, Math.round(size.y / 2)));
    this.held = false;
    renderer.setRenderTarget(this.world);
    renderer.clear();
  }

  /** From here on what the player holds is drawn. */
  beginGun(renderer: WebGLRenderer): void {
    this.held = true;
    renderer.getClearColor(clearColour);
    const alpha = renderer.getClearAlpha();
    renderer.setRenderTarget(this.gunRt);
    renderer.setClearColor(0, 0);
    renderer.clear();
    renderer.setClearColor(clearColour, alpha);
  }

  /** Puts the picture on the screen. `dt` in s of real time, `ads` 0..1: how far the player aims. */
  end(renderer: WebGLRenderer, camera: PerspectiveCamera, dt: number, ads = 0): void {
    if (!this.held) this.beginGun(renderer); // empty hands
    this.aim += (ads - this.aim) * approach(FOCUS, dt);
    this.soften(renderer, this.world, this.softWorld);
    this.soften(renderer, this.gunRt, this.softHeld);
    this.expose(renderer, dt);
    const { uniforms } = this.picture;
    uniforms.uWorld.value = this.world.texture;
    uniforms.uHeld.value = this.gunRt.texture;
    uniforms.uSoftWorld.value = this.softWorld.texture;
    uniforms.uSoftHeld.value = this.softHeld.texture;
    uniforms.uExposure.value = this.adapted.texture;
    uniforms.uTexel.value.set(1 / this.softWorld.width, 1 / this.softWorld.height);
    uniforms.uAspect.value = size.x / size.y;
    uniforms.uAim.value = this.aim;
    uniforms.uTime.value += dt;
    this.smear(camera, uniforms.uTurn.value);
    this.picture.draw(renderer, null);
  }

  /** The next picture follows none. */
  reset(camera: PerspectiveCamera): void {
    this.anew = true;
    this.facing.copy(camera.quaternion);
  }

  compile(renderer: WebGLRenderer): Promise<unknown> {
    return Promise.all([this.shrink, this.exposure, this.picture].map((pass) => pass.compile(renderer)));
  }

  private fit(width: number, height: number): void {
    if (this.world.width === width && this.world.height === height) return;
    this.world.setSize(width, height);
    this.gunRt.setSize(width, height);
    const quarter = (side: number) => Math.max(2, Math.floor(side / 4));
    this.softWorld.setSize(quarter(width), quarter(height));
    this.softHeld.setSize(quarter(width), quarter(height));
  }

  private soften(renderer: WebGLRenderer, from: WebGLRenderTarget, to: WebGLRenderTarget): void {
    const { uniforms } = this.shrink;
    uniforms.uMap.value = from.texture;
    uniforms.uTexel.value.set(1 / from.width, 1 / from.height);
    this.shrink.draw(renderer, to);
  }

  /** `adapted` is the newer of the two from then on. */
  private expose(renderer: WebGLRenderer, dt: number): void {
    const { uniforms } = this.exposure;
    [this.adapted, this.adaptedBefore] = [this.adaptedBefore, this.adapted];
    uniforms.uWorld.value = this.world.texture;
    uniforms.uBefore.value = this.adaptedBefore.texture;
    uniforms.uDt.value = dt;
    uniforms.uAnew.value = this.anew;
    this.anew = false;
    this.exposure.draw(renderer, this.adapted);
  }

  /** Where things in the picture have come from since the last one, as shares of its sides. */
  private smear(camera: PerspectiveCamera, out: Vector2): void {
    turn.copy(this.facing).invert().multiply(camera.quaternion);
    this.facing.copy(camera.quaternion);
    const { x: pitch, y: yaw } = angles.setFromQuaternion(turn, 'YXZ');
    const high = MathUtils.degToRad(camera.fov);
    const wide = 2 * Math.atan(Math.tan(high / 2) * camera.aspect);
    out.set(Math.abs(yaw) < CUT ? -yaw / wide : 0, Math.abs(pitch) < CUT ? pitch / high : 0);
    out.multiplyScalar(SMEAR);
  }
}

const smallTarget = () =>
  new WebGLRenderTarget(2, 2, { depthBuffer: false, minFilter: LinearFilter, magFilter: LinearFilter });

const adaptedTarget = () =>
  new WebGLRenderTarget(1, 1, {
    depthBuffer: false,
    type: HalfFloatType,
    minFilter: NearestFilter,
    magFilter: NearestFilter,
  });
