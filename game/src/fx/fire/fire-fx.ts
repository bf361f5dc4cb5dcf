// fire-fx.ts: flames and smoke. Cold for now: the calls that others make, without a spark.

import type { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import type { Game } from '../../game';

export interface FirePatch {
  x: number;
  y: number;
  z: number;
  r: number; // m
}

/** What sparks, flames and smoke are made of. */
export interface SpritePool {
  spawn(
    x: number,
    y: number,
    z: number,
    vx: number,
    vy: number,
    vz: number,
    size: number,
    grow: number,
    life: number,
    heat: number,
    buoy?: number,
  ): void;
}

const EMPTY_POOL: SpritePool = { spawn() {} };

export class FireFX {
  readonly patches: FirePatch[] = [];
  flames: SpritePool = EMPTY_POOL;
  smoke: SpritePool = EMPTY_POOL;

  constructor(readonly game: Game) {}

  update(_simDt: number, _creatures: Creature[]): void {}
  clear(): void {}
  addPatch(
    _x: number,
    _y: number,
    _z: number,
    _nx: number,
    _ny: number,
    _nz: number,
    _fuel: number,
    _opts?: { r?: number; solo?: boolean },
  ): FirePatch | null {
    return null;
  }
  fuelDrop(_x: number, _y: number, _z: number, _vx: number, _vy: number, _vz: number, _fuel: number): void {}
  fireball(_p: Vector3, _r: number): void {}
  extinguish(_p: Vector3, _r: number, _k: number): void {}
}
