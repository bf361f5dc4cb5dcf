// who-is-seen.ts: who can be in a picture of this frame, and who is small in it. In a full map half of all bodies aren't in
// any, and whoever of them is in peace needs less work: to think, to be solved and to be drawn more rarely.

import { type Camera, Matrix4 } from 'three';
import { balls, noteWhereabouts } from '../body/creature/whereabouts';
import { drawingCamera } from '../core/whose-view';
import { secondEyes } from '../fx/second-view';
import type { Game } from '../game';

const SHADOW = 3; // m that somebody's shadow falls beyond the body, and that a view turns in a frame at that distance

const FINE = 4; // m: from there on nobody sees how somebody takes his steps, with a lens that shows as much in width as in depth

const view = new Matrix4();
const sides = new Float64Array(4 * 6); // of what an eye sees: normals inwards, and how far the middle of the world lies within, m

/** Before anybody thinks. */
export function lookWhoIsSeen(game: Game): void {
  const { creatures } = game;
  noteWhereabouts(creatures);
  for (let i = 0; i < creatures.length; i++) creatures[i].unseen = creatures[i].distant = !creatures[i].menu;
  show(game, drawingCamera(game));
  if (secondEyes.size === 0) return;
  for (const eye of secondEyes) show(game, eye);
  secondEyes.clear();
}

function show({ creatures }: Game, eye: Camera): void {
  eye.updateWorldMatrix(true, false);
  takeSides(view.multiplyMatrices(eye.projectionMatrix, eye.matrixWorldInverse).elements);
  const fine = FINE * eye.projectionMatrix.elements[5]; // a scope brings them near
  for (let i = 0; i < creatures.length; i++) {
    const c = creatures[i];
    if (!(c.unseen || c.distant) || !isWithin(4 * i)) continue;
    c.unseen = false;
    if (isNear(4 * i, eye, fine)) c.distant = false;
  }
}

function isNear(o: number, { matrixWorld }: Camera, reach: number): boolean {
  const { elements: m } = matrixWorld;
  const dx = balls[o] - m[12];
  const dy = balls[o + 1] - m[13];
  const dz = balls[o + 2] - m[14];
  return dx * dx + dy * dy + dz * dz < reach * reach;
}

/** A point is seen while -w < x, y and z < w: three pairs of planes. Three's own frustum allocates in every frame. */
function takeSides(m: readonly number[]): void {
  for (let side = 0; side < 6; side++) {
    const axis = side >> 1;
    const sign = side & 1 ? 1 : -1;
    const a = m[3] + sign * m[axis];
    const b = m[7] + sign * m[4 + axis];
    const c = m[11] + sign * m[8 + axis];
    const k = 1 / Math.sqrt(a * a + b * b + c * c);
    sides[4 * side] = k * a;
    sides[4 * side + 1] = k * b;
    sides[4 * side + 2] = k * c;
    sides[4 * side + 3] = k * (m[15] + sign * m[12 + axis]);
  }
}

/** Who has no ball yet isn't drawn either. */
function isWithin(o: number): boolean {
  const r = balls[o + 3] + SHADOW;
  for (let s = 0; s < sides.length; s += 4) {
    const inside =
      sides[s] * balls[o] + sides[s + 1] * balls[o + 1] + sides[s + 2] * balls[o + 2] + sides[s + 3];
    if (inside < -r) return false;
  }
  return r < Number.POSITIVE_INFINITY;
}
