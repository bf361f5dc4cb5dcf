// records.ts: a car's tank, its battery and its fire.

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
  trail: object | null; // spot of ground fuel that the car dripped last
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
  acc: number;
  sacc: number;
  dmgT: number;
  sootT: number;
  radT: number;
}
