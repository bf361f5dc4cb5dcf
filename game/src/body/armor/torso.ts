// torso.ts: the surface of the standard body's torso, on which vests are laid. Azimuth 0 looks ahead, positive toward the
// body's left.

import { Ray, Triangle, Vector3 } from 'three';
import { smoothstep } from '../../core/maths';
import { HUMAN_BODY } from '../shape/human-mesh';
import { TORSO_R } from '../shape/person/measures';
import { B } from '../skeleton/bones';
import type { SurfacePoint, Weights } from './piece-builder';

const HIGHEST = 1.474; // m, base of the neck
const LOWEST = 0.898; // m, crotch

/** From the top: height, half width, half depth, centre's z. */
const TORSO = TORSO_R.filter(([y]) => y <= HIGHEST && y >= LOWEST).map(([y, rx, rz, cz]) => [y, rx, rz, cz]);

type Ring = readonly number[];

export function ring(y: number): Ring {
  if (y >= HIGHEST) return TORSO[0];
  const below = TORSO.findIndex((row) => row[0] <= y);
  if (below < 0) return TORSO[TORSO.length - 1];
  const [upper, lower] = [TORSO[below - 1], TORSO[below]];
  const t = (y - lower[0]) / (upper[0] - lower[0]);
  return lower.map((value, i) => value + (upper[i] - value) * t);
}

/**
 * `off` m out from the skin at azimuth phi and height y. `flat` 0..1 presses front and back toward planes, as stiff plates
 * are; `yRing` takes the section of another height.
 */
export function torsoAt(phi: number, y: number, off: number, flat = 0, yRing = y): SurfacePoint {
  const [, rx, rz, cz] = ring(yRing);
  const [RX, RZ] = [rx + off, rz + off];
  const [s, co] = [Math.sin(phi), Math.cos(phi)];
  const pressed = co * (1 - flat) + Math.sign(co) * flat;
  return {
    p: new Vector3(RX * s * (1 + 0.08 * flat), y, cz + RZ * pressed),
    n: new Vector3(s / RX, 0, co / RZ),
  };
}

/** As the skin bends between pelvis and chest; above it everything follows the chest. */
export function torsoW({ y }: Vector3): Weights {
  if (y < 0.99) return [[B.PELVIS, 1]];
  if (y < 1.08) return blend(B.PELVIS, B.SPINE, smoothstep(0.99, 1.08, y));
  if (y < 1.12) return [[B.SPINE, 1]];
  if (y < 1.22) return blend(B.SPINE, B.CHEST, smoothstep(1.12, 1.22, y));
  return [[B.CHEST, 1]];
}

const blend = (from: number, to: number, t: number): Weights => [
  [from, 1 - t],
  [to, t],
];

const SHOULDERS = 1.4; // m, above which skin can lie on top of them

let shoulders: Triangle[] | null = null;

/** Height of the standard body's skin over a point of its shoulders, m; 0 beside them. */
export function shoulderTop(x: number, z: number): number {
  shoulders ??= skinAbove(SHOULDERS);
  const down = new Ray(new Vector3(x, 1.6, z), new Vector3(0, -1, 0));
  const hit = new Vector3();
  let top = 0;
  for (const { a, b, c } of shoulders) {
    if (down.intersectTriangle(a, b, c, false, hit)) top = Math.max(top, hit.y);
  }
  return top;
}

function skinAbove(y: number): Triangle[] {
  const { pos, idx } = HUMAN_BODY;
  const corner = (i: number) => new Vector3().fromArray(pos, 3 * idx[i]);
  const found: Triangle[] = [];
  for (let i = 0; i < idx.length; i += 3) {
    const triangle = new Triangle(corner(i), corner(i + 1), corner(i + 2));
    if (Math.max(triangle.a.y, triangle.b.y, triangle.c.y) > y) found.push(triangle);
  }
  return found;
}
