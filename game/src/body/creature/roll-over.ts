// roll-over.ts: hands turn somebody over who lies there: hip and shoulder together, and the limbs are led along.

import { Vector3 } from 'three';
import { pull as gravity } from '../../core/gravity';
import { clamp } from '../../core/maths';
import { S } from '../../core/settings';
import { P } from '../skeleton/particles';
import type { Creature } from './creature';

const UPRIGHT = 0.8; // share of the trunk's length that is height: nobody turns who sits or stands
const LETS_GO = 120; // physics steps in which the hands leave the body, or it would roll back
const PAST = Math.PI / 3; // a body that went too far by less comes back, any other goes on all the way round

/** Hands at work on a body: about the line from its hips to its neck. */
export class Turning {
  way: 1 | -1 = 1;
  rest = 0; // rad to go
  harder = 0; // rad/s on top of the wanted speed, against its weight and an arm that it lies on
  stuck = 0; // s
  front = 0; // 1: the breast comes up, -1: the back
  left = 0; // physics steps
}

const UP = new Vector3(0, 1, 0);
const axis = new Vector3();
const way = new Vector3();
const from = new Vector3();

/** Once a frame, until `side` of the body looks up: the shorter way round, and in place. Physics turns in its own steps. */
export function rollOver(c: Creature, side: Readonly<Vector3>): void {
  const { x } = c.rag;
  alongTrunk(x);
  if (Math.abs(axis.y) > UPRIGHT) return;
  c._turning ??= new Turning();
  const turning = c._turning;
  const angle = Math.atan2(way.crossVectors(side, UP).dot(axis), side.y - axis.y * side.dot(axis));
  if (turning.left === 0) {
    turning.way = angle < 0 ? -1 : 1;
    turning.harder = turning.stuck = 0;
  }
  turning.rest = turning.way * angle;
  if (turning.rest < -PAST) turning.rest += 2 * Math.PI;
  turning.front = side.dot(findAhead(x));
  turning.left = LETS_GO;
}

/** Whether hands are at it, or were a moment ago. */
export const isTurned = ({ _turning }: Creature): boolean => !!_turning && _turning.left > 0;

const alongTrunk = (x: Float32Array): Vector3 =>
  axis
    .fromArray(x, 3 * P.NECK)
    .sub(from.fromArray(x, 3 * P.PELVIS))
    .normalize();

/** Where the breast looks, from hips and shoulders alike. Needs `axis`. */
function findAhead(x: Float32Array): Vector3 {
  left.set(0, 0, 0);
  for (const i of [P.SHO_L, P.HIP_L]) {
    left.add(
      way
        .fromArray(x, 3 * i)
        .sub(from.fromArray(x, 3 * i + 3))
        .normalize(),
    );
  }
  left.addScaledVector(axis, -left.dot(axis)).normalize();
  return ahead.crossVectors(left, axis);
}

const left = new Vector3();
const ahead = new Vector3();

// ---- once per physics step

const SPEED = 1.8; // rad/s
const SLOWS = 4; // 1/s: the last bit is let down
const SETS_DOWN = 0.8; // rad before the end: from there the hands bear less and less
const BEARS = 0.7; // of the weight
const ARM_HANGS = 0.7; // of that

const TRUNK = { rate: 100, most: 200 }; // 1/s and m/s2: how firmly it is led, with the head
const LIMBS = { rate: 40, most: 40 };
const SWING = 1.8; // m/s, of a limb that is led round
const STRAIGHTENS = 5; // 1/s
const FOLLOWS = 1.4; // m/s
const ARMS_BACK = 0.16; // m behind the hips: nobody comes to lie on an arm
/** Wrist and fingertips on the belly of who comes to lie on his back: x of the left one, y and z in the rest pose, m. */
const ON_BELLY = [
  [0.1, 1.12, 0.15],
  [-0.06, 1.14, 0.17],
] as const;
const RISES = 0.3; // m/s, of the whole body

/** `turning.left` isn't 0. */
export function turnByHands(c: Creature, turning: Turning): void {
  const { rag, def } = c;
  const { x, px, detached, attached } = rag;
  turning.left--;
  alongTrunk(x);
  findAhead(x);
  findTrunk(c);
  const bears = Math.min(1, Math.abs(turning.rest) / SETS_DOWN);
  const lift = touches(c) ? bears * BEARS * gravity() : 0;
  const goal = clamp(SLOWS * turning.rest, -SPEED, SPEED);
  const effort = ((goal + bears * turning.harder) * turning.left) / LETS_GO;
  let turns = 0;
  let inertia = 0;
  for (let i = 0, o = 0; i < def.NP; i++, o += 3) {
    if (detached[i] || attached[i]) continue;
    const limb = i >= P.ELB_L;
    const arm = limb && i < P.KNEE_L;
    const { rate, most } = limb ? LIMBS : TRUNK;
    way.fromArray(x, o).sub(middle);
    findPlace(def, i, arm ? turning.front : 0);
    straighten();
    push.crossVectors(axis, way);
    way.set(x[o] - px[o], x[o + 1] - px[o + 1], x[o + 2] - px[o + 2]).multiplyScalar(S.sim.physicsHz);
    if (!limb) {
      turns += def.MASS[i] * push.dot(way);
      inertia += def.MASS[i] * push.lengthSq();
    }
    push.multiplyScalar(turning.way * (limb ? goal : effort));
    if (limb) push.clampLength(0, SWING);
    push.add(from).add(drift).sub(way).multiplyScalar(rate).clampLength(0, most);
    push.y += arm ? ARM_HANGS * lift : lift;
    push.multiplyScalar(def.MASS[i]);
    rag.force(i, push.x, push.y, push.z);
  }
  feel(turning, goal, (turning.way * turns) / inertia);
}

const push = new Vector3(); // m/s, then m/s2, then N
const middle = new Vector3(); // of the trunk
const restMiddle = new Vector3();
const drift = new Vector3(); // m/s that the body may go on as a whole: up, but not thrown up

function findTrunk({ rag: { x, px }, def: { MASS, REST } }: Creature): void {
  let mass = 0;
  let up = 0;
  middle.set(0, 0, 0);
  restMiddle.set(0, 0, 0);
  for (let i = 0, o = 0; i < P.HEAD; i++, o += 3) {
    middle.addScaledVector(way.fromArray(x, o), MASS[i]);
    restMiddle.addScaledVector(way.fromArray(REST, o), MASS[i]);
    up += MASS[i] * (x[o + 1] - px[o + 1]);
    mass += MASS[i];
  }
  middle.divideScalar(mass);
  restMiddle.divideScalar(mass);
  drift.set(0, Math.min(RISES, (up / mass) * S.sim.physicsHz), 0);
}

const place = new Vector3();

/** Where a particle belongs in a body that lies straight, as in the rest pose. `front`: of an arm, which side comes up. */
function findPlace({ REST, scale = 1 }: Creature['def'], i: number, front: number): void {
  place.fromArray(REST, 3 * i);
  if (front < 0) place.z -= ARMS_BACK;
  if (front <= 0 || i < P.WRI_L) return;
  const [x, y, z] = ON_BELLY[i < P.HAND_L ? 0 : 1];
  place.set(place.x < 0 ? -x : x, y, z).multiplyScalar(scale);
}

/** Writes into `from` how fast a particle at `way` from the middle goes to its `place`. */
function straighten(): void {
  place.sub(restMiddle);
  from
    .copy(left)
    .multiplyScalar(place.x)
    .addScaledVector(axis, place.y)
    .addScaledVector(ahead, place.z)
    .sub(way)
    .multiplyScalar(STRAIGHTENS)
    .clampLength(0, FOLLOWS);
}

/** Whether the trunk has the ground below it: hands roll a body, they don't lift it. */
function touches({ rag: { contact } }: Creature): boolean {
  for (let i = 0; i < P.HEAD; i++) if (contact[i] > 0) return true;
  return false;
}

const HARDER = 8; // 1/s
const HARDEST = 4; // rad/s
const STANDS = 0.3; // rad/s
const GIVES_UP = 0.25; // s: then they try the other way round

/** What the hands learn from how fast it turns, in rad/s. */
function feel(turning: Turning, goal: number, spin: number): void {
  const h = 1 / S.sim.physicsHz;
  turning.rest -= spin * h;
  turning.harder = clamp(turning.harder + HARDER * (goal - spin) * h, 0, HARDEST);
  turning.stuck = spin < STANDS && goal > 2 * STANDS ? turning.stuck + h : 0;
  if (turning.stuck < GIVES_UP) return;
  turning.way = turning.way > 0 ? -1 : 1;
  turning.stuck = turning.harder = 0;
}
