// animal-brain.ts: an animal's mind: what it fears, knows and wants. Each frame it turns that into goals for the body.
// Fields and method names live here, the work in the concern files beside this one.

import { Vector3 } from 'three';
import type { Car } from '../../../cars/car';
import { uniform } from '../../../core/random';
import type { BrainStimuli } from '../../creature/brain-stimuli';
import type { Creature } from '../../creature/creature';
import type { CarDetour } from '../../mind/brain';
import type { Animal } from '../animal';
import { steer, wander } from './steering';
import * as stimuli from './stimuli';
import { TEMPER, type Temper } from './temper';
import type { Culprit } from './threat';
import { update } from './update';

export class AnimalBrain implements BrainStimuli {
  readonly temper: Temper;

  // The threat. Only x and z count
  readonly threat = new Vector3();
  knowsThreat = false;
  threatBy: Culprit | null = null; // whose place it is; null: a place where something happened
  zThreat: Creature | null = null; // nearest of the turned
  _zT = 0; // s until it looks for them again
  readonly danger = new Vector3(); // a point to get away from
  dangerT = 0; // s that it stays dangerous

  // Fear and strength
  fear = 0; // 0..1.5
  habit = 0; // 0..0.6, share of the fright of noise that no longer arrives
  stamina = 1; // 0..1
  breath = 0; // 0..1, out of breath

  // Where it goes
  readonly dest = new Vector3();
  hasDest = false;
  idle = uniform(0, 3); // s until it walks somewhere
  repath = 0; // s until it looks for another place to run to
  stuckT = 0; // s without getting on
  readonly stuckAt = new Vector3(); // where it has been since
  _carDet: CarDetour | null = null;

  // What it does
  grazeT = 0; // s
  alertT = 0; // s left of standing on its guard
  chargeT = 0; // s left of this charge
  attempts = 0; // failed get-ups
  twist = 0; // s of writhing
  lightT = 0; // s for which it still looks at a light
  _lightCD = 0; // world time from which it may look at one again

  // Fierce ones hunt and fight back
  fierce = false;
  hunger = uniform(0.15, 0.6); // 0..1
  readonly hungerT: number; // s from sated to starving
  anger = 0; // 0..1.5
  angerAt: Creature | null = null;
  eatOn: Creature | null = null;

  constructor(readonly a: Animal) {
    this.temper = a.def.kind === 'animal_s' ? TEMPER.animal_s : TEMPER.animal_l;
    this.hungerT = this.temper.starves * uniform(0.8, 1.3);
  }

  /** Takes part in a fight of teams that goes on. */
  get fighting(): boolean {
    const { team, fx, game } = this.a;
    return !!team && !!fx && !fx.out && game.factions.fighting;
  }

  update(dt: number): void {
    update(this, dt);
  }

  // ---- what the world does to it

  onHeard(pos: Vector3, dist: number, loud = 1, by?: Creature): void {
    stimuli.onHeard(this, pos, dist, loud, by);
  }

  onHit(from: Vector3, _frag = false, by?: Creature): void {
    stimuli.onHit(this, from, by);
  }

  onWitness(pos: Vector3, dist: number): void {
    stimuli.onWitness(this, pos, dist);
  }

  onTrauma(k: number): void {
    stimuli.onTrauma(this, k);
  }

  onHorn(car: Car, ahead: number, lat: number, inPath: boolean): void {
    stimuli.onHorn(this, car, ahead, lat, inPath);
  }

  onDanger(pos: Vector3, radius: number, timeLeft: number): void {
    stimuli.onDanger(this, pos, radius, timeLeft);
  }

  // ---- walking

  /** Sets the wish to go there at `speed` m/s. True: within `arrive` m. */
  _steer(dest: Vector3, speed: number, arrive: number, brake = true): boolean {
    return steer(this, dest, speed, arrive, brake);
  }

  /** Looks for a place to stroll to. */
  _wander(pos: Vector3, r0 = 4): void {
    wander(this, pos, r0);
  }
}
