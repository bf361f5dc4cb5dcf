// trial.ts: how well a hand holds what it holds, for the sheet and the tests.

import { DoubleSide, type Mesh, type SkinnedMesh, Triangle, Vector3 } from 'three';
import { FINGERS } from '../../body/shape/person/measures';
import type { PlayerBody } from '../body/player-body';
import { FINGER_SEG } from './hand-mesh';
import { touchable } from './surface';

export interface HoldQuality {
  off: number; // m, of the finger that stands off farthest
  sunk: number; // m, of the deepest point inside
}

const RINGS = 7;
const FINGER = RINGS * FINGER_SEG + 2; // vertices, with both ends
const corners = [new Vector3(), new Vector3(), new Vector3()] as const;
const triangle = new Triangle();
const p = new Vector3();
const nearest = new Vector3();
const normal = new Vector3();
const best = new Vector3();
const mean = new Vector3();

/**
 * What a hand touches, nine numbers a triangle, where it is now. The first `soft` numbers have no inside to sink into: the
 * other hand's fingers, which give way, and thin sheets.
 */
export interface Touched {
  triangles: Float32Array;
  soft: number;
}

export function heldBy({ built, hands }: Pick<PlayerBody, 'built' | 'hands'>, i: number): Touched {
  const { model } = hands[i];
  const [soft, firm]: number[][] = [[], []];
  if (i === 1 && hands[0].on && built) addMesh(soft, built.view.hands[0]);
  if (model) {
    touchable(model, (mesh) => {
      const [material] = [mesh.material].flat();
      addMesh(material.side === DoubleSide ? soft : firm, mesh);
    });
  }
  return { triangles: Float32Array.from([...soft, ...firm]), soft: soft.length };
}

function addMesh(out: number[], mesh: Mesh): void {
  const { index, attributes } = mesh.geometry;
  const count = index?.count ?? attributes.position.count;
  for (let i = 0; i < count; i++) {
    mesh.getVertexPosition(index?.getX(i) ?? i, p).applyMatrix4(mesh.matrixWorld);
    out.push(p.x, p.y, p.z);
  }
}

/** The fingers of a skinned hand against those triangles; `life`: x, how much larger than life both are drawn. */
export function judgeHold(
  hand: SkinnedMesh,
  holds: readonly boolean[],
  held: Touched,
  life: number,
): HoldQuality {
  const { position } = hand.geometry.attributes;
  const quality: HoldQuality = { off: 0, sunk: 0 };
  for (let finger = 0; finger < FINGERS.length; finger++) {
    let gap = Number.POSITIVE_INFINITY;
    // From the knuckle on: the root lies in the palm
    for (let v = finger * FINGER + 2 * FINGER_SEG; v < Math.min((finger + 1) * FINGER, position.count); v++) {
      const depth = distance(hand.getVertexPosition(v, mean).applyMatrix4(hand.matrixWorld), held) / life;
      gap = Math.min(gap, Math.max(0, depth));
      quality.sunk = Math.max(quality.sunk, -depth);
    }
    if (!holds[finger]) continue;
    quality.off = Math.max(quality.off, gap);
  }
  return quality;
}

/** m to the surface, negative inside. */
function distance(at: Vector3, { triangles: held, soft }: Touched): number {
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
      sign = side < 0 && o >= soft ? -1 : 1; // fingers give way to fingers
    }
  }
  return sign * least;
}
