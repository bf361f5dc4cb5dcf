// roll-over.ts: hands turn somebody over who lies there: hip and shoulder together, and the limbs are led along.

import { Vector3 } from 'three';
import { pull as gravity } from '../../core/gravity';
import { clamp } from '../../core/maths';
import { S } from '../../core/settings';
import { P } from '../skeleton/particles';
import type { Creature } from './creature';

const SPEED = +(process.env.SP ?? 2.6); // rad/s
const SLOWS = 4; // 1/s: the last bit is let down
const LEAST = 0.8; // rad/s
const UPRIGHT = 0.8; // share of the trunk's length that is height: nobody turns who sits or stands
const LASTS = +(process.env.LA ?? 36); // physics steps: the longest frame
const PAST = Math.PI / 3; // a body that has gone too far by less comes back

/** Hands at work on a body. Speeds in rad/s about the line from its hips to its neck. */
export class Turning {
  way = 0; // 1 or -1
  speed = 0; // wanted, 0 or more
  harder = 0; // on top of it: what the body's weight and an arm below it take away
  stuck = 0; // s
  front = 0; // 1: the breast comes up, -1: the back
  left = 0; // physics steps
}

const UP = new Vector3(0, 1, 0);
const axis = new Vector3();
const way = new Vector3();
const from = new Vector3();

/**
 * Once a frame, until `side` of the body looks up: the shorter way round, and in place, or the body would roll away from
 * the hands.
 */
export function rollOver(c: Creature, side: Readonly<Vector3>): void {
  alongTrunk(c.rag.x);
  if (Math.abs(axis.y) > UPRIGHT) return;
  c._turning ??= new Turning();
  const turning = c._turning;
  const angle = Math.atan2(way.crossVectors(side, UP).dot(axis), side.y - axis.y * side.dot(axis));
  if (turning.left === 0) {
    turning.way = Math.sign(angle);
    turning.harder = turning.stuck = 0;
  }
  let rest = turning.way * angle;
  if (rest < -PAST) rest += 2 * Math.PI;
  turning.speed = Math.sign(rest) * clamp(SLOWS * Math.abs(rest), LEAST, SPEED);
  turning.left = LASTS;
  turning.front = side.dot(findAhead(c.rag.x));
}

/** Whether hands were at it in the last frame. */
export const isTurned = ({ _turning }: Creature): boolean => !!_turning && _turning.left > 0;

const alongTrunk = (x: Float32Array): Vector3 =>
  axis
    .fromArray(x, 3 * P.NECK)
    .sub(from.fromArray(x, 3 * P.PELVIS))
    .normalize();

// ---- once per physics step

const FIRM = { rate: +(process.env.RF ?? 100), most: +(process.env.MF ?? 200) }; // 1/s, m/s2: the trunk and the head
const LOOSE = { rate: +(process.env.RL ?? 20), most: +(process.env.ML ?? 40) }; // the limbs
const STRAIGHTENS = 5; // 1/s
const FOLLOWS = 1; // m/s
const RISES = 0.3; // m/s
const BEARS = +(process.env.BE ?? 0.6); // of the weight
const HARDER = +(process.env.HA ?? 8); // 1/s
const HARDEST = +(process.env.HM ?? 4); // rad/s
const STANDS = 0.3; // rad/s
const GIVES_UP = 0.4; // s: then the other way round

const middle = new Vector3();
const rest = new Vector3();
const drift = new Vector3(); // m/s
const left = new Vector3();
const ahead = new Vector3();
const speed = new Vector3();

export function turnByHands(c: Creature, turning: Turning): void {
  turning.left--;
  const { rag, def } = c;
  const { x, px, detached, attached } = rag;
  const ih = S.sim.physicsHz;
  alongTrunk(x);
  findTrunk(c);
  const lift = touches(c) ? BEARS * gravity() : 0;
  const wanted = (turning.way * (turning.speed + turning.harder) * turning.left) / LASTS;
  let turns = 0;
  let inertia = 0;
  for (let i = 0, o = 0; i < def.NP; i++, o += 3) {
    if (detached[i] || attached[i]) continue;
    const { rate, most } = i < P.ELB_L ? FIRM : LOOSE;
    way.fromArray(x, o).sub(middle);
    from
      .copy(left)
      .multiplyScalar(def.REST[o] - rest.x)
      .addScaledVector(axis, def.REST[o + 1] - rest.y)
      .addScaledVector(ahead, def.REST[o + 2] - rest.z);
    if (i >= P.ELB_L && i < P.KNEE_L) from.addScaledVector(ahead, turning.front * +(process.env.AF ?? 0.12));
    from.sub(way).multiplyScalar(STRAIGHTENS).clampLength(0, FOLLOWS);
    speed.crossVectors(axis, way);
    way.set(x[o] - px[o], x[o + 1] - px[o + 1], x[o + 2] - px[o + 2]).multiplyScalar(ih);
    if (i < P.HEAD) {
      turns += def.MASS[i] * speed.dot(way);
      inertia += def.MASS[i] * speed.lengthSq();
    }
    if (i < P.ELB_L) speed.multiplyScalar(wanted);
    else speed.multiplyScalar(turning.way * turning.speed).clampLength(0, +(process.env.LV ?? 1.2));
    speed.add(from).add(drift);
    speed.sub(way).multiplyScalar(rate).clampLength(0, most);
    speed.y += i < P.ELB_L || i >= P.KNEE_L ? lift : lift * +(process.env.AL ?? 1);
    speed.multiplyScalar(def.MASS[i]);
    rag.force(i, speed.x, speed.y, speed.z);
  }
  const spin = turning.way * turns / inertia;
  turning.harder = clamp(turning.harder + (HARDER * (turning.speed - spin)) / ih, 0, HARDEST);
  turning.stuck = spin < STANDS && turning.speed > 0 ? turning.stuck + 1 / ih : 0;
  if (turning.stuck > GIVES_UP) {
    turning.way *= -1;
    turning.stuck = turning.harder = 0;
  }
}

/** Writes where the trunk is, how it lies, and how fast it may go on as a whole. */
function findTrunk({ rag: { x, px }, def: { MASS, REST } }: Creature): void {
  let mass = 0;
  let up = 0;
  middle.set(0, 0, 0);
  rest.set(0, 0, 0);
  for (let i = 0, o = 0; i < P.HEAD; i++, o += 3) {
    middle.addScaledVector(way.fromArray(x, o), MASS[i]);
    rest.addScaledVector(way.fromArray(REST, o), MASS[i]);
    up += MASS[i] * (x[o + 1] - px[o + 1]);
    mass += MASS[i];
  }
  middle.divideScalar(mass);
  rest.divideScalar(mass);
  drift.set(0, Math.min(RISES, (up / mass) * S.sim.physicsHz), 0);
  findAhead(x);
}

function findAhead(x: Float32Array): Vector3 {
  left.set(0, 0, 0);
  for (const i of [P.SHO_L, P.HIP_L]) {
    way.fromArray(x, 3 * i).sub(from.fromArray(x, 3 * i + 3));
    left.add(way.normalize());
  }
  left.addScaledVector(axis, -left.dot(axis)).normalize();
  return ahead.crossVectors(left, axis);
}

function touches({ rag: { contact } }: Creature): boolean {
  for (let i = 0; i < P.HEAD; i++) if (contact[i] > 0) return true;
  return false;
}
