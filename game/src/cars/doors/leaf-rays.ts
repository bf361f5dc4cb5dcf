// leaf-rays.ts: rays meet the leaves of doors where these are: open, ajar on bent hinges, or torn off.

import { Matrix4, Vector3 } from 'three';
import type { MeshHit } from '../../fx/paint/bodies';
import type { Car } from '../car';
import { type DeformBody, DOORS } from '../shell/deform-body';
import { rayHit } from '../shell/ray';

const DENTED = 0.2; // m round a leaf, into which it may be pushed

/** For each door, which ones a ray passes that is to meet it alone. */
const OTHERS = Array.from({ length: DOORS }, (_, id) =>
  Uint8Array.from({ length: DOORS }, (_, other) => (other === id ? 0 : 1)),
);

const toShut = new Matrix4();
const middle = new Vector3();
const from = new Vector3(); // in the frame in which the leaf is shut
const way = new Vector3();
const met = rayHit();

/**
 * As `DeformBody.raycast`, in the car's frame, of its outside or its cabin: `out.p` and `out.n` are of the leaf as it stands,
 * `out.rest` and `out.rn` of the shut one. Where none is nearer than `maxT`, `out` stays as it was.
 */
export function rayLeaves(
  { doorSt }: Car,
  of: DeformBody,
  o: Vector3,
  d: Vector3,
  maxT: number,
  out: MeshHit,
): number {
  let best = -1;
  for (let i = 0; i < doorSt.length; i++) {
    const { d: door, M, M2 } = doorSt[i];
    if (of.doorOpen[door.id] === 0) continue; // shut, it is a part of the body
    const t = rayLeaf(of, door.id, M, o, d, best < 0 ? maxT : best, out);
    if (t >= 0) best = t;
    if (!M2 || !door.id2) continue;
    const roof = rayLeaf(of, door.id2, M2, o, d, best < 0 ? maxT : best, out);
    if (roof >= 0) best = roof;
  }
  return best;
}

function rayLeaf(
  of: DeformBody,
  id: number,
  M: Matrix4,
  o: Vector3,
  d: Vector3,
  maxT: number,
  out: MeshHit,
): number {
  const { center, radius } = of.leaves[id];
  const long = d.length();
  middle.copy(center).applyMatrix4(M).sub(o);
  const along = middle.dot(d) / long; // m
  const R = radius + DENTED;
  const chord = R * R - middle.lengthSq() + along * along; // half of it, squared
  if (chord <= 0) return -1;
  // Only what lies in the ball round the leaf is searched
  const begin = Math.max(0, (along - Math.sqrt(chord)) / long);
  const end = Math.min(maxT, (along + Math.sqrt(chord)) / long);
  if (begin >= end) return -1;
  toShut.copy(M).invert();
  from.copy(o).addScaledVector(d, begin).applyMatrix4(toShut);
  way.copy(d).transformDirection(toShut).multiplyScalar(long);
  const t = of.raycast(from.x, from.y, from.z, way.x, way.y, way.z, end - begin, met, OTHERS[id]);
  if (t < 0) return -1;
  out.p.copy(met.p).applyMatrix4(M);
  out.n.copy(met.n).transformDirection(M);
  out.rest.copy(met.rest);
  out.rn.copy(met.rn);
  out.tri = met.tri;
  return begin + t;
}

/** From its shut place to where it is, in the car's frame: of the door to which a triangle of the body belongs. */
export function leafOf({ deform, doorSt }: Car, tri: number): Matrix4 | null {
  const id = tri < 0 ? 0 : deform.triDoor[tri];
  if (id === 0) return null;
  for (let i = 0; i < doorSt.length; i++) {
    const { d, M, M2 } = doorSt[i];
    if (d.id === id) return M;
    if (d.id2 === id) return M2;
  }
  return null;
}
