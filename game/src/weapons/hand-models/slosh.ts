// slosh.ts: the fuel in the bottle in the hand keeps to the world's level, and is thrown about by every movement.

import { Quaternion, Vector3 } from 'three';
import { G } from '../../core/gravity';
import type { Player } from '../../player/player';
import { MOLO_U } from '../thrown/models/fire-bottle';
import type { ThrowableModel } from '../thrown/models/throwable-model';
import type { ToolModels } from './tool-models';

export interface Slosh {
  readonly p: Vector3; // m in the world, where the bottle was
  readonly v: Vector3; // m/s
  known: boolean;
  x: number; // slope of the surface
  z: number;
  vx: number; // 1/s
  vz: number;
}

export const noSlosh = (): Slosh => ({
  p: new Vector3(),
  v: new Vector3(),
  known: false,
  x: 0,
  z: 0,
  vx: 0,
  vz: 0,
});

const STIFF = 70; // 1/s2
const DAMPED = 4.5; // 1/s
const JUMP = 400; // m/s2: taken out again, not moved
const MOST = 45; // m/s2
const STEEPEST = 0.7;

const p = new Vector3();
const v = new Vector3();
const a = new Vector3();
const turn = new Quaternion();

export function sloshFuel(
  { vm, slosh: s }: ToolModels,
  { position }: ThrowableModel,
  player: Player,
  dt: number,
): void {
  if (dt <= 0) return;
  const { camera } = player;
  turn.copy(vm.camera.quaternion).invert().premultiply(camera.quaternion); // from the held things' scene into the world
  p.copy(position).applyQuaternion(turn).add(camera.position);
  v.subVectors(p, s.p).divideScalar(dt);
  a.subVectors(v, s.v).divideScalar(dt);
  if (!s.known || a.length() > JUMP) a.set(0, 0, 0);
  a.clampLength(0, MOST);
  s.p.copy(p);
  s.v.copy(v);
  s.known = true;

  const g = Math.max(2, G + a.y);
  s.vx += ((-a.x / g - s.x) * STIFF - s.vx * DAMPED) * dt;
  s.vz += ((-a.z / g - s.z) * STIFF - s.vz * DAMPED) * dt;
  s.x += s.vx * dt;
  s.z += s.vz * dt;
  const steep = Math.hypot(s.x, s.z);
  if (steep > STEEPEST) {
    s.x *= STEEPEST / steep;
    s.z *= STEEPEST / steep;
  }
  MOLO_U.uSloshT.value += dt;
  MOLO_U.uSloshA.value = Math.min(steep, STEEPEST) + 0.06 * Math.hypot(s.vx, s.vz);
  MOLO_U.uLN.value.set(s.x, 1, s.z).normalize().applyQuaternion(turn.invert());
}
