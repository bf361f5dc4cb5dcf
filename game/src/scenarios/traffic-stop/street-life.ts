// street-life.ts: who else is in the street: now and then a car, and a few people on the pavements. They come out of the fog
// at one end and leave into it at the other, and they keep clear of trouble.

import type { Car } from '../../cars/car';
import { uniform } from '../../core/random';
import type { Game } from '../../game';
import { PassersBy } from './passers-by';
import { PassingCar, type Place } from './passing-car';
import type { Stage, Street } from './records';

/** What it reads of the stop. */
export interface Scene {
  readonly game: Game;
  readonly police: Car; // where trouble is
  readonly stage: Stage;
  readonly panicT: number; // s of fright after a shot
  readonly ended: boolean;
  readonly firedOn?: Set<object>;
}

const TROUBLE: ReadonlySet<Stage> = new Set<Stage>(['fight', 'chase', 'flee', 'incident']);

export class StreetLife implements Street {
  readonly cars: readonly PassingCar[];
  readonly people: PassersBy;

  constructor(
    private readonly scene: Scene,
    cars: readonly Car[],
    garage: readonly Place[],
  ) {
    this.cars = cars.map((car, i) => new PassingCar(scene, car, garage[i]));
    this.people = new PassersBy(scene);
  }

  /** In a scene that has just been emptied, its cars at home. */
  begin(): void {
    this.cars.forEach((slot, i) => {
      slot.rest(uniform(1.5, 7.5) + 5 * i);
    });
    this.people.begin();
  }

  /** Once a frame of dt s of world time. */
  update(dt: number): void {
    if (dt <= 0) return;
    const hot = this.hot();
    for (const slot of this.cars) slot.update(dt, hot);
    this.people.update(dt, hot);
  }

  /** Nobody comes any more, and who is there hurries away. */
  hot(): boolean {
    const { stage, panicT } = this.scene;
    return TROUBLE.has(stage) || panicT > 0;
  }
}
