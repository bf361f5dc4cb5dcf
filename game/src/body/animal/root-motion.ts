// root-motion.ts: the point on the ground that the gait builds its pose over. It follows the mind's wish and the ground, and
// after physics the real loins: so a pushed or dragged body makes catch-up steps.

import { Vector3 } from 'three';
import { clamp, flat, setXYZ, wrapPi } from '../../core/maths';
import type { World } from '../../world/world';
import type { Animal } from './animal';
import type { QuadLoco } from './gait/quad-loco';
import { Q } from './quadruped/particles';
import { HURRIES } from './states';

const STEP = 0.45; // x the height, of what it steps onto
const DROP_STEP = 0.45; // m, deepest that it steps down
export const DROP_MAX = 1.9; // x the height, deepest that it jumps down by itself
const G = 9.8; // m/s2

export function moveRoot(a: Animal, dt: number): void {
  const { loco, world } = a;
  const { root, vel, Z } = loco;
  a._reels = Math.max(0, a._reels - dt);
  turn(a, dt);
  accelerate(a, dt);
  const { x, z } = root;
  root.x += vel.x * dt;
  root.z += vel.z * dt;
  if (keepOutOfWalls(a)) {
    const rate = 1 / Math.max(dt, 0.0001);
    vel.x = (vel.x + (root.x - x) * rate) / 2;
    vel.z = (vel.z + (root.z - z) * rate) / 2;
  }

  const ground = world.footingAt(root.x, root.z, root.y + 0.4);
  const drop = root.y - ground;
  const jumps = a._dropV > 0;
  const tooDeep = drop > DROP_MAX * Z.H || a.possessed || world.inHole(root.x, root.z);
  if (!jumps && drop > DROP_STEP && tooDeep) {
    // The root stays at the edge, the body goes over it.
    root.x = x;
    root.z = z;
    vel.multiplyScalar(0.5);
    a.setState('fallen');
  } else if (jumps || drop > DROP_STEP) {
    a._dropV += G * dt;
    loco.drop(a._dropV * dt);
    if (root.y > ground) return;
    root.y = ground;
    a._dropV = 0;
  } else root.y += clamp(-drop, -2 * dt, 2.5 * dt);
}

const ahead = new Vector3();
const HEAD = 0.8; // x the height, over which a box is in the head's way

/** Also with shoulders and head, which are far ahead of the root. True when something pushed. */
function keepOutOfWalls({ def, loco, possessed, world }: Animal): boolean {
  const { root, Z } = loco;
  const loins = world.pushCircle(root, def.bodyR, root.y + STEP * Z.H, !possessed);
  const shoulders = pushAhead(loco, world, false);
  return pushAhead(loco, world, true) || shoulders || loins;
}

/** With the head, or with the shoulders. */
function pushAhead({ def, heading, root, Z, _frontGround }: QuadLoco, world: World, head: boolean): boolean {
  const d = head ? 0.5 * Z.len + 0.08 * Z.H + 0.85 * Z.neck : 0.5 * Z.len;
  const r = head ? 1.5 * Z.hs : 0.7 * def.bodyR;
  const over = _frontGround + (head ? HEAD : STEP) * Z.H;
  const x = root.x + d * Math.sin(heading);
  const z = root.z + d * Math.cos(heading);
  setXYZ(ahead, x, root.y, z);
  if (!world.pushCircle(ahead, r, over, false)) return false;
  root.x += ahead.x - x;
  root.z += ahead.z - z;
  return true;
}

const GOES = 0.2; // m/s
const CATCHES = 3; // x the root of the height, m/s2, of a body that reels

/** Legs carry a body ahead: it turns before it runs the other way. */
function accelerate({ loco, state, want, _reels }: Animal, dt: number): void {
  const { heading, vel, Z } = loco;
  const most = (_reels > 0 ? CATCHES : HURRIES.has(state) ? 9 : 4) * Math.sqrt(Z.H) * dt;
  let wx = want.x;
  let wz = want.z;
  const speed = flat(wx, wz);
  if (speed > GOES) {
    const off = wrapPi(Math.atan2(wx, wz) - heading);
    const way = heading + clamp(off, -ASIDE, ASIDE);
    const share = clamp(1.25 - Math.abs(off) / 1.6, 0.12, 1);
    wx = speed * share * Math.sin(way);
    wz = speed * share * Math.cos(way);
  }
  const dx = wx - vel.x;
  const dz = wz - vel.z;
  const share = Math.min(1, most / Math.max(1e-6, flat(dx, dz)));
  vel.x += dx * share;
  vel.z += dz * share;
}

const ASIDE = 0.35; // rad, that a body goes beside where it faces
const SPINS = 10; // rad/s2
const PUSHES = 9; // x the root of the height, m/s2, sideways

function turn(a: Animal, dt: number): void {
  const { loco, want } = a;
  const { vel, Z } = loco;
  const speed = flat(vel.x, vel.z);
  let to = loco.heading;
  if (a._reels > 0) a.face = null;
  else if (flat(want.x, want.z) > GOES) to = Math.atan2(want.x, want.z);
  else if (speed > GOES) to = Math.atan2(vel.x, vel.z);
  else if (a.face !== null) to = a.face;
  a.face = null;
  const off = wrapPi(to - loco.heading);
  // As fast as the paws can follow: on the spot those of a large animal have further to go, and at speed none turns sharper
  // than its paws can push it round.
  const rootH = Math.sqrt(Z.H);
  const most = Math.min(2.1 / rootH, (PUSHES * rootH) / Math.max(0.1, speed));
  const wanted = clamp(4 * off, -most, most);
  loco.turn += clamp(wanted - loco.turn, -SPINS * dt, SPINS * dt);
  if (Math.abs(loco.turn) < 1e-3) loco.turn = 0;
  loco.heading += loco.turn * dt;
}

/** After physics: m of free play between the loins and their target, then the root goes along. */
export function followLoins(a: Animal): void {
  const { loco, prevT, rag } = a;
  a.balanceErr = 0;
  if (loco.mode !== 'stand' || !a._moved) return;
  const o = 3 * Q.LUMBAR;
  const dx = rag.x[o] - prevT[o];
  const dz = rag.x[o + 2] - prevT[o + 2];
  const d = flat(dx, dz);
  a.balanceErr = d;
  const excess = d - (0.08 * loco.Z.H) / 0.56;
  if (excess <= 0) return;
  loco.root.x += (dx / d) * excess;
  loco.root.z += (dz / d) * excess;
}
