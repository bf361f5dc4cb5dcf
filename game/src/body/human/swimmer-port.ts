// swimmer-port.ts: what a person's body asks of its swimming strokes.

import type { SwimmerPort } from '../../ports';
import type { PoolLadder } from '../../world/course';

export interface Swimmer extends SwimmerPort {
  style: string; // the water state
  climbT: number; // s of climbing out
  ladder: PoolLadder | null;
  readonly lad: { on: boolean; phase: number; u: number }; // phase 0..2, u: 0..1 through a rung
  readonly effort: number; // 0..1
  readonly F: Float32Array; // N, stroke force on each particle
  thrust(dt: number, surface: number): void;
  /** Writes the targets of the stroke. */
  pose(dt: number): void;
}
