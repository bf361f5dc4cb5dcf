// fire-fx.ts: fire, and the flames and smoke that others throw into the air. Nothing burns for now: sparks fly, but
// set nothing alight.

import type { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import type { Game } from '../../game';
import { Sprites } from '../sprites';

export interface FirePatch {
  x: number;
  y: number;
  z: number;
  r: number; // m
}

export class FireFX {
  readonly patches: FirePatch[] = [];
  readonly flames: Sprites;
  readonly smoke: Sprites;

  constructor(readonly game: Game) {
    const { scene } = game.world;
    this.flames = new Sprites(scene, 1600, 'flame');
    this.smoke = new Sprites(scene, 700, 'smoke');
  }

  update(simDt: number, _creatures: Creature[]): void {
    this.flames.update(simDt);
    this.smoke.update(simDt);
  }

  clear(): void {
    this.flames.clear();
    this.smoke.clear();
  }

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
