// mesh-body.ts: the record that rays and other systems read of a body's mesh, out of its geometry.

import type { BufferGeometry, TypedArray } from 'three';
import type { MeshBody } from './mesh-builder';

export function meshBody(geometry: BufferGeometry): MeshBody {
  const { position, skinIndex, skinWeight, aReg, aCut } = geometry.attributes;
  const idx = geometry.index!.array as Uint32Array;
  const si = skinIndex.array as Uint16Array;
  const cut = aCut.array as TypedArray;
  const tris = idx.length / 3;
  const triBone = new Uint8Array(tris);
  const triCut = new Int16Array(tris);
  for (let t = 0; t < tris; t++) {
    const a = idx[3 * t];
    triBone[t] = si[4 * a];
    triCut[t] = Math.max(cut[a], cut[idx[3 * t + 1]], cut[idx[3 * t + 2]]);
  }
  return {
    geometry,
    verts: position.count,
    tris,
    regionArr: Uint8Array.from(aReg.array),
    triBone,
    triCut,
    pos: position.array as Float32Array,
    si,
    sw: skinWeight.array as Float32Array,
    idx,
  };
}
