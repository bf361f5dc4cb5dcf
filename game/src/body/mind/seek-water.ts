// seek-water.ts: a burning person or animal looks for a pool and jumps in.

import { Vector3 } from 'three';
import { clamp, flat } from '../../core/maths';
import { S } from '../../core/settings';
import type { Creature } from '../creature/creature';

/** A jump into the water. One record for all: the next search overwrites it. */
export interface WaterTarget {
  ex: number; // where it takes off
  ez: number;
  ix: number; // where it lands
  iz: number;
  d: number; // m to the edge
}

const FAR = 25; // m
const BY_HEART = 10; // m, within which it needs no sight of the water
const TAKE_OFF = 0.45; // m before the edge
const LANDING = 0.9; // m behind it
const SIDE_GAP = 0.4; // m from the pool's sides

const target: WaterTarget = { ex: 0, ez: 0, ix: 0, iz: 0, d: 0 };
const normal = new Vector3();

export function waterTarget({ world }: Creature, pos: Vector3): WaterTarget | null {
  const pool = world.nearestPool(pos.x, pos.z);
  const bx = clamp(pos.x, pool.x0, pool.x1);
  const bz = clamp(pos.z, pool.z0, pool.z1);
  const d = flat(pos.x - bx, pos.z - bz);
  if (d < 0.001 || d > FAR) return null;
  const nx = (pos.x - bx) / d;
  const nz = (pos.z - bz) / d;
  target.ex = bx + TAKE_OFF * nx;
  target.ez = bz + TAKE_OFF * nz;
  if (d > BY_HEART) {
    const y = pos.y + 1.1;
    if (world.segment(pos.x, y, pos.z, target.ex, y, target.ez, normal) <= 1) return null;
  }
  target.ix = clamp(bx - LANDING * nx, pool.x0 + SIDE_GAP, pool.x1 - SIDE_GAP);
  target.iz = clamp(bz - LANDING * nz, pool.z0 + SIDE_GAP, pool.z1 - SIDE_GAP);
  target.d = d;
  return target;
}

const FORWARD = 2.6; // m/s
const UP = 1.8; // m/s

/** Throws the whole body toward the point in the water. */
export function diveIn(c: Creature, ix: number, iz: number): void {
  const { rag, def } = c;
  const dx = ix - rag.x[3 * def.ROOT];
  const dz = iz - rag.x[3 * def.ROOT + 2];
  const k = FORWARD / (flat(dx, dz) || 1);
  c.setState('fallen');
  const step = 1 / S.sim.physicsHz;
  for (let i = 0; i < def.NP; i++) {
    if (rag.attached[i]) continue; // moves with its bone
    const m = def.MASS[i];
    rag.impulse(i, m * k * dx, m * UP, m * k * dz, step);
  }
  rag.wake();
}
