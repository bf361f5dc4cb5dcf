// landing.ts: the thud of a body that lands, and the skin it leaves on the road.

import type { Creature } from './creature';

/** Skin lost by sliding. */
export interface ScrapeState {
  acc: Float32Array; // per particle
  n: number; // scrapes made
}

/** Watches one body, or one piece of it, for landings. */
export interface LandTracker {
  y: number; // m, last height; NaN while unknown
  pk: number; // m/s, fastest way down
  armed: boolean;
  cd: number; // s
  last: number; // m/s, last landing
  lastT: number; // s
  yLow: number; // m
  still: number; // s
  t?: number; // s, last update of a piece
}

export function scrape(_c: Creature, _h: number): void {}
export function fallSound(_c: Creature, _dt: number): void {}
