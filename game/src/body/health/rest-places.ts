// rest-places.ts: places on a body in its rest pose, and where its bones carry them. Rest space is that of a person
// of size 1, whatever the body's own size. For rare events: everything here allocates.

import { Vector3 } from 'three';
import { restToWorld } from '../creature/bone-space';
import type { Creature } from '../creature/creature';
import type { BodyDef, Particle, SkinBone } from '../shape/body-def';
import { xformDir } from '../skeleton/transform';

const out = new Float32Array(3);

export function particleAt(c: Creature, i: Particle): Vector3 {
  return new Vector3().fromArray(c.rag.x, 3 * i);
}

export function particleAtRest(def: BodyDef, i: Particle): Vector3 {
  return new Vector3().fromArray(def.REST, 3 * i).divideScalar(def.scale ?? 1);
}

export function fromRest(c: Creature, bone: SkinBone, p: Vector3): Vector3 {
  return new Vector3().fromArray(restToWorld(c, bone, p.x, p.y, p.z, out));
}

export function dirFromRest(c: Creature, bone: SkinBone, d: Vector3): Vector3 {
  xformDir(c.def.REST_INV, 16 * bone, d.x, d.y, d.z, out, 0);
  xformDir(c.rag.frames, 16 * bone, out[0], out[1], out[2], out, 0);
  return new Vector3().fromArray(out).normalize();
}

/** Asked in the rest pose, since the hand of somebody who lies is often nearest to the neck. */
export function restNearestBone(def: BodyDef, { x, y, z }: Vector3): SkinBone {
  let best = 0;
  let least = Number.POSITIVE_INFINITY;
  for (let b = 0; b < def.NB; b++) {
    const o = 16 * b + 12;
    const f = def.REST_FRAMES;
    const d2 = (f[o] - x) ** 2 + (f[o + 1] - y) ** 2 + (f[o + 2] - z) ** 2;
    if (d2 >= least) continue;
    least = d2;
    best = b;
  }
  return best;
}

/** Any unit vector across a. */
export function across(a: Vector3): Vector3 {
  const other = Math.abs(a.y) > 0.9 ? new Vector3(1, 0, 0) : new Vector3(0, 1, 0);
  return other.cross(a).normalize();
}
