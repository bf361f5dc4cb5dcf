// who-is-seen.ts: who can be in a picture of this frame. In a full map half of all bodies can't, and whoever of them is in
// peace needs less work: to think, to be solved and to be drawn more rarely.

import { type Camera, Frustum, Matrix4, Sphere } from 'three';
import { drawingCamera } from '../core/whose-view';
import { secondEyes } from '../fx/second-view';
import type { Game } from '../game';

const SHADOW = 3; // m that somebody's shadow falls beyond the body, and that a view turns in a frame at that distance

const frustum = new Frustum();
const view = new Matrix4();
const room = new Sphere();

/** Before anybody thinks. */
export function lookWhoIsSeen(game: Game): void {
  for (const c of game.creatures) c.unseen = !c.menu;
  show(game, drawingCamera(game));
  for (const eye of secondEyes) show(game, eye);
  secondEyes.clear();
}

function show({ creatures }: Game, eye: Camera): void {
  eye.updateWorldMatrix(true, false);
  eye.matrixWorldInverse.copy(eye.matrixWorld).invert();
  frustum.setFromProjectionMatrix(view.multiplyMatrices(eye.projectionMatrix, eye.matrixWorldInverse));
  for (const c of creatures) {
    const { boundingSphere } = c.mesh;
    if (!c.unseen || !boundingSphere) continue;
    room.copy(boundingSphere).radius += SHADOW;
    if (frustum.intersectsSphere(room)) c.unseen = false;
  }
}
