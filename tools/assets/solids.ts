// solids.ts: the tools on the bench: outlines with rounded corners, bevelled plates and bars, lathed and lofted
// bodies. They come out as closed solids that can be cut and joined (`subtract`, `add`, `intersect`).
// X is forward, Y up, Z to the right.

import Module, { type Manifold as Solid } from 'manifold-3d';
import { BufferAttribute, BufferGeometry, ShapeUtils, Vector2 } from 'three';

const wasm = await Module();
wasm.setup();
export const { Manifold, Mesh: MeshData } = wasm;
export type { Solid };

export type Point = readonly [number, number, number];

/** A corner of an outline, rounded with the radius where one is given. */
export type Corner = readonly [x: number, y: number, radius?: number];

const ARC_STEP = Math.PI / 10; // rad of a rounded corner between two of its points

/** The corners' outline as plain points. `step`: rad between two points of a corner with that radius. */
export function outline(
  corners: readonly Corner[],
  step: (radius: number) => number = () => ARC_STEP,
): Vector2[] {
  return corners.flatMap(([x, y, radius = 0], i) => {
    const corner = new Vector2(x, y);
    if (radius === 0) return [corner];
    const before = toward(corner, previous(corners, i));
    const after = toward(corner, next(corners, i));
    return arc(corner, before, after, radius, step(radius));
  });
}

function toward(from: Vector2, [x, y]: Corner): Vector2 {
  return new Vector2(x, y).sub(from).normalize();
}

const previous = <T>(ring: readonly T[], i: number): T => ring[(i + ring.length - 1) % ring.length];

const next = <T>(ring: readonly T[], i: number): T => ring[(i + 1) % ring.length];

/** The arc that touches both sides of a corner; `before` and `after` point along them, away from it. */
function arc(corner: Vector2, before: Vector2, after: Vector2, radius: number, step: number): Vector2[] {
  const half = Math.acos(Math.min(1, Math.max(-1, before.dot(after)))) / 2;
  const centre = before
    .clone()
    .add(after)
    .setLength(radius / Math.sin(half))
    .add(corner);
  const first = before
    .clone()
    .multiplyScalar(radius / Math.tan(half))
    .add(corner)
    .sub(centre);
  const sweep = (Math.PI - 2 * half) * -Math.sign(before.cross(after));
  const steps = Math.max(1, Math.ceil(Math.abs(sweep) / step - 1e-6));
  return Array.from({ length: steps + 1 }, (_, i) =>
    first
      .clone()
      .rotateAround(new Vector2(), (sweep * i) / steps)
      .add(centre),
  );
}

export interface PlateOptions {
  bevel?: number; // width of the 45 degree edge on both faces
  holes?: readonly (readonly Corner[])[];
}

/** A side view in X and Y, `width` thick, the middle of its thickness at Z = 0. */
export function plate(corners: readonly Corner[], width: number, options: PlateOptions = {}): Solid {
  const { bevel = 0, holes = [] } = options;
  const full = [wound(outline(corners), 1), ...holes.map((hole) => wound(outline(hole), -1))];
  const face = full.map((contour) => shrink(contour, bevel));
  const half = width / 2;
  const layers: [Vector2[][], number][] = [
    [face, -half],
    [full, bevel - half],
    [full, half - bevel],
    [face, half],
  ];
  return stack(bevel > 0 ? layers : [layers[0], layers[3]]);
}

/** Counter-clockwise with 1, as outer contours are, clockwise with -1. */
function wound(contour: Vector2[], way: 1 | -1): Vector2[] {
  return Math.sign(ShapeUtils.area(contour)) === way ? contour : contour.reverse();
}

/** Moves every side inwards by `by`. */
function shrink(contour: Vector2[], by: number): Vector2[] {
  return contour.map((point, i) => {
    const a = inward(previous(contour, i), point);
    const b = inward(point, next(contour, i));
    return a
      .clone()
      .add(b)
      .multiplyScalar(by / (1 + a.dot(b)))
      .add(point);
  });
}

const inward = (from: Vector2, to: Vector2) => new Vector2(from.y - to.y, to.x - from.x).normalize();

/** Joins layers of the same contours, each at its Z, and closes the first and the last. */
function stack(layers: readonly (readonly [contours: Vector2[][], z: number])[]): Solid {
  const contours = layers[0][0];
  const size = contours.reduce((sum, contour) => sum + contour.length, 0);
  const triangles: number[] = [];
  for (let layer = 0; layer + 1 < layers.length; layer++) {
    let first = layer * size;
    for (const { length } of contours) {
      for (let i = 0; i < length; i++) {
        const [a, b] = [first + i, first + ((i + 1) % length)];
        triangles.push(a, b, b + size, a, b + size, a + size);
      }
      first += length;
    }
  }
  const top = (layers.length - 1) * size;
  const lid = wasm.triangulate(
    contours.map((contour) => contour.map(({ x, y }): [number, number] => [x, y])),
  );
  for (const [a, b, c] of lid) triangles.push(a, c, b, top + a, top + b, top + c);
  const points = layers.flatMap(([layer, z]) => layer.flat().flatMap(({ x, y }) => [x, y, z]));
  return closed(new Float32Array(points), new Uint32Array(triangles));
}

/** A cross-section, its corners given as Z and Y, drawn out along X. */
export function bar(section: readonly Corner[], from: number, to: number, bevel = 0): Solid {
  return plate(section, to - from, { bevel })
    .rotate(0, -90, 0)
    .translate((from + to) / 2, 0, 0);
}

/** Seen from above: corners given as X and Z, from one height to another. */
export function slab(corners: readonly Corner[], from: number, to: number, bevel = 0): Solid {
  return plate(corners, to - from, { bevel })
    .rotate(90, 0, 0)
    .translate(0, (from + to) / 2, 0);
}

/** A block between two opposite corners. */
export function block([x0, y0, z0]: Point, [x1, y1, z1]: Point, bevel = 0): Solid {
  const side: Corner[] = [
    [x0, y0],
    [x1, y0],
    [x1, y1],
    [x0, y1],
  ];
  return plate(side, z1 - z0, { bevel }).translate(0, 0, (z0 + z1) / 2);
}

/** Turned about the X axis: a closed profile of places along the axis and radii. */
export function lathe(profile: readonly (readonly [x: number, radius: number])[], facets: number): Solid {
  const half = profile.map(([x, radius]): [number, number] => [radius, x]);
  return Manifold.revolve([half], facets).rotate(0, 90, 0);
}

/** A skin over rings of points, all of one length and turned the same way, closed at both ends. */
export function loft(rings: readonly (readonly Point[])[]): Solid {
  const n = rings[0].length;
  const triangles: number[] = [];
  for (let r = 0; r + 1 < rings.length; r++) {
    for (let i = 0; i < n; i++) {
      const [a, b] = [r * n + i, r * n + ((i + 1) % n)];
      triangles.push(a, b, a + n, b, b + n, a + n);
    }
  }
  const last = (rings.length - 1) * n;
  for (let i = 1; i + 1 < n; i++) triangles.push(0, i + 1, i, last, last + i, last + i + 1);
  return closed(new Float32Array(rings.flat(2)), new Uint32Array(triangles));
}

function closed(vertProperties: Float32Array, triVerts: Uint32Array): Solid {
  const solid = new Manifold(new wasm.Mesh({ numProp: 3, vertProperties, triVerts }));
  if (solid.volume() <= 0) throw new Error('A solid is inside out: its outline runs the wrong way round.');
  return solid;
}

export function geometryOf(solid: Solid): BufferGeometry {
  const { vertProperties, triVerts, numProp } = solid.getMesh();
  if (numProp !== 3) throw new Error('Solids carry positions alone.');
  const geometry = new BufferGeometry();
  geometry.setAttribute('position', new BufferAttribute(vertProperties, 3));
  geometry.setIndex(new BufferAttribute(triVerts, 1));
  return geometry;
}
