// carried.ts: a body goes elsewhere with all that its motion keeps in the world. Particles alone are not a person: feet
// that stayed behind would pull it back.

import { Matrix4, type Vector3 } from 'three';
import { moveFlat, shiftFlat } from '../../core/move-flat';
import { carryPaws } from '../animal/gait/carrying';
import { isAnimal, isPerson } from '../human/person';
import { keepPace } from '../ragdoll/pace';
import type { Creature } from './creature';

/** Along with something that carries it; `turn` in rad. It is drawn there after the next physics. */
export function carryBody(c: Creature, step: Matrix4, turn: number): void {
  const { rag } = c;
  keepPace(rag);
  moveFlat(rag.x, step);
  moveFlat(rag.px, step);
  moveFlat(rag.T, step);
  if (rag._still > 0) moveFlat(rag._stillX, step);
  if (rag._wait > 0) moveFlat(rag._waitX, step);
  if (isPerson(c)) {
    moveFlat(c.prevT, step);
    c._rootAt.applyMatrix4(step);
    c.loco.carry(step, turn);
  } else if (isAnimal(c)) {
    moveFlat(c.prevT, step);
    carryPaws(c.loco, step, turn);
  }
}

const step = new Matrix4();

/** At once, in the midst of what it does, and also in the picture of this frame. */
export function displace(c: Creature, by: Readonly<Vector3>): void {
  const { frames } = c.rag; // what sticks in the body reads its place there. Asked for now: they may be worked out only then
  const { bones } = c.mesh.skeleton;
  step.makeTranslation(by.x, by.y, by.z);
  carryBody(c, step, 0);
  shiftFlat(c.rag.x0, by);
  shiftFlat(c.rag._posed, by);
  for (let o = 12; o < frames.length; o += 16) {
    frames[o] += by.x;
    frames[o + 1] += by.y;
    frames[o + 2] += by.z;
  }
  for (const { matrixWorld } of bones) {
    matrixWorld.elements[12] += by.x;
    matrixWorld.elements[13] += by.y;
    matrixWorld.elements[14] += by.z;
  }
  c.mesh.boundingSphere?.center.add(by);
  for (const { x, px } of c.viscera) {
    shiftFlat(x, by);
    shiftFlat(px, by);
  }
  if (isPerson(c)) {
    const { dest, threat, danger, gaze, slumpP, coverPt } = c.brain;
    for (const known of [dest, threat, danger, gaze, slumpP, coverPt]) known?.add(by);
  } else if (isAnimal(c)) for (const known of [c.brain.dest, c.brain.threat, c.brain.danger]) known.add(by);
  c._nav = null;
}
