// feet.ts: the feet of a standing body. Each leg's cycle is a swing through the air and a stance on the ground,
// in which the foot lands on its heel, lies flat, and rolls off over its toes where it was planted.

import { Vector3 } from 'three';
import { clamp, flat, setXYZ, smooth, smoothstep, wrapPi } from '../../core/maths';
import type { World } from '../../world/world';
import { ANKLE_H, footAnkle, minJerk, TOE_Y, TOE_Z } from './limb-ik';
import type { Foot, Locomotion } from './locomotion';

/** One frame of the gait; gait.ts fills it anew for each body. */
export interface Stride {
  speed: number; // m/s
  moving: boolean;
  going: number; // 0 at rest .. 1 from a stroll on: hips and arms come into their swing and out of it
  ahead: number; // 1 forward .. -1 backward: cosine of the angle between where the body goes and faces
  aside: number; // 0..1, steps sideways
  roll: number; // 0..1, of the foot from heel to toe: only forward
  runB: number; // 0 walking .. 1 running
  period: number; // s, of a leg's cycle
  swing: number; // share of the cycle that a foot spends in the air
  halfWidth: number; // m, from the root to each foot
  heelPitch: number; // rad, when the heel strikes
  advance: number; // of the phase in this frame
  legLF: number; // -1..1, how far forward the left leg is
  // The foot that swings.
  sp: number; // 0..1, share of its swing
  left: number; // s until it comes down
  // What the feet do to the pelvis.
  bob: number; // 0..1, how far the higher leg stands upright
  sway: number; // toward the leg that carries, left positive
  list: number; // toward the leg in the air
}

const STEP = 0.45; // m, the highest and the deepest step that a foot looks for
const ROUNDING = 1e-4; // m: heights are kept in 32 bits, and a chair of exactly a step's height is no step
const RISER = 0.03; // m, that a sole doesn't bridge
const MIDFOOT = 0.06; // m before the ankle
const FOOT_ROOM = 0.16; // m around that
const LANDED = 1e-4; // of the cycle, so close to its end that the swing is over

const landing = new Vector3(); // on the ground
const ankle = new Vector3(); // there
const sole = new Vector3(); // its middle
const across = new Vector3(); // to this foot's side of the line of travel
const outward = new Vector3(); // to this foot's side of the body

/** Where leg i is in its cycle, the swing first. The legs are half a cycle apart. */
export const legPhase = (phase: number, i: number): number => (phase + 0.5 * i) % 1;

/** Swings or plants foot i. */
export function stepFoot(loco: Locomotion, i: number, stride: Stride, dt: number, world: World): void {
  const foot = loco.feet[i];
  const at = legPhase(loco.phase, i);
  if (foot.swing) foot.at += stride.advance;
  else if (leaves(loco, i, at, stride)) liftOff(foot, loco.root, at < stride.swing ? at : at - 1);
  if (!foot.swing) {
    stance(loco, i, at, stride, dt);
    return;
  }
  const down = foot.at >= stride.swing - LANDED; // a frame hardly ever meets it exactly
  stride.sp = down ? 1 : (foot.at - foot.liftedAt) / (stride.swing - foot.liftedAt);
  stride.left = stride.moving ? Math.max(0, stride.swing - foot.at) * stride.period : 0;
  swing(loco, i, stride, world);
  if (down) land(loco, i, stride);
}

/**
 * When its swing is due, once a cycle though the swing grows as the body speeds up. And before that when the body has
 * gone too far for the leg; a walker puts the other foot down first.
 */
function leaves(
  { feet }: Locomotion,
  i: number,
  at: number,
  { advance, moving, runB, swing }: Stride,
): boolean {
  if (advance === 0) return false;
  const foot = feet[i];
  if (at < swing - LANDED) return at < foot.at;
  if (!moving || !foot.stretched || (runB === 0 && feet[1 - i].swing)) return false;
  return at > swing + heelRise(runB) * (1 - swing);
}

/** Mostly at the start of the cycle; a body that comes to stand again may join in later. */
function liftOff(foot: Foot, root: Vector3, at: number): void {
  foot.swing = true;
  foot.free = 0;
  foot.at = foot.liftedAt = at;
  foot.from.copy(foot.cur);
  foot.fromRoot.copy(root);
  foot.fromPitch = foot.pitch;
  foot.fromYaw = foot.yaw;
}

/** Carries the foot through the air. */
function swing(loco: Locomotion, i: number, stride: Stride, world: World): void {
  const foot = loco.feet[i];
  const { moving, runB, heelPitch, sp } = stride;
  const limp = loco.limp[i];
  const looked = findLanding(loco, i, stride, world);
  foot.yaw = foot.fromYaw + wrapPi(loco.heading - foot.fromYaw) * smooth(sp);
  footAnkle(landing, foot.yaw, heelPitch, false, ankle);

  const { cur, from } = foot;
  cur.lerpVectors(from, ankle, minJerk(Math.min(1, sp / overLanding(stride.speed))));
  if (runB > 0) carryWithBody(loco, foot, stride);
  if (loco.hop < 0) passOtherFoot(loco, i, runB);
  if (looked && keepOut(cur, loco, world, loco.root.y + STEP - ROUNDING)) foot.free = 0;

  const rise = clearance(loco, limp, stride) * (((1 - sp) ** 2 * sp) / 0.148); // peaks at a third
  cur.y = from.y + (ankle.y - from.y) * smooth(sp) + rise;
  foot.lift = cur.y - landing.y - ANKLE_H;

  const toesUp = moving ? 0.12 * Math.sin(Math.PI * Math.min(1, sp / 0.75)) * (1 - limp) : 0;
  foot.pitch =
    foot.fromPitch * (1 - smoothstep(0, 0.45, sp)) + heelPitch * smoothstep(0.55, 0.95, sp) - toesUp;
  stride.list -= foot.side * Math.sin(Math.PI * sp);
}

/**
 * Share of its swing after which a foot only comes down. The leg follows its muscles' target a little later: a brisk walker's
 * foot would still be on its way when it touches the ground, and slide.
 */
const overLanding = (speed: number): number => 1 - 0.15 * smoothstep(1.8, 2.4, speed);

const LOOKS = 3; // frames between two looks at the way of a foot that met nothing; it comes down where it looked last

/** Where the foot will come down. Returns whether it has looked at the world for it. */
function findLanding(loco: Locomotion, i: number, stride: Stride, world: World): boolean {
  const { root, vel, _l } = loco;
  const foot = loco.feet[i];
  const { speed, moving, runB } = stride;
  const aside = foot.side * stride.halfWidth;
  let ahead = stride.left; // s
  if (moving) {
    // Ahead by half the way that the body goes over the standing foot, as far as the leg can reach.
    const stanceTime = (1 - stride.swing) * stride.period;
    const lead = Math.min(0.5 * speed * stanceTime, 0.26 + 0.05 * runB) * (1 - 0.4 * loco.limp[i]);
    ahead += lead / speed;
  }
  setXYZ(landing, root.x + ahead * vel.x + aside * _l.x, root.y, root.z + ahead * vel.z + aside * _l.z);
  if (loco.hop < 0) keepApart(loco, i, stride);
  if (foot.free > 0 && stride.sp < 1) {
    foot.free--;
    landing.y = foot.ground;
    return false;
  }
  const met = keepOut(landing, loco, world, root.y + STEP - ROUNDING);
  // What carries the middle of the sole. Over a pit the foot hangs as deep as the deepest step.
  const x = landing.x + MIDFOOT * loco._f.x;
  const z = landing.z + MIDFOOT * loco._f.z;
  landing.y = Math.max(world.footingAt(x, z, root.y + STEP), root.y - STEP);
  foot.ground = landing.y;
  // The toes before the next step, not in it
  foot.free = keepOut(landing, loco, world, landing.y + RISER) || met ? 0 : LOOKS - 1;
  return true;
}

/**
 * Off what is as high as `top` m: what nobody steps on, for example. Under a chair the foot would be caught between
 * the legs.
 */
function keepOut(at: Vector3, { _f }: Locomotion, world: World, top: number): boolean {
  setXYZ(sole, at.x + MIDFOOT * _f.x, at.y, at.z + MIDFOOT * _f.z);
  if (!world.pushCircle(sole, FOOT_ROOM, top, false)) return false;
  at.x = sole.x - MIDFOOT * _f.x;
  at.z = sole.z - MIDFOOT * _f.z;
  return true;
}

/** m that feet stay apart across the direction of travel. */
const separation = (runB: number): number => 0.15 - 0.05 * runB;

/**
 * In a turn the body doesn't quite face the way it goes, and a foot placed by the heading alone would land in front of
 * the other and trip the body. So the distance counts across the line of travel; for who steps aside, along it: the
 * legs open and close instead of crossing.
 */
function keepApart(loco: Locomotion, i: number, { speed, moving, ahead, aside, runB }: Stride): void {
  const side = loco.feet[i].side;
  const other = loco.feet[1 - i].cur;
  setXYZ(outward, side * loco._l.x, 0, side * loco._l.z);
  setXYZ(across, outward.x, 0, outward.z);
  if (moving) {
    const turn = (side * (1 - aside) * Math.sign(ahead)) / speed; // backward, the left foot is right of the line
    const x = aside * outward.x + turn * loco.vel.z;
    const z = aside * outward.z - turn * loco.vel.x;
    const unit = 1 / (flat(x, z) || 1);
    setXYZ(across, unit * x, 0, unit * z);
  }
  makeRoom(landing, other, across, separation(runB));
  makeRoom(landing, other, outward, UNCROSSED);
}

const UNCROSSED = 0.08; // m between the ankles, seen from the front

/** Moves the foot `at` until it is `room` m from the other along `way`. */
function makeRoom(at: Vector3, other: Vector3, way: Vector3, room: number): void {
  const short = room - (at.x - other.x) * way.x - (at.z - other.z) * way.z;
  if (short <= 0) return;
  at.x += short * way.x;
  at.z += short * way.z;
}

/** The swinging foot goes around the standing one. */
function passOtherFoot(loco: Locomotion, i: number, runB: number): void {
  const { cur } = loco.feet[i];
  const other = loco.feet[1 - i].cur;
  const along = Math.abs((cur.x - other.x) * across.z - (cur.z - other.z) * across.x);
  makeRoom(cur, other, across, 0.85 * separation(runB) * (1 - smoothstep(0.22, 0.42, along)));
}

/**
 * A runner's foot follows the body at once and tucks under the hips before it reaches out, further than it lands: it
 * comes back to meet the ground at rest. Set down with the body's speed it slid for 15 cm.
 */
function carryWithBody(loco: Locomotion, foot: Foot, { sp, left, runB, swing, period }: Stride): void {
  const { root, vel } = loco;
  const { cur, from, fromRoot } = foot;
  const u = minJerk(clamp((sp - 0.08) / 0.92, 0, 1));
  const x0 = from.x - fromRoot.x;
  const z0 = from.z - fromRoot.z;
  const x1 = ankle.x - root.x - vel.x * left;
  const z1 = ankle.z - root.z - vel.z * left;
  const back = COMES_BACK * (swing - foot.liftedAt) * period; // s
  const ahead = LAG * flat(vel.x, vel.z) * back * reachesOut((sp - 1) / COMES_BACK + 1); // s
  cur.x += (root.x + x0 + (x1 - x0) * u + vel.x * ahead - cur.x) * runB;
  cur.z += (root.z + z0 + (z1 - z0) * u + vel.z * ahead - cur.z) * runB;
}

const COMES_BACK = 0.6; // last share of the swing
const LAG = 0.45; // s/m, x the body's speed: the faster a leg is, the later it comes where its muscles pull it

/** Softly out and back within s = 0..1. */
const reachesOut = (s: number): number => (s <= 0 ? 0 : s ** 3 * (4 - 7 * s + 3 * s * s));

/** m, peak height of the swinging ankle: 5 cm walking, 25 jogging, 42 in a sprint; a limping foot drags. */
function clearance(loco: Locomotion, limp: number, { speed, moving, runB }: Stride): number {
  const sprint = runB * clamp((speed - 2.6) / 2, 0, 1);
  const height = (0.05 + 0.2 * runB + 0.17 * sprint) * (moving ? 1 : 0.5);
  return (height + (loco.hop >= 0 ? 0.04 : 0)) * (1 - 0.6 * limp);
}

function land(loco: Locomotion, i: number, { heelPitch }: Stride): void {
  const foot = loco.feet[i];
  foot.swing = false;
  foot.lift = 0;
  foot.pos.copy(landing);
  foot.pitch = heelPitch;
  footAnkle(foot.pos, foot.yaw, foot.pitch, false, foot.cur);
  loco.stepEvent = i;
}

/** Share of the stance after which the heel comes up. */
const heelRise = (runB: number): number => 0.52 - 0.22 * runB;

const FLAT = 1e-4; // rad

function stance(loco: Locomotion, i: number, at: number, stride: Stride, dt: number): void {
  const foot = loco.feet[i];
  const { moving, runB, heelPitch } = stride;
  const u = moving ? clamp((at - stride.swing) / (1 - stride.swing), 0, 1) : 0.3;
  const rise = heelRise(runB);
  const rollsOff = moving && u > rise;
  if (!moving) foot.pitch = Math.abs(foot.pitch) < FLAT ? 0 : foot.pitch * Math.exp(-10 * dt);
  else if (u < 0.12) foot.pitch = heelPitch * (1 - smooth(u / 0.12));
  else if (rollsOff) {
    const toeOff = (0.72 + 0.2 * runB) * (1 - 0.6 * loco.limp[i]) * stride.roll;
    foot.pitch = toeOff * smooth((u - rise) / (1 - rise));
  } else foot.pitch = 0;

  foot.swing = false;
  foot.lift = 0;
  pivot(foot, loco.heading, moving ? WALKS_TWISTED : STANDS_TWISTED, dt);
  footAnkle(foot.pos, foot.yaw, foot.pitch, rollsOff || foot.pitch > 0, foot.cur);
  if (!moving) return;
  const upright = Math.sin(Math.PI * u);
  stride.bob = Math.max(stride.bob, upright);
  stride.sway += foot.side * upright;
}

/** rad that a body turns over a planted foot. */
export const STANDS_TWISTED = 0.8;
const WALKS_TWISTED = 0.35;
const PIVOTS = 7; // rad/s

/** A body that turns further takes the foot along, round on its ball. */
function pivot(foot: Foot, heading: number, free: number, dt: number): void {
  const off = wrapPi(heading - foot.yaw);
  const over = Math.min(PIVOTS * dt, Math.abs(off) - free);
  if (over <= 0) return;
  const yaw = foot.yaw + Math.sign(off) * over;
  foot.pos.x += TOE_Z * (Math.sin(foot.yaw) - Math.sin(yaw));
  foot.pos.z += TOE_Z * (Math.cos(foot.yaw) - Math.cos(yaw));
  foot.yaw = yaw;
}

// The ankle's rest place from the toe's contact, in polar form.
const TOE_ANKLE = Math.hypot(TOE_Y, TOE_Z); // m
const TOE_ANGLE = Math.atan2(-TOE_Y, -TOE_Z); // rad, up from forward
const TIPTOE = 1.25; // rad

/**
 * When the body has gone so far that a leg of `length` m no longer reaches from the hip to the planted foot, the
 * heel rises further over the toe instead of the toe being dragged along.
 */
export function rollOver(foot: Foot, hip: Vector3, length: number): void {
  const { cur } = foot;
  const short = flat(flat(hip.x - cur.x, hip.z - cur.z), hip.y - cur.y) - length;
  foot.stretched = short > 0.04; // m
  if (foot.swing || foot.pitch < 0 || short <= 0) return;
  const fx = Math.sin(foot.yaw);
  const fz = Math.cos(foot.yaw);
  const dx = hip.x - foot.pos.x;
  const dz = hip.z - foot.pos.z;
  const ahead = dx * fx + dz * fz - TOE_Z;
  if (ahead < -TOE_Z) return; // the hip is behind the ankle
  const up = hip.y - foot.pos.y - ANKLE_H - TOE_Y;
  const aside = dx * fz - dz * fx;
  // The ankle moves on a circle about the toe: turn it until its distance to the hip is the leg's length.
  const plane = flat(ahead, up);
  const c = (TOE_ANKLE ** 2 + plane ** 2 + aside ** 2 - length ** 2) / (2 * TOE_ANKLE * plane);
  const pitch = c >= 1 ? TIPTOE : TOE_ANGLE - Math.atan2(up, ahead) - Math.acos(c);
  foot.stretched = pitch >= TIPTOE;
  foot.pitch = clamp(pitch, foot.pitch, TIPTOE);
  footAnkle(foot.pos, foot.yaw, foot.pitch, true, foot.cur);
}

const GIVES = 0.02; // m: a walker's last moment on a foot, that no one sees

/**
 * Where no heel can rise, as in a sharp turn, a planted foot that the leg no longer reaches follows along the ground.
 * Held in its place it would hang in the air with the leg, and a body with the other foot up would drop.
 */
export function follow(foot: Foot, hip: Vector3, length: number): void {
  if (foot.swing) return;
  const { cur, pos } = foot;
  const dx = hip.x - cur.x;
  const dz = hip.z - cur.z;
  const d = flat(dx, dz);
  const reach = Math.sqrt(Math.max(0, (length + GIVES) ** 2 - (hip.y - cur.y) ** 2));
  if (d <= reach) return;
  const share = (d - reach) / d;
  cur.x += dx * share;
  cur.z += dz * share;
  pos.x += dx * share;
  pos.z += dz * share;
}
