// blades.ts: knives and axes in a body: slits in the skin and what the blade meets beneath.

import type { Vector3 } from 'three';
import type { ShotTrace } from '../health/ballistics';
import type { SkinBone } from '../shape/body-def';
import type { Creature } from './creature';
import type { ShotFx } from './shots';
import type { Wound } from './wounds';

export interface BladeRay {
  res: ShotTrace;
  o: Vector3;
  d: Vector3;
}

export interface BladeOptions {
  axis: Vector3; // along the cut, world
  halfLen: number; // m
  gape: number; // m
  J: number; // N s
  dir: Vector3; // of the push
  stab?: boolean;
  chop?: number; // J, energy of an axe blow
}

export function applyBlade(
  _c: Creature,
  _list: readonly BladeRay[],
  _opts: BladeOptions,
): { fx: ShotFx; w: Wound } {
  throw new Error('not built yet');
}

export function gash(
  c: Creature,
  bone: SkinBone,
  px: number,
  py: number,
  pz: number,
  nx: number,
  ny: number,
  nz: number,
  _axisW: Vector3,
  _halfLen: number,
  gape: number,
): Wound {
  return c.addWound(bone, px, py, pz, nx, ny, nz, 5, gape);
}
