// flamethrower.ts: sprays burning fuel. What lands, and whom it sets alight, is the fire's part; under water it comes out
// as oil.

import { type PerspectiveCamera, Vector3 } from 'three';
import type { Input } from '../core/input';
import { FRACTION } from '../core/maths';
import { chance, uniform } from '../core/random';
import { S } from '../core/settings';
import type { Game } from '../game';
import { firstHit } from '../world/first-hit';
import { ownVelocity } from './own-velocity';

const USE = 9; // % a second
const SWAP = 2; // s
const RATE = 45; // drops a second
const ALERT = 0.5; // x as loud as a pistol
const HEARD_EVERY = 0.25; // s: each frame would bring people far away to panic within a second
const WET = 0.02; // m

const nozzle = new Vector3();
const forward = new Vector3();
const right = new Vector3();
const up = new Vector3();
const way = new Vector3();
const carried = new Vector3();

export class Flamer {
  fuel = 100; // %
  reloading = FRACTION; // s left of a canister's swap
  firing = false;
  private owed = FRACTION; // drops
  private heardT = FRACTION; // s
  private soundT = FRACTION; // s for which it is only heard

  constructor(private readonly game: Game) {}

  /** For the HUD. */
  get label(): string {
    return this.reloading > 0 ? '...' : `${Math.ceil(this.fuel)}%`;
  }

  /** Lets it be heard for s seconds, without a flame. */
  sound(s: number): void {
    this.soundT = s;
  }

  /**
   * Once a frame, on real time. `active`: it is in the hand, the hands are free, and the world moves, by `simDt` s before
   * the fuel flies.
   */
  update(dt: number, input: Input, camera: PerspectiveCamera, active: boolean, simDt = dt): void {
    this.swap(dt);
    const fuelled = this.fuel > 0 || S.debug.infiniteAmmo;
    this.firing = active && input.mouseDown(0) && this.reloading <= 0 && fuelled;
    if (active && input.justPressed('KeyR') && this.fuel < 100 && this.reloading <= 0) this.reloading = SWAP;
    const { game } = this;
    if (!this.firing && this.soundT === 0 && this.heardT === 0) {
      game.audio.flame(0);
      return;
    }
    this.aim(camera);
    const wet = game.world.waterDepth(nozzle.x, nozzle.y, nozzle.z) > WET;
    this.soundT = Math.max(0, this.soundT - dt);
    game.audio.flame((this.firing && !wet) || this.soundT > 0 ? 1 : 0);
    this.heardT = Math.max(0, this.heardT - dt);
    if (!this.firing) return;
    if (!S.debug.infiniteAmmo) this.fuel = Math.max(0, this.fuel - USE * dt);
    this.owed += RATE * dt;
    if (wet) this.leakOil(dt);
    else this.spray(camera, simDt);
  }

  private swap(dt: number): void {
    if (this.reloading <= 0) return;
    this.reloading -= dt;
    if (this.reloading <= 0) this.fuel = 100;
  }

  /** Where it leaves the nozzle; closer, where something stands right before the player. */
  private aim(camera: PerspectiveCamera): void {
    const { game } = this;
    camera.updateMatrixWorld();
    camera.getWorldDirection(forward);
    right.setFromMatrixColumn(camera.matrixWorld, 0);
    up.setFromMatrixColumn(camera.matrixWorld, 1);
    const eye = camera.position;
    if (!game.viewTool.flamerNozzle(camera, nozzle)) {
      nozzle.copy(eye).addScaledVector(right, 0.18).addScaledVector(up, -0.17).addScaledVector(forward, 0.75);
    }
    if (!this.firing) return;
    const far = way.subVectors(nozzle, eye).length();
    way.divideScalar(far);
    const { t } = firstHit(game, eye, way, far, true, game.player.vehicle ?? null);
    if (t < far) nozzle.copy(eye).addScaledVector(way, Math.max(0, t - 0.05));
  }

  /** A little off the straight way. */
  private scatter(wide: number, lift: number): Vector3 {
    const aside = () => uniform(-wide / 2, wide / 2);
    return way
      .copy(forward)
      .addScaledVector(right, aside())
      .addScaledVector(up, aside() + lift)
      .normalize();
  }

  private leakOil(dt: number): void {
    const { oil, water } = this.game;
    const { x, y, z } = nozzle;
    for (; this.owed >= 1; this.owed--) {
      const v = this.scatter(0.25, 0).multiplyScalar(uniform(2.2, 3.4));
      oil.emit(x, y, z, v.x, v.y, v.z, 0.014);
    }
    if (chance(20 * dt)) water.bubbles(x, y, z, 2, 0.008);
  }

  private spray(camera: PerspectiveCamera, simDt: number): void {
    const { fire, onGunshot, player } = this.game;
    ownVelocity(this.game, carried);
    if (player.vehicle) nozzle.addScaledVector(carried, simDt); // as far as who sits beside him will have got
    const { x, y, z } = nozzle;
    for (; this.owed >= 1; this.owed--) {
      const v = this.scatter(0.07, 0.03).multiplyScalar(uniform(15, 18)).add(carried);
      fire.fuelDrop(x, y, z, v.x, v.y, v.z, 0.35);
    }
    for (let i = 0; i < 3; i++) {
      const s = uniform(6, 11);
      const life = uniform(0.12, 0.22);
      const v = way.copy(forward).multiplyScalar(s).add(carried);
      fire.flames.spawn(x, y, z, v.x, v.y + 0.3, v.z, 0.06, 1.3, life, 1.35, 1);
    }
    if (this.heardT > 0) return;
    this.heardT = HEARD_EVERY;
    onGunshot(camera.position, ALERT);
  }
}
