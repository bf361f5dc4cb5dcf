// rope.ts: one rope between two ends. It only pulls: shorter than its length, it hangs slack.

import { clamp, FRACTION } from '../../core/maths';
import type { RopeEnd } from './ends';

export const MAXR = 24; // ropes
export const NV = 20; // points that a rope is drawn through
export const MAXL = 30; // m
const MINL = 0.15; // m
export const ROPE_R = 0.0065; // m

export type Side = 'a' | 'b';

export class Rope {
  L = FRACTION; // m, its length now
  want = FRACTION; // m, the length that it is reeled to
  reel = false; // the length was chosen; else it follows the hand that holds the rope
  d = FRACTION; // m between the ends
  ex = FRACTION; // m that they are too far apart; above 0 it is taut

  // As drawn: x, y, z of each point, now and a frame ago
  readonly nodes = new Float32Array(3 * NV);
  readonly prev = new Float32Array(3 * NV);
  init = false; // laid out

  constructor(
    public a: RopeEnd,
    public b: RopeEnd,
    length: number,
  ) {
    this.setLength(length);
  }

  /** At once. */
  setLength(length: number): void {
    this.L = this.want = clampLength(length);
  }

  /** Tied over a longer way than was chosen, it reels itself in: drawn taut at once, it would tear a limb off. */
  span(d: number): void {
    this.L = Math.max(this.L, Math.min(d, MAXL));
  }

  /** Reels it in or pays it out. */
  change(by: number): void {
    this.want = clampLength(this.want + by);
  }

  /** Whether an end lies in the player's hand. */
  get inHand(): boolean {
    return this.a.k === 'wand' || this.b.k === 'wand';
  }
}

const clampLength = (length: number): number => clamp(length, MINL, MAXL);
