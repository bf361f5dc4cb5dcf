// rest.ts: what a step meant for the body, whichever solver made it: whether its numbers are sound, whether it landed, what
// moved or carried it, and whether it comes to rest and sleeps.

import { pull } from '../../core/gravity';
import type { Particle } from '../shape/body-def';
import { AIRBORNE, SETTLED } from './constants';
import { seen } from './integrate';
import { isSinking } from './loose';
import type { Ragdoll } from './ragdoll';

/** True when every coordinate is a number; else the body is back where the step began, at rest. */
export function finite(r: Ragdoll): boolean {
  const { x, px, _safe } = r;
  if (Number.isFinite(sumOf(x) + sumOf(px))) return true; // a single bad number spoils it
  x.set(_safe);
  px.set(_safe);
  if (r.nanCount === 0) console.warn('ragdoll: 數值爆掉，退回上一步', r.owner?.id);
  r.nanCount++;
  return false;
}

/** Of points: each axis has a sum of its own, since an addition has to wait for the one before it. */
export function sumOf(points: Float32Array): number {
  let x = 0;
  let y = 0;
  let z = 0;
  for (let o = 0; o < points.length; o += 3) {
    x += points[o];
    y += points[o + 1];
    z += points[o + 2];
  }
  return x + y + z;
}

const HARD_FALL = -4; // m/s

/**
 * A landing: most of the fall speed is lost at once. Sliding down a wall or into water is none. The peak counts before a
 * slow body forgets it: who lands flat stops within one step.
 */
export function judgeFall(r: Ragdoll, h: number): void {
  if (r.wet > 0) {
    r._peakVy = 0;
    return;
  }
  const vy = sinkSpeed(r);
  if (vy < r._peakVy) {
    r._peakVy = vy;
    r._peakT = 0;
  } else if (vy < 0.85 * r._peakVy) {
    r._peakT = 0;
  } else {
    r._peakT += h;
  }
  const landed = r._peakVy < HARD_FALL && vy > 0.3 * r._peakVy;
  if (landed && r._peakT < 0.12) r.fallImpact = Math.max(r.fallImpact, -r._peakVy);
  if (landed || vy > -0.5) r._peakVy = 0;
}

/** Vertical velocity of the main body's centre of mass, m/s. */
function sinkSpeed({ x, px, detached, def, _ih }: Ragdoll): number {
  let m = 0;
  let moved = 0;
  for (let i = 0, o = 1; i < def.NP; i++, o += 3) {
    if (detached[i]) continue;
    m += def.MASS[i];
    moved += def.MASS[i] * (x[o] - px[o]);
  }
  return (moved / m) * _ih;
}

const FLOOR = 0.5; // least height of the normal of what carries a body
const RESTS = 0.4 ** 2; // (m/s)2 of something that moves, below which it carries like the ground

/** By a fallen door, or a parked car: muscles have something to push against. */
function isCarried(r: Ragdoll): boolean {
  if (!r.mvHit) return false;
  for (let i = 0; i < r.mvHit.length; i++) if (standsOnMover(r, i)) return true;
  return false;
}

/** By that alone: the ground would hold it better. */
export function liesOnMover(r: Ragdoll): boolean {
  for (let i = 0; i < r.contact.length; i++) if (r.contact[i] > 0) return false;
  return isCarried(r);
}

/** Whether a particle pressed on something like that in the last step. */
export function standsOnMover({ mvHit, mvN, world }: Ragdoll, i: Particle): boolean {
  if (!mvHit || !mvN || mvHit[i] === 0 || mvN[3 * i + 1] < FLOOR) return false;
  return world.movers.list[mvHit[i] - 1].vel.lengthSq() < RESTS;
}

/** Whether nobody can get up there: nothing is under the body, or it is under way, such as the roof of a bus. */
export const findsNoFooting = (r: Ragdoll): boolean => pull() === 0 || fliesFree(r) || isCarriedAlong(r);

const DRIFTS = 60; // steps without contact, from which on no foot gets back to the ground

/** Without gravity, and away from everything. */
export const isAdrift = (r: Ragdoll): boolean => pull() === 0 && r._air > DRIFTS && fliesFree(r);

function fliesFree({ _air, touchO }: Ragdoll): boolean {
  if (_air <= AIRBORNE) return false;
  for (let i = 0; i < touchO.length; i++) if (touchO[i]) return false; // on somebody else
  return true;
}

export function isCarriedAlong({ mvHit, mvN, world }: Ragdoll): boolean {
  if (!mvHit || !mvN) return false;
  for (let i = 0; i < mvHit.length; i++) {
    if (mvHit[i] === 0 || mvN[3 * i + 1] < FLOOR) continue;
    if (world.movers.list[mvHit[i] - 1].vel.lengthSq() >= RESTS) return true;
  }
  return false;
}

/** Whether something that moves pushed the body in this step; a parked car is as good as a wall. */
export function isShoved({ mvHit, world }: Ragdoll): boolean {
  if (!mvHit) return false;
  for (let i = 0; i < mvHit.length; i++) {
    if (mvHit[i] === 0) continue;
    const { vel, angVel } = world.movers.list[mvHit[i] - 1];
    if (vel.lengthSq() + angVel.lengthSq() > 1e-4) return true;
  }
  return false;
}

/** `nearMovers`: something that moves was near enough in this step to carry it. */
export function countAir(r: Ragdoll, nearMovers: boolean): void {
  let touches = r.wet > 0 || (nearMovers && isCarried(r));
  for (let i = 0; i < r.contact.length && !touches; i++) touches = r.contact[i] > 0;
  r._air = touches ? 0 : r._air + 1;
}

export function fallAsleep(r: Ragdoll): void {
  const limp = !seen.anyK;
  r._settle = limp && seen.maxV2 < 0.03 ? r._settle + 1 : 0; // slower than 0.17 m/s
  r._still = limp && seen.maxV2 < 0.004 && r.wet === 0 ? r._still + 1 : 0; // slower than 0.06 m/s
  if (r._still === 1) r._stillX.set(r.x);
  if (r._still > 60 && isSinking(r, r._stillX, 0.01)) r._still = 0;
  const idle = limp && r.wet === 0 && !r.held;
  if (!idle) r._wait = 0;
  if (r._still <= 60 && !(idle && goesNowhere(r))) return;
  r.sleeping = true;
  r.px.set(r.x);
}

/**
 * Some bodies are wedged, or lie in a heap, so that they tremble on the spot: after two seconds in which they got no
 * further than a still body may, they sleep too.
 */
function goesNowhere(r: Ragdoll): boolean {
  const { x, _waitX } = r;
  if (r._wait++ === 0) _waitX.set(x);
  if (r._wait <= 240) return false;
  r._wait = 0;
  for (let o = 0; o < x.length; o++) if (Math.abs(x[o] - _waitX[o]) > 0.08) return false; // m
  return true;
}

const FALLS = 3e-4; // m in one step: a limb that falls, not one that sags

/** Whether only its weight moves it. A limb that falls from a body at rest would be held up. */
export function isPassive(r: Ragdoll, inHeap: boolean): boolean {
  if (seen.anyExt || r.wet > 0) return false;
  return inHeap || r._settle <= SETTLED || !isSinking(r, r._safe, FALLS);
}
