// wand.ts: the drag tool in the hand. What hangs on it tells its mode at a glance, and swings with every movement.

import { Group, type Mesh, type MeshStandardMaterial, type Object3D, type Scene, Vector3 } from 'three';
import { G } from '../../core/gravity';
import { approach, FRACTION, wrapPi } from '../../core/maths';
import { S } from '../../core/settings';
import type { Player } from '../../player/player';
import type { Loadout } from '../carried/record';
import { enterHand } from '../enter-hand';
import { MopTuft } from './mop-tuft';
import { type Carry, ChainSwing, Pendulum } from './pendulums';
import * as shapes from './wand-shapes';

const BAND_COL: Readonly<Record<string, number>> = {
  red: 0xb3161c,
  blue: 0x1f4fb4,
  fight: 0xe6e6e6, // one is on
  truce: 0x8a8c8f, // none is
  calm: 0x1c1c1e,
};
const FREE = new Set(['grab', 'lobo', 'rope']); // nothing swings
const UP = 10; // 1/s
const MOST_TURN = 0.25; // rad in one frame: more would throw the chain about
const LONGEST = 1 / 30; // s

export class Wand {
  readonly g = new Group();
  bandCol = 'red';
  charmKind: Loadout = 'fists'; // the loadout of the next fight
  mode = ''; // of the last frame in which it was seen
  private show = FRACTION; // 0..1
  private yaw: number | null = null; // rad, as the player looked then
  private pitch = FRACTION;

  private readonly tipM: Mesh = shapes.whiteTip();
  private readonly brain = shapes.brain();
  private readonly brainBlood = shapes.brainBlood();
  private readonly coil = shapes.ropeCoil();
  private readonly clamp = shapes.mopClamp();
  private readonly lock = new Pendulum(shapes.LOCK_L);
  private readonly band = new Pendulum(shapes.BAND_L);
  private readonly ring: Mesh<Mesh['geometry'], MeshStandardMaterial> = shapes.bandRing();
  private readonly chain = new ChainSwing();
  private readonly mop = new MopTuft();
  private charm: Object3D | null = null;

  /** `charmOf` makes the small weapon that hangs from it. */
  constructor(
    scene: Scene,
    private readonly charmOf: (kind: Loadout) => Object3D | null,
  ) {
    this.brain.add(this.brainBlood);
    this.g.add(shapes.wandShaft(), this.tipM, this.brain, this.coil, this.clamp);
    this.lock.group.add(shapes.padlock());
    this.band.group.add(this.ring);
    this.g.rotation.order = 'YXZ';
    for (const item of this.parts) enterHand(scene, item);
    for (const { userData } of this.parts.slice(1)) userData.hand = 'none'; // they only hang from it
  }

  get parts(): readonly Object3D[] {
    return [this.g, this.lock.group, this.band.group, this.chain.group, this.mop.group];
  }

  get visible(): boolean {
    return this.show > 0.02;
  }

  /** Once a frame. The pose is seen from the eye; its angles are applied in the order Y, X, Z. */
  update(
    dt: number,
    on: boolean,
    mode: string,
    player: Player,
    x: number,
    y: number,
    z: number,
    rx: number,
    ry: number,
    rz: number,
  ): void {
    this.show += ((on ? 1 : 0) - this.show) * approach(UP, dt);
    this.showItems(mode);
    if (mode === 'team') this.wearBand();
    if (!this.visible) {
      this.mode = '';
      return;
    }
    this.g.position.set(x, y - 0.3 * (1 - this.show), z);
    this.g.rotation.set(rx, ry, rz);
    this.g.updateMatrixWorld(true);
    const fresh = mode !== this.mode;
    this.mode = mode;
    const carry = this.carried(player, dt);
    if (FREE.has(mode)) return;
    pivot.set(0, 0, shapes.PZ).applyMatrix4(this.g.matrixWorld);
    axis.set(0, 0, -1).transformDirection(this.g.matrixWorld);
    if (mode === 'mop') this.mop.step(this.g.matrixWorld, axis, carry, fresh);
    else if (mode === 'weight') this.chain.step(this.g.matrixWorld, pivot, axis, carry, fresh);
    else (mode === 'team' ? this.band : this.lock).step(pivot, axis, carry, fresh);
  }

  /** The front of its tip in the scene of held things. False while it isn't seen. */
  tip(out: Vector3): boolean {
    if (!this.visible) return false;
    out.set(0, 0, shapes.TIP).applyMatrix4(this.g.matrixWorld);
    return true;
  }

  private showItems(mode: string): void {
    const { visible } = this;
    this.g.visible = visible;
    this.tipM.visible = mode !== 'mop';
    this.clamp.visible = mode === 'mop';
    this.brain.visible = mode === 'lobo';
    this.brainBlood.visible = S.fx.blood;
    this.coil.visible = mode === 'rope';
    this.mop.group.visible = visible && mode === 'mop';
    this.lock.group.visible = visible && mode === 'pin';
    this.chain.group.visible = visible && mode === 'weight';
    this.band.group.visible = visible && mode === 'team';
  }

  private wearBand(): void {
    this.ring.material.color.setHex(BAND_COL[this.bandCol] ?? BAND_COL.red);
    const fights = this.bandCol === 'fight' || this.bandCol === 'truce';
    const charm = fights ? this.charmOf(this.charmKind) : null;
    if (charm === this.charm) return;
    this.charm?.removeFromParent();
    this.charm = charm;
    if (!charm) return;
    charm.position.set(0, -shapes.BAND_L - shapes.BAND_R - shapes.BAND_T / 2, 0);
    this.band.group.add(charm);
  }

  /** What hangs stays where it is in the world while the eye turns and walks. */
  private carried({ yaw, pitch, velocity: v }: Player, dt: number): Carry {
    const most = (a: number) => Math.max(-MOST_TURN, Math.min(MOST_TURN, a));
    carry.yaw = this.yaw === null ? 0 : most(wrapPi(yaw - this.yaw));
    carry.pitch = this.yaw === null ? 0 : most(pitch - this.pitch);
    this.yaw = yaw;
    this.pitch = pitch;
    const [sin, cos] = [Math.sin(yaw), Math.cos(yaw)];
    carry.shift.set(-(v.x * cos - v.z * sin) * dt, 0, (-v.x * sin - v.z * cos) * dt);
    carry.gravity.set(0, -Math.cos(pitch) * G, Math.sin(pitch) * G);
    const h = Math.min(dt, LONGEST);
    carry.stretch = carry.h > 0 ? h / carry.h : 1;
    if (h > 0) carry.h = h;
    carry.still = h <= 0;
    return carry;
  }
}

const pivot = new Vector3();
const axis = new Vector3();
const carry: Carry = {
  yaw: 0,
  pitch: 0,
  shift: new Vector3(),
  gravity: new Vector3(),
  h: 0,
  stretch: 1,
  still: false,
};
