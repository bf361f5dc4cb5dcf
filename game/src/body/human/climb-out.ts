// climb-out.ts: whether somebody who climbs out of the water has made it, is still at it, or gives up.

import type { Pool } from '../../world/course';
import { P } from '../skeleton/particles';
import type { Human } from './human';

const LADDER_TIME = 16; // s
const EDGE_TIME = 5; // s

export function climbOut(h: Human): void {
  const { swimmer } = h;
  const { x, y, z } = h.pelvis;
  const pool = h.world.nearestPool(x, z);
  const ashore = onLand(h, pool, x, y, z);
  const { ladder, lad } = swimmer;
  if (!ladder) {
    if (ashore && y > pool.lip - 0.1) {
      h.setState('fallen'); // lies at the edge and gets up from there
    } else if (h.stateT > EDGE_TIME) slideBack(h);
    return;
  }

  const chestY = h.rag.x[3 * P.CHEST + 1];
  const stuck = lad.phase === 0 && swimmer.climbT > 1.5 && chestY < pool.water - 0.35;
  if (ashore && y > ladder.lip + 0.55 && lad.phase === 2 && lad.u > 0.85) {
    h.setState(h.brain.knowsThreat && h.brain.fear > 0.3 ? 'flee' : 'calm');
    h.brain._lands = true;
    if (h.state === 'climb') h.setState('fallen');
  } else if (stuck || h.stateT > LADDER_TIME) {
    lad.on = false;
    slideBack(h);
  }
}

function slideBack(h: Human): void {
  h.brain.stamina = Math.max(0, h.brain.stamina - 0.3);
  h.setState('cling');
}

/** m outside the pool, negative inside. */
const outside = (pool: Pool, x: number, z: number): number =>
  Math.max(pool.x0 - x, x - pool.x1, pool.z0 - z, z - pool.z1);

function onLand(h: Human, pool: Pool, x: number, y: number, z: number): boolean {
  const out = outside(pool, x, z);
  if (out > 0.04) return true;
  if (h.world.groundAt(x, z, y + 0.3) > pool.water + 0.5) return true; // a pier
  const chest = 3 * P.CHEST;
  const chestOut = outside(pool, h.rag.x[chest], h.rag.x[chest + 2]);
  return chestOut > 0.4 && out > -0.15 && y > pool.lip + 0.08;
}
