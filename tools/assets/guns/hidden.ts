// hidden.ts: leaves out what nobody can ever see: triangles that lie wholly inside another piece that stays in place.
// Tubes run on inside their rings and pins through the receiver, which is a tenth of a gun's triangles.

import { type BufferGeometry, Vector3 } from 'three';
import type { Point, Solid } from './shapes';

type Box = ReturnType<Solid['boundingBox']>;

const SPACING = 8; // mm between the places at which a triangle is tested
const LIFT = 0.05; // mm that they lie above it, so that touching pieces hide each other
const INSET = 0.01; // of the way from a side to the middle
const FAR = [613, 1709, 877]; // mm to a place outside every gun, along no edge of any

/** The shape without the triangles that one of the others hides. */
export function withoutHidden(shape: BufferGeometry, others: readonly Solid[]): BufferGeometry {
  const index = Array.from(shape.index?.array ?? []);
  const at = shape.getAttribute('position');
  const covers = others.map((solid) => ({ solid, box: solid.boundingBox() }));
  const seen: number[] = [];
  for (let t = 0; t < index.length; t += 3) {
    const corners = index.slice(t, t + 3);
    const triangle = corners.map((i) => new Vector3().fromBufferAttribute(at, i));
    const around = covers.filter(({ box }) => triangle.every((corner) => isWithin(corner, box)));
    const places = around.length > 0 ? placesOn(triangle) : [];
    if (!around.some(({ solid }) => places.every((place) => isInside(place, solid)))) seen.push(...corners);
  }
  return shape.setIndex(seen);
}

const isWithin = (place: Vector3, { min, max }: Box) =>
  place.toArray().every((p, axis) => p > min[axis] && p < max[axis]);

/** Its middle, then along its three sides. */
function placesOn(corners: readonly Vector3[]): Point[] {
  const [a, b, c] = corners;
  const lift = new Vector3().crossVectors(b.clone().sub(a), c.clone().sub(a)).setLength(LIFT);
  const middle = a.clone().add(b).add(c).divideScalar(3);
  const places = [middle.clone()];
  for (const [i, corner] of corners.entries()) {
    const next = corners[(i + 1) % 3];
    const steps = Math.ceil(corner.distanceTo(next) / SPACING);
    for (let k = 0; k < steps; k++)
      places.push(
        corner
          .clone()
          .lerp(next, k / steps)
          .lerp(middle, INSET),
      );
  }
  return places.map((place) => place.add(lift).toArray());
}

/** A ray to the outside leaves a solid once more than it enters it. */
function isInside([x, y, z]: Point, solid: Solid): boolean {
  return solid.rayCast([x, y, z], [x + FAR[0], y + FAR[1], z + FAR[2]]).length % 2 === 1;
}
