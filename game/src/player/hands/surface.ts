// surface.ts: the shape of a held model as a hand meets it: its triangles, and points spread evenly over them.

import { type Material, Matrix4, Mesh, type Object3D, Vector3 } from 'three';
import type { MovingParts } from '../../weapons/long-guns/model-data';

const toModel = new Matrix4();
const place = new Matrix4();
const corner = new Vector3();

/** Calls `see` with every mesh that a hand could touch; what only hangs on the model or glows is left out. */
export function touchable(model: Object3D, see: (mesh: Mesh) => void): void {
  visit(model, model.userData, see);
}

/** What a gun is fed with leaves it in a reload, and the hands must not change for it. */
const isFeed = (part: Object3D, { mag, cart, tank, cyl }: MovingParts): boolean =>
  part === mag || part === cart || part === tank || part === cyl?.userData.rounds;

function visit(part: Object3D, gun: MovingParts, see: (mesh: Mesh) => void): void {
  if (!part.visible || part.userData.hand === 'none' || isFeed(part, gun)) return;
  if (part instanceof Mesh && isSolid(part)) see(part);
  for (let i = 0; i < part.children.length; i++) visit(part.children[i], gun, see);
}

function isSolid({ geometry, material }: Mesh): boolean {
  const first: Material | undefined = Array.isArray(material) ? material[0] : material;
  return Boolean(
    geometry.attributes.position && first?.colorWrite && (!first.transparent || first.depthWrite),
  );
}

/** Nine numbers a triangle, in the model's own frame. */
export interface Surface {
  held: Float32Array;
  whole: Float32Array; // with what it is fed with
}

export function surfaceOf(model: Object3D): Surface {
  model.updateWorldMatrix(true, true);
  toModel.copy(model.matrixWorld).invert();
  const meshes: Mesh[] = [];
  touchable(model, (mesh) => meshes.push(mesh));
  const firm = meshes.length;
  const { mag, cart, tank }: MovingParts = model.userData;
  for (const feed of [mag, cart, tank]) {
    if (feed instanceof Mesh) meshes.push(feed);
    else feed?.traverseVisible((part) => part instanceof Mesh && meshes.push(part));
  }
  const sizes = meshes.map(({ geometry: { index, attributes } }) => {
    const count = index?.count ?? attributes.position.count;
    return count - (count % 3);
  });
  const whole = new Float32Array(3 * sizes.reduce((sum, n) => sum + n, 0));
  let o = 0;
  let held = 0;
  for (const [m, { geometry, matrixWorld }] of meshes.entries()) {
    if (m === firm) held = o;
    const { index, attributes } = geometry;
    const { position } = attributes;
    place.multiplyMatrices(toModel, matrixWorld);
    for (let i = 0; i < sizes[m]; i++, o += 3) {
      corner.fromBufferAttribute(position, index ? index.getX(i) : i).applyMatrix4(place);
      whole[o] = corner.x;
      whole[o + 1] = corner.y;
      whole[o + 2] = corner.z;
    }
  }
  return { whole, held: whole.subarray(0, firm < meshes.length ? held : o) };
}

/** As many points as `max`, wherever the vertices stand: x, y, z each, in the model's own frame. */
export function collectVerts({ whole }: Surface, max = 5000): Float32Array {
  return spread(whole, max); // no handguard is where the magazine goes in
}

const golden = 0.618034;

/** The same number of points on each square centimetre. */
function spread(triangles: Float32Array, count: number): Float32Array {
  const ends = new Float64Array(triangles.length / 9);
  let area = 0;
  for (let t = 0; t < ends.length; t++) {
    area += areaOf(triangles, 9 * t);
    ends[t] = area;
  }
  if (area === 0) return new Float32Array();
  const out = new Float32Array(3 * count);
  for (let i = 0, t = 0; i < count; i++) {
    const at = ((i + 0.5) / count) * area;
    while (t < ends.length - 1 && ends[t] < at) t++;
    // Two shares without a pattern, folded into the triangle
    let u = (i * golden) % 1;
    let v = (i * 0.7548777) % 1;
    if (u + v > 1) [u, v] = [1 - u, 1 - v];
    for (let k = 0; k < 3; k++) {
      const o = 9 * t + k;
      const a = triangles[o];
      out[3 * i + k] = a + u * (triangles[o + 3] - a) + v * (triangles[o + 6] - a);
    }
  }
  return out;
}

const ab = new Vector3();
const ac = new Vector3();

function areaOf(t: Float32Array, o: number): number {
  ab.set(t[o + 3] - t[o], t[o + 4] - t[o + 1], t[o + 5] - t[o + 2]);
  ac.set(t[o + 6] - t[o], t[o + 7] - t[o + 1], t[o + 8] - t[o + 2]);
  return ab.cross(ac).length() / 2;
}

/** Least and greatest of one coordinate. */
export function range(
  V: Float32Array,
  sel: readonly number[],
  axis: 0 | 1 | 2,
): [least: number, most: number] {
  let [least, most] = [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY];
  for (const i of sel) {
    least = Math.min(least, V[i + axis]);
    most = Math.max(most, V[i + axis]);
  }
  return [least, most];
}

export function centroid(V: Float32Array, sel: readonly number[]): Vector3 {
  const sum = new Vector3();
  for (const i of sel) sum.add(corner.fromArray(V, i));
  return sum.divideScalar(Math.max(1, sel.length));
}

export interface Axis {
  c: Vector3; // centroid
  ax: Vector3; // unit, along the longest extent
}

/** Of the points that begin at `sel`; null when there are none. */
export function principal(V: Float32Array, sel: readonly number[]): Axis | null {
  if (sel.length === 0) return null;
  const c = new Vector3();
  for (const i of sel) c.add(corner.fromArray(V, i));
  c.divideScalar(sel.length);
  const sums = [0, 0, 0, 0, 0, 0]; // xx xy xz yy yz zz
  for (const i of sel) {
    const { x, y, z } = corner.fromArray(V, i).sub(c);
    [x * x, x * y, x * z, y * y, y * z, z * z].forEach((product, k) => {
      sums[k] += product;
    });
  }
  const [xx, xy, xz, yy, yz, zz] = sums;
  const ax = new Vector3(0.3, 1, 0.2).normalize();
  for (let round = 0; round < 24; round++) {
    const { x, y, z } = ax;
    ax.set(xx * x + xy * y + xz * z, xy * x + yy * y + yz * z, xz * x + yz * y + zz * z);
    if (ax.lengthSq() < 1e-20) {
      ax.set(0, 1, 0);
      break;
    }
    ax.normalize();
  }
  return { c, ax };
}

const across = new Vector3();

/** Half-widths along `o` and along o x a, m. */
export function crossSection(
  V: Float32Array,
  sel: readonly number[],
  c: Vector3,
  a: Vector3,
  o: Vector3,
): [r1: number, r2: number] {
  across.crossVectors(o, a);
  const width = (axis: Vector3) => {
    const offs = sel.map((i) => Math.abs(corner.fromArray(V, i).sub(c).dot(axis))).sort((p, q) => p - q);
    return Math.min(0.045, Math.max(0.008, offs[Math.floor(0.92 * offs.length)] ?? 0.015));
  };
  return [width(o), width(across)];
}
