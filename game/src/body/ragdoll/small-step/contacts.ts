// contacts.ts: how fast a body leaves what it met in a substep. A push-out is no speed: along the normal that comes from the
// impact, and Coulomb's law rubs off the rest.

import { S } from '../../../core/settings';
import type { Ragdoll } from '../ragdoll';
import { gainSpeed, parts, v } from './velocities';

const BOUNCES = -1; // m/s into the surface from which a contact is elastic
const PIECE = 2.5; // x the restitution, of a severed piece

/** After all contacts since the mark. */
export function answerContacts(r: Ragdoll): void {
  const { wPush, mvHit } = r;
  const { count, list } = parts;
  gainSpeed(r);
  for (let n = 0; n < count; n++) {
    const i = list[n];
    if (wPush[i] > 0) leaveWorld(r, i);
    if (mvHit?.[i]) leaveMover(r, i);
  }
}

function leaveWorld({ xs, px, contactN, wPush, detached, _ih }: Ragdoll, i: number): void {
  const { restitution, muStatic, muKinetic } = S.body;
  const o = i * 3;
  const nx = contactN[o];
  const ny = contactN[o + 1];
  const nz = contactN[o + 2];
  const came = ((xs[o] - px[o]) * nx + (xs[o + 1] - px[o + 1]) * ny + (xs[o + 2] - px[o + 2]) * nz) * _ih;
  const out = came < BOUNCES ? -came * restitution * (detached[i] ? PIECE : 1) : 0;
  const vn = v[o] * nx + v[o + 1] * ny + v[o + 2] * nz;
  const tx = v[o] - nx * vn;
  const ty = v[o + 1] - ny * vn;
  const tz = v[o + 2] - nz * vn;
  const slide = Math.sqrt(tx * tx + ty * ty + tz * tz);
  const load = wPush[i] * _ih; // m/s that the push took off
  const keep = slide <= muStatic * load ? 0 : 1 - Math.min(1, (muKinetic * load) / slide);
  v[o] = tx * keep + nx * out;
  v[o + 1] = ty * keep + ny * out;
  v[o + 2] = tz * keep + nz * out;
}

/** Away from it no faster than it moves itself. Its own pass at the end of the step sets the exact value. */
function leaveMover({ x, mvHit, mvN, world }: Ragdoll, i: number): void {
  if (!mvHit || !mvN) return;
  const { pos, vel, angVel } = world.movers.list[mvHit[i] - 1];
  const o = i * 3;
  const dx = x[o] - pos.x;
  const dy = x[o + 1] - pos.y;
  const dz = x[o + 2] - pos.z;
  const nx = mvN[o];
  const ny = mvN[o + 1];
  const nz = mvN[o + 2];
  const its =
    (vel.x + angVel.y * dz - angVel.z * dy) * nx +
    (vel.y + angVel.z * dx - angVel.x * dz) * ny +
    (vel.z + angVel.x * dy - angVel.y * dx) * nz;
  const over = v[o] * nx + v[o + 1] * ny + v[o + 2] * nz - Math.max(0, its);
  if (over <= 0) return;
  v[o] -= over * nx;
  v[o + 1] -= over * ny;
  v[o + 2] -= over * nz;
}
