// hold-pose.ts: the drone in the left hand and its remote control in the right one; while its kind is chosen the drone turns
// before the player's eyes.

import { Box3, type Scene, Vector3 } from 'three';
import { approach, FRACTION } from '../../core/maths';
import type { Player } from '../../player/player';
import { enterHand } from '../enter-hand';
import { HeldSway } from '../held-sway';
import type { DroneTool } from './drone';
import { type DroneKind, KINDS } from './kinds';
import type { DroneModel } from './models/drone-model';
import { Tablet } from './models/tablet';

const DRAWN = 10; // 1/s
const CHOSEN = 8; // 1/s
const OUT_OF_SIGHT = 0.02; // of `show`
const SWAY = { perPixel: 0.0002, most: 0.02, follows: 8, bob: 0.012, standing: 6, running: 7 };
const TURNS = 0.7; // rad/s, before the eyes
const IDLE = 9; // rad/s of its propellers there
const REDRAW = 0.15; // s

const mix = (a: number, b: number, k: number) => a + (b - a) * k;

/** Its right edge: the other hand has the drone. */
const TABLET_HOLD = { R: { c: [0.105, -0.02, 0], a: [0.25, 1, 0], o: [1, -0.25, 0] }, L: null };

/** Its rear left arm, between the frame and the motor. The left hand's hold is told as a right one's. */
const armHold = (fs: number) => ({
  R: { c: [-0.055 * fs, 0, 0.055 * fs], a: [-1, 0, 1], o: [0.5, -1, 0.5], reach: 0.03 },
});

export class HandPose {
  show = FRACTION; // 0 put away .. 1 held
  modK = FRACTION; // 0 in the hand .. 1 before the eyes
  private readonly tablet: Tablet;
  private readonly sway = new HeldSway(SWAY);
  private handScale = 1; // so that it fits the hand,
  private prevScale = 1; // and the picture
  private turned = FRACTION; // rad
  private clock = FRACTION; // s
  private tabletT = FRACTION; // s until its screen is drawn anew

  constructor(scene: Scene) {
    this.tablet = enterHand(scene, new Tablet());
    this.tablet.userData.hold = TABLET_HOLD;
  }

  /** Another drone is in the hand. */
  fit(model: DroneModel, kind: DroneKind): void {
    const size = new Box3().setFromObject(model).getSize(new Vector3());
    const across = Math.max(0.1, size.x, size.z);
    this.handScale = 0.9 * Math.min(1, 0.4 / across);
    this.prevScale = 0.3 / across;
    model.userData.hold = armHold(KINDS[kind].fs);
    this.tablet.draw('ready', kind);
  }

  update(dt: number, d: DroneTool, held: boolean, player: Player, mouseDX: number, mouseDY: number): void {
    const { handDrone } = d;
    this.show += (Number(held) - this.show) * approach(DRAWN, dt);
    this.modK += (Number(held && d.modOpen) - this.modK) * approach(CHOSEN, dt);
    handDrone.visible = this.tablet.visible = this.show > OUT_OF_SIGHT;
    if (!handDrone.visible) return;
    this.sway.update(dt, player, mouseDX, mouseDY);
    this.clock += dt;
    this.poseDrone(handDrone, dt);
    this.poseTablet();
    handDrone.blink(this.clock);
    this.tabletT -= dt;
    if (this.tabletT > 0) return;
    this.tabletT = REDRAW;
    this.tablet.draw(d.cool > 0 ? 'launch' : 'ready', d.kind);
  }

  private poseDrone(drone: DroneModel, dt: number): void {
    const { modK: m, sway, show } = this;
    this.turned = m < 0.01 ? 0 : this.turned + TURNS * dt;
    const drop = 0.35 * (1 - show);
    const [x, y] = [sway.x * (1 - m), sway.y * (1 - m)];
    drone.position.set(mix(-0.2 + x, 0, m), mix(-0.2 - drop + y, -0.035, m), mix(-0.46, -0.5, m));
    drone.rotation.set(mix(0.25, 0.42, m), 0.35 + this.turned * m, mix(0.05, 0, m));
    drone.scale.setScalar(mix(this.handScale, this.prevScale, m));
    if (m > 0.01) drone.spin(IDLE * m * dt);
  }

  private poseTablet(): void {
    const { modK: m, sway, show, tablet } = this;
    const drop = 0.35 * (1 - show);
    const [x, y] = [sway.x * (1 - m), sway.y * (1 - m)];
    tablet.position.set(0.17 - x, -0.21 - drop + y - 0.3 * m, -0.36);
    tablet.rotation.set(-0.55, -0.35, -0.05);
  }
}
