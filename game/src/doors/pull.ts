// pull.ts: the drag tool on a leaf. It swings the leaf on its hinges, and tears at them where the leaf can't follow.

import { Vector3 } from 'three';
import { clamp01 } from '../core/maths';
import { uniform } from '../core/random';
import type { Doors } from './doors';
import { heedSlam } from './pieces';
import type { DoorPiece, Panel } from './records';

const SPRING = 900; // N/m
const DAMPING = 90; // N s/m
const MOST = { loose: 700, hinged: 520 }; // N
const HEAVY = 15; // kg from which it is pulled in full: a splinter would fly off

export const TEAR = 3000; // N/m, on the hinges
const HOLDS = { steel: 4200, other: 1700 }; // N that hinges bear for ever
const WEAR = 0.045; // hit points per N s above that
const END = 0.03; // rad from the end of its way

const grip = new Vector3(); // returned
const F = new Vector3();
const vel = new Vector3();

export function pull(D: Doors, e: Panel, lp: Vector3, target: Vector3, dt: number, power: number): Vector3 {
  grip.copy(lp).applyMatrix4(e.M);
  if (dt <= 0 || e.fixed || e.removed) return grip;
  const { hinge } = e.door;
  if (!e.free) {
    if (power > 0) tear(D, e, target, dt, power);
    if (e.removed || D._lockedShut(e)) return grip;
  }
  D.pointVel(e, grip, vel);
  F.subVectors(target, grip).multiplyScalar(SPRING).addScaledVector(vel, -DAMPING);
  F.clampLength(0, e.free ? MOST.loose : MOST.hinged).multiplyScalar(Math.min(1, e.mass / HEAVY));
  if (e.free) {
    e.free.rest = 0;
    F.multiplyScalar(dt);
    D.impulse(e, grip.x, grip.y, grip.z, F.x, F.y, F.z);
  } else if (hinge) {
    D._unlatch(e);
    e.target = null;
    wake(e);
    const gain = (((grip.z - hinge.z) * F.x - (grip.x - hinge.x) * F.z) * dt) / e.I;
    e.om += gain;
    heedSlam(D, e, Math.sign(gain));
  }
  return grip;
}

/** Its next substep moves it, and what sleeps against it. */
export function wake(e: DoorPiece): void {
  e.still = false;
  for (const m of e.movers) m.still = false;
}

function tear(D: Doors, e: DoorPiece, target: Vector3, dt: number, power: number): void {
  const { door, hingeMask } = e;
  const { hinge, home } = door;
  if (!hinge || hingeMask === 0) return;
  F.subVectors(target, grip).multiplyScalar(TEAR).clampLength(0, power);
  const rx = grip.x - hinge.x;
  const rz = grip.z - hinge.z;
  const along = (rz * F.x - rx * F.z) / Math.max(0.01, Math.hypot(rx, rz)); // what it takes by turning
  const steel = e.kind === 'steel';
  const locked = D._lockedShut(e) || (steel && e.latched);
  const ends = (along > 0 && e.th > door.hi - END) || (along < 0 && e.th < door.lo + END);
  const all = F.lengthSq();
  const resisted = Math.sqrt(locked || ends ? all : Math.max(0, all - along * along));
  const excess = resisted - (steel ? HOLDS.steel : HOLDS.other);
  if (excess <= 0) return;
  const wear = excess * WEAR * dt;
  const up = clamp01((grip.y - hinge.y) / Math.max(0.5, home.h));
  if (locked && door.lockHP > 0) D.damage(e, 2, wear);
  D.damage(e, 1, wear * (0.3 + 0.7 * up));
  D.damage(e, 0, wear * (0.3 + 0.7 * (1 - up)));
  door.wrench -= dt;
  if (door.wrench > 0) return;
  door.wrench = uniform(0.35, 0.65);
  D.game.audio.door('rattle', e.handle, e.kind, 0.5);
}
