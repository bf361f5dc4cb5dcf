// carrying.ts: what an animal's motion keeps in the world goes along with whatever carries it: its planted paws above all.

import type { Matrix4 } from 'three';
import { moveFlat } from '../../../core/move-flat';
import type { QuadLoco } from './quad-loco';

/** `turn` in rad. */
export function carryPaws(loco: QuadLoco, step: Matrix4, turn: number): void {
  loco.root.applyMatrix4(step);
  loco.heading += turn;
  moveFlat(loco.out, step);
  if (loco._blendT < 1) moveFlat(loco._blendFrom, step);
  loco._lay.at.applyMatrix4(step);
  for (const leg of loco.feet) {
    leg.pos.applyMatrix4(step);
    leg.cur.applyMatrix4(step);
    leg.from.applyMatrix4(step);
    leg.fromRoot.applyMatrix4(step);
    leg.yaw += turn;
  }
}
