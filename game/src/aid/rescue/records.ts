// records.ts: how far a crew has come that gets somebody out of a car, or off a motorbike.

import type { PullOut } from '../../cars/aboard/records';
import type { Car } from '../../cars/car';
import type { DoorState } from '../../cars/doors/door-state';
import type { CrawlRecord, Exit, OffSaddle } from '../../cars/escape/records';

export type ExtractionStep =
  // at a car
  | 'goto'
  | 'access'
  | 'punch'
  | 'spreader'
  | 'pull'
  | 'fire' // at either
  // and in a bus
  | 'door'
  | 'enter'
  | 'grab'
  | 'drag'
  | 'leave'; // without the casualty

/** A point of a way through a bus, in its frame. The height counts in one that lies on its side. */
export type AislePoint = readonly [x: number, z: number, y?: number];

export interface ExtractionPlan {
  readonly car: Car;
  readonly st: DoorState | null; // through which they work; none on a motorbike
  readonly lies: boolean; // the car, on its side or roof
  exit: (Exit & { k: 'door' | 'win' }) | OffSaddle;
  step: ExtractionStep;
  prev: ExtractionStep; // before the fire
  t: number; // s in this step
  T: number; // s in all
  fireT: number; // s of that, fighting fire
  said: string; // the last line
  opened: boolean; // the handle or switch has been used
  smashed: boolean;
  sndT: number; // s until the spreader is heard again
  mv: CrawlRecord | null; // the casualty's way out
  readonly pull: PullOut;
  path: readonly AislePoint[];
  wp: number; // index of the next one
  done: boolean;
}

/** At a car or bus. */
export interface DoorPlan extends ExtractionPlan {
  readonly st: DoorState;
}
