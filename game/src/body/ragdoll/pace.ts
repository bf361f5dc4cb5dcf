// pace.ts: how many of the physics substeps a body takes. Who lies, sits or stands somewhere and hardly moves takes every
// second one. So does who walks about in peace, and makes up for it by steps of twice the length. Whatever pushes, pulls,
// lifts or wets a body brings all of them back in the same substep.

import { seen } from './integrate';
import type { Ragdoll } from './ragdoll';

const SLOW = 0.12 ** 2; // (m/s)2 of the fastest particle; at rest it is up to 0.09 m/s, what weight adds in a step
const SET_OFF = 0.25 ** 2; // (m/s)2; half the steps make the same way at twice the speed
const FLUNG = 9 ** 2; // (m/s)2, faster than a walker's feet
const A_WHILE = 60; // steps

export const hardlyMoves = ({ _slow }: Ragdoll): boolean => _slow > A_WHILE;

/** Whether the body leaves this substep out. */
export function leavesOut(r: Ragdoll): boolean {
  if (isHandled(r)) r._busy = A_WHILE;
  else if (r._busy > 0) r._busy--;
  const idle = hardlyMoves(r);
  if (r._late || r._busy > 0 || !(idle || r.steady)) return false;
  r._late = !isActedOn(r, idle ? SET_OFF : FLUNG);
  return r._late;
}

/** Whether the step that begins is to make up for the one before, too. */
export const makesUp = (r: Ragdoll): boolean => r._late && r.steady && !hardlyMoves(r) && !isHandled(r);

const isHandled = ({ grabI, hold, held, wet, _kick }: Ragdoll): boolean =>
  grabI >= 0 || hold.length > 0 || held || wet > 0 || _kick > 0;

/** Whether something moved or touched it since its last step, or its muscles are about to move it. */
function isActedOn(r: Ragdoll, most: number): boolean {
  if (r.tethers.length > 0 || r.noCarN > 0) return true;
  const { x, px, TV, ext, touchO, detached, _ih } = r;
  for (let i = 0, o = 0; i < touchO.length; i++, o += 3) {
    if (touchO[i] || ext[o] !== 0 || ext[o + 1] !== 0 || ext[o + 2] !== 0) return true;
    if (detached[i]) continue;
    const dx = (x[o] - px[o]) * _ih;
    const dy = (x[o + 1] - px[o + 1]) * _ih;
    const dz = (x[o + 2] - px[o + 2]) * _ih;
    if (dx * dx + dy * dy + dz * dz > most) return true;
    if (TV[o] * TV[o] + TV[o + 1] * TV[o + 1] + TV[o + 2] * TV[o + 2] > most) return true;
  }
  return r.world.movers.comes(r);
}

/** After a step. Limp bodies have their own way to come to rest. */
export function judgePace(r: Ragdoll): void {
  const calm = seen.anyK && seen.maxV2 < SLOW && !seen.anyExt && r._air === 0;
  r._slow = calm ? r._slow + 1 : 0;
}

/** Who is carried or dragged along takes all substeps, and is drawn between the same moments as what does it. */
export function keepPace(r: Ragdoll): void {
  r.steady = r._spread = false;
  r._slow = 0;
}

/** Velocities are ways per step: gives px the way of one that is `k` times as long. */
export function stretch({ x, px }: Ragdoll, k: 2 | 0.5): void {
  for (let o = 0; o < x.length; o++) px[o] = x[o] - k * (x[o] - px[o]);
}
