// warm-up.ts: makes ready what the first bullet camera will show.

import type { Object3D } from 'three';
import { compileSafe } from '../../fx/compile-safe';
import type { Game } from '../../game';
import { createSlug } from './bullet-camera';
import { XRayDisc } from './x-ray-disc';

export function* warmUpBulletCamera(game: Game): Generator<Object3D | Promise<unknown>> {
  yield createSlug(game, 'b50');
  const { scene, camera } = new XRayDisc();
  yield compileSafe(game.renderer, scene, camera);
}
