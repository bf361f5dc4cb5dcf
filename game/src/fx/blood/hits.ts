// hits.ts: what a blow leaves behind at once: spatter from a shot body, the spray of a cut, holes, pits and scorches in
// walls, and what the mop takes away again.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import type { ShotFx } from '../../body/creature/shots';
import type { Wound } from '../../body/creature/wounds';
import { DROP } from '../../body/health/fluids';
import { S } from '../../core/settings';
import type { Mover } from '../../world/movers';
import { BR } from '../paint/brushes';
import type { BloodFX } from './blood-fx';
import { anyWay, rnd } from './chances';
import { decalBasis, isWall } from './landing';
import { ANY_FACE, ANY_WAY, mark, markMover, UP } from './mark';

const way = new Vector3();
const at = new Vector3();
const normal = new Vector3();

// ---- bodies

const FRAGMENT = 0.35; // x a bullet's drops

/** Mist flies back from where it went in; mist, drops and heavy gobs follow it out. */
export function bulletWound(fx: BloodFX, shot: ShotFx, dir: Vector3): void {
  const { entry, entryN, exit, head, frag } = shot;
  const some = (count: number) => Math.round((frag ? FRAGMENT : 1) * count);
  if (entry) {
    way.copy(entryN).multiplyScalar(0.6).sub(dir).normalize();
    fx.spray(entry, way, some(head ? 16 : 9), 0.8, 3.2, 0.5, 0.0008, 0.0025, -1);
  }
  if (!exit) return;
  fx.spray(exit, dir, some(head ? 110 : 55), 3.5, 12, head ? 0.4 : 0.3, 0.0008, 0.0035, -1.2);
  fx.spray(exit, dir, some(head ? 30 : 14), 2, 7, 0.5, 0.0025, 0.0055, -1.5);
  fx.spray(exit, dir, some(head ? 10 : 4), 1.2, 4, 0.6, 0.005, 0.009, head ? 1.1 : 0.7);
  if (!frag) backdrop(fx, exit, dir, head ? 2.2 : 1);
}

const BEHIND = 2.5; // m

const streak = new Vector3();
const X = new Vector3();
const Y = new Vector3();
const spot = new Vector3();

/**
 * The fine cloud on what stands behind: it would take too many drops. It widens and fades with the distance, and a
 * slanted surface stretches it. k: strength.
 */
function backdrop(fx: BloodFX, o: Vector3, dir: Vector3, k: number): void {
  if (!S.fx.blood) return;
  const { world, surf } = fx;
  const t = world.raycast(o.x, o.y, o.z, dir.x, dir.y, dir.z, BEHIND, normal);
  if (!(t < BEHIND) || fx.isScreened?.(o, dir, t)) return;
  at.copy(o).addScaledVector(dir, t);
  const face = surf.faceAt(at.x, at.y, at.z, normal.x, normal.y, normal.z);
  if (face < 0) return;
  const square = Math.max(0.25, -dir.dot(normal));
  const stretch = Math.min(2.5, 1 / square);
  const wide = (0.08 + 0.2 * t) * Math.sqrt(k);
  const fade = Math.max(0.35, 1 - t / 3);
  streak.copy(dir).addScaledVector(normal, square);
  mark(surf, face, BR.MIST, at, normal, streak, wide * stretch, wide, 0.9 * fade);
  mark(surf, face, BR.MIST, at, normal, streak, 0.5 * wide * stretch, 0.5 * wide, 0.8 * fade);
  decalBasis(normal, X, Y);
  for (let i = 0; i < 6 + 5 * k; i++) {
    const a = anyWay();
    const r = 0.8 * wide * Math.sqrt(rnd());
    spot.copy(at);
    spot.addScaledVector(X, r * Math.cos(a)).addScaledVector(Y, r * Math.sin(a));
    const s = (0.002 + 0.005 * rnd()) * (0.6 + 0.4 * fade);
    const tail = stretch > 1.4 ? 0.4 * stretch : 0;
    const long = s * Math.min(3, stretch);
    mark(
      surf,
      face,
      BR.DROP,
      spot,
      normal,
      streak,
      long,
      s,
      0.45 + 0.4 * rnd(),
      rnd(),
      0.25 * rnd(),
      tail,
      0.3,
    );
    if (i < 1 + k && isWall(normal)) fx._wallFeed(spot, (0.2 + 0.7 * rnd()) * k, normal);
  }
}

/** The vessels of a fresh cut have not drawn together yet: the stump sprays wide, the piece less. */
export function severSpray(fx: BloodFX, c: Creature, stump: Wound, piece: Wound): void {
  if (!S.fx.blood) return;
  const own = c.id + 1;
  c.woundWorld(stump, at);
  c.woundNormal(stump, normal);
  fx.spray(at, normal, 80, 1.2, 5.5, 0.75, 0.0015, 0.006, 0.5, DROP.ARTERIAL, own);
  fx.spray(at, normal, 24, 0.4, 1.5, 0.9, 0.004, 0.01, 1.2, DROP.ARTERIAL, own);
  c.woundWorld(piece, at);
  c.woundNormal(piece, normal);
  fx.spray(at, normal, 40, 0.6, 3.5, 0.8, 0.0015, 0.005, 0.4, DROP.ARTERIAL, own);
}

// ---- walls and floors, whether blood is shown or not

export function bulletImpact(fx: BloodFX, p: Vector3, n: Vector3, dir: Vector3): void {
  mark(fx.surf, ANY_FACE, BR.HOLE, p, n, ANY_WAY, 0.0055, 0.0055, 1);
  throwDust(fx, p, n, dir, 9, 0.6, 2.4, 0.55, 0.012);
}

export function fragImpact(fx: BloodFX, p: Vector3, n: Vector3, dir: Vector3): void {
  const s = 0.004 + 0.005 * rnd();
  mark(fx.surf, ANY_FACE, BR.HOLE, p, n, ANY_WAY, s, s * (0.6 + 0.4 * rnd()), 0.8);
  if (rnd() < 0.35) throwDust(fx, p, n, dir, 3, 0.5, 2, 0.6, 0.01);
}

const OFF_WALL = 0.002; // m: a grain that starts on the surface would count as inside, and end at once

function throwDust(
  fx: BloodFX,
  p: Vector3,
  n: Vector3,
  dir: Vector3,
  count: number,
  vMin: number,
  vMax: number,
  spread: number,
  sMax: number,
): void {
  way.copy(n).multiplyScalar(0.8).addScaledVector(dir, -0.3).normalize();
  spot.copy(p).addScaledVector(n, OFF_WALL);
  fx.spray(spot, way, count, vMin, vMax, spread, 0.004, sMax, 0, DROP.DUST);
}

/** An explosion near a surface, r in m. `on`: the machine that it belongs to. */
export function scorch({ surf }: BloodFX, p: Vector3, n: Vector3, r: number, on: Mover | null): void {
  const soot = (wide: number, amount: number, rays: number) =>
    on
      ? markMover(surf, on, BR.SOOT, p, n, wide, amount, rays)
      : mark(surf, ANY_FACE, BR.SOOT, p, n, ANY_WAY, wide, wide, amount, rnd(), rays);
  soot(1.6 * r, 0.45, 0.7);
  soot(r, 0.75, 0.3);
}

const LICKS = 12;

/**
 * Burning fuel blackens what it lies on. Beyond that its flames leave what they have only licked grey: to all sides on a
 * floor, and up a wall, the fainter the farther.
 */
export function burnMark({ surf }: BloodFX, p: Vector3, n: Vector3, r: number): void {
  const wall = isWall(n);
  const core = wall ? 0.8 * r : r;
  mark(surf, ANY_FACE, BR.SOOT, p, n, ANY_WAY, 1.1 * core, 0.9 * core, 0.55);
  decalBasis(n, X, Y);
  for (let i = 0; i < LICKS; i++) {
    const far = (i + rnd()) / LICKS;
    const a = 2.4 * i; // the golden angle: no two beside each other
    const up = wall ? 2.8 * far - 0.3 : (0.5 + 0.5 * far) * Math.cos(a);
    const aside = wall ? (rnd() - 0.5) * (1.5 - 0.7 * far) : (0.5 + 0.5 * far) * Math.sin(a);
    spot
      .copy(p)
      .addScaledVector(X, up * r)
      .addScaledVector(Y, aside * r);
    const wide = r * (0.25 + 0.35 * rnd());
    const long = wide * (wall ? 1.6 + rnd() : 1 + 0.5 * rnd());
    mark(surf, ANY_FACE, BR.SOOT, spot, n, wall ? UP : ANY_WAY, long, wide, 0.4 - 0.25 * far);
  }
}

// ---- the mop

const LEVEL = 0.08; // m

/** Keeps what was wiped from growing back. */
export function stopUnderMop(
  fx: BloodFX,
  x: number,
  y: number,
  z: number,
  onFloor: boolean,
  R: number,
  k: number,
): void {
  if (onFloor) dryPools(fx, x, y, z, R, k);
  else {
    for (const run of fx.runs) {
      if (run.done || Math.abs(run.x - x) > R || Math.abs(run.z - z) > R) continue;
      if (y > run.y + R || y < run.y - run.len - R) continue;
      run.done = true;
      run.max = run.len;
    }
  }
}

function dryPools({ pools }: BloodFX, x: number, y: number, z: number, R: number, k: number): void {
  for (let i = pools.length - 1; i >= 0; i--) {
    const pool = pools[i];
    const d = Math.hypot(pool.x - x, pool.z - z);
    if (Math.abs(pool.y - y) > LEVEL || d > R + pool.r) continue;
    if (d + 0.5 * pool.r < R) pools.splice(i, 1);
    else {
      pool.vol *= Math.exp(-0.5 * k);
      pool.volMax = pool.vol;
      pool.born = Number.NEGATIVE_INFINITY; // not painted again before it is fed
      pool.rests = false;
    }
  }
}
