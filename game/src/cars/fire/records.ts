// records.ts: a car's tank, its battery and its fire.

import type { FuelNode } from '../../fx/fuel/trails';
import type { Point } from '../../world/course';

export interface FuelTank {
  L: number; // litres left
  readonly holes: FuelHole[];
  acc: number; // litres leaked since the last drip
  heat: number; // s in the fire, weighted
  readonly boomAt: number; // heat at which it bursts
  igT: number; // s of fire under the car, weighted
  capHP: number; // of the filler cap, 1 whole
  capOff: boolean;
  done: boolean; // it has burst
  lastP: Point | null; // of the last drip
  trail: FuelNode | null; // that the car dripped last
}

export interface FuelHole {
  readonly x: number; // in the car's frame
  readonly y: number;
  readonly z: number;
  readonly r: number; // litres/s
}

export interface Battery {
  dmg: number;
  fuse: number; // s until it runs away, -1 never
  run: boolean;
  dead: boolean;
  t: number; // s since then
  heat: number;
  popT: number; // s until the next cell bursts
  readonly jets: FlameJet[];
  jetT: number; // s until they change
  acc: number;
  sacc: number;
}

export interface FlameJet {
  sg: 1 | -1; // left, right
  z: number;
  k: number; // strength
}

export interface CarFire {
  level: number; // 0..1
  target: number;
  t: number; // s
  life: number; // s
  readonly x: number; // m, where in the car's frame it began,
  readonly z: number;
  reach: number; // and how far it has come from there: a car burns as a whole, a bus bit by bit
  acc: number;
  sacc: number;
  dmgT: number;
  sootT: number;
  radT: number;
  warnT: number;
}
