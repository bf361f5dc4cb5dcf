// mesh-body.ts: a body's mesh as rays and other systems read it.

import type { BufferGeometry, TypedArray } from 'three';
import type { BodyCollision } from './body-def';

/** The shared mesh of a kind of body. Every triangle (a, b, c) has (b - a) x (c - a) pointing outward. */
export interface MeshBody {
  geometry: BufferGeometry;
  verts: number;
  tris: number;
  regionArr: Uint8Array; // region code of each vertex
  triBone: Uint8Array; // the bone that a shot on the triangle hits
  /** -1: always there. Below BRIDGE: only while that cut is severed. From BRIDGE on: only while it is whole. */
  triCut: Int16Array;
  // The geometry's own arrays, for skinning on the CPU.
  pos: Float32Array;
  si: Uint16Array;
  sw: Float32Array;
  idx: Uint32Array;
  /** Attributes that no other body's mesh has: they go with the last creature that wears them. */
  own?: readonly string[];
  eye?: readonly [x: number, y: number, z: number]; // the left one, where it is not in its usual place
  rings?: BodyCollision['rings']; // of the trunk, where it has another shape than the definition's
}

/** `before` and `changed`: the same mesh as it was, and those of its triangles that are others now. */
export function meshBody(
  geometry: BufferGeometry,
  before?: MeshBody,
  changed: readonly number[] = [],
): MeshBody {
  const { position, skinIndex, skinWeight, aReg, aCut } = geometry.attributes;
  const idx = geometry.index!.array as Uint32Array;
  const si = skinIndex.array as Uint16Array;
  const cut = aCut.array as TypedArray;
  const tris = idx.length / 3;
  const triBone = new Uint8Array(tris);
  const triCut = new Int16Array(tris);
  if (before) {
    triBone.set(before.triBone);
    triCut.set(before.triCut);
  }
  const read = (t: number) => {
    const a = idx[3 * t];
    triBone[t] = si[4 * a];
    triCut[t] = Math.max(cut[a], cut[idx[3 * t + 1]], cut[idx[3 * t + 2]]);
  };
  changed.forEach(read);
  for (let t = before?.tris ?? 0; t < tris; t++) read(t);
  return {
    geometry,
    verts: position.count,
    tris,
    regionArr: new Uint8Array(aReg.array),
    triBone,
    triCut,
    pos: position.array as Float32Array,
    si,
    sw: skinWeight.array as Float32Array,
    idx,
  };
}
