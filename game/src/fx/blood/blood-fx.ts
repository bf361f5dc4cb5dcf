// blood-fx.ts: blood in flight and on surfaces. For now bodies bleed over their own skin alone: no drop flies yet.

import type { Vector3, WebGLRenderer } from 'three';
import type { Creature } from '../../body/creature/creature';
import type { ShotFx } from '../../body/creature/shots';
import type { Wound } from '../../body/creature/wounds';
import type { World } from '../../world/world';
import { createSurroundings, type Surroundings } from '../surroundings';
import { bleed, coughOnChin, runFromMouth } from './outflow';

/** The layer of paint over the world and everything that moves in it. */
export class BloodSurface {
  envRT: Surroundings | null = null; // the bare world's reflections

  /** Returns false where there is nothing to paint on. */
  paint(
    _x: number,
    _y: number,
    _z: number,
    _nx: number,
    _ny: number,
    _nz: number,
    _type: number,
    _sx: number,
    _sy: number,
    _dx: number,
    _dy: number,
    _dz: number,
    _amt: number,
    _seed: number,
    _p0 = 0,
    _p1 = 0,
    _p2 = 0,
    _p3 = 0,
    _face = -2,
  ): boolean {
    return false;
  }
}

export class BloodFX {
  readonly surf = new BloodSurface();

  constructor(
    readonly world: World,
    readonly renderer: WebGLRenderer | null,
  ) {
    if (renderer) this.surf.envRT = createSurroundings(world.scene, renderer);
  }

  update(simDt: number, creatures: Creature[]): void {
    if (simDt > 0) for (const c of creatures) bleed(c, simDt);
  }
  clear(): void {}

  spawn(
    _x: number,
    _y: number,
    _z: number,
    _vx: number,
    _vy: number,
    _vz: number,
    _size: number,
    _vol: number,
    _kind = 0,
    _own = 0,
  ): void {}
  spray(
    _p: Vector3,
    _dir: Vector3,
    _count: number,
    _vMin: number,
    _vMax: number,
    _cone: number,
    _sMin: number,
    _sMax: number,
    _volEach: number,
    _kind = 0,
    _own = 0,
  ): void {}
  bulletWound(_fx: ShotFx, _dir: Vector3): void {}
  bulletImpact(_p: Vector3, _n: Vector3, _dir: Vector3): void {}
  severSpray(_c: Creature, _stump: Wound, _piece: Wound): void {}
  mouthRun(c: Creature, ml: number): void {
    runFromMouth(c, ml);
  }
  coughBlood(c: Creature): void {
    coughOnChin(c);
  }
}
