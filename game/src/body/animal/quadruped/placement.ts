// placement.ts: places inside an animal, by how far they lie from the skin around them, and the bones they ride on.

import type { Particle, RestPoint, SkinBone } from '../../shape/body-def';
import { add, cross, lerp3, normalize, scale, sub, type Vec3 } from '../../shape/vectors';
import type { BodyRing } from './body-mesh';
import { QB } from './bones';
import { Q, type QuadPose, restPoint } from './particles';
import { torsoSec } from './section';

/** A point of a chain of capsules. `u`: how far along the trunk it lies, when it lies in it. */
export interface Place {
  p: RestPoint;
  on: SkinBone;
  u?: number;
}

const trunkBone = (u: number): SkinBone => (u > 0.65 ? QB.CHEST : u > 0.3 ? QB.SPINE : QB.PELVIS);

/** The bones and points of a chain. Between two places in the trunk a capsule rides on the bone at its middle. */
export function chain(...places: readonly Place[]): [on: SkinBone[], path: RestPoint[]] {
  const on = places.slice(1).map((to, k) => {
    const from = places[k];
    return from.u !== undefined && to.u !== undefined ? trunkBone((from.u + to.u) / 2) : to.on;
  });
  return [on, places.map(({ p }) => p)];
}

export type Placement = ReturnType<typeof placement>;

export function placement(pose: QuadPose, rings: readonly BodyRing[]) {
  const { REST, size } = pose;
  const { rt, hs } = size;
  const section = torsoSec(pose, rings);
  const at = (i: Particle, offset: Vec3 = [0, 0, 0]): RestPoint => add(restPoint(REST, i), offset);

  /** In the trunk: u from the rump to the chest's front, fx and fy 1 at the skin of the left side and of the back. */
  const TP = (u: number, fx: number, fy: number): RestPoint => {
    const { z, cy, rx, ry } = section(u);
    return [fx * rx, cy + fy * ry, z];
  };
  const T = (u: number, fx: number, fy: number): Place => ({ p: TP(u, fx, fy), on: trunkBone(u), u });
  /** The spinal cord, just above the bodies of the vertebrae. */
  const CORD = (u: number): Place => ({ p: add(TP(u, 0, 0.76), [0, 0.085 * rt, 0]), on: trunkBone(u) });

  const neckFrom = at(Q.NECK, [0, -0.35 * rt, -0.25 * rt]);
  const neckTo = at(Q.HEAD, [0, -0.05 * hs, -0.62 * hs]);
  const throat = cross([1, 0, 0], normalize(sub(at(Q.HEAD, [0, 0, -0.5 * hs]), neckFrom)));
  const headEnd = Math.min(1, (0.66 * hs) / (0.4 * rt));

  /** In the neck: t from the chest to the head, fu 1 at the muscles' left side, fv 1 at the throat. */
  const NK = (t: number, fu: number, fv: number): RestPoint => {
    const k = 1 - t + t * headEnd;
    const side: Vec3 = [fu * rt * (0.62 - 0.25 * t) * k, 0, 0];
    return add(add(lerp3(neckFrom, neckTo, t), side), scale(throat, fv * rt * (0.72 - 0.3 * t) * k));
  };
  const N = (t: number, fu: number, fv: number): Place => ({
    p: NK(t, fu, fv),
    on: t <= 0.6 ? QB.NECK : QB.HEAD,
  });

  /** By the head's middle or the muzzle's tip, in head radii. */
  const H = (x: number, y: number, z: number): RestPoint => at(Q.HEAD, scale([x, y, z], hs));
  const S = (x: number, y: number, z: number): RestPoint => at(Q.SNOUT, scale([x, y, z], hs));
  return { at, TP, T, CORD, NK, N, H, S };
}
