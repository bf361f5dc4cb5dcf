// screens.ts: the six screens of the cockpit.

import type { Scene, Vector3 } from 'three';
import type { ScreenRecord } from '../../world/maps/airliner/model/records';
import type { CockpitScreen, FlightData, ScreenHit } from '../records';

export class Screens {
  readonly list: readonly CockpitScreen[];

  constructor(_scene: Scene, screens: readonly ScreenRecord[]) {
    this.list = screens.map((screen) => ({
      ...screen,
      dmg: { cracks: [], lines: [], blots: [], hits: 0, dead: false },
    }));
  }

  /** Once a frame. */
  update(_dt: number, _st: FlightData): void {}

  ray(_o: Vector3, _d: Vector3, _maxT: number, _out?: ScreenHit): ScreenHit | null {
    return null;
  }

  /** At (u, v) from the left and the top, 0..1. `k`: strength of a blow. */
  hit(_s: CockpitScreen, _u: number, _v: number, _kind: 'bullet' | 'blunt', _k = 1): void {}

  reset(): void {}
}
