// gut-tube.ts: the skin of a loop of intestine: a tube along a soft curve between its nodes, bent anew in every frame.

import { BufferAttribute, BufferGeometry, DynamicDrawUsage, Sphere, Vector3 } from 'three';
import { RAD, type Rope, SEG } from './gut-rope';

const SIDES = 8;
const STEPS = 2; // rings a segment
const AROUND = Array.from({ length: SIDES }, (_, k) => (2 * Math.PI * k) / SIDES);
const COS = Float64Array.from(AROUND, Math.cos);
const SIN = Float64Array.from(AROUND, Math.sin);

const ringsOf = (n: number) => STEPS * (n - 1) + 1;

/** Rings of vertices, then the centres of both ends. Beside the usual attributes aVU: m along the gut and 0..1 around it. */
export function tubeGeometry(n: number): BufferGeometry {
  const rings = ringsOf(n);
  const count = rings * SIDES + 2;
  const geometry = new BufferGeometry();
  for (const [name, size] of Object.entries({ position: 3, normal: 3, aVU: 2, color: 3 })) {
    const attribute = new BufferAttribute(new Float32Array(size * count), size);
    geometry.setAttribute(name, attribute.setUsage(DynamicDrawUsage));
  }
  const colours = geometry.attributes.color.array;
  const veins = geometry.attributes.aVU.array;
  for (let v = 0; v < count; v++) {
    if (v < rings * SIDES) veins[2 * v + 1] = (v % SIDES) / SIDES;
    const near = Math.max(0, 1 - Math.floor(v / SIDES) / rings); // redder at the wound
    colours[3 * v] = 0.68 - 0.1 * near;
    colours[3 * v + 1] = 0.4 - 0.14 * near;
    colours[3 * v + 2] = 0.35 - 0.11 * near;
  }
  geometry.setIndex(new BufferAttribute(triangles(rings), 1));
  geometry.boundingSphere = new Sphere();
  return geometry;
}

function triangles(rings: number): Uint16Array {
  const index = new Uint16Array(6 * SIDES * rings);
  const end = rings * SIDES;
  const last = end - SIDES;
  let i = 0;
  for (let k = 0; k < SIDES; k++) {
    const next = (k + 1) % SIDES;
    for (let o = 0; o < last; o += SIDES) {
      index[i++] = o + k;
      index[i++] = o + k + SIDES;
      index[i++] = o + next;
      index[i++] = o + next;
      index[i++] = o + k + SIDES;
      index[i++] = o + next + SIDES;
    }
    index[i++] = end;
    index[i++] = next;
    index[i++] = k;
    index[i++] = end + 1;
    index[i++] = last + k;
    index[i++] = last + next;
  }
  return index;
}

const centre = new Vector3(); // of the ring at hand
const tangent = new Vector3();
const side = new Vector3();
const up = new Vector3();

/** `seed` shapes the bulges. */
export function bendTube(geometry: BufferGeometry, rope: Rope, seed: number): void {
  const { n, x, out, loose } = rope;
  const { position, normal, aVU } = geometry.attributes;
  const points = position.array;
  const normals = normal.array;
  const veins = aVU.array;
  const rings = ringsOf(n);
  const end = (out - 1) * STEPS;
  side.set(0, 0, 0);
  for (let ring = 0; ring < rings; ring++) {
    const i = Math.min(ring, end) / STEPS;
    if (ring <= end) curveAt(rope, ring);
    // What is inside waits at the end, and closes the tube there.
    let r = ring > end ? 0 : thickness(i + 1 - out, seed);
    if (ring === end && loose) r *= 0.75;
    if (ring === end + 1 && loose) centre.addScaledVector(tangent, 0.5 * RAD);
    for (let k = 0; k < SIDES; k++) {
      const v = ring * SIDES + k;
      const nx = side.x * COS[k] + up.x * SIN[k];
      const ny = side.y * COS[k] + up.y * SIN[k];
      const nz = side.z * COS[k] + up.z * SIN[k];
      points[3 * v] = centre.x + r * nx;
      points[3 * v + 1] = centre.y + r * ny;
      points[3 * v + 2] = centre.z + r * nz;
      normals[3 * v] = nx;
      normals[3 * v + 1] = ny;
      normals[3 * v + 2] = nz;
      veins[2 * v] = (i - out) * SEG; // they stay on their piece of gut as it slides out
    }
  }
  const last = rings * SIDES + 1;
  position.setXYZ(last - 1, x[0], x[1], x[2]);
  position.setXYZ(last, centre.x, centre.y, centre.z);
  normal.setXYZ(last, tangent.x, tangent.y, tangent.z);
  position.needsUpdate = normal.needsUpdate = aVU.needsUpdate = true;
  const { boundingSphere } = geometry;
  if (!boundingSphere) return;
  boundingSphere.center.fromArray(x);
  boundingSphere.radius = rope.tether + 0.1;
}

/**
 * Writes centre, tangent and sides of the tube at a ring, which lies at a node or halfway to the next: a cubic B-spline,
 * which rounds the corners of the chain. The sides turn with it and never about it.
 */
function curveAt(rope: Rope, ring: number): void {
  const a = Math.floor(ring / STEPS);
  const atNode = ring % STEPS === 0;
  if (atNode) blend(rope, a, 1 / 6, 4 / 6, 1 / 6, 0, centre);
  else blend(rope, a, 1 / 48, 23 / 48, 23 / 48, 1 / 48, centre);
  if (atNode) blend(rope, a, -1, 0, 1, 0, up);
  else blend(rope, a, -1, -5, 5, 1, up);
  if (up.lengthSq() > 1e-12) tangent.copy(up).normalize();
  else if (ring === 0) tangent.set(0, -1, 0);
  if (side.lengthSq() < 0.5)
    side.set(Math.abs(tangent.y) < 0.9 ? 0 : 1, Math.abs(tangent.y) < 0.9 ? 1 : 0, 0);
  side.addScaledVector(tangent, -side.dot(tangent)).normalize();
  up.crossVectors(tangent, side);
}

/** The sum of nodes a - 1 to a + 2, each with its weight. Both ends go on straight. */
function blend(rope: Rope, a: number, w0: number, w1: number, w2: number, w3: number, to: Vector3): void {
  to.set(0, 0, 0);
  add(rope, a - 1, w0, to);
  add(rope, a, w1, to);
  add(rope, a + 1, w2, to);
  add(rope, a + 2, w3, to);
}

function add({ x, out }: Rope, i: number, weight: number, to: Vector3): void {
  const end = Math.min(out - 1, Math.max(0, i));
  const o = 3 * end;
  const beyond = i === end ? 0 : weight; // mirrored at the end
  const p = 3 * Math.min(out - 1, Math.max(0, 2 * end - i));
  const own = i === end ? weight : 2 * weight;
  to.x += own * x[o] - beyond * x[p];
  to.y += own * x[o + 1] - beyond * x[p + 1];
  to.z += own * x[o + 2] - beyond * x[p + 2];
}

/** m, in segments like a sausage's. */
const thickness = (i: number, seed: number) =>
  RAD * (0.88 + 0.14 * Math.sin(2.3 * i + seed) + 0.08 * Math.sin(0.7 * i + 3 * seed));
