// rocket.ts: cold-gas thrusters under an electric car, driven by one key: a tap makes it hop, and roll over in the air;
// held, the car hovers.

import { FRACTION } from '../../core/maths';
import { either } from '../../core/random';
import type { World } from '../../world/world';
import type { Car } from '../car';
import { touches } from '../driving/step-parts';
import { fuelPower } from '../fire/tank';
import { altitude, comeDown, fly } from './flight';
import { blowJets } from './jets';

export const KIT_TYPES = ['stock', 'rocket'] as const;

const HOLD = 0.22; // s from which a press is no tap any more
const CALM = 1.5; // s after a landing in which nobody is thrown about
const BELTED = 0.6; // s, renewed in every frame
const LOWEST = 0.6; // m

/** 0..1 each, of the last substep. */
export interface Jets {
  bottom: number;
  rear: number;
  front: number;
  side: number;
  sideS: number; // which way they turn the car: 1 left, -1 right
}

export class Rocket {
  /** These two alone say whether it flies: a car that is put back home has them reset from outside. */
  active = false;
  mode: 'idle' | 'hop' | 'hover' | 'fall' = 'idle';
  t = FRACTION; // s in this mode

  // The key, and what fingers do instead
  latch = false; // held without a finger
  pad: { readonly x: number; readonly y: number } | null = null; // -1..1, to the right and ahead
  private inDown = false;
  private down = false;
  private pressT = FRACTION; // s of world time

  // Flight
  yawV = FRACTION; // rad/s
  height = FRACTION; // m at which it hovers
  rollDir: 1 | -1 = 1;
  roll0 = FRACTION; // rad, when the hop began
  rollGo = false; // it has begun to roll,
  rollDone = false; // and ended
  readonly jets: Jets = { bottom: FRACTION, rear: FRACTION, front: FRACTION, side: FRACTION, sideS: 0 };
  burst = false; // the cloud of a hop is due
  private calmT = FRACTION; // s

  constructor(readonly car: Car) {}

  /** Every frame while the player drives: whether the key is held. */
  input(down: boolean): void {
    this.inDown = down;
  }

  /** Once a frame of dt s of world time. */
  tick(dt: number): void {
    const { car } = this;
    if (!car.driver) {
      this.inDown = this.latch = false;
      this.pad = null;
    }
    this.calmRiders(dt);
    this.readKey(dt, (this.inDown || this.latch) && car.driver !== null);
    if (!car.driver && this.mode === 'hover') this.begin('fall');
    if (this.active && dt > 0) blowJets(this, dt);
  }

  /** One physics substep of h s. */
  fly(h: number, world: World): void {
    fly(this, h, world);
  }

  /** The car falls on by itself, in whatever way its springs can take. */
  dispose(): void {
    if (this.active) comeDown(this);
  }

  get hasPower(): boolean {
    const { car } = this;
    const { batt } = car;
    if (car.dmg.engine <= 0 || car.shorted || car.burn || batt?.run || batt?.dead) return false;
    return fuelPower(car) > 0;
  }

  begin(mode: 'hop' | 'hover' | 'fall'): void {
    const { car } = this;
    this.mode = mode;
    this.t = 0;
    if (mode === 'hop') {
      this.rollDir = car.ctl.steer === 0 ? either(1, -1) : car.ctl.steer > 0 ? -1 : 1;
      this.roll0 = car.roll;
      this.rollGo = this.rollDone = false;
      this.burst = true;
    } else if (mode === 'hover') {
      this.height = Math.max(LOWEST, altitude(car, car.game.world));
    }
    if (this.active) return;
    this.active = true;
    car.tumble = null; // one that lies on its roof rights itself
    car.vy = Math.max(0, car.vy);
  }

  private readKey(dt: number, down: boolean): void {
    const { car } = this;
    const can = !car.hoist && this.hasPower;
    if (down) {
      if (!this.down) this.pressT = 0;
      this.pressT += dt;
      if (can && this.pressT > HOLD && this.mode !== 'hover') this.begin('hover');
    } else if (this.down) {
      const tapped = this.pressT <= HOLD;
      if (!tapped && this.mode === 'hover') this.begin('fall');
      else if (tapped && can && !this.active && (car.afloat || touches(car))) this.begin('hop');
    }
    this.down = down;
  }

  private calmRiders(dt: number): void {
    this.calmT = this.active ? CALM : Math.max(0, this.calmT - dt);
    if (this.calmT === 0) return;
    for (const { c } of this.car.riders) c.exitGraceT = c._rocketHold = c.time + BELTED;
  }
}

/** A kit that doesn't exist means none. */
export function setKit(car: Car, name: string): void {
  car.kitType = KIT_TYPES.find((type) => type === name) ?? 'stock';
  if (car.kitType === 'rocket') {
    car.rocket ??= new Rocket(car);
    return;
  }
  car.rocket?.dispose();
  car.rocket = null;
}
