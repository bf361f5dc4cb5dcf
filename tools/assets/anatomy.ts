// anatomy.ts: meshes the organs and flat bones that the game describes as fields. The page checks that each mesh still
// fits its field, since it would take seconds to make them there.

import { setBones } from '../../game/src/body/anatomy/fields/chest';
import { STRUCTS } from '../../game/src/body/anatomy/human-structures';
import {
  type BakedMesh,
  type BakeTable,
  MARGIN,
  probePoints,
  type SdfMesh,
} from '../../game/src/body/anatomy/meshing/baked';
import { bakeKey, type SdfSpec, sdfSpec } from '../../game/src/body/anatomy/meshing/catalogue';
import { ownerAt } from '../../game/src/body/anatomy/meshing/owners';
import { sdfBuild } from '../../game/src/body/anatomy/meshing/surface-nets';

export async function make(): Promise<Uint8Array> {
  setBones(STRUCTS);
  const table: Record<string, BakedMesh> = {};
  for (const s of STRUCTS) {
    if (!s.sdf) continue;
    const spec = sdfSpec(s.sdf, s);
    const key = bakeKey(s.sdf, s, spec);
    if (key in table) continue; // another capsule of the same mesh
    const owner = ownerAt(STRUCTS, s.id);
    table[key] = encode(
      sdfBuild(spec, (p) => owner(p).index),
      spec,
    );
  }
  return new TextEncoder().encode(JSON.stringify(table satisfies BakeTable));
}

/** Whole numbers over the box and its margin, as the page reads them. */
export function encode({ P, N, I }: SdfMesh, spec: SdfSpec): BakedMesh {
  const { f, lo, hi } = spec;
  const coordinate = (x: number, i: number) => {
    const k = i % 3;
    const part = (x - lo[k] + MARGIN) / (hi[k] - lo[k] + 2 * MARGIN);
    return Math.round(0xffff * Math.min(1, Math.max(0, part)));
  };
  return {
    p: base64(Uint16Array.from(P, coordinate)),
    n: base64(Int8Array.from(N, (x) => Math.round(127 * x))),
    i: base64(Uint16Array.from(I)),
    chk: base64(Float32Array.from(probePoints(spec), (p) => f(...p))),
  };
}

const base64 = ({ buffer }: { buffer: ArrayBufferLike }): string => Buffer.from(buffer).toString('base64');
