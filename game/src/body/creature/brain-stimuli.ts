// brain-stimuli.ts: what the world may tell any mind, of a person or an animal. Places are in metres, distances
// horizontal.

import type { Vector3 } from 'three';
import type { Car } from '../../cars/car';
import type { Creature } from './creature';

/** `body`: walked into; `muzzle`: a gun pressed into it; `npc`: pushed by somebody else. */
export type ShoveKind = 'body' | 'muzzle' | 'npc';

export interface BrainStimuli {
  speedMul?: number; // x, on its own pace
  fear?: number; // 0..1
  stamina?: number; // 0..1
  alertT?: number; // s for which it stays on its guard
  /** A shot or blast `dist` m away; 1 is as loud as a pistol. `by`, here and below: who did it, but the player. */
  onHeard(pos: Vector3, dist: number, loud?: number, by?: Creature): void;
  /** `frag`: a fragment or a light blow. */
  onHit(from: Vector3, frag?: boolean, by?: Creature): void;
  /** Somebody else is hit. */
  onWitness(pos: Vector3, dist: number): void;
  /** Fear k of what happens to the own body. */
  onTrauma(k: number): void;
  /** A car sounds its horn: m ahead of it and to its left. */
  onHorn(car: Car, ahead: number, lat: number, inPath: boolean): void;
  /** Something there goes off in `timeLeft` s. */
  onDanger(pos: Vector3, radius: number, timeLeft: number): void;

  // People alone
  /** A bullet from there passed the head at d m. */
  onNearMiss?(from: Vector3, d: number, by?: Creature): void;
  /** Pushed at s m/s, or a muzzle s m deep in the body. */
  onShove?(dx: number, dz: number, s: number, kind: ShoveKind): void;
  /** A load hangs or falls there. */
  onOverhead?(pos: Vector3, radius: number, falling: boolean): void;
  /** Something in the air makes it cough for t s. */
  irritate?(t: number): void;
  /** `body`: the cough shakes it. */
  cough?(k?: number, body?: boolean): void;
  blindT?: number; // s of flash or pepper in the eyes left
  readonly coverPt?: Vector3 | null; // place behind cover that it has claimed

  // Animals alone
  lightT?: number; // s for which it still looks at a light
  _lightCD?: number; // world time from which it may look at one again
}
