// baked.ts: the table of meshes made ahead of time, and whether a mesh still fits the field that it was made of.

import type { SdfSpec } from './catalogue';

/** Positions and unit normals, 3 numbers a vertex, and 3 vertices a triangle, in either winding. */
export interface SdfMesh {
  P: Float32Array;
  N: Float32Array;
  I: Uint32Array | Uint16Array;
}

/** Little-endian arrays as base64. */
export interface BakedMesh {
  p: string; // 16 bits a coordinate, over the box and a margin
  n: string; // signed 8 bits
  i: string; // 16 bits
  chk: string; // floats: the field at the probe points
}

export type BakeTable = Readonly<Record<string, BakedMesh>>;

export const MARGIN = 0.01; // m, on each side of the box

const PROBES = 256;
const TOLERANCE = 1e-5; // m

let baked: BakeTable = {};

export function setBake(table: BakeTable): void {
  baked = table;
}

/** Null when there is none, or none that still fits. */
export function fromBake(key: string, spec: SdfSpec): SdfMesh | null {
  const entry = baked[key];
  if (!entry) return null;
  try {
    if (fits(new Float32Array(decode(entry.chk)), spec)) return unpack(entry, spec);
  } catch {
    // Not base64, or half a number: as good as stale
  }
  console.warn(`[anatomy] 烤好的網格過期了，現場重建：${key} (npm run assets)`);
  return null;
}

function fits(values: Float32Array, spec: SdfSpec): boolean {
  return probePoints(spec).every(([x, y, z], i) => Math.abs(spec.f(x, y, z) - values[i]) < TOLERANCE);
}

function unpack({ p, n, i }: BakedMesh, { lo, hi }: SdfSpec): SdfMesh {
  const places = new Uint16Array(decode(p));
  const P = new Float32Array(places.length);
  for (let at = 0; at < P.length; at++) {
    const k = at % 3;
    P[at] = lo[k] - MARGIN + ((hi[k] - lo[k] + 2 * MARGIN) * places[at]) / 0xffff;
  }
  const directions = new Int8Array(decode(n));
  const N = new Float32Array(directions.length);
  for (let at = 0; at < N.length; at++) N[at] = directions[at] / 127;
  return { P, N, I: new Uint16Array(decode(i)) };
}

function decode(text: string): ArrayBuffer {
  const binary = atob(text);
  const bytes = new Uint8Array(binary.length); // in a loop: from() takes ten times as long
  for (let i = 0; i < bytes.length; i++) bytes[i] = binary.charCodeAt(i);
  return bytes.buffer;
}

/** Scattered over the box, the same ones every time. */
export function probePoints({ lo, hi }: Pick<SdfSpec, 'lo' | 'hi'>): [x: number, y: number, z: number][] {
  // In plain doubles: the product loses its low bits, and whole-number arithmetic would give other points
  let state = 12345;
  const draw = () => {
    state = (state * 1103515245 + 12345) % 2147483648;
    return state / 2147483648;
  };
  const coordinate = (k: number) => lo[k] + (hi[k] - lo[k]) * draw();
  return Array.from({ length: PROBES }, () => [coordinate(0), coordinate(1), coordinate(2)]);
}
