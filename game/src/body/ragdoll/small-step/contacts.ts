// contacts.ts: how fast a body leaves what it met in a substep. A push-out is no speed: along the normal that comes from the
// impact, and Coulomb's law rubs off the rest.

import { S } from '../../../core/settings';
import type { Ragdoll } from '../ragdoll';
import { gainSpeed, onlyStop, parts, v } from './velocities';

const BOUNCES = -1; // m/s into the surface from which a contact is elastic
const PIECE = 2.5; // x the restitution, of a severed piece

/** After all contacts with the world since the mark. */
export function answerContacts(r: Ragdoll): void {
  const { wPush } = r;
  const { count, list } = parts;
  if (isBuried(r)) r._buried = SLACKENS;
  else if (r._buried > 0) r._buried--;
  if (r._buried > 0) {
    onlyStop(r);
    return;
  }
  gainSpeed(r);
  for (let n = 0; n < count; n++) {
    const i = list[n];
    if (wPush[i] > 0) leaveWorld(r, i);
  }
}

const DEEP = 0.06; // m
const SLACKENS = 16; // substeps until the bones have their lengths again

/**
 * Pushed out farther than it can have come in this substep: it was put there. From what its bones then pull after it, it would
 * fly off at 20 m/s.
 */
function isBuried({ wPush, _ih }: Ragdoll): boolean {
  const { count, list } = parts;
  for (let n = 0; n < count; n++) {
    const i = list[n];
    const o = 3 * i;
    if (wPush[i] > DEEP && wPush[i] * _ih > 2 * Math.hypot(v[o], v[o + 1], v[o + 2])) return true;
  }
  return false;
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
