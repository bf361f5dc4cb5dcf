// frames.ts: flat frames on a car's skin (windows, doors), and its cross-section at any length.

import { Vector3 } from 'three';

/** Corners as (u, v) pairs, counter-clockwise. */
export type Polygon = readonly (readonly [u: number, v: number])[];

export type Point3 = readonly [x: number, y: number, z: number];

/** A plane with an outline. Seen from outside, u grows to the right and v upwards. */
export interface WindowFrame {
  readonly o: Vector3; // m, in the car's frame
  readonly X: Vector3; // unit axes: u,
  readonly Y: Vector3; // v,
  readonly Z: Vector3; // and outwards
  readonly poly: Polygon;
  readonly u0: number; // its bounds, m
  readonly v0: number;
  readonly u1: number;
  readonly v1: number;
  readonly id?: number; // of the door that it outlines
}

/** A body's cross-section: half its width, underside, waist and roof, in m. */
export type LoftKey = readonly [z: number, w: number, y0: number, yb: number, yr: number];

/** The frame on the plane through `o` that faces along `n`. Corners may run either way round. */
export function windowFrame(o: Point3, n: Point3, corners: readonly Point3[], id?: number): WindowFrame {
  const origin = new Vector3(...o);
  const Z = new Vector3(...n).normalize();
  const Y = new Vector3(0, 1, 0).addScaledVector(Z, -Z.y);
  if (Y.lengthSq() < 1e-6) Y.set(0, 0, 1); // a level plane has no uphill
  Y.normalize();
  const X = new Vector3().crossVectors(Y, Z).normalize();
  const poly = corners.map((corner): [number, number] => {
    const d = new Vector3(...corner).sub(origin);
    return [d.dot(X), d.dot(Y)];
  });
  if (signedArea(poly) < 0) poly.reverse();
  const us = poly.map(([u]) => u);
  const vs = poly.map(([, v]) => v);
  const bounds = { u0: Math.min(...us), v0: Math.min(...vs), u1: Math.max(...us), v1: Math.max(...vs) };
  return { o: origin, X, Y, Z, poly, ...bounds, ...(id !== undefined && { id }) };
}

/** The section at z, between the two that are given beside it. Beyond the ends it stays as it is there. */
export function keyAt(keys: readonly LoftKey[], z: number): LoftKey {
  const next = keys.findIndex((key) => key[0] >= z);
  if (next === 0) return keys[0];
  if (next < 0) return keys[keys.length - 1];
  const [a, b] = [keys[next - 1], keys[next]];
  const k = (z - a[0]) / (b[0] - a[0]);
  const at = (i: 1 | 2 | 3 | 4) => a[i] + (b[i] - a[i]) * k;
  return [z, at(1), at(2), at(3), at(4)];
}

function signedArea(poly: Polygon): number {
  return poly.reduce((sum, a, i) => {
    const b = poly[(i + 1) % poly.length];
    return sum + a[0] * b[1] - b[0] * a[1];
  }, 0);
}
