// water-exits.ts: which way out of the water a swimmer heads for: an edge, a ladder, or the slope where people wade in. Who
// is hunted takes one far from the threat.

import { Vector3 } from 'three';
import { clamp, clamp01, flat } from '../../core/maths';
import type { Pool, PoolLadder } from '../../world/course';
import { P } from '../skeleton/particles';
import type { Brain } from './brain';

/** One record for all: the next search overwrites it. */
export interface WaterExit {
  x: number;
  z: number;
  cost: number; // m
  ladder: PoolLadder | null;
}

const exit: WaterExit = { x: 0, z: 0, cost: 0, ladder: null };

const STAYS = 1.5; // m by which another ladder must be nearer
const OUT = 0.5; // m before a ladder
const WADES = 0.4; // of the slope: about waist deep
const CRAWLS = 0.15; // who can't stand must get further up
const PIERS = 0.5; // s between two looks for what stands in the way

export function chooseExit(b: Brain, dt: number, pool: Pool, px: number, pz: number): WaterExit {
  exit.x = px; // where there is none, it stays
  exit.z = pz;
  exit.cost = Number.POSITIVE_INFINITY;
  exit.ladder = null;
  if (pool.ladders) {
    for (const ladder of pool.ladders) {
      const { x, z, dx, dz } = ladder;
      const cost = costOf(b, x, z, px, pz) - (ladder === b._ladder ? STAYS : 0);
      offer(x - OUT * dx, z - OUT * dz, cost, ladder);
    }
  } else edges(b, pool, px, pz);
  if (pool.ramp) slope(b, dt, pool, px, pz);
  b._ladder = exit.ladder;
  return exit;
}

function offer(x: number, z: number, cost: number, ladder: PoolLadder | null): void {
  if (cost >= exit.cost) return;
  exit.x = x;
  exit.z = z;
  exit.cost = cost;
  exit.ladder = ladder;
}

/** Four points on each side. */
function edges(b: Brain, { x0, x1, z0, z1 }: Pool, px: number, pz: number): void {
  for (let t = 0.125; t < 1; t += 0.25) {
    const x = x0 + t * (x1 - x0);
    const z = z0 + t * (z1 - z0);
    offer(x0, z, costOf(b, x0, z, px, pz), null);
    offer(x1, z, costOf(b, x1, z, px, pz), null);
    offer(x, z0, costOf(b, x, z0, px, pz), null);
    offer(x, z1, costOf(b, x, z1, px, pz), null);
  }
}

const normal = new Vector3();

function slope(b: Brain, dt: number, pool: Pool, px: number, pz: number): void {
  const { ramp } = pool;
  if (!ramp) return;
  const up = b.canStand() ? WADES : CRAWLS;
  const x = ramp.x0 + up * (ramp.x1 - ramp.x0);
  const z = clamp(pz, (ramp.z0 ?? pool.z0) + 0.6, (ramp.z1 ?? pool.z1) - 0.6);
  const far = flat(x - px, z - pz);
  b._rampT -= dt;
  if (b._rampT <= 0) {
    b._rampT = PIERS;
    const y = pool.water + 0.15;
    const d = far || 1;
    b._rampOK = b.h.world.raycast(px, y, pz, (x - px) / d, 0, (z - pz) / d, far, normal) >= far - 0.05;
  }
  if (b._rampOK) offer(x, z, 0.6 * far + danger(b, x, z, px, pz), null);
}

const costOf = (b: Brain, x: number, z: number, px: number, pz: number): number =>
  flat(x - px, z - pz) + danger(b, x, z, px, pz);

/** m that a way out is worth less for lying near the threat, or toward it. */
function danger({ knowsThreat, fear, threat }: Brain, x: number, z: number, px: number, pz: number): number {
  if (!knowsThreat) return 0;
  const near = Math.max(0, 1 - flat(x - threat.x, z - threat.z) / 30);
  const ex = x - px;
  const ez = z - pz;
  const tx = threat.x - px;
  const tz = threat.z - pz;
  const toward = (ex * tx + ez * tz) / (flat(ex, ez) * flat(tx, tz) || 1);
  return clamp01(fear) * (26 * near + 6 * Math.max(0, toward));
}

const REACHES = [P.CHEST, P.HAND_L, P.HAND_R, P.HEAD];

/** m to what the hands can hold on to: the pool's edge, but where there are ladders, only those. */
export function toHold({ h, _ladder }: Brain, pool: Pool): number {
  const { x } = h.rag;
  if (pool.ladders) {
    if (!_ladder) return Number.POSITIVE_INFINITY;
    return flat(x[3 * P.CHEST] - _ladder.x, x[3 * P.CHEST + 2] - _ladder.z) - 0.25;
  }
  let nearest = Number.POSITIVE_INFINITY;
  for (const i of REACHES) nearest = Math.min(nearest, toSide(pool, x[3 * i], x[3 * i + 2]));
  return nearest;
}

const toSide = ({ x0, x1, z0, z1 }: Pool, x: number, z: number): number =>
  Math.min(x - x0, x1 - x, z - z0, z1 - z);

/** Writes the direction out over the nearest side. */
export function nearestSide({ x0, x1, z0, z1 }: Pool, x: number, z: number, out: Vector3): void {
  const best = Math.min(x - x0, x1 - x, z - z0, z1 - z);
  if (best === x - x0) out.set(-1, 0, 0);
  else if (best === x1 - x) out.set(1, 0, 0);
  else if (best === z - z0) out.set(0, 0, -1);
  else out.set(0, 0, 1);
}
