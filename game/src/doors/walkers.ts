// walkers.ts: leaves and panes against who walks: people open what they may, and are held back by the rest.

import type { Vector3 } from 'three';
import { clamp, FRACTION } from '../core/maths';
import type { Point } from '../world/course';
import type { Doors } from './doors';
import { pushFromLoose } from './loose-contacts';
import { heedSlam } from './pieces';
import { wake } from './pull';
import type { DoorPiece } from './records';

const HOLD_OFF = 0.6; // s in which a pushed leaf doesn't latch
const STEP_OVER = 0.2; // m above the feet
const FELT = 0.05; // m/s: slower pushes move no leaf
const ARM = 0.25; // m: nearer to the hinge a push turns a leaf no faster
const BRAKES = 0.7; // share of the player's speed into a leaf that it takes

const OPENS = 2.6; // rad/s of a leaf before somebody else
const OVERHEAD = 0.3; // m, from the root of a body at about hip height
const UNDERFOOT = 1.4;
const END = 0.15; // rad from the end of a leaf's way
const LEVEL = 1.6; // m between the root and the middle of a pane that is met

/** What `touch` found. */
const met = {
  outX: FRACTION, // the horizontal way out of the leaf
  outZ: FRACTION,
  along: FRACTION, // m from the hinge
  side: 0, // 1 in front of the closed leaf's face, -1 behind it
};

/** How deep a circle reaches into a leaf between s0 and s1 m from its hinge; 0: not at all. */
function touch(e: DoorPiece, x: number, z: number, r: number, s0: number, s1: number): number {
  const { hinge, a0 } = e.door;
  if (!hinge) return 0;
  const cos = Math.cos(a0 + e.th);
  const sin = Math.sin(a0 + e.th);
  const dx = x - hinge.x;
  const dz = z - hinge.z;
  met.along = clamp(dx * cos - dz * sin, s0, s1);
  const awayX = dx - met.along * cos;
  const awayZ = dz + met.along * sin;
  const reach = r + e.t / 2;
  const d2 = awayX * awayX + awayZ * awayZ;
  if (d2 >= reach * reach) return 0;
  met.side = dx * sin + dz * cos >= 0 ? 1 : -1;
  const d = Math.sqrt(d2);
  if (d < 0.00001) {
    met.outX = met.side * sin;
    met.outZ = met.side * cos;
    return reach;
  }
  met.outX = awayX / d;
  met.outZ = awayZ / d;
  return reach - d;
}

// ---- the player

export function pushPlayer(D: Doors, p: Vector3, vel: Vector3, r: number, height: number, dt: number): void {
  const { solid } = D;
  for (let i = 0; i < solid.length; i++) {
    const e = solid[i];
    if (isFar(e, p, r)) continue;
    if (e.free || e.fixed) pushFromLoose(D, e, p, vel, r, height, dt);
    else pushFromLeaf(D, e, p, vel, r, height, dt);
  }
}

function isFar({ M, rayR }: DoorPiece, { x, z }: Point, r: number): boolean {
  const dx = x - M.elements[12];
  const dz = z - M.elements[14];
  return dx * dx + dz * dz > (rayR + r) * (rayR + r);
}

function pushFromLeaf(
  D: Doors,
  e: DoorPiece,
  p: Vector3,
  vel: Vector3,
  r: number,
  height: number,
  dt: number,
): void {
  const bottom = e.door.hinge?.y ?? 0;
  for (const [x0, y0, x1, y1] of e.rects) {
    if (bottom + y1 < p.y + STEP_OVER || bottom + y0 > p.y + height) continue;
    const depth = touch(e, p.x, p.z, r, x0, x1);
    if (depth <= 0) continue;
    const into = Math.max(0, -(vel.x * met.outX + vel.z * met.outZ));
    if (dt > 0 && !D._lockedShut(e)) shove(D, e, into + (0.3 * depth) / dt, dt);
    p.x += met.outX * depth;
    p.z += met.outZ * depth;
    vel.x += BRAKES * into * met.outX;
    vel.z += BRAKES * into * met.outZ;
  }
}

/** With no more force than somebody who walks has. */
function shove(D: Doors, e: DoorPiece, speed: number, dt: number): void {
  if (speed <= FELT) return;
  release(D, e);
  const s = Math.max(ARM, met.along);
  const lack = speed / s - met.side * e.om;
  if (lack > 0) {
    e.om += met.side * Math.min(lack, (e.sp.push * s * dt) / e.I);
    if (D.game.player.sprinting) heedSlam(D, e, met.side);
  }
  wake(e);
}

function release(D: Doors, e: DoorPiece): void {
  D._unlatch(e);
  e.target = null;
  e.openT = HOLD_OFF;
}

// ---- everybody else

export function pushCircle(D: Doors, p: Point, r: number): boolean {
  const { solid } = D;
  let moved = false;
  for (let i = 0; i < solid.length; i++) {
    const e = solid[i];
    if (e.free || isFar(e, p, r)) continue;
    if (e.fixed ? pushFromPane(e, p, r) : meetLeaf(D, e, p, r)) moved = true;
  }
  return moved;
}

function pushFromPane({ movers }: DoorPiece, p: Point, r: number): boolean {
  const m = movers.find(({ active }) => active);
  if (!m || Math.abs(p.y - m.pos.y) > LEVEL) return false;
  // A pane stands upright: its first axis lies level, its third is its normal
  const nx = 2 * (m.quat.x * m.quat.z + m.quat.w * m.quat.y);
  const nz = 1 - 2 * (m.quat.x ** 2 + m.quat.y ** 2);
  const dx = p.x - m.pos.x;
  const dz = p.z - m.pos.z;
  const out = dx * nx + dz * nz;
  if (Math.abs(dx * nz - dz * nx) > m.half.x + r || Math.abs(out) > m.half.z + r) return false;
  const push = Math.sign(out || 1) * (m.half.z + r - Math.abs(out));
  p.x += push * nx;
  p.z += push * nz;
  return true;
}

function meetLeaf(D: Doors, e: DoorPiece, p: Point, r: number): boolean {
  const bottom = e.door.hinge?.y ?? 0;
  if (p.y > bottom + e.by1 - OVERHEAD || p.y < bottom + e.by0 - UNDERFOOT) return false;
  const depth = touch(e, p.x, p.z, r, e.bx0, e.bx1);
  if (depth <= 0) return false;
  if ((e.sp.npc || e.door.lockHP <= 0) && !D._lockedShut(e)) {
    release(D, e);
    if (met.side * e.om < OPENS) e.om = met.side * OPENS;
    wake(e);
  }
  p.x += met.outX * depth;
  p.z += met.outZ * depth;
  if (isSpent(e)) goRound(e, p, depth);
  return true;
}

/** Open as far as it goes, for who stands on this side: no push moves it on. */
const isSpent = ({ th, door: { lo, hi } }: DoorPiece): boolean =>
  met.side > 0 ? th > hi - END : th < lo + END;

/**
 * Who leaves a room and turns off towards the hinges runs into the leaf that they have just opened. What it stops of
 * their way leads them along it to its free end.
 */
function goRound({ door: { a0 }, th }: DoorPiece, p: Point, way: number): void {
  p.x += way * Math.cos(a0 + th);
  p.z -= way * Math.sin(a0 + th);
}

/** A leaf that people can't open: a wall to them, and to their ways. */
const isShut = ({ fixed, free, sp, door }: DoorPiece): boolean =>
  !fixed && !free && !sp.npc && door.lockHP > 0;

export function blocks(D: Doors, x: number, z: number, r: number): boolean {
  const { solid } = D;
  for (let i = 0; i < solid.length; i++) {
    const e = solid[i];
    if (isShut(e) && touch(e, x, z, r, e.bx0, e.bx1) > 0) return true;
  }
  return false;
}

const SAMPLES = 8; // along a leaf
/** (dx, dz) is a unit vector. */
export function ray2D(
  D: Doors,
  px: number,
  pz: number,
  dx: number,
  dz: number,
  maxT: number,
  margin: number,
  nOut: Vector3,
): number {
  const { solid } = D;
  let best = maxT;
  for (let i = 0; i < solid.length; i++) {
    const e = solid[i];
    if (!isShut(e)) continue;
    const { hinge, a0 } = e.door;
    if (!hinge) continue;
    const R = margin + e.t / 2;
    const reach = R + Math.max(-e.bx0, e.bx1); // round the hinge
    const hx = hinge.x - px;
    const hz = hinge.z - pz;
    const far = hx * dx + hz * dz;
    if (far < -reach || far > best + reach || Math.abs(hx * dz - hz * dx) > reach) continue;
    const cos = Math.cos(a0 + e.th);
    const sin = Math.sin(a0 + e.th);
    for (let k = 0; k <= SAMPLES; k++) {
      const s = e.bx0 + ((e.bx1 - e.bx0) * k) / SAMPLES;
      const x = hinge.x + s * cos - px;
      const z = hinge.z - s * sin - pz;
      const ahead = x * dx + z * dz;
      const aside = x * dz - z * dx;
      if (ahead < 0 || ahead > best + R || Math.abs(aside) >= R) continue;
      const t = Math.max(0, ahead - Math.sqrt(R * R - aside * aside));
      if (t >= best) continue;
      best = t;
      const against = dx * sin + dz * cos > 0 ? -1 : 1;
      nOut.set(against * sin, 0, against * cos);
    }
  }
  return best;
}
