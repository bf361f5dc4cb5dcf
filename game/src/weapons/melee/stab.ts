// stab.ts: one thrust along the view, deep enough for what lies inside.

import { type PerspectiveCamera, Vector3 } from 'three';
import { uniform } from '../../core/random';
import { reachAlong } from './bending';
import { afterHit, firstBody, scrape, toObstacle } from './blade-trace';
import type { Knife } from './knife';

const ROLL = 0.25; // rad by which the blade is held askew at most

const d = new Vector3();
const UP = new Vector3(0, 1, 0);

export function stab(knife: Knife, camera: PerspectiveCamera): void {
  const { game, ST } = knife;
  const eye = camera.position;
  camera.updateMatrixWorld();
  camera.getWorldDirection(d);
  const reach = reachAlong(game, d, knife.reach);
  const t = toObstacle(knife, eye, d, reach);
  // Nothing beyond an obstacle can be hit: with a wall at 0.5 and a reach of 0.8, a body is sought
  // within 0.5 only.
  const met = firstBody(knife, eye, d, Math.min(reach, t), ST.depthCm);
  if (!met) {
    if (t <= reach) scrape(game, eye, d, t, UP, 0.004, 0.0012, 0.6);
    return;
  }
  const { c, res } = met;
  // `d` is overwritten by the next thrust, so what is handed on holds a copy of its own.
  const dir = d.clone();
  const axis = new Vector3().setFromMatrixColumn(camera.matrixWorld, 1);
  // The camera's up stands square to the view, and a turn about the view keeps it so: the blade
  // only rolls.
  axis.applyAxisAngle(dir, uniform(-ROLL, ROLL));
  const list = [{ res, o: eye.clone(), d: dir }];
  c.playerHitT = c.time;
  const halfLen = 0.011 + uniform(0, 0.003);
  const { fx } = c.applyBlade(list, { axis, halfLen, gape: 0.0022, J: 4.5, dir, stab: true });
  afterHit(knife, c, list, fx, dir);
}
