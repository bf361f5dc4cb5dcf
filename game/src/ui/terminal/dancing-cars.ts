// dancing-cars.ts: cars that squash and stretch to the beat of the dancers. Their physics knows nothing of it.

import { S } from '../../core/settings';
import type { Game } from '../../game';

const BEAT = 0.55; // s; a full cycle takes two
const MOST = 0.3; // of its size

export class DancingCars {
  private time = 0; // s, kept from one dance to the next
  private dancing = false;

  constructor(private readonly game: Game) {}

  /** Once a frame, on real time, before anybody looks out of the cars. */
  update(dt: number): void {
    const { eDance } = S.debug;
    if (!eDance && !this.dancing) return;
    this.dancing = eDance;
    if (eDance) this.time += dt;
    const s = eDance ? MOST * Math.sin((Math.PI * this.time) / BEAT) : 0;
    for (const { group } of this.game.cars) group.scale.set(1 - s, 1 + s, 1);
  }
}
