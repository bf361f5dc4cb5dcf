// mind-port.ts: what a person's body asks of the mind that drives it.

import type { Vector3 } from 'three';
import type { Seat } from '../../world/course';

export type ShoveKind = 'body' | 'muzzle' | 'npc';

export interface Mind {
  fear: number; // 0..1.5
  knowsThreat: boolean;
  readonly threat: Vector3; // where it comes from
  stamina: number; // 0..1
  breath: number; // 0..1, out of breath
  shockT: number; // s left of the first shock after a hit
  rush: number; // 0..1, how frantic the current get-up is
  cowerT: number; // s
  climbOutT: number; // s of the body's time when it last climbed out of the water
  seat: Seat | null; // where it sits or goes to sit
  seatT: number; // s
  sitFor: number; // s
  coverPt?: Vector3 | null; // place behind cover that it has claimed

  /** Resets the goals of body and gait, sets new ones and asks for states. */
  update(dt: number): void;
  onHit(from: Vector3, frag?: boolean): void;
  onShove(dx: number, dz: number, s: number, kind: ShoveKind): void;
  onTrauma(k: number): void;
  cough(k?: number, body?: boolean): void;
}
