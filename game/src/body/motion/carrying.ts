// carrying.ts: what a person's motion keeps in the world goes along with the vehicle that carries them: planted feet,
// key poses, crossfades. Without this, somebody who gets up while a bus drives off is torn to its rear wall.

import type { Matrix4, Vector3 } from 'three';
import { moveFlat } from '../../core/move-flat';
import { NP } from '../skeleton/particles';
import type { Locomotion } from './locomotion';

/** See Locomotion.carry. */
export function carry(loco: Locomotion, step: Matrix4, turn: number): void {
  loco.root.applyMatrix4(step);
  loco.heading += turn;
  turnBy(loco.vel, turn);
  moveFlat(loco.out, step);
  if (loco._blendT < 1) moveFlat(loco._blendFrom, step);
  if (loco.mode === 'sit') return; // it plants its feet anew when it gets up
  moveFlat(loco._shoPrev, step);
  for (let i = 0; i < 2; i++) {
    carryFoot(loco.feet[i], step, turn);
    loco.braceAnc[i].applyMatrix4(step);
    loco.braceFrom[i].applyMatrix4(step);
    turnBy(loco.braceN[i], turn);
  }
  if (loco.mode === 'seq') carryKeys(loco, step, turn);
  else if (loco.mode === 'crawl' || loco.mode === 'scoot') {
    for (let i = 0; i < 2; i++) {
      loco.cr.hand[i].applyMatrix4(step);
      loco.cr.from[i].applyMatrix4(step);
    }
  }
}

function carryFoot(foot: Locomotion['feet'][0], step: Matrix4, turn: number): void {
  foot.pos.applyMatrix4(step);
  foot.from.applyMatrix4(step);
  foot.fromRoot.applyMatrix4(step);
  foot.cur.applyMatrix4(step);
  foot.yaw += turn;
  foot.fromYaw += turn;
}

function carryKeys(loco: Locomotion, step: Matrix4, turn: number): void {
  for (let k = 0; k < loco.seqN; k++) moveFlat(loco.seqPose[k], step, 3 * NP);
  if (loco.seqHeading !== null) loco.seqHeading += turn;
  loco._gYaw0 += turn;
}

function turnBy(v: Vector3, a: number): void {
  if (a === 0) return;
  const s = Math.sin(a);
  const c = Math.cos(a);
  const { x, z } = v;
  v.x = x * c + z * s;
  v.z = z * c - x * s;
}
