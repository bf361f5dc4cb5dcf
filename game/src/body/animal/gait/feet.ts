// feet.ts: the paws of a standing animal. Each swings through the air and then stands where it came down, until its turn
// comes again or its leg is stretched.

import { Vector3 } from 'three';
import { approach, clamp, clamp01, flat, setXYZ } from '../../../core/maths';
import type { World } from '../../../world/world';
import { minJerk } from '../../motion/limb-ik';
import type { Leg, QuadLoco } from './quad-loco';
import { clearance, isAway, legPhase, type Stride } from './stride';

const LANDED = 1e-4; // of the cycle, so close to its end that the swing is over
const TOO_LATE = 0.6; // share of its swing after which a leg waits for the next cycle
const STEP = 0.45; // x the height, of the highest and the deepest step

export function stepPaws(loco: QuadLoco, stride: Stride, dt: number, world: World): void {
  for (let i = 0; i < 4; i++) {
    const leg = loco.feet[i];
    if (loco.carry[i] <= 0.5 && !loco.drag[i]) {
      stepPaw(loco, leg, i, stride, world);
      continue;
    }
    leg.swing = false; // legs.ts places it
    leg.at = 1;
    leg.lift = 0;
    leg.ground = loco.drag[i] ? loco.root.y : loco.feet[i ^ 1].ground; // that of the other one of the pair
  }
  levelGround(loco, dt);
}

function stepPaw(loco: QuadLoco, leg: Leg, i: number, stride: Stride, world: World): void {
  const at = legPhase(loco, i);
  const { air } = stride;
  if (!leg.swing && leaves(loco, leg, i, at, stride)) liftOff(leg, loco.root, at < air ? at : at - 1);
  if (!leg.swing) {
    if (stride.moving) stride.bob = Math.max(stride.bob, Math.sin(Math.PI * clamp01((at - air) / (1 - air))));
    return;
  }
  const down = leg.at >= air - LANDED;
  swing(loco, leg, down ? 1 : (leg.at - leg.liftedAt) / (air - leg.liftedAt), stride, world);
  if (!down) return;
  leg.plant(landing.x, landing.y, landing.z, loco.heading);
  leg.at = air;
  loco.stepEvent = i;
}

/** Once a cycle, and before that when the body has gone too far for the leg. */
function leaves(loco: QuadLoco, leg: Leg, i: number, at: number, stride: Stride): boolean {
  const { advance, air, moving } = stride;
  if (advance === 0) return false;
  const due = at < TOO_LATE * air && at < leg.at;
  if (!moving) return due && isAway(loco, leg, i);
  if (due) return true;
  return leg.stretched && at > air + 0.3 * (1 - air) && othersCarry(loco, i);
}

function othersCarry({ feet, gait }: QuadLoco, i: number): boolean {
  let up = 0;
  for (let n = 0; n < 4; n++) if (n !== i && feet[n].swing) up++;
  return up <= (gait === 'walk' ? 1 : gait === 'trot' ? 2 : 3);
}

function liftOff(leg: Leg, root: Vector3, at: number): void {
  leg.swing = true;
  leg.stretched = false;
  leg.at = leg.liftedAt = at;
  leg.from.copy(leg.cur);
  leg.fromRoot.copy(root);
}

// ---- through the air

const landing = new Vector3(); // on the ground
const over = new Vector3(); // m/s, at which the body passes over that place
const SETS_DOWN = 0.3; // share of the swing in which a paw leaves the ground or comes back to it at rest
const SOONER = 1.7; // x as fast as ahead
const LEADS = 1.6; // x the height, m: the most of the body's way that a paw makes good for that

/** A paw follows the body from one place under it to the next. Set down with the body's speed, it would slide. */
function swing(loco: QuadLoco, leg: Leg, s: number, stride: Stride, world: World): void {
  const { root, Z } = loco;
  const left = stride.moving ? Math.max(0, stride.air - leg.at) * stride.period : 0;
  findLanding(loco, leg, left, stride, world);

  const u = minJerk(s);
  const { cur, from, fromRoot } = leg;
  const x0 = from.x - fromRoot.x;
  const z0 = from.z - fromRoot.z;
  const x1 = landing.x - root.x - loco.vel.x * left;
  const z1 = landing.z - root.z - loco.vel.z * left;
  const lasts = (stride.air - leg.liftedAt) * stride.period;
  const pace = flat(over.x, over.z);
  const ease = Math.min(lasts, (LEADS * Z.H) / Math.max(0.01, pace)) * (softly(1 - s) - softly(s)); // s
  cur.x = root.x + x0 + (x1 - x0) * u + over.x * ease;
  cur.z = root.z + z0 + (z1 - z0) * u + over.z * ease;

  if (leg.at === leg.liftedAt) leg.over = inTheWay(loco, leg, world);
  leg.lift = clearance(loco, stride) * Z.H * (((1 - s) ** 2 * s) / 0.148); // peaks at a third
  if (leg.over > 0) leg.lift = Math.max(leg.lift, leg.over * Math.min(1, HOPS * s, HOPS * (1 - s)));
  const climb = landing.y - leg.pos.y; // up before the stair's edge, down behind it
  const v = minJerk(climb > 0 ? Math.min(1, SOONER * s) : Math.max(0, 1 - SOONER * (1 - s)));
  cur.y = from.y + (landing.y + leg.sole - from.y) * v + leg.lift;
  leg.ground = leg.pos.y + climb * (climb > 0 ? u : v);
}

const HOPS = 6; // x faster up and down than the whole swing lasts
const CLEAR = 0.08; // x the height, m over a beam
const THIN = 0.1; // m, of the thinnest beam that is seen

/** m, that something between lift-off and landing rises over both: a kerb, a log, a low wall. */
function inTheWay({ Z }: QuadLoco, { from, pos }: Leg, world: World): number {
  const dx = landing.x - from.x;
  const dz = landing.z - from.z;
  const samples = Math.ceil(flat(dx, dz) / THIN);
  const high = Math.max(pos.y, landing.y);
  let top = high;
  for (let n = 1; n < samples; n++) {
    const share = n / samples;
    top = Math.max(top, world.footingAt(from.x + dx * share, from.z + dz * share, high + STEP * Z.H));
  }
  return top > high + STAIR ? top - high + CLEAR * Z.H : 0;
}

/** The way that the ground makes under the body just after lift-off, or has still to make before the paw is down. */
function softly(s: number): number {
  if (s >= SETS_DOWN) return 0;
  const rest = 1 - s / SETS_DOWN;
  return s * rest * rest;
}

/** Where the paw comes down in `left` s: ahead of its place by half the way that the body then makes over it. */
function findLanding(loco: QuadLoco, leg: Leg, left: number, stride: Stride, world: World): void {
  const { root, vel, turn, heading, Z, _gallop } = loco;
  const yaw = heading + clamp(turn * left, -0.8, 0.8);
  const s = Math.sin(yaw);
  const c = Math.cos(yaw);
  const x = leg.restX * (1 - 0.35 * _gallop); // at speed the paws fall nearly in one line
  const rx = x * c + leg.restZ * s;
  const rz = -x * s + leg.restZ * c;
  setXYZ(over, vel.x + turn * rz, 0, vel.z - turn * rx);
  const pace = flat(over.x, over.z);
  const lead = stride.moving ? Math.min(0.5 * stride.stance, stride.reach / Math.max(0.01, pace)) : 0; // s
  setXYZ(
    landing,
    root.x + vel.x * left + rx + over.x * lead,
    root.y,
    root.z + vel.z * left + rz + over.z * lead,
  );
  keepApart(loco, leg, c, -s);
  const from = leg.front ? loco._frontGround : loco._hindGround; // stairs are higher there than under the loins
  world.pushCircle(landing, leg.sole, from + STEP * Z.H, false);
  findGround(loco, landing, world, from);
  if (Math.abs(landing.y - leg.pos.y) > STAIR) keepOffRisers(landing, s, c, BESIDE * Z.H, world);
}

const STAIR = 0.04; // m
const BESIDE = 0.1; // x the height, m from the paw's middle to the next stair

/** On stairs a paw stands on the tread, seen along (fx, fz) ahead: a leg that leans over an edge is pushed off it. */
function keepOffRisers(at: Vector3, fx: number, fz: number, d: number, world: World): void {
  const over = at.y + STAIR;
  const top = at.y + 5 * d; // not a table over it
  let way = 0;
  if (world.footingAt(at.x - d * fx, at.z - d * fz, top) > over) way = d;
  else if (world.footingAt(at.x + d * fx, at.z + d * fz, top) > over) way = -d;
  at.x += way * fx;
  at.z += way * fz;
}

/** Sets the height of a place for a paw that comes `from` there. Beyond an edge there is none: it comes down nearer to the body. */
export function findGround({ root, Z }: QuadLoco, at: Vector3, world: World, from = root.y): void {
  const step = STEP * Z.H;
  const dx = 0.25 * (root.x - at.x);
  const dz = 0.25 * (root.z - at.z);
  for (let n = 0; n < 4; n++) {
    at.y = world.footingAt(at.x, at.z, from + step);
    if (at.y >= from - step) return;
    at.x += dx;
    at.z += dz;
  }
  at.y = root.y;
}

const APART = 0.08; // x the height, m

/** Beside the paw of the other side, seen along (lx, lz) to the left: a leg that lands across the other trips the body. */
function keepApart({ feet, Z }: QuadLoco, leg: Leg, lx: number, lz: number): void {
  const { side } = leg;
  const other = feet[(leg.front ? 0 : 2) + (side > 0 ? 1 : 0)].cur;
  const short = APART * Z.H - side * ((landing.x - other.x) * lx + (landing.z - other.z) * lz);
  if (short <= 0) return;
  landing.x += side * short * lx;
  landing.z += side * short * lz;
}

/** On a slope or on stairs the trunk lies along the ground under its paws. */
function levelGround(loco: QuadLoco, dt: number): void {
  const { feet } = loco;
  const follows = approach(8 + 4 * flat(loco.vel.x, loco.vel.z), dt);
  const front = (feet[0].ground + feet[1].ground) / 2;
  const hind = (feet[2].ground + feet[3].ground) / 2;
  loco._frontGround += (front - loco._frontGround) * follows;
  loco._hindGround += (hind - loco._hindGround) * follows;
}
