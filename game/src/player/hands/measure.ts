// measure.ts: how well a hand holds what it holds, for the sheet and the tests.

import { type SkinnedMesh, Triangle, Vector3 } from 'three';
import { FINGERS } from '../../body/shape/person/measures';
import { touchable } from './surface';
import type { PlayerBody } from '../body/player-body';

export interface HoldQuality {
  off: number; // m, of the finger that stands off farthest
  sunk: number; // m, of the deepest point inside
}

const SEG = 7;
const RINGS = 7;
const FINGER = RINGS * SEG + 2; // vertices, with both ends
const corners = [new Vector3(), new Vector3(), new Vector3()] as const;
const triangle = new Triangle();
const p = new Vector3();
const nearest = new Vector3();
const normal = new Vector3();
const best = new Vector3();
const mean = new Vector3();

/** What hand i touches, nine numbers a triangle, where it is now: the left one may lie on the right. */
export function heldBy({ model, built, hands }: PlayerBody, i: number): Float32Array {
  const out: number[] = [];
  if (!model || !built) return new Float32Array();
  if (i === 1 && hands[0].on) {
    const [right] = built.view.hands;
    const { index } = right.geometry;
    for (let k = 0; k < (index?.count ?? 0); k++) {
      right.getVertexPosition(index?.getX(k) ?? 0, p).applyMatrix4(right.matrixWorld);
      out.push(p.x, p.y, p.z);
    }
  }
  touchable(model, ({ geometry, matrixWorld }) => {
    const { index, attributes } = geometry;
    const count = index?.count ?? attributes.position.count;
    for (let i = 0; i < count; i++) {
      p.fromBufferAttribute(attributes.position, index ? index.getX(i) : i).applyMatrix4(matrixWorld);
      out.push(p.x, p.y, p.z);
    }
  });
  return Float32Array.from(out);
}

/** The fingers of a skinned hand against those triangles; `life`: x, how much larger than life both are drawn. */
export function judgeHold(hand: SkinnedMesh, held: Float32Array, life: number): HoldQuality {
  const { position } = hand.geometry.attributes;
  const quality: HoldQuality = { off: 0, sunk: 0 };
  for (let finger = 0; finger < FINGERS.length; finger++) {
    let gap = Number.POSITIVE_INFINITY;
    // From the knuckle on: the root lies in the palm
    for (let v = finger * FINGER + 2 * SEG; v < Math.min((finger + 1) * FINGER, position.count); v++) {
      const depth = distance(hand.getVertexPosition(v, mean).applyMatrix4(hand.matrixWorld), held) / life;
      gap = Math.min(gap, Math.max(0, depth));
      quality.sunk = Math.max(quality.sunk, -depth);
    }
    quality.off = Math.max(quality.off, gap);
  }
  return quality;
}

/** m to the surface, negative inside. */
function distance(at: Vector3, held: Float32Array): number {
  let least = 0.06;
  let sign = 1;
  for (let o = 0; o < held.length; o += 9) {
    const far = least + 1e-6;
    if (Math.max(held[o], held[o + 3], held[o + 6]) < at.x - far) continue;
    if (Math.min(held[o], held[o + 3], held[o + 6]) > at.x + far) continue;
    if (Math.max(held[o + 1], held[o + 4], held[o + 7]) < at.y - far) continue;
    if (Math.min(held[o + 1], held[o + 4], held[o + 7]) > at.y + far) continue;
    if (Math.max(held[o + 2], held[o + 5], held[o + 8]) < at.z - far) continue;
    if (Math.min(held[o + 2], held[o + 5], held[o + 8]) > at.z + far) continue;
    corners.forEach((corner, k) => {
      corner.fromArray(held, o + 3 * k);
    });
    triangle.set(...corners);
    triangle.closestPointToPoint(at, nearest);
    const d = nearest.distanceTo(at);
    triangle.getNormal(normal);
    if (normal.lengthSq() < 0.5) continue;
    const side = normal.dot(best.subVectors(at, nearest));
    // At an edge the triangle that is seen most squarely tells the side
    if (d < least - 1e-5 || (d < least + 1e-5 && side > 0)) {
      least = Math.min(d, least);
      sign = side < 0 ? -1 : 1;
    }
  }
  return sign * least;
}
