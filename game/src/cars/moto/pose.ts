// pose.ts: how a motorbike stands, leans or lies: its collider and ride point follow, and so does what is drawn.

import { Quaternion, Vector3 } from 'three';
import { FRACTION, setXYZ, wrapPi } from '../../core/maths';
import { attitude } from '../driving/attitude';
import type { Moto } from './moto';

/** What isn't in `pos` and `heading`. */
export interface Lean {
  roll: number; // rad
  pitch: number;
  lift: number; // m
  steer: number; // rad
}

export const noLean = (): Lean => ({ roll: FRACTION, pitch: FRACTION, lift: FRACTION, steer: FRACTION });

/** Before it moves: it is drawn between then and now. */
export function remember({ _was, roll, pitch, _lift, steer }: Moto): void {
  _was.roll = roll;
  _was.pitch = pitch;
  _was.lift = _lift;
  _was.steer = steer;
}

/** Ends of the handlebar, of footpegs, exhaust and mirrors: what reaches the ground first, m to the side and up. */
const LOW_X = [0.36, 0.22, 0.2, 0.24, 0.17, 0.16, 0.2, 0.3];
const LOW_Y = [1.08, 0.34, 0.42, 0.42, 0.96, 0.5, 0.86, 1.18];
const DEEP = 0.5; // rad, up to which its tyres alone touch

/** m by which it is raised, or its lowest point would be in the ground. */
function liftOf({ down, roll }: Moto): number {
  const lean = Math.abs(roll);
  if (!down && lean <= DEEP) return 0;
  const s = Math.sin(lean);
  const c = Math.cos(lean);
  let lift = 0;
  for (let i = 0; i < LOW_X.length; i++) lift = Math.max(lift, LOW_X[i] * s - LOW_Y[i] * c + 0.01);
  return lift;
}

const ONE = new Vector3(1, 1, 1);
const UP = new Vector3(0, 1, 0);
const UPRIGHT = { x: 0.3, y: 0.42, middle: 0.68 }; // m, half sizes of its collider and height of its middle
const LYING = { x: 0.5, y: 0.22, middle: 0.24 }; // as wide as it was high
const HALFWAY = 0.55; // m up the bike: a fallen one lies beside the point that it stood on
const SHORTER = 0.95; // x its length, lying
const RESTS = 0.05; // m/s and rad/s below which it wakes nobody who lies beside it

const at = new Vector3();
const rotation = new Quaternion();

export function syncMover(m: Moto): void {
  const { mat, pos, heading } = m;
  m._lift = liftOf(m);
  mat.compose(at.copy(pos).setY(pos.y + m._lift), attitude(m, rotation), ONE);
  m.inv.copy(mat).invert();
  placeCollider(m);
  m.intPos.set(pos.x + 0.6 * Math.cos(heading), pos.y + 0.9, pos.z - 0.6 * Math.sin(heading));
}

function placeCollider(m: Moto): void {
  const { mover, down, pos, heading, yawRate } = m;
  const { x, y, middle } = down ? LYING : UPRIGHT;
  setXYZ(mover.half, x, y, ((down ? SHORTER : 1) * m.spec.len) / 2);
  mover.rad = mover.half.length();
  if (down) {
    mover.pos
      .set(0, HALFWAY, 0)
      .applyMatrix4(m.mat)
      .setY(pos.y + middle);
    mover.quat.setFromAxisAngle(UP, heading);
  } else {
    mover.pos.set(0, middle, 0).applyMatrix4(m.mat);
    mover.quat.copy(rotation);
  }
  m.vel(mover.vel);
  mover.angVel.set(0, yawRate, 0);
  mover.still = !m.hoist && mover.vel.length() < RESTS && Math.abs(yawRate) < RESTS;
}

/** Once a frame: as it stood `alpha` of the way from before its last substep to now. */
export function show(m: Moto, alpha: number): void {
  const { rpos, prevPos, pos, prevHeading, heading, group, lean, _was: was } = m;
  const between = (a: number, b: number) => a + (b - a) * alpha;
  rpos.lerpVectors(prevPos, pos, alpha);
  m.rheading = prevHeading + wrapPi(heading - prevHeading) * alpha;
  group.position.copy(rpos);
  group.rotation.y = m.rheading;
  lean.position.y = between(was.lift, m._lift);
  lean.rotation.set(-between(was.pitch, m.pitch), 0, -between(was.roll, m.roll));
  if (m.rig) m.rig.fork.rotation.y = between(was.steer, m.steer);
}
