// wear.ts: where hands, holsters and tables have rubbed a gun: on the narrow faces of its broken edges.

import { BufferAttribute, type BufferGeometry, Vector3 } from 'three';
import { mergeVertices } from 'three/addons/utils/BufferGeometryUtils.js';

const NARROW = 1.8; // mm: wider faces keep their finish
const BENT = 22; // degrees by which such a face turns into its neighbours, in the mean: more than a barrel's facets do
const FLAT = Math.cos((0.6 * Math.PI) / 180); // triangles that meet at less are one face
const PATCH = 23; // mm, about the length of a worn place

/** The same shape with a colour at its corners: black where it is as new, white where bare metal shows. */
export function worn(shape: BufferGeometry): BufferGeometry {
  const { faces, faceOf } = facesOf(shape);
  const loose = shape.toNonIndexed();
  const at = loose.getAttribute('position');
  const wear = new Float32Array(3 * at.count);
  for (let i = 0; i < at.count; i++) {
    const rubbed = isEdge(faces[faceOf[Math.floor(i / 3)]]) ? patchy(at.getX(i), at.getY(i), at.getZ(i)) : 0;
    wear.fill(rubbed, 3 * i, 3 * i + 3);
  }
  return mergeVertices(loose.setAttribute('color', new BufferAttribute(wear, 3)));
}

interface Face {
  area: number; // mm2
  around: number; // mm, its outline
  bend: number; // degrees x mm, out over its outline; edges into a corner count against it
}

const isEdge = ({ area, around, bend }: Face) => (2 * area) / around < NARROW && bend / around > BENT;

/** Flat faces, and to which of them each triangle belongs. */
function facesOf(shape: BufferGeometry): { faces: Face[]; faceOf: number[] } {
  const index = Array.from(shape.index?.array ?? []);
  const at = shape.getAttribute('position');
  const places = index.map((i) => new Vector3().fromBufferAttribute(at, i));
  const names = places.map((p) =>
    p
      .toArray()
      .map((x) => Math.round(1000 * x))
      .join(),
  );
  const count = index.length / 3;
  const normals = Array.from({ length: count }, (_, t) => {
    const [a, b, c] = places.slice(3 * t, 3 * t + 3);
    return b.clone().sub(a).cross(c.clone().sub(a)).multiplyScalar(0.5);
  });
  const next = (t: number, k: number) => 3 * t + ((k + 1) % 3);
  const walked = new Map<string, number>(); // the triangle that walks an edge
  for (let t = 0; t < count; t++) {
    for (let k = 0; k < 3; k++) walked.set(`${names[3 * t + k]} ${names[next(t, k)]}`, t);
  }
  const beyond = (t: number, k: number) => walked.get(`${names[next(t, k)]} ${names[3 * t + k]}`);

  const faceOf: number[] = [];
  const faces: Face[] = [];
  for (let first = 0; first < count; first++) {
    if (faceOf[first] !== undefined) continue;
    const face: Face = { area: 0, around: 0, bend: 0 };
    const normal = normals[first].clone().normalize();
    const todo = [first];
    faceOf[first] = faces.length;
    for (let t = todo.pop(); t !== undefined; t = todo.pop()) {
      face.area += normals[t].length();
      for (let k = 0; k < 3; k++) {
        const other = beyond(t, k);
        if (other === undefined) continue;
        const turned = normals[other].dot(normal) / (normals[other].length() || 1);
        if (turned > FLAT) {
          if (faceOf[other] !== undefined) continue;
          faceOf[other] = faces.length;
          todo.push(other);
          continue;
        }
        const [from, to] = [places[3 * t + k], places[next(t, k)]];
        const length = from.distanceTo(to);
        const far = places
          .slice(3 * other, 3 * other + 3)
          .reduce((sum, p) => sum + p.clone().sub(from).dot(normal), 0);
        const degrees = (Math.acos(Math.max(-1, Math.min(1, turned))) * 180) / Math.PI;
        face.around += length;
        face.bend += (far < 0 ? degrees : -degrees) * length;
      }
    }
    faces.push(face);
  }
  return { faces, faceOf };
}

/** 0.2..1: nothing wears evenly. Waves that never meet again stand in for chance: the file must always be the same. */
function patchy(x: number, y: number, z: number): number {
  const k = (2 * Math.PI) / PATCH;
  const waves =
    Math.sin(k * (x + 0.3 * y)) +
    Math.sin(0.61 * k * (x - 0.8 * z) + 1.7) +
    Math.sin(1.37 * k * (y + z) + 4.1);
  return 0.6 + (0.4 * waves) / 3;
}
