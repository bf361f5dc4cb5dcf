// lamp-place.ts: where the world has a lamp that the player holds. Held things are drawn larger than life and as much
// farther away, under another angle of view: only their place on the screen holds in the world.

import { type Object3D, type PerspectiveCamera, Quaternion, Vector3 } from 'three';
import type { Game } from '../../game';
import { firstHit } from '../../world/first-hit';
import { seenThrough } from '../seen-through';

const ARM = 0.45; // m from the eye: no lamp is held farther away

const aim = new Quaternion();
const toLamp = new Vector3();

/** Writes the middle of its glass and its turn, from -Z to the beam. */
export function placeLamp(
  { vm, player }: Game,
  lamp: Object3D,
  camera: PerspectiveCamera,
  at: Vector3,
  turn: Quaternion,
): void {
  lamp.getWorldPosition(at);
  seenThrough(vm.camera, camera, Math.min(ARM, at.length()), at);
  lamp.getWorldQuaternion(turn).premultiply(player.aimQuat(aim));
}

/** Whoever stands at a wall or a closed door doesn't light what lies behind it. `gap`: m that the lamp stays before it. */
export function keepBeforeWalls(game: Game, camera: PerspectiveCamera, at: Vector3, gap: number): void {
  const far = toLamp.subVectors(at, camera.position).length();
  if (far === 0) return;
  toLamp.divideScalar(far);
  const { t } = firstHit(game, camera.position, toLamp, far, false, game.player.vehicle);
  if (t < far) at.copy(camera.position).addScaledVector(toLamp, Math.max(0, t - gap));
}
