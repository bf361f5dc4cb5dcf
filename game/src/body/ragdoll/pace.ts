// pace.ts: how many of the physics substeps a body takes. Who lies, sits or stands somewhere and hardly moves takes every
// second one, and who is far off or in no picture every fourth. So does who walks about in peace, and makes up for it by steps
// of so many times the length. Whatever pushes, pulls, lifts or wets a body brings all of them back in the same substep.

import { S } from '../../core/settings';
import { seen } from './integrate';
import type { Ragdoll } from './ragdoll';

const SLOW = 0.12 ** 2; // (m/s)2 of the fastest particle; at rest it is up to 0.09 m/s, what weight adds in a step
const SET_OFF = 0.25 ** 2; // (m/s)2; half the steps make the same way at twice the speed
const RUNS = 10 ** 2; // (m/s)2, the feet of who walks briskly are slower
const HASTE = 2.6 ** 2; // (m/s)2, of the hips
const FLUNG = 25 ** 2; // (m/s)2, those of who runs, too
const A_WHILE = 60; // steps
const A_MOMENT = 15; // steps, after an impulse: a gun's recoil is over by then, and who was hit is not steady anyhow
const LEFT_OUT = { near: 1, afar: 3 }; // substeps, in a row

export const hardlyMoves = ({ _slow }: Ragdoll): boolean => _slow > A_WHILE;

/** Whether the body leaves this substep out. */
export function leavesOut(r: Ragdoll): boolean {
  if (isHandled(r)) r._busy = A_WHILE;
  else if (r._kick > 0) r._busy = Math.max(r._busy, A_MOMENT);
  else if (r._busy > 0) r._busy--;
  r._told++;
  const idle = hardlyMoves(r);
  if (r._busy > 0 || !(idle || r.steady)) return false;
  if (isDue(r, idle) || isActedOn(r, idle)) return false;
  r._late++;
  return true;
}

/** The muscles have been told another pose, worked out for the next dt seconds. */
export function hearPose(r: Ragdoll, dt: number): void {
  r._told = 0;
  r._lasts = Math.round(dt * S.sim.physicsHz);
}

/**
 * No step is longer than the time that its pose was worked out for: in slow motion that is an instant, and the speed of a
 * footfall in it, kept up for four substeps, would throw a walker's head down by 30 cm.
 */
function isDue(r: Ragdoll, idle: boolean): boolean {
  const { owner, speed2, _late, _told, _lasts } = r;
  if (!idle && (_late + 1 >= _lasts || runs(r))) return true;
  if (!(owner?.unseen || owner?.distant) || speed2 > RUNS) return _late >= LEFT_OUT.near;
  // Long steps end with the frame of a new pose: then feet slide no further than in short ones, 3 cm a step, else up to 12.
  return _told === 2 || _late >= LEFT_OUT.afar;
}

/** His long steps would get so far ahead of a pose that lasts for frames that his way followed them, ever faster. */
function runs({ x, px, def, _ih }: Ragdoll): boolean {
  const o = 3 * def.ROOT;
  const dx = x[o] - px[o];
  const dz = x[o + 2] - px[o + 2];
  return (dx * dx + dz * dz) * _ih * _ih > HASTE;
}

/** How many substeps the step that begins is to make up for, itself included. */
export const makesUp = (r: Ragdoll): number =>
  r.steady && !hardlyMoves(r) && r._kick === 0 && !isHandled(r) ? r._late + 1 : 1;

const isHandled = ({ grabI, hold, held, wet }: Ragdoll): boolean =>
  grabI >= 0 || hold.length > 0 || held || wet > 0;

/** Whether something holds it, drags on it or wets it, or did so a moment ago: then nothing about it is left out. */
export const wasHandled = ({ _busy }: Ragdoll): boolean => _busy > A_MOMENT;

/**
 * Whether something pushes or touched it since its last step, or its muscles are about to move it. What changes a speed
 * from outside wakes the body, or kicks it.
 */
function isActedOn(r: Ragdoll, idle: boolean): boolean {
  if (r.tethers.length > 0 || r.noCarN > 0 || r.speed2 > FLUNG) return true;
  const { touchO, ext } = r;
  for (let i = 0; i < touchO.length; i++) if (touchO[i]) return true;
  for (let o = 0; o < ext.length; o++) if (ext[o] !== 0) return true;
  return (idle && setsOff(r)) || r.world.movers.comes(r);
}

function setsOff({ TV, detached }: Ragdoll): boolean {
  for (let i = 0, o = 0; i < detached.length; i++, o += 3) {
    if (!detached[i] && TV[o] * TV[o] + TV[o + 1] * TV[o + 1] + TV[o + 2] * TV[o + 2] > SET_OFF) return true;
  }
  return false;
}

/** After a step. Limp bodies have their own way to come to rest. */
export function judgePace(r: Ragdoll): void {
  const calm = seen.anyK && seen.maxV2 < SLOW && !seen.anyExt && r._air === 0;
  r._slow = calm ? r._slow + 1 : 0;
}

/** Who is carried or dragged along takes all substeps, and is drawn between the same moments as what does it. */
export function keepPace(r: Ragdoll): void {
  r.steady = false;
  r._late = r._spread = r._slides = 0;
  r._slow = 0;
}

/** A weight drags on it: that is handling, too, though it comes only after the body's own step. */
export function weighDown(r: Ragdoll): void {
  keepPace(r);
  r._busy = A_WHILE;
}

/** Velocities are ways per step: gives px the way of one that is `k` times as long, */
export function stretch({ x, px }: Ragdoll, k: number): void {
  for (let o = 0; o < x.length; o++) px[o] = x[o] - k * (x[o] - px[o]);
}

/** and takes that back. */
export function shrink({ x, px }: Ragdoll, k: number): void {
  const share = 1 / k;
  for (let o = 0; o < x.length; o++) px[o] = x[o] - share * (x[o] - px[o]);
}
