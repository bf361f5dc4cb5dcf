// extinguishers.ts: the player's powder extinguisher: 14 seconds of spraying, refilled in two.

import { type Mesh, type PerspectiveCamera, Vector3 } from 'three';
import type { Car } from '../../cars/car';
import type { Input } from '../../core/input';
import { approach } from '../../core/maths';
import { chance, uniform } from '../../core/random';
import { S } from '../../core/settings';
import type { Game } from '../../game';
import type { Player } from '../../player/player';
import { enterHand } from '../../weapons/enter-hand';
import { ownVelocity } from '../../weapons/own-velocity';
import type { Released } from '../released';
import { DRAIN } from './can';
import { callCrew, clearCrews, crewsStep, drawCans, type FireCrew } from './crew';
import { extinguisherModel } from './model';
import { Powder } from './powder';

const REFILL = 2; // s
const PUFFS = 34; // 1/s
const SEEN = 0.02;

const nozzle = new Vector3();
const ahead = new Vector3();
const carried = new Vector3();
const right = new Vector3();
const up = new Vector3();

/** Whoever sprays: what is left over of a puff from frame to frame. */
export interface Sprayer {
  puffs: number;
}

/** The right hand on its handle, the left one on the nozzle. */
const HOLD = {
  R: { c: [0, 0.02, 0.05], a: [0, 0.1, -1], o: [0.8, -0.3, 0.3], reach: 0.03 },
  L: { c: [-0.02, -0.305, -0.175], a: [0, 0, -1], o: [-0.8, -0.6, 0.3] },
};

export class Extinguishers implements Sprayer {
  readonly powder: Powder;
  readonly crews: FireCrew[] = []; // with those on their way
  readonly released: Released[] = []; // firefighters no longer at work
  charge = 100; // %
  reloading = 0; // s left
  firing = false;
  puffs = 0;
  private show = 0; // 0..1
  private bob = 0; // rad
  private view: Mesh | null = null; // made when it is first taken up

  constructor(readonly game: Game) {
    this.powder = new Powder(game);
  }

  get visible(): boolean {
    return this.show > SEEN;
  }

  /** For the readout. */
  get label(): string {
    return this.reloading > 0 ? '...' : `${Math.ceil(this.charge)}%`;
  }

  /** Once a frame on real time. `active`: it is in a free hand, and time runs. */
  playerUpdate(dt: number, input: Input, camera: PerspectiveCamera, active: boolean): void {
    if (this.reloading > 0) {
      this.reloading = Math.max(0, this.reloading - dt);
      if (this.reloading === 0) this.charge = 100;
    }
    const endless = S.debug.infiniteAmmo;
    this.firing = active && input.mouseDown(0) && this.reloading === 0 && (endless || this.charge > 0);
    if (active && input.justPressed('KeyR') && this.charge < 100 && this.reloading === 0) {
      this.reloading = REFILL;
      this.game.audio.click();
    }
    if (!this.firing) return;
    if (!endless) this.charge = Math.max(0, this.charge - DRAIN * dt);
    camera.matrixWorld.extractBasis(right, up, ahead);
    ahead.negate();
    nozzle.copy(camera.position).addScaledVector(right, 0.13).addScaledVector(up, -0.16);
    nozzle.addScaledVector(ahead, 0.55);
    ahead.addScaledVector(up, 0.04).normalize();
    this.spray(nozzle, ahead, dt, ownVelocity(this.game, carried), PUFFS, this);
  }

  /** Returns how many puffs have left the nozzle. */
  spray(
    o: Vector3,
    d: Vector3,
    dt: number,
    base: Vector3 | null = null,
    rate = 32,
    sprayer: Sprayer = this,
  ): number {
    sprayer.puffs += rate * dt;
    const n = Math.floor(sprayer.puffs);
    sprayer.puffs -= n;
    for (let i = 0; i < n; i++) this.powder.add(o, d, base);
    if (chance(30 * dt)) {
      const { x, y, z } = d;
      this.powder.mist.spawn(
        o.x + 0.1 * x,
        o.y + 0.1 * y,
        o.z + 0.1 * z,
        4 * x + (base?.x ?? 0),
        4 * y + (base?.y ?? 0),
        4 * z + (base?.z ?? 0),
        0.06,
        0.9,
        0.25,
        1,
      );
    }
    this.game.audio.spray(sprayer, o);
    return n;
  }

  step(simDt: number): void {
    this.game.audio.sprayTick();
    this.powder.step(simDt);
    if (simDt > 0) crewsStep(this, simDt);
  }

  /** Calls firefighters to a car, and returns the text that tells how the call went. */
  callCrew(car: Car): string {
    return callCrew(this, car);
  }

  /** Moves what they carry, after their bodies have been posed for the picture. */
  sync(): void {
    drawCans(this);
  }

  clear(): void {
    this.powder.clear();
    clearCrews(this);
  }

  updateView(dt: number, held: string, { speedRatio }: Player): void {
    const wanted = held === 'extinguisher' ? 1 : 0;
    if (!wanted && !this.visible) return;
    this.show += (wanted - this.show) * approach(10, dt);
    const view = this.model();
    view.visible = this.visible;
    const dips = this.reloading > 0 ? Math.sin(Math.PI * Math.min(1, (REFILL - this.reloading) / REFILL)) : 0;
    const drop = 0.4 * (1 - this.show) + 0.35 * dips;
    const shake = () => (this.firing ? uniform(-0.002, 0.002) : 0);
    this.bob += dt * (5 + 6 * speedRatio);
    const bob = 0.008 * Math.sin(this.bob) * Math.min(1, speedRatio);
    view.position.set(0.29 + shake(), -0.05 - drop + bob + shake(), -0.52);
    view.rotation.set(0.32, 0.18, 0.06);
  }

  private model(): Mesh {
    if (!this.view) {
      this.view = enterHand(this.game.vm.scene, extinguisherModel());
      this.view.userData.hold = HOLD;
    }
    return this.view;
  }
}
