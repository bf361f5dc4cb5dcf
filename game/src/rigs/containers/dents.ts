// dents.ts: steel that bullets, blasts and falls push in. The box that other things meet stays as it was.

import { BufferAttribute, BufferGeometry, Quaternion, Vector3 } from 'three';
import { crease, folds } from '../../cars/shell/deform-body';
import { clamp } from '../../core/maths';
import type { ContainerBody } from './body';

const LEAST = 0.006; // m
const MOST = 0.85; // m from where a corner was made: the far wall is 2.4 m away
const STIFF = 0.3; // m from posts and rails in which the steel gives way less
const SHALLOW = 1e-4; // m
const BUCKLES = 0.9; // of the way that it is pushed steel goes aside, now to one side, now to the other,
const FOLDS = 0.4; // x as often as that of cars, which is thinner

const at = new Vector3();
const way = new Vector3();
const across = new Vector3();
const aside = new Vector3();
const turned = new Quaternion();

/** Pushes the steel in at the world's point p along d, up to `depth` m deep and `rad` m around. */
export function dent(
  b: ContainerBody,
  p: Readonly<Vector3>,
  d: Readonly<Vector3>,
  depth: number,
  rad: number,
): void {
  if (depth < LEAST || b.noDent) return;
  const { P, rest } = ownShape(b);
  turned.copy(b.quat).conjugate();
  at.subVectors(p, b.pos).applyQuaternion(turned);
  way.copy(d).normalize().applyQuaternion(turned);
  across.set(way.y, way.z, way.x).cross(way).normalize();
  aside.crossVectors(way, across);
  let deepest = 0;
  for (let k = 0; k < P.length; k += 3) {
    const d2 = (P[k] - at.x) ** 2 + (P[k + 1] - at.y) ** 2 + (P[k + 2] - at.z) ** 2;
    if (d2 >= rad * rad) continue;
    const by = depth * (1 - d2 / (rad * rad)) ** 2 * softness(b, rest, k) * unevenness(rest, k);
    move(P, rest, k, by);
    deepest = Math.max(deepest, by);
  }
  if (deepest < SHALLOW) return;
  b.mesh.geometry.attributes.position.needsUpdate = true;
  b.bent = true;
}

/** Along `way`, out of it into folds, and never too far from home. */
function move(P: Float32Array, rest: Float32Array, k: number, by: number): void {
  crease(FOLDS * rest[k], FOLDS * rest[k + 1], FOLDS * rest[k + 2]);
  const u = BUCKLES * by * folds[1];
  const v = BUCKLES * by * folds[2];
  const x = P[k] + by * way.x + u * across.x + v * aside.x - rest[k];
  const y = P[k + 1] + by * way.y + u * across.y + v * aside.y - rest[k + 1];
  const z = P[k + 2] + by * way.z + u * across.z + v * aside.z - rest[k + 2];
  const keep = Math.min(1, MOST / Math.sqrt(x * x + y * y + z * z));
  P[k] = rest[k] + x * keep;
  P[k + 1] = rest[k + 1] + y * keep;
  P[k + 2] = rest[k + 2] + z * keep;
}

/** Least near the posts and the upper and lower rails. */
function softness({ half }: ContainerBody, rest: Float32Array, k: number): number {
  const x = half.x - Math.abs(rest[k]);
  const y = half.y - Math.abs(rest[k + 1]);
  const z = half.z - Math.abs(rest[k + 2]) + 0.2; // a side wall is no edge
  return clamp(Math.min(x, y, z) / STIFF, 0.4, 1);
}

/** 0.75 to 1.25, another for each corner. */
function unevenness(rest: Float32Array, k: number): number {
  const s =
    Math.sin(127.1 * 7.1 * rest[k] + 311.7 * 5.3 * rest[k + 1] + 74.7 * 3.7 * rest[k + 2]) * 43758.5453;
  return 0.75 + 0.5 * (s - Math.floor(s));
}

/** At its first dent a box stops sharing the shape of its kind. */
function ownShape(b: ContainerBody): { P: Float32Array; rest: Float32Array } {
  if (b.P && b.rest) return { P: b.P, rest: b.rest };
  const shared = b.mesh.geometry;
  const g = new BufferGeometry();
  g.setIndex(shared.index);
  for (const [name, data] of Object.entries(shared.attributes)) g.setAttribute(name, data);
  const P = Float32Array.from(shared.attributes.position.array);
  const rest = Float32Array.from(shared.attributes.aRest.array);
  g.setAttribute('position', new BufferAttribute(P, 3));
  g.setAttribute('normal', shared.attributes.normal.clone());
  b.mesh.geometry = g;
  b.own = true;
  b.P = P;
  b.rest = rest;
  return { P, rest };
}

/** Gives it the shape of its kind back. */
export function undent(b: ContainerBody): void {
  if (!b.own) return;
  b.mesh.geometry.dispose();
  b.mesh.geometry = b.shape;
  b.own = b.bent = false;
  b.P = b.rest = null;
}
