// stab.ts: one thrust along the view, deep enough for what lies inside.

import { type PerspectiveCamera, Vector3 } from 'three';
import { uniform } from '../../core/random';
import { BR } from '../../fx/paint/brushes';
import { afterHit, firstBody, toObstacle, upOf } from './blade-trace';
import type { Knife } from './knife';

const ROLL = 0.25; // rad by which the blade is held askew at most

const d = new Vector3();
const point = new Vector3();
const normal = new Vector3();

export function stab(knife: Knife, camera: PerspectiveCamera): void {
  const { game, reach, ST } = knife;
  const eye = camera.position;
  camera.updateMatrixWorld();
  camera.getWorldDirection(d);
  const t = toObstacle(knife, eye, d);
  const met = firstBody(knife, eye, d, Math.min(reach, t), ST.depthCm);
  if (!met) {
    if (t <= reach) gouge(knife, eye, t);
    return;
  }
  const { c, res } = met;
  const dir = d.clone();
  const axis = upOf(camera, new Vector3()).applyAxisAngle(dir, uniform(-ROLL, ROLL));
  const list = [{ res, o: eye.clone(), d: dir }];
  c.playerHitT = c.time;
  const halfLen = 0.011 + uniform(0, 0.003);
  const { fx } = c.applyBlade(list, { axis, halfLen, gape: 0.0022, J: 4.5, dir, stab: true });
  afterHit(knife, c, list, fx, dir);
  game.lastTouched = c;
}

/** Its point in a wall; a door is only scraped. */
function gouge({ game }: Knife, eye: Vector3, t: number): void {
  const { x, y, z } = point.copy(eye).addScaledVector(d, t);
  game.audio.scrape(point);
  if (game.world.raycast(eye.x, eye.y, eye.z, d.x, d.y, d.z, t + 0.01, normal) > t + 0.01) return;
  const { surf } = game.blood;
  surf.paint(x, y, z, normal.x, normal.y, normal.z, BR.HOLE, 0.004, 0.0012, 0, 1, 0, 0.6, Math.random());
}
