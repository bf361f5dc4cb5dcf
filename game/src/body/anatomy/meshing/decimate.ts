// decimate.ts: reduces a mesh to a number of vertices by moving one end of an edge onto the other, cheapest first. No
// vertex that stays is moved, so each keeps its place on the surface and its normal.
// The cost is the quadric error: the squared distances to the planes of all triangles that met in the two vertices.

import { Heap } from './heap';

const QUADRIC = 10; // a2 ab ac ad b2 bc bd c2 cd d2 of planes ax + by + cz + d = 0
const NO_AREA = 1e-14; // length of a normal, m2
const MOST_TURN = 0.35; // cosine: no triangle may turn further

/** P: 3 numbers a vertex. S: vertices of different labels are never merged. Returns the triangles that are left. */
export function decimate(P: Float64Array, S: Int32Array, T: Uint32Array, target: number): Uint32Array {
  const mesh = new Mesh(P, S, T);
  mesh.queueAll();
  const { heap, removed, versions } = mesh;
  const next = heap.top;
  let live = S.length;
  while (live > target && heap.size > 0) {
    heap.pop();
    const [u, v] = next;
    if (removed[u] || removed[v] || versions[u] !== next[2] || versions[v] !== next[3]) continue;
    if (!mesh.mayCollapse(u, v)) continue;
    mesh.collapse(u, v);
    live--;
  }
  return mesh.left();
}

const n = new Float64Array(3);

class Mesh {
  readonly heap = new Heap();
  readonly removed: Uint8Array;
  readonly versions: Int32Array;
  private readonly quadrics: Float64Array;
  private readonly normals: Float64Array; // of the triangles, not of unit length
  private readonly alive: Uint8Array;

  // The triangles at a vertex as a chain: link 3 t + k is triangle t, as corner k joined it
  private readonly first: Int32Array;
  private readonly last: Int32Array;
  private readonly next: Int32Array;

  private readonly seen: Int32Array; // by vertex, the round in which it was met
  private round = 0;

  constructor(
    private readonly P: Float64Array,
    private readonly S: Int32Array,
    private readonly T: Uint32Array,
  ) {
    const vertices = S.length;
    this.removed = new Uint8Array(vertices);
    this.versions = new Int32Array(vertices);
    this.quadrics = new Float64Array(QUADRIC * vertices);
    this.normals = new Float64Array(T.length);
    this.alive = new Uint8Array(T.length / 3).fill(1);
    this.first = new Int32Array(vertices).fill(-1);
    this.last = new Int32Array(vertices).fill(-1);
    this.next = new Int32Array(T.length).fill(-1);
    this.seen = new Int32Array(vertices);
    for (let t = 0; t < this.alive.length; t++) this.register(t);
  }

  /** A triangle without area takes no part: it stays as it is. */
  private register(t: number): void {
    const { P, T, normals } = this;
    const [a, b, c] = [T[3 * t], T[3 * t + 1], T[3 * t + 2]];
    this.normalOf(a, b, c);
    const size = Math.sqrt(n[0] * n[0] + n[1] * n[1] + n[2] * n[2]);
    if (size < NO_AREA) return;
    normals.set(n, 3 * t);
    const [x, y, z] = [n[0] / size, n[1] / size, n[2] / size];
    const plane = [x, y, z, -(x * P[3 * a] + y * P[3 * a + 1] + z * P[3 * a + 2])];
    for (let k = 0; k < 3; k++) {
      const v = T[3 * t + k];
      let q = QUADRIC * v;
      for (let i = 0; i < 4; i++) {
        for (let j = i; j < 4; j++) this.quadrics[q++] += (size / 2) * plane[i] * plane[j];
      }
      this.append(v, 3 * t + k);
    }
  }

  private append(v: number, link: number): void {
    if (this.first[v] < 0) this.first[v] = link;
    else this.next[this.last[v]] = link;
    this.last[v] = link;
    this.next[link] = -1;
  }

  /** Every edge once, from the smaller number. Those that both their triangles run down wait until an end changes. */
  queueAll(): void {
    const { T } = this;
    for (let t = 0; t < T.length; t += 3) {
      for (let k = 0; k < 3; k++) {
        const [u, v] = [T[t + k], T[t + ((k + 1) % 3)]];
        if (u < v) this.queue(u, v);
      }
    }
  }

  private queue(u: number, v: number): void {
    const { S, versions, heap } = this;
    if (S[u] !== S[v]) return;
    heap.push(this.cost(u, v), u, v, versions[u], versions[v]);
    heap.push(this.cost(v, u), v, u, versions[v], versions[u]);
  }

  private cost(u: number, v: number): number {
    const [x, y, z] = [this.P[3 * v], this.P[3 * v + 1], this.P[3 * v + 2]];
    return this.error(u, x, y, z) + this.error(v, x, y, z);
  }

  private error(v: number, x: number, y: number, z: number): number {
    const Q = this.quadrics;
    const q = QUADRIC * v;
    return (
      Q[q] * x * x +
      2 * Q[q + 1] * x * y +
      2 * Q[q + 2] * x * z +
      2 * Q[q + 3] * x +
      Q[q + 4] * y * y +
      2 * Q[q + 5] * y * z +
      2 * Q[q + 6] * y +
      Q[q + 7] * z * z +
      2 * Q[q + 8] * z +
      Q[q + 9]
    );
  }

  /** Not where the surface would be pinched together, nor where a triangle would turn over. */
  mayCollapse(u: number, v: number): boolean {
    return this.sharedNeighbours(u, v) === 2 && !this.wouldFlip(u, v);
  }

  /** -1 when u and v are no neighbours themselves. */
  private sharedNeighbours(u: number, v: number): number {
    const { T, seen, alive, first, next } = this;
    const ofU = ++this.round;
    for (let link = first[u]; link >= 0; link = next[link]) {
      const t = Math.floor(link / 3);
      if (!alive[t]) continue;
      for (let k = 0; k < 3; k++) seen[T[3 * t + k]] = ofU;
    }
    if (seen[v] !== ofU) return -1;
    seen[u] = 0;
    seen[v] = 0;
    let shared = 0;
    for (let link = first[v]; link >= 0; link = next[link]) {
      const t = Math.floor(link / 3);
      if (!alive[t]) continue;
      for (let k = 0; k < 3; k++) {
        const w = T[3 * t + k];
        if (seen[w] !== ofU) continue;
        seen[w] = 0;
        shared++;
      }
    }
    return shared;
  }

  private wouldFlip(u: number, v: number): boolean {
    const { T, normals, alive, first, next } = this;
    for (let link = first[u]; link >= 0; link = next[link]) {
      const t = Math.floor(link / 3);
      const [a, b, c] = [T[3 * t], T[3 * t + 1], T[3 * t + 2]];
      if (!alive[t] || a === v || b === v || c === v) continue;
      this.normalOf(a === u ? v : a, b === u ? v : b, c === u ? v : c);
      const [x, y, z] = [normals[3 * t], normals[3 * t + 1], normals[3 * t + 2]];
      const size = Math.sqrt(n[0] * n[0] + n[1] * n[1] + n[2] * n[2]);
      const before = Math.sqrt(x * x + y * y + z * z);
      if (size < NO_AREA || n[0] * x + n[1] * y + n[2] * z < MOST_TURN * size * before) return true;
    }
    return false;
  }

  collapse(u: number, v: number): void {
    const { T, normals, alive, first, next, quadrics } = this;
    for (let link = first[u], after = -1; link >= 0; link = after) {
      after = next[link];
      const t = Math.floor(link / 3);
      if (!alive[t]) continue;
      if (T[3 * t] === v || T[3 * t + 1] === v || T[3 * t + 2] === v) {
        alive[t] = 0;
        continue;
      }
      for (let k = 0; k < 3; k++) if (T[3 * t + k] === u) T[3 * t + k] = v;
      this.normalOf(T[3 * t], T[3 * t + 1], T[3 * t + 2]);
      normals.set(n, 3 * t);
      this.append(v, link); // u's chain is not read again
    }
    for (let i = 0; i < QUADRIC; i++) quadrics[QUADRIC * v + i] += quadrics[QUADRIC * u + i];
    this.removed[u] = 1;
    this.versions[v]++;
    this.queueAround(v);
  }

  private queueAround(v: number): void {
    const { T, seen, alive, first, next } = this;
    const round = ++this.round;
    seen[v] = round;
    for (let link = first[v]; link >= 0; link = next[link]) {
      const t = Math.floor(link / 3);
      if (!alive[t]) continue;
      for (let k = 0; k < 3; k++) {
        const w = T[3 * t + k];
        if (seen[w] === round) continue;
        seen[w] = round;
        this.queue(v, w);
      }
    }
  }

  left(): Uint32Array {
    return this.T.filter((_, corner) => this.alive[Math.floor(corner / 3)]);
  }

  /** Into `n`. */
  private normalOf(a: number, b: number, c: number): void {
    const { P } = this;
    const ux = P[3 * b] - P[3 * a];
    const uy = P[3 * b + 1] - P[3 * a + 1];
    const uz = P[3 * b + 2] - P[3 * a + 2];
    const vx = P[3 * c] - P[3 * a];
    const vy = P[3 * c + 1] - P[3 * a + 1];
    const vz = P[3 * c + 2] - P[3 * a + 2];
    n[0] = uy * vz - uz * vy;
    n[1] = uz * vx - ux * vz;
    n[2] = ux * vy - uy * vx;
  }
}
