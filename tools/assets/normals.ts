// normals.ts: how light falls on a solid: round surfaces come out smooth, edges stay edges.
//
// The normals are made on each piece as it comes from the bench and ride through all cuts and joins. Made at the
// end instead, they would go wrong wherever a cut ends in the middle of a facet: a barrel would show long streaks.

import type { Mesh } from 'manifold-3d';
import { BufferAttribute, BufferGeometry, Vector3 } from 'three';
import { Manifold, MeshData, type Solid } from './solids';

const SHARP = Math.cos((50 * Math.PI) / 180); // facets that meet at more keep their own light
const FLAT = Math.cos((0.6 * Math.PI) / 180); // triangles that meet at less are one facet
const STRAYED = 0.3; // of the cosine between a normal and its own triangle: below it the triangle's is taken

/** The same solid, its normals written into its corners. */
export function shaded(solid: Solid): Solid {
  const { triVerts, vertProperties, numProp } = solid.getMesh();
  const place = (corner: number) => new Vector3().fromArray(vertProperties, triVerts[corner] * numProp);
  const facets = facetsOf(triVerts, place);
  const around = new Map<number, Set<Facet>>();
  triVerts.forEach((vertex, corner) => {
    const here = around.get(vertex) ?? new Set();
    around.set(vertex, here.add(facets[Math.floor(corner / 3)]));
  });

  const corners = new Corners();
  const firstAt = new Map<number, number>(); // of the corners that share a place
  const [same, as]: [number[], number[]] = [[], []];
  const triangles = triVerts.map((vertex, corner) => {
    const normal = normalAt(facets[Math.floor(corner / 3)], around.get(vertex) ?? []);
    const added = corners.add(place(corner), normal);
    const first = firstAt.get(vertex) ?? added;
    firstAt.set(vertex, first);
    if (added !== first) {
      same.push(added);
      as.push(first);
    }
    return added;
  });
  return new Manifold(
    new MeshData({
      numProp: 6,
      vertProperties: Float32Array.from(corners.values),
      triVerts: triangles,
      mergeFromVert: Uint32Array.from(same),
      mergeToVert: Uint32Array.from(as),
    }),
  );
}

/**
 * The solid's twin on the other side of Z = 0. The kernel's own mirror deals each triangle's normals out to the wrong
 * corners.
 */
export function mirrored(solid: Solid): Solid {
  const { numProp, vertProperties, triVerts, mergeFromVert, mergeToVert } = solid.getMesh(0);
  const flipped = vertProperties.map((value, i) => (i % numProp === 2 || i % numProp === 5 ? -value : value));
  const wound = triVerts.map((_, i) => triVerts[i - (i % 3) + 2 - (i % 3)]);
  return new Manifold(
    new MeshData({ numProp, vertProperties: flipped, triVerts: wound, mergeFromVert, mergeToVert }),
  );
}

interface Facet {
  normal: Vector3;
  area: number;
}

/** For each triangle the flat face to which it belongs. */
function facetsOf(triVerts: Uint32Array, place: (corner: number) => Vector3): Facet[] {
  const count = triVerts.length / 3;
  const normals = Array.from({ length: count }, (_, t) => {
    const [a, b, c] = [place(t * 3), place(t * 3 + 1), place(t * 3 + 2)];
    return b.sub(a).cross(c.sub(a)).multiplyScalar(0.5); // as long as the triangle's area
  });
  const across = new Map<string, number>(); // from an edge, as its triangle walks it
  const edge = (t: number, k: number, back = false): string => {
    const [from, to] = [triVerts[t * 3 + k], triVerts[t * 3 + ((k + 1) % 3)]];
    return back ? `${to} ${from}` : `${from} ${to}`;
  };
  for (let t = 0; t < count; t++) for (let k = 0; k < 3; k++) across.set(edge(t, k), t);

  const facets: Facet[] = [];
  for (let first = 0; first < count; first++) {
    if (facets[first]) continue;
    const normal = normals[first].clone().normalize();
    const facet: Facet = { normal, area: 0 };
    const todo = [first];
    facets[first] = facet;
    for (let t = todo.pop(); t !== undefined; t = todo.pop()) {
      facet.area += normals[t].length();
      for (let k = 0; k < 3; k++) {
        const next = across.get(edge(t, k, true));
        if (next === undefined || facets[next]) continue;
        if (normals[next].dot(normal) < FLAT * normals[next].length()) continue;
        facets[next] = facet;
        todo.push(next);
      }
    }
  }
  return facets;
}

/** Weighted by area, so that a broad face stays flat up to its bevel and the bevel takes the bend. */
function normalAt(facet: Facet, around: Iterable<Facet>): Vector3 {
  const sum = new Vector3();
  for (const { normal, area } of bendingInto(facet, around)) sum.addScaledVector(normal, area);
  sum.normalize();
  return sum.dot(facet.normal) > FLAT ? facet.normal : sum;
}

/** The facet and all that it reaches around the corner without crossing a sharp edge. */
function bendingInto(facet: Facet, around: Iterable<Facet>): Set<Facet> {
  const found = new Set([facet]);
  for (const { normal } of found) {
    for (const other of around) if (other.normal.dot(normal) > SHARP) found.add(other);
  }
  return found;
}

/**
 * What the game draws of a solid. Pieces that were never shaded show their facets. Slivers without an area stay:
 * they hold the triangles beside them together.
 */
export function shadedGeometry(solid: Solid): BufferGeometry {
  const mesh = solid.getMesh(0); // 0: turns the normals along with the pieces
  const corners = new Corners();
  const index: number[] = [];
  for (let t = 0; t < mesh.triVerts.length; t += 3) {
    const points = [0, 1, 2].map((k) => readVector(mesh, mesh.triVerts[t + k], 0));
    const [ab, ac] = [points[1].clone().sub(points[0]), points[2].clone().sub(points[0])];
    const facet = ab.cross(ac).normalize();
    const triangle = points.map((point, k) => {
      const normal = mesh.numProp < 6 ? facet : readVector(mesh, mesh.triVerts[t + k], 3).normalize();
      const strayed = normal.dot(facet) < STRAYED && facet.lengthSq() > 0;
      return corners.add(point, strayed ? facet : normal);
    });
    index.push(...triangle);
  }
  const geometry = new BufferGeometry();
  const all = Float32Array.from(corners.values);
  const pick = (from: number) =>
    new BufferAttribute(
      all.filter((_, i) => i % 6 >= from && i % 6 < from + 3),
      3,
    );
  geometry.setAttribute('position', pick(0));
  geometry.setAttribute('normal', pick(3));
  geometry.setIndex(index);
  return geometry;
}

function readVector({ vertProperties, numProp }: Mesh, vertex: number, channel: number): Vector3 {
  return new Vector3().fromArray(vertProperties, vertex * numProp + channel);
}

/** Places with a normal each. What is the same place in the same light is one corner. */
class Corners {
  readonly values: number[] = [];
  private readonly known = new Map<string, number>();

  add(place: Vector3, normal: Vector3): number {
    const key = [
      ...place.toArray().map((p) => Math.round(p * 1e4)),
      ...normal.toArray().map((n) => Math.round(n * 250)),
    ].join();
    const found = this.known.get(key);
    if (found !== undefined) return found;
    const corner = this.known.size;
    this.known.set(key, corner);
    this.values.push(...place.toArray(), ...normal.toArray());
    return corner;
  }
}
