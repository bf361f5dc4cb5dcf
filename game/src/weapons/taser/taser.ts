// taser.ts: the electroshock gun: its battery, its trigger, its cartridge, and every cartridge that anybody has fired.

import { Group, type Object3D, type PerspectiveCamera, Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import type { Input } from '../../core/input';
import { FRACTION } from '../../core/maths';
import type { Game } from '../../game';
import type { Player } from '../../player/player';
import { raise } from '../aimed';
import type { GunModel } from '../long-guns/model-data';
import type { Viewmodel } from '../viewmodel';
import { holdsBody, MAXG, newShot, type TaserShot } from './cartridge';
import { flow } from './circuit';
import { Debris } from './debris';
import { TaserDrawing } from './drawing';
import { dropCartridge, fireProbes } from './launch';
import * as officers from './officers';
import { stepShots } from './step';
import { TaserView } from './view';

const SHOT_COST = 10; // %
const TICK_COST = 2; // % for each TICK
const TICK = 0.5; // s
const ROUNDING = 1e-6; // s: the last tick of a full hold counts
const HOLD_MAX = 5; // s
const BAR_DRAIN = 5; // x as fast as it fills
const RECHARGE_DELAY = 2; // s
const RECHARGE_RATE = 10 / 3; // % a second
const AIM = 2.2 / 0.14; // 1/s

export type Cart = 'fresh' | 'spent' | 'none';

export class Taser {
  battery = 100; // %
  idleT = 99; // s since the last discharge
  bar = FRACTION; // s, how long it was held of late
  lock = false; // held to the limit: nothing works until the bar is empty
  firing = false;
  cart: Cart = 'fresh';
  live: TaserShot | null = null; // whose wires run to the player's gun
  readonly groups: TaserShot[] = []; // oldest first
  contact: Creature | null = null; // pressed against the gun,
  contactT = FRACTION; // for so many s
  arcOn = false; // the current jumps across the gun's front
  readonly anchor: readonly [Vector3, Vector3] = [new Vector3(), new Vector3()]; // the ports, as the world shows them
  readonly view: TaserView;
  readonly debris = new Debris();
  private readonly drawing: TaserDrawing;
  stepRatio = 1; // this step over the last
  private tickAcc = FRACTION; // s
  private lastStep = FRACTION; // s

  constructor(
    readonly game: Game,
    vm: Pick<Viewmodel, 'scene' | 'camera'>,
  ) {
    this.view = new TaserView(vm, game.world.scene);
    this.drawing = new TaserDrawing(game.world.scene);
  }

  /** Copies of what it leaves in the world. */
  samples(): Object3D {
    return new Group().add(this.drawing.samples(), this.view.dots);
  }

  get visible(): boolean {
    return this.view.visible;
  }

  /** Once a frame. `dt`: s of real time, `simDt`: of the world's. */
  update(dt: number, simDt: number, input: Input, camera: PerspectiveCamera, active: boolean): void {
    if (!this.firing) this.recover(simDt);
    if (!active) {
      if (this.firing) this.stop();
      return;
    }
    const handled = this.view.cartMoves;
    raise(this.game.player, input, handled, AIM, dt);
    if (input.justPressed('KeyR') && !this.firing && !handled) this.changeCartridge(camera);
    if (this.firing) {
      if (input.mouseDown(0)) this.discharge(simDt, camera);
      else this.stop();
    } else if (input.mouseJustPressed(0) && !handled) this.pull(camera);
  }

  /** Once a frame, on world time, after physics. */
  step(simDt: number): void {
    if (simDt > 0) {
      this.stepRatio = this.lastStep > 0 ? simDt / this.lastStep : 1;
      this.lastStep = simDt;
      stepShots(this, simDt);
      this.debris.step(this.game.world, simDt);
    }
    this.drawing.draw(this);
  }

  updateView(
    dt: number,
    tool: string,
    player: Player,
    mouseDX: number,
    mouseDY: number,
    camera: PerspectiveCamera,
  ): void {
    this.view.update(dt, this, tool === 'taser', player, mouseDX, mouseDY, camera);
  }

  setModel(model: GunModel): void {
    this.view.setModel(model);
    const { cartMesh } = this.view;
    if (cartMesh) this.drawing.setCartridge(cartMesh.geometry);
  }

  /** That body leaves the scene, and every shot that holds it goes with it. */
  forget(c: Creature): void {
    for (const shot of [...this.groups]) if (shot.probes.some(({ host }) => host?.c === c)) this.remove(shot);
  }

  clear(): void {
    this.groups.length = 0;
    this.live = null;
    this.debris.clear();
  }

  remove(shot: TaserShot): void {
    const i = this.groups.indexOf(shot);
    if (i >= 0) this.groups.splice(i, 1);
    if (this.live === shot) this.live = null;
  }

  /** Another one, if need be in the place of one that nobody feels. */
  addShot(): TaserShot {
    if (this.groups.length >= MAXG) {
      const free = (shot: TaserShot) => shot !== this.live;
      const old = this.groups.find((shot) => free(shot) && !holdsBody(shot)) ?? this.groups.find(free);
      if (old) this.remove(old);
    }
    const shot = newShot();
    this.groups.push(shot);
    return shot;
  }

  // ---- officers

  npcFire(h: Creature, top: Vector3, bot: Vector3, dir: Vector3): TaserShot {
    return officers.npcFire(this, h, top, bot, dir);
  }

  /** One frame of current. Returns whom it holds. */
  npcZap(shot: TaserShot, simDt: number): Creature | null {
    return officers.npcZap(shot, simDt);
  }

  npcDrop(shot: TaserShot | null): void {
    officers.npcDrop(shot);
  }

  // ---- the trigger

  private recover(simDt: number): void {
    this.bar = Math.max(0, this.bar - BAR_DRAIN * simDt);
    if (this.bar === 0) this.lock = false;
    this.idleT += simDt;
    if (this.idleT > RECHARGE_DELAY) this.battery = Math.min(100, this.battery + RECHARGE_RATE * simDt);
  }

  private pull(camera: PerspectiveCamera): void {
    const { audio } = this.game;
    if (this.lock || this.battery < SHOT_COST) {
      audio.dryFire();
      return;
    }
    this.battery -= SHOT_COST;
    this.firing = true;
    this.tickAcc = this.idleT = 0;
    if (this.cart === 'fresh') fireProbes(this, camera);
    audio.taser(true, this.anchor[0]);
  }

  private discharge(simDt: number, camera: PerspectiveCamera): void {
    this.bar += simDt;
    this.tickAcc += simDt;
    for (; this.tickAcc > TICK - ROUNDING; this.tickAcc -= TICK) {
      if (this.battery < TICK_COST) {
        this.stop();
        return;
      }
      this.battery -= TICK_COST;
    }
    if (this.bar >= HOLD_MAX) {
      this.bar = HOLD_MAX;
      this.lock = true;
      this.stop();
      return;
    }
    flow(this, simDt, camera);
  }

  private stop(): void {
    this.firing = this.arcOn = false;
    this.idleT = this.contactT = 0;
    this.contact = null;
    this.game.audio.taser(false);
  }

  /** Off, or on again. A spent one falls, still wired to whom it holds. */
  private changeCartridge(camera: PerspectiveCamera): void {
    const { audio } = this.game;
    if (this.cart === 'fresh') {
      this.cart = 'none';
      this.view.takeOff();
      audio.cartridge('out');
    } else if (this.cart === 'none') {
      this.cart = 'fresh';
      this.view.clipOn();
      audio.cartridge('in');
    } else {
      if (this.live) dropCartridge(this, this.live, camera);
      this.live = null;
      this.cart = 'none';
      this.view.eject();
      audio.cartridge('eject');
    }
  }
}
