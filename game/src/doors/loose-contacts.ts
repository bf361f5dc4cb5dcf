// loose-contacts.ts: the player against panes and what lies about: steps over it, stands on it, kicks it aside, and runs
// through glass.

import { Quaternion, Vector3 } from 'three';
import { clamp, flat } from '../core/maths';
import { uniform } from '../core/random';
import { STEP } from '../world/floor';
import type { Doors } from './doors';
import { clipGlass } from './kinds';
import type { DoorPiece, LeafMover } from './records';
import { glassCracks } from './sheet/cracks';

const LOW = 0.3; // m above the feet: lower pieces are stepped over
const FLAT = 0.6; // least upward part of the normal of what is stood on
const RIM = 0.03; // m beyond its edge
const HEIGHTS = [0.35, 0.9, 1.45]; // m at which the player is felt for
const BRAKES = 0.8; // share of the speed into it that it takes
const KNEE = 0.4; // m

const RUNS_THROUGH = 3.2; // m/s
const CHEST = 1.1; // m
const SHOULDER = 0.3; // m to each side that a body takes out of a pane,
const RAGGED = 0.08; // m, more or less
const BODY = [-0.05, 1.85]; // m from the feet

const axisZ = new Vector3();
const at = new Vector3();
const near = new Vector3();
const local = new Vector3();
const back = new Quaternion();
const out = new Vector3(); // level way out of the piece
const kick = new Vector3();

/** The top of a collider that lies flat under (x, z); minus infinity where there is none. */
function slabTop(m: LeafMover, x: number, z: number): number {
  axisZ.set(0, 0, 1).applyQuaternion(m.quat);
  if (axisZ.y < 0) axisZ.negate();
  if (axisZ.y < FLAT) return Number.NEGATIVE_INFINITY;
  const dx = x - m.pos.x;
  const dz = z - m.pos.z;
  const up = (m.half.z - axisZ.x * dx - axisZ.z * dz) / axisZ.y;
  local.set(dx, up, dz).applyQuaternion(back.copy(m.quat).conjugate());
  const on = Math.abs(local.x) <= m.half.x + RIM && Math.abs(local.y) <= m.half.y + RIM;
  return on ? m.pos.y + up : Number.NEGATIVE_INFINITY;
}

export function groundAt(D: Doors, x: number, z: number, fromY: number, g: number): number {
  let ground = g;
  const { loose } = D; // all others stand upright
  for (let i = 0; i < loose.length; i++) {
    const { movers } = loose[i];
    for (let n = 0; n < movers.length; n++) {
      const m = movers[n];
      if (!m.active || flat(x - m.pos.x, z - m.pos.z) > m.rad) continue;
      const top = slabTop(m, x, z);
      if (top > ground && top <= fromY + 0.05) ground = top;
    }
  }
  return ground;
}

export function pushFromLoose(
  D: Doors,
  e: DoorPiece,
  p: Vector3,
  vel: Vector3,
  r: number,
  height: number,
  dt: number,
): void {
  for (const m of e.movers) {
    if (!m.active || Math.hypot(p.x - m.pos.x, p.z - m.pos.z) > m.rad + r) continue;
    if (slabTop(m, p.x, p.z) > Number.NEGATIVE_INFINITY && slabTop(m, p.x, p.z) < p.y + STEP) continue;
    const tall = halfHeight(m);
    if (m.pos.y + tall < p.y + LOW || m.pos.y - tall > p.y + height) continue;
    const depth = reach(m, p, r);
    if (depth <= 0) continue;
    const into = -(vel.x * out.x + vel.z * out.z);
    if (into > RUNS_THROUGH && e.glassFrac > 0.5 && runThrough(D, e, p, vel, r, into)) return;
    p.addScaledVector(out, depth);
    if (into <= 0) continue;
    vel.addScaledVector(out, BRAKES * into);
    if (!e.free || dt <= 0) continue;
    const J = -Math.min(70 * into, 25) * dt * 10;
    D.impulse(e, p.x - out.x * r, p.y + KNEE, p.z - out.z * r, J * out.x, 0, J * out.z);
  }
}

function halfHeight({ quat, half }: LeafMover): number {
  const x = Math.abs(at.set(1, 0, 0).applyQuaternion(quat).y) * half.x;
  const y = Math.abs(at.set(0, 1, 0).applyQuaternion(quat).y) * half.y;
  return x + y + Math.abs(at.set(0, 0, 1).applyQuaternion(quat).y) * half.z;
}

/** How deep the player stands in it, and `out`. */
function reach({ pos, quat, half }: LeafMover, p: Vector3, r: number): number {
  let deepest = 0;
  back.copy(quat).conjugate();
  for (const height of HEIGHTS) {
    at.set(p.x, p.y + height, p.z);
    local.subVectors(at, pos).applyQuaternion(back);
    near.set(
      clamp(local.x, -half.x, half.x),
      clamp(local.y, -half.y, half.y),
      clamp(local.z, -half.z, half.z),
    );
    let depth: number;
    if (near.equals(local)) {
      axisZ.set(0, 0, local.z < 0 ? -1 : 1).applyQuaternion(quat);
      depth = r + half.z - Math.abs(local.z);
    } else {
      axisZ.copy(near).applyQuaternion(quat).add(pos);
      axisZ.subVectors(at, axisZ);
      depth = r - Math.hypot(axisZ.x, axisZ.z);
    }
    axisZ.y = 0;
    if (depth <= deepest || axisZ.lengthSq() < 1e-12) continue;
    deepest = depth;
    out.copy(axisZ).normalize();
  }
  return deepest;
}

/** Leaves a hole shaped like a body. False where no glass was left to break. */
function runThrough(D: Doors, e: DoorPiece, p: Vector3, vel: Vector3, r: number, speed: number): boolean {
  const { sheet, w, h } = e;
  local.set(p.x - out.x * r, p.y + CHEST, p.z - out.z * r).applyMatrix4(e.inv);
  const u = clamp(local.x, 0, w);
  const v = clamp(local.y, 0, h);
  const feet = v - CHEST;
  let broke = false;
  for (const c of e.cells) {
    sheet.center(c, near);
    const high = near.y - feet;
    if (Math.abs(near.x - u) > SHOULDER + uniform(0, RAGGED) || high < BODY[0] || high > BODY[1]) continue;
    if (sheet.hurt(c, 1e9)) broke = true;
  }
  if (!broke) return false;
  for (const dv of [0, -0.45, 0.4]) {
    const { rays } = glassCracks(u + uniform(-0.2, 0.2), v + dv, 0.5, 6);
    for (const run of rays.flatMap((ray) => clipGlass(sheet, ray))) {
      sheet.crack(run, 99);
      sheet.drawLine(run, 0.0019, 0.95);
    }
  }
  kick.set(vel.x, 0, vel.z).normalize();
  D._queue(e.door, kick, Math.min(4, speed));
  vel.x *= 0.6;
  vel.z *= 0.6;
  D.game.player.addShake(0.3);
  return true;
}
