// turn-over.ts: who lies on what must be treated is turned over: most fall on their faces.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { chest, newChest } from '../body-points';
import type { EmsTeam } from './records';

const SPEED = 2.2; // rad/s
const STEP = 1 / 120; // s, of the body's own physics
const UPRIGHT = 0.8; // share of the trunk's length that is height: nobody turns who sits or stands
const BREAST = 0.45; // how far up it must look, 1 straight up,
const BACK = 0.2; // and a wound of the trunk

const breast = newChest();
const axis = new Vector3();
const middle = new Vector3();
const way = new Vector3();

/** Each frame in which somebody of the crew kneels there. */
export function turnOver({ patient, medics }: EmsTeam): void {
  const { def } = patient;
  if (def.kind !== 'human' || !medics.some(({ job }) => job.at)) return;
  const wound = medics.find(({ job: { at, act } }) => at && act?.w && def.regionOf(act.w.bone) === 'torso');
  const side = wound?.job.act?.normal ?? chest(patient, breast).fwd;
  if (side.y < (wound ? BACK : BREAST)) roll(patient, side);
}

/** About the long axis, the shorter way round. */
function roll({ rag, def }: Creature, side: Vector3): void {
  axis.fromArray(rag.x, 3 * def.HEAD).sub(middle.fromArray(rag.x, 3 * def.ROOT));
  axis.normalize();
  if (Math.abs(axis.y) > UPRIGHT) return;
  if (side.x * axis.z < side.z * axis.x) axis.negate();
  middle.add(way.fromArray(rag.x, 3 * def.CHEST)).multiplyScalar(0.5);
  const more = SPEED - spin(rag.x, rag.px, def);
  if (more <= 0) return;
  for (let i = 0; i < def.NP; i++) {
    if (rag.detached[i]) continue;
    way
      .fromArray(rag.x, 3 * i)
      .sub(middle)
      .cross(axis)
      .multiplyScalar(-more * def.MASS[i]);
    rag.impulse(i, way.x, way.y, way.z, STEP);
  }
}

const speed = new Vector3();

/** rad/s of the whole body about the axis. */
function spin(x: ArrayLike<number>, px: ArrayLike<number>, { NP, MASS }: Creature['def']): number {
  let turns = 0;
  let inertia = 0;
  for (let i = 0; i < NP; i++) {
    const o = 3 * i;
    way
      .set(x[o], x[o + 1], x[o + 2])
      .sub(middle)
      .cross(axis)
      .negate();
    speed.set(x[o] - px[o], x[o + 1] - px[o + 1], x[o + 2] - px[o + 2]).divideScalar(STEP);
    turns += MASS[i] * way.dot(speed);
    inertia += MASS[i] * way.lengthSq();
  }
  return turns / inertia;
}
