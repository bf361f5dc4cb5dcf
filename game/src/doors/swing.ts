// swing.ts: leaves swing on their hinges, fall into their latches and slam against what stops them.

import { Matrix4, Vector3 } from 'three';
import { clamp } from '../core/maths';
import { regroup } from './breaking';
import type { Doors } from './doors';
import { fall, pushFree } from './falling';
import { cool } from './heat/hot';
import { FLUNG, remember } from './pieces';
import type { DoorPiece, Glazing, Panel } from './records';
import { hearKick } from './use';

const STICTION = 0.035; // rad/s: less than this starts no standing leaf, or whoever leans on it would wake it for good
const DRIVE = 60; // N m with which F turns a leaf: who stands in the way stops it
const CATCH = 0.1; // rad: so near to closed the latch draws it in,
const CAUGHT = 0.02; // rad, and takes hold
const HOLD_OFF = 0.6; // s after a push in which it swings through instead
const SLAM = 2; // rad/s
const BOUNCE = 0.22; // share of its speed off what stops it

// Bodies thrown against it, N s of one body part. A walker's knee gives 2.5 at 0.7 m/s.
const BREAKS_GLASS = 14;
const BREAKS_LEAF = 60;

const at = new Vector3();
const way = new Vector3();
const rides = new Matrix4();

export function step(D: Doors, h: number): void {
  remember(D);
  regroup(D);
  const { built, glazed } = D;
  for (let i = 0; i < built.length; i++) if (built[i].hot?.length) cool(built[i], h);
  for (let i = 0; i < glazed.length; i++) ride(D, glazed[i]);
  for (let i = 0; i < D.solid.length; i++) {
    const goes = move(D, D.solid[i], h);
    if (goes) i--; // the next one has taken its place
  }
  hearKick(D);
}

/** True when it is gone. */
function move(D: Doors, e: DoorPiece, h: number): boolean {
  if (e.fixed) return false;
  if (!e.free) swing(D, e, h);
  else if (fall(D, e, e.free, h)) return true;
  else if (!e.still || e.free.rest === 0) D._pose(e); // a push may have woken it
  return false;
}

/** A vehicle's panes move with it, and with its doors. While it stands nobody asks them. */
function ride(D: Doors, glazing: Glazing): void {
  const { car, panes, rode } = glazing;
  if (car.poses !== undefined && car.poses === rode) return;
  glazing.rode = car.poses;
  for (let i = 0; i < panes.length; i++) {
    const { ents, local } = panes[i];
    for (let k = 0; k < ents.length; k++) {
      const e = ents[k];
      if (!e.fixed || e.M.equals(rides.multiplyMatrices(car.mat, local))) continue;
      e.M.copy(rides);
      D._pose(e);
    }
  }
}

// ---- one leaf

function swing(D: Doors, e: DoorPiece, h: number): void {
  if (e.still && e.dL === 0 && e.target === null) return;
  takeImpulse(D, e);
  if (e.latched) {
    e.om = 0;
    D._pose(e);
    return;
  }
  if (e.target !== null) drive(e, e.target, h);
  if (e.openT > 0) e.openT -= h;
  const catches = e.openT <= 0 && D._canLatch(e);
  if (catches && Math.abs(e.th) < CATCH && !e.target) {
    e.om -= 70 * e.th * h;
    if (Math.abs(e.th) < CAUGHT && Math.abs(e.om) < 0.9) {
      latch(D, e, Math.abs(e.om));
      return;
    }
  }
  slowDown(e, h);
  const dir = Math.sign(e.om);
  if (Math.abs(e.om) < 0.05 || dir !== e.runDir) {
    e.runFrom = e.th;
    e.runDir = dir;
  }
  const before = e.th;
  e.th += e.om * h;
  if (catches && e.target === null && before !== 0 && before * e.th <= 0) {
    latch(D, e, Math.abs(e.om));
    return;
  }
  stopAtLimits(D, e);
  D._pose(e);
}

function takeImpulse(D: Doors, e: DoorPiece): void {
  const { dL } = e;
  e.dL = 0;
  if (dL === 0 || (e.latched && (Math.abs(dL) < e.sp.latchJ || D._lockedShut(e)))) return;
  const gain = dL / e.I;
  const stands = !e.latched && Math.abs(e.om) < 0.001 && e.target === null;
  if (stands && Math.abs(gain) < STICTION) return;
  if (e.latched) unlatch(D, e, false);
  e.om += gain;
}

function drive(e: DoorPiece, target: number, h: number): void {
  const error = target - e.th;
  e.om += (clamp((e.I * (40 * error - 9 * e.om)) / 6, -DRIVE, DRIVE) / e.I) * h;
  const held = rubs(e) / (40 / 6); // rad from the target where friction is the stronger
  if (Math.abs(error) < held + 0.002 && Math.abs(e.om) < 0.25) e.target = null;
}

/** rad/s2. On one hinge it drags on the floor. */
const rubs = ({ sag }: DoorPiece): number => (sag === 0 ? 0.25 : 2.5);

function slowDown(e: DoorPiece, h: number): void {
  e.om *= Math.exp(-e.sp.damp * (e.sag === 0 ? 1 : 4) * h);
  const friction = rubs(e) * h;
  e.om = Math.abs(e.om) <= friction ? 0 : e.om - friction * Math.sign(e.om);
}

function stopAtLimits(D: Doors, e: DoorPiece): void {
  const { lo, hi } = e.door;
  if (e.th <= hi && e.th >= lo) return;
  const into = e.th > hi ? e.om : -e.om;
  e.th = e.th > hi ? hi : lo;
  if (into <= 0) return;
  bang(D, e, into);
  e.om *= -BOUNCE;
}

/** Against a wall, with `om` rad/s. A leaf that F stops softly makes no sound. */
function bang(D: Doors, e: DoorPiece, om: number): void {
  const { audio, simTime } = D.game;
  const v = om * e.w;
  const E = 0.5 * e.I * om * om;
  if (v < 1.5 || Math.abs(e.th - e.runFrom) < 0.35 || E < 4) return;
  if ((e.target !== null && v < 2.6) || simTime - e.sndT < 0.2) return;
  e.sndT = simTime;
  audio.door('slam', e.handle, e.kind, Math.min(3, Math.sqrt(E / 4)));
}

// ---- the latch

function latch(D: Doors, e: DoorPiece, speed: number): void {
  e.th = e.om = 0;
  e.latched = true;
  e.target = null;
  D._pose(e);
  D.game.audio.door(speed > SLAM ? 'slam' : 'latch', e.handle, e.kind, speed);
}

export function unlatch(D: Doors, e: DoorPiece, quiet: boolean): void {
  e.openT = HOLD_OFF;
  if (!e.latched) return;
  e.latched = false;
  if (!quiet && e.door.lockHP > 0 && e.hasLock) D.game.audio.door('latch', e.handle, e.kind, 1);
}

// ---- pushes

export function impulse(
  D: Doors,
  e: Panel | null,
  x: number,
  y: number,
  z: number,
  jx: number,
  jy: number,
  jz: number,
  flings = true, // false: somebody walks into it
): void {
  if (!e || e.fixed) return;
  if (e.free) {
    pushFree(e, e.free, x, y, z, jx, jy, jz);
    return;
  }
  const { hinge, a0 } = e.door;
  if (!hinge) return;
  const a = a0 + e.th;
  const through = jx * Math.sin(a) + jz * Math.cos(a);
  if (Math.abs(through) > 0.0001) e.pushSide = Math.sign(through);
  const L = (z - hinge.z) * jx - (x - hinge.x) * jz;
  if (flings && Math.abs(L) >= FLUNG * e.I) e.flungT = D.game.simTime; // few bullets do
  // Kicks while the world is held would add up, and the leaf spin off when it goes on
  if (!D.game.freeze.on) e.dL += L;
  else if (Math.abs(L) > Math.abs(e.dL)) e.dL = L;
}

export function react(
  D: Doors,
  e: DoorPiece,
  x: number,
  y: number,
  z: number,
  jx: number,
  jy: number,
  jz: number,
): void {
  const J = Math.hypot(jx, jy, jz);
  impulse(D, e, x, y, z, jx, jy, jz, J > BREAKS_LEAF);
  const { simTime } = D.game;
  if (J < (e.glassFrac > 0.3 ? BREAKS_GLASS : BREAKS_LEAF) || simTime - e.reactT < 0.05) return;
  e.reactT = simTime;
  const { x: u, y: v } = at.set(x, y, z).applyMatrix4(e.inv);
  const cell = e.sheet.cellAt(u, v);
  way.set(jx, jy, jz).divideScalar(J);
  if (cell < 0 || e.sheet.owner[cell] !== e.pid) return;
  D._damageAt(e, cell, u, v, 2.5 * J * J, { blunt: true });
  D._queue(e.door, way, 1.5);
}
