// turn-over.ts: who lies on what must be treated is turned over: most fall on their faces.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { headOf, rootOf } from '../../body/creature/points';
import { chest, newChest } from '../body-points';
import type { EmsTeam } from './records';

const SPEED = 2.2; // rad/s
const STEP = 1 / 120; // s, of the body's own physics
const UPRIGHT = 0.8; // share of the trunk's length that is height: nobody turns who sits or stands
/** How far up it looks, 1 straight up: from below the first they turn it, until it is past the second. */
const BREAST = [0.45, 0.9] as const;
const WOUND = [0.2, 0.6] as const; // of the trunk

const breast = newChest();
const UP = new Vector3(0, 1, 0);
const axis = new Vector3();
const middle = new Vector3();
const way = new Vector3();

/** Each frame in which somebody of the crew kneels there. */
export function turnOver(team: EmsTeam): void {
  const { patient, medics } = team;
  const { def } = patient;
  if (def.kind !== 'human' || !medics.some(({ job }) => job.at)) return;
  const wound = medics.find(({ job: { at, act } }) => at && act?.w && def.regionOf(act.w.bone) === 'torso');
  const side = wound?.job.act?.normal ?? chest(patient, breast).fwd;
  const [least, enough] = wound ? WOUND : BREAST;
  team.turns = side.y < (team.turns ? enough : least);
  if (team.turns) roll(patient, side);
}

/** About the long axis, the shorter way round, and in place: hands hold the body, or it would roll away from them. */
function roll(c: Creature, side: Vector3): void {
  const { rag, def } = c;
  headOf(c, axis).sub(rootOf(c, way));
  axis.normalize();
  if (Math.abs(axis.y) > UPRIGHT) return;
  if (side.x * axis.z < side.z * axis.x) axis.negate();
  centre(rag, def);
  const more = SPEED - spin(rag, def, axis);
  if (more <= 0) return;
  const yaw = spin(rag, def, UP);
  for (let i = 0; i < def.NP; i++) {
    if (rag.detached[i]) continue;
    way.fromArray(rag.x, 3 * i).sub(middle);
    speed.crossVectors(UP, way).multiplyScalar(yaw).add(drift);
    way.cross(axis).multiplyScalar(-more).sub(speed).multiplyScalar(def.MASS[i]);
    rag.impulse(i, way.x, way.y, way.z, STEP);
  }
  foldArms(rag, def);
}

const FOLDS = 1.5; // m/s
const over = new Vector3();

/** Over the breast, or he would come to lie on one. */
function foldArms(rag: Creature['rag'], { CHEST, CHEST_BONE, HANDS, MASS }: Creature['def']): void {
  over
    .fromArray(rag.frames, 16 * CHEST_BONE + 8)
    .normalize()
    .multiplyScalar(0.2)
    .add(way.fromArray(rag.x, 3 * CHEST));
  for (const [wrist, hand] of HANDS) {
    if (rag.detached[hand]) continue;
    for (const i of [wrist, hand]) {
      const o = 3 * i;
      way.fromArray(rag.x, o).sub(speed.fromArray(rag.px, o)).divideScalar(STEP);
      speed.fromArray(rag.x, o).sub(over).multiplyScalar(-6).clampLength(0, FOLDS);
      speed.sub(way).multiplyScalar(MASS[i]);
      rag.impulse(i, speed.x, speed.y, speed.z, STEP);
    }
  }
}

const speed = new Vector3();
const drift = new Vector3(); // m/s, of the whole body over the ground

/** Writes `middle`, about which turning neither lifts nor moves the body, and `drift`. */
function centre({ x, px, detached }: Creature['rag'], { NP, MASS }: Creature['def']): void {
  let mass = 0;
  middle.set(0, 0, 0);
  drift.set(0, 0, 0);
  for (let i = 0, o = 0; i < NP; i++, o += 3) {
    if (detached[i]) continue;
    way.fromArray(x, o);
    middle.addScaledVector(way, MASS[i]);
    drift.addScaledVector(way.sub(speed.fromArray(px, o)), MASS[i]);
    mass += MASS[i];
  }
  middle.divideScalar(mass);
  drift.divideScalar(mass * STEP).setY(0);
}

/** rad/s of the whole body about a direction. */
function spin({ x, px, detached }: Creature['rag'], { NP, MASS }: Creature['def'], about: Vector3): number {
  let turns = 0;
  let inertia = 0;
  for (let i = 0, o = 0; i < NP; i++, o += 3) {
    if (detached[i]) continue;
    way.fromArray(x, o).sub(middle).cross(about).negate();
    speed.set(x[o] - px[o], x[o + 1] - px[o + 1], x[o + 2] - px[o + 2]).divideScalar(STEP);
    turns += MASS[i] * way.dot(speed);
    inertia += MASS[i] * way.lengthSq();
  }
  return turns / inertia;
}
