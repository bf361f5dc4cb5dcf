// cut-plane.ts: where an amputation parts the body: across a bone at any height, tilted the way the blow came.

import { Vector3 } from 'three';
import { uniform } from '../../core/random';
import { particleAtRest } from '../health/rest-places';
import type { BodyDef, Particle, Range } from '../shape/body-def';

/** In rest coordinates. */
export interface CutPlane {
  p: Vector3; // on the axis of the segment that is cut
  n: Vector3; // unit, from the stump toward the piece
  t: number; // where p lies on that axis, 0..1
}

/** Rest height up to which a trunk that is cut holds gut, m. Above it are the lungs. */
export const BELLY = 1.24;

const SHAFT: Range = [0.1, 0.9]; // clear of the joints
const THROAT: Range = [0.2, 0.6];
const TRUNK_TILT = 0.35; // at a limb's tilt, one side of the wide trunk would be cut 20 cm lower than the other

/** `at`: where the blow struck; `hint`: the way it went, of any length. Both in rest coordinates. */
export function cutPlane(def: BodyDef, ci: number, at: Vector3 | null, hint: Vector3 | null): CutPlane {
  const { from, to, range } = cutAxis(def, ci);
  const along = to.sub(from);
  const struck = at ? at.clone().sub(from).dot(along) / (along.lengthSq() || 1) : uniform(0.25, 0.75);
  const t = Math.min(range[1], Math.max(range[0], struck));
  const p = from.addScaledVector(along, t);

  const n = along.normalize();
  const aside = across(hint ?? new Vector3().random().subScalar(0.5), n);
  if (aside.length() > 1e-4) {
    const tilt = hint ? uniform(0.27, 0.72) : uniform(0.1, 0.35);
    n.addScaledVector(aside.normalize(), tilt * (def.CUTS[ci].axis ? TRUNK_TILT : 1)).normalize();
  }
  return { p, n, t };
}

/** The axis of what is cut, in rest coordinates, and where along it a cut may lie. */
export function cutAxis(def: BodyDef, ci: number): { from: Vector3; to: Vector3; range: Range } {
  const { a, b, range } = segment(def, ci);
  return { from: particleAtRest(def, a), to: particleAtRest(def, b), range };
}

function segment(def: BodyDef, ci: number): { a: Particle; b: Particle; range: Range } {
  const { long, axis, range } = def.CUTS[ci];
  if (long >= 0) {
    const { prox, dist } = def.LONG_BONES[long];
    return { a: prox, b: dist, range: SHAFT };
  }
  if (axis && range) return { a: axis[0], b: axis[1], range };
  return { a: def.NECK, b: def.HEAD, range: THROAT };
}

/** The part of v across the unit vector u, without changing either. */
const across = (v: Vector3, u: Vector3) => v.clone().addScaledVector(u, -v.dot(u));
