// wading.ts: people in water where they can stand. They find their feet and walk up the slope to the shore; the grid of ways
// takes pools for closed, so that nothing else would lead them out.

import { clamp, clamp01 } from '../../core/maths';
import { S } from '../../core/settings';
import type { Pool } from '../../world/course';
import type { Human } from '../human/human';
import type { Brain } from './brain';
import { lookAt } from './looking';
import { WATER } from './tables';

const ASHORE = 0.9; // m past the water's edge, from where the ways lead on
const BUOYED = 0.5; // m of water that carry enough to rise at once
const WADE = 0.85; // m/s in deep water at ease

/** True when it took the frame. */
export function wade(b: Brain, dt: number): boolean {
  const { h } = b;
  const { phys, world } = h;
  phys.hold = phys.mouthUnder && phys.conscious > 0.4; // who comes up breathes
  const { x, y, z } = h.pelvis;
  const pool = slopeAt(h, x, z, b._wades ? ASHORE : 0);
  b._wades = pool !== null;
  const depth = pool ? pool.water - world.groundAt(x, z, Math.min(y, pool.water)) : 0;
  if (WATER.has(h.state)) {
    if (h.onBus) h.setState('getup');
    else if (depth > 0 && b.canStand()) findFeet(b);
    else h.setState('fallen');
    return true;
  }
  if (h.onBus) return b._busWalk(dt);
  if (h.possessed || h.pinned || h.grabbed) return false;
  if (!pool) return b._lands && leavePier(b, x, z);
  if (h.state === 'fallen') return riseInWater(b, depth);
  if (h.state === 'crawl') {
    b._crawl(dt);
    if (h.loco.mode === 'crawl') toShore(h, pool, z, 1);
    return true;
  }
  if (h.loco.mode !== 'stand' || h.state === 'burning') return false;
  const deep = clamp01(depth / 1.1);
  if (deep > 0.3) b.fallAcc = 0; // the water holds it up
  const hurry = b.knowsThreat ? clamp01(b.fear) : 0;
  toShore(h, pool, z, (1 - deep) * (S.body.walkSpeed + 1.8 * hurry) + deep * (WADE + 0.4 * hurry));
  if (deep > 0.4) h.loco.armMode[0] = h.loco.armMode[1] = 'balance';
  return true;
}

const FROM_EDGE = 1; // m: bollards stand nearer to it
const AHEAD = 0.7; // m

/** From the ladder back to the land, along the middle of the pier: the grid of ways has no piers. */
function leavePier(b: Brain, x: number, z: number): boolean {
  const { h } = b;
  const { world, loco } = h;
  b._lands = world.inHole(x, z);
  if (!b._lands || loco.mode !== 'stand') return false;
  const { x0 } = world.nearestPool(x, z);
  const top = world.groundAt(x, z, loco.root.y + AHEAD);
  const isPier = (px: number, pz: number) => Math.abs(world.groundAt(px, pz, top + 0.1) - top) < 0.2;
  const aside = Number(!isPier(x, z - FROM_EDGE)) - Number(!isPier(x, z + FROM_EDGE));
  const ahead = aside === 0 && isPier(x - AHEAD, z) ? -1 : 0;
  const pace = S.body.walkSpeed + (b.knowsThreat ? 1.8 * clamp01(b.fear) : 0);
  h.want.set(ahead * pace, 0, aside * pace);
  lookAt(b, aside === 0 ? x0 - 2 : x, 1.4, z + 2 * aside);
  return true;
}

/** The pool on whose slope this point lies, with so many m of its shore. */
function slopeAt({ world }: Human, x: number, z: number, shore: number): Pool | null {
  const pool = world.nearestPool(x, z);
  const { ramp, x0, x1, z0, z1 } = pool;
  if (!ramp || x < x0 - shore || x > x1) return null;
  return z > (ramp.z0 ?? z0) && z < (ramp.z1 ?? z1) ? pool : null;
}

function findFeet(b: Brain): void {
  b.fallAcc = b.lag = b.attempts = 0;
  b.h.setState(b.knowsThreat && b.fear > 0.35 ? 'flee' : 'calm');
}

/** Nobody awake stays lying with the face under water. */
function riseInWater(b: Brain, depth: number): boolean {
  const { h } = b;
  if (depth <= 0 || h.stateT < 0.3 || h.tazed > 0.02) return false;
  if (b.canStand()) {
    if (depth > BUOYED) findFeet(b);
    else if (h.phys.mouthUnder) h.setState('getup');
    else return false;
  } else if (b.canCrawl()) {
    h.crawlStyle = 'prone';
    h.setState('crawl');
  } else return false;
  return true;
}

function toShore(h: Human, pool: Pool, z: number, pace: number): void {
  const { ramp, x0, z0, z1 } = pool;
  const aside = clamp(z, (ramp?.z0 ?? z0) + 0.6, (ramp?.z1 ?? z1) - 0.6) - z;
  const ahead = x0 - 2 - h.loco.root.x;
  const d = Math.hypot(ahead, aside) || 1;
  h.want.set((ahead / d) * pace, 0, (aside / d) * pace);
  lookAt(h.brain, x0 - 2, 1.4, z + aside);
}
