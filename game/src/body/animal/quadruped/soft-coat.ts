// soft-coat.ts: the colours of a coat flow into each other, where those of clothes end at a seam.

import type { BufferGeometry, Color } from 'three';
import type { MeshBody } from '../../shape/mesh-body';
import { REGION } from '../../shape/regions';

const FUR = [REGION.HAIR, REGION.SHIRT, REGION.PANTS, REGION.SHOES, REGION.LIPS] as const;
const PASSES = 12; // a border gets about five vertices wide: 6 cm on a large face, 20 on the belly

const spreads = new WeakMap<MeshBody, Float32Array[]>();

type Colours = BufferGeometry['attributes'][string];

/** Writes the colour of every furred vertex into `to`. */
export function softenCoat(body: MeshBody, colors: readonly Color[], to: Colours): void {
  const spread = spreads.get(body) ?? spreadAll(body);
  spreads.set(body, spread);
  for (let v = 0; v < body.verts; v++) {
    let r = 0;
    let g = 0;
    let b = 0;
    for (let f = 0; f < FUR.length; f++) {
      const share = spread[f][v];
      const colour = colors[FUR[f]];
      r += share * colour.r;
      g += share * colour.g;
      b += share * colour.b;
    }
    if (r > 0) to.setXYZ(v, r, g, b);
  }
}

function spreadAll(body: MeshBody): Float32Array[] {
  const triangles = new Uint16Array(body.verts); // around each vertex
  for (let k = 0; k < body.idx.length; k++) triangles[body.idx[k]]++;
  return FUR.map((region) => spreadOf(body, triangles, region));
}

/** How much of a region's colour each vertex has, 0..1: again and again the mean of the triangles around it. */
function spreadOf({ regionArr, idx, verts }: MeshBody, triangles: Uint16Array, region: number): Float32Array {
  let share = new Float32Array(verts);
  let sum = new Float32Array(verts);
  for (let v = 0; v < verts; v++) share[v] = regionArr[v] === region && triangles[v] > 0 ? 1 : 0;
  for (let pass = 0; pass < PASSES; pass++) {
    sum.fill(0);
    for (let k = 0; k < idx.length; k += 3) {
      const a = idx[k];
      const b = idx[k + 1];
      const c = idx[k + 2];
      const three = share[a] + share[b] + share[c];
      if (three === 0) continue;
      sum[a] += three;
      sum[b] += three;
      sum[c] += three;
    }
    for (let v = 0; v < verts; v++) if (sum[v] > 0) sum[v] /= 3 * triangles[v];
    [share, sum] = [sum, share];
  }
  return share;
}
