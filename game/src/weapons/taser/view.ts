// view.ts: the taser in the hand, from its model file: its pose, the cartridge that is taken off and clipped on, and the
// ports from which probes and wires start in the world.

import { type Mesh, type Object3D, type PerspectiveCamera, type Scene, Vector3 } from 'three';
import { approach, clamp, FRACTION } from '../../core/maths';
import type { Player } from '../../player/player';
import { enterHand } from '../enter-hand';
import { HeldSway } from '../held-sway';
import { KickSpring } from '../kick-spring';
import type { GunModel } from '../long-guns/model-data';
import { seenThrough } from '../seen-through';
import { MUZZLE_WORLD_DIST, type Viewmodel } from '../viewmodel';
import { Arc } from './arc';
import { type CarriedTaser, carriedTaser } from './carried';
import { cartridgeFront, electrodes, type Front } from './fittings';
import { LaserDots } from './lasers';
import { TaserScreen } from './screen';
import type { Taser } from './taser';

const RAISED = 10; // 1/s
const SWAY = { perPixel: 0.0004, most: 0.03, follows: 9, bob: 0.01, standing: 6, running: 7 };
/**
 * In the camera's frame, with -z ahead. `pose` blends from here to the aimed position by
 * `adsBlend`.
 */
const HIP = new Vector3(0.105, -0.1, -0.3);
const AIM = 0.22; // m from the eye to the sight
const HOLSTER = new Vector3(0.18, -0.65, 0); // m from the eye: where the wires of one that is put away begin

/**
 * Scratch shared by the whole module: `pose` leaves its result in `at` and `turn`, and `update`
 * must copy both to the model straight after.
 */
const at = new Vector3();
const turn = new Vector3();
const aimed = new Vector3();

export class TaserView {
  show = FRACTION; // 0..1
  cartMesh: Mesh | null = null;
  /**
   * `setModel` copies the measured ports into these same vectors, so whoever holds the array keeps
   * seeing the current ones.
   */
  readonly ports: readonly [Vector3, Vector3] = [
    new Vector3(0, 0.0074, -0.016),
    new Vector3(0, -0.0074, -0.016),
  ]; // in the cartridge's frame
  private readonly home = new Vector3(); // of the cartridge
  private model: GunModel | null = null;
  carried: CarriedTaser | null = null; // as other people hold it, once its file is here
  private front: Front | null = null;
  private laser: Object3D | null = null; // its glow
  private readonly sight = new Vector3();
  private readonly screen = new TaserScreen();
  private readonly lasers: LaserDots;
  private readonly arc: Arc;

  private readonly kick = new KickSpring(300, 22);
  private readonly sway = new HeldSway(SWAY);
  /**
   * The mesh shows this value, and the target is where it is heading. `cartMoves` is true while
   * they differ, and that keeps the trigger and the R key waiting.
   */
  private cartAnim = FRACTION; // 0 on the gun .. 1 off
  private cartTarget = 0;

  constructor(
    private readonly vm: Pick<Viewmodel, 'scene' | 'camera'>,
    world: Scene,
  ) {
    this.lasers = new LaserDots(world);
    this.arc = new Arc(vm.scene);
  }

  get dots(): Object3D {
    return this.lasers.sample();
  }

  get sparks(): Object3D {
    return this.arc.group;
  }

  get visible(): boolean {
    return this.show > 0.02;
  }

  /** A hand is busy with the cartridge. */
  get cartMoves(): boolean {
    return Math.abs(this.cartAnim - this.cartTarget) > 0.02;
  }

  setModel(model: GunModel): void {
    const { cart, screen, boxes } = model.userData;
    this.model?.removeFromParent();
    this.model = model;
    if (!cart || !boxes) throw new Error('The taser has no cartridge.');
    this.cartMesh = cart;
    // Copied, because `moveCartridge` rewrites the mesh's position each frame, starting from this
    // point.
    this.home.copy(cart.userData.home ?? cart.position);
    this.front = cartridgeFront(boxes.cartridge, this.home.z);
    this.ports[0].copy(this.front.top);
    this.ports[1].copy(this.front.bottom);
    cart.add(...this.front.parts);
    // `home` and `ports` must be filled in before this call, which takes both.
    this.carried = carriedTaser(model, cart, this.home, this.ports);
    const bare = electrodes(boxes.shell, boxes.cartridge);
    const sometimes = [...bare.parts, this.arc.group];
    model.add(...sometimes);
    for (const { userData } of sometimes) userData.hand = 'none';
    this.arc.electrodes = bare.tips;
    this.laser = bare.laser;
    // 6 mm above the top of the shell and 2 cm ahead of its rear end. `pose` brings this point
    // onto the camera's axis.
    this.sight.set(0, boxes.shell.max.y + 0.006, boxes.shell.max.z - 0.02);
    if (screen) this.screen.install(screen);
    enterHand(this.vm.scene, model);
  }

  // ---- the cartridge

  takeOff(): void {
    this.cartTarget = 1;
  }

  /**
   * Starts from fully off, so that the new cartridge is seen coming on, with its flaps in place
   * again.
   */
  clipOn(): void {
    this.cartTarget = 0;
    this.cartAnim = 1;
    this.front?.showFlaps(true);
  }

  /**
   * Value and target jump to 1 together: the mesh vanishes at the next update, and `cartMoves`
   * stays false, so no hand is waited for.
   */
  eject(): void {
    this.cartTarget = this.cartAnim = 1;
  }

  kicked(): void {
    this.kick.speed += 1.6;
    this.front?.showFlaps(false);
  }

  // ---- once a frame

  update(
    dt: number,
    taser: Taser,
    inHand: boolean,
    player: Player,
    mouseDX: number,
    mouseDY: number,
    camera: PerspectiveCamera,
  ): void {
    this.show += ((inHand ? 1 : 0) - this.show) * approach(RAISED, dt);
    // Runs before the early return, so a change that has begun also finishes while the gun is put
    // away.
    this.moveCartridge(dt);
    const { model, cartMesh } = this;
    if (!model || !cartMesh || !this.visible) {
      if (model) model.visible = false;
      this.lasers.hide();
      this.arc.hide();
      // Wires may still run to a gun that isn't drawn, so both ports go to the holster, which
      // turns with the camera.
      for (const port of taser.anchor)
        port.copy(HOLSTER).applyQuaternion(camera.quaternion).add(camera.position);
      return;
    }
    model.visible = true;
    this.settle(dt, player, mouseDX, mouseDY);
    this.pose(player);
    model.position.copy(at);
    model.rotation.set(turn.x, turn.y, turn.z);
    // `placePorts` reads the cartridge's world matrix, so the pose must be set and the matrices
    // updated first. It also needs `model.visible` to be true already.
    model.updateMatrixWorld(true);
    this.placePorts(taser.anchor, camera);
    const aims = taser.cart === 'fresh' && this.cartAnim < 0.02 && !player.sprinting;
    if (this.laser) this.laser.visible = aims;
    if (aims) this.lasers.show(taser, camera);
    else this.lasers.hide();
    if (taser.firing && taser.arcOn)
      this.arc.draw(taser, this.vm.camera, cartMesh.visible && taser.cart === 'spent');
    else this.arc.hide();
    this.screen.draw(taser);
  }

  /** Where the world shows the cartridge's ports; they stay where they are while the gun isn't drawn. */
  placePorts(out: readonly [Vector3, Vector3], camera: PerspectiveCamera): void {
    const { cartMesh, model, ports, vm } = this;
    if (!cartMesh || !model?.visible) return;
    for (const i of [0, 1] as const) {
      out[i].copy(ports[i]).applyMatrix4(cartMesh.matrixWorld);
      seenThrough(vm.camera, camera, MUZZLE_WORLD_DIST, out[i]);
    }
  }

  /** Forward off the gun, then down and out of view. */
  private moveCartridge(dt: number): void {
    const way = this.cartTarget - this.cartAnim;
    // Clamping the remaining way keeps it from overshooting. Coming off takes about 0.31 s (1 /
    // 3.2), clipping on about 0.38 s (1 / 2.6).
    this.cartAnim += clamp(way, -2.6 * dt, 3.2 * dt);
    const { cartMesh, cartAnim: a } = this;
    if (!cartMesh) return;
    // Up to 0.45 it only slides, 4 cm forward; after that it drops and tips. At 1 it would be 0.25
    // * 0.55, or about 14 cm, down, but it is hidden from 0.98 on.
    const falls = Math.max(0, a - 0.45);
    cartMesh.position.copy(this.home);
    cartMesh.position.y -= 0.25 * falls;
    cartMesh.position.z -= 0.04 * Math.min(1, a / 0.45);
    cartMesh.rotation.x = -1.2 * falls;
    cartMesh.visible = a < 0.98;
  }

  private settle(dt: number, player: Player, mouseDX: number, mouseDY: number): void {
    this.kick.settle(dt);
    this.sway.update(dt, player, mouseDX, mouseDY, player.adsBlend);
  }

  private pose({ adsBlend: a, sprintK }: Player): void {
    const { x, y, z } = this.sight;
    // Minus the sight's own offset, so that at full aim the sight lies at (0, 0, -0.22), straight
    // ahead of the eye.
    at.lerpVectors(HIP, aimed.set(-x, -y, -AIM - z), a);
    const run = sprintK * (1 - a);
    at.x += this.sway.x;
    at.y += this.sway.y - 0.3 * (1 - this.show) - 0.05 * run;
    at.z += 0.012 * this.kick.off;
    turn.set(0.03 * this.kick.off - 0.35 * run, -0.04 * (1 - a), 0.02 * (1 - a));
    const { cartAnim: c, cartTarget } = this;
    // Adds 0.6 during the first half of a change, so the gun turns in at once. Taking off: c = 0.1
    // gives 0.4 + 0.6 = 1, c = 0.9 gives 0.4, c = 1 gives 0. Its end at the halfway point doesn't
    // show, since 4 * 0.5 is already over the limit of 1.
    const waits = Math.round(c) === cartTarget ? 0 : 0.6;
    const busy = Math.min(1, 4 * Math.min(c, 1 - c) + waits); // the muzzle turns in while the other hand works
    at.y -= 0.02 * busy;
    turn.x += 0.35 * busy;
    turn.z += 0.3 * busy;
  }
}
