// rest-places.ts: places on a body in its rest pose, and where its bones carry them. Rest space is that of a person
// of size 1, whatever the body's own size. For rare events: everything here allocates.

import { Vector3 } from 'three';
import { restToWorld } from '../creature/bone-space';
import type { Creature } from '../creature/creature';
import type { BodyDef, Particle, SkinBone } from '../shape/body-def';
import { xformDir } from '../skeleton/transform';

const out = new Float32Array(3);

/** Where particle i is now, m. */
export function particleAt(c: Creature, i: Particle): Vector3 {
  return new Vector3().fromArray(c.rag.x, 3 * i);
}

export function particleAtRest(def: BodyDef, i: Particle): Vector3 {
  return new Vector3().fromArray(def.REST, 3 * i).divideScalar(def.scale ?? 1);
}

/** A radius or length of the body itself, in rest space. */
export const restLength = (def: BodyDef, length: number): number => length / (def.scale ?? 1);

/** Where `bone` has carried a point of the rest pose, m. */
export function fromRest(c: Creature, bone: SkinBone, p: Vector3): Vector3 {
  return new Vector3().fromArray(restToWorld(c, bone, p.x, p.y, p.z, out));
}

/** The same for a direction. */
export function dirFromRest(c: Creature, bone: SkinBone, d: Vector3): Vector3 {
  xformDir(c.def.REST_INV, 16 * bone, d.x, d.y, d.z, out, 0);
  xformDir(c.rag.frames, 16 * bone, out[0], out[1], out[2], out, 0);
  return new Vector3().fromArray(out).normalize();
}

/** The bone whose joint lies nearest. At rest, since the hand of somebody who lies is often nearest to the neck. */
export function restNearestBone(def: BodyDef, p: Vector3): SkinBone {
  const joint = new Vector3();
  return nearest(def.NB, (b) => joint.fromArray(def.REST_FRAMES, 16 * b + 12).distanceToSquared(p));
}

export function restNearestParticle(def: BodyDef, p: Vector3): Particle {
  return nearest(def.NP, (i) => particleAtRest(def, i).distanceToSquared(p));
}

function nearest(count: number, distance: (i: number) => number): number {
  let best = 0;
  let least = Number.POSITIVE_INFINITY;
  for (let i = 0; i < count; i++) {
    const d = distance(i);
    if (d >= least) continue;
    least = d;
    best = i;
  }
  return best;
}

/** Any unit vector across a. */
export function across(a: Vector3): Vector3 {
  const other = Math.abs(a.y) > 0.9 ? new Vector3(1, 0, 0) : new Vector3(0, 1, 0);
  return other.cross(a).normalize();
}
