// soft.ts: upholstery: forms that are full in the middle and round at their edges.

import { BoxGeometry, type BufferGeometry, Vector3 } from 'three';

const STEPS = 3; // facets along each side of a face: there are hundreds of them

/** A cushion whose faces bulge by `puff` of their thickness; r is how round its edges are, m. */
export function cushion(sx: number, sy: number, sz: number, r: number, puff = 0.12): BufferGeometry {
  const g = new BoxGeometry(2, 2, 2, STEPS, STEPS, STEPS);
  const { position } = g.attributes;
  const half = new Vector3(sx, sy, sz).divideScalar(2);
  const p = new Vector3();
  for (let i = 0; i < position.count; i++) {
    p.fromBufferAttribute(position, i);
    const full =
      puff * (1 - p.x ** 4) * (1 - p.y ** 4) + puff * (1 - p.z ** 4) * (1 - p.x ** 4 + (1 - p.y ** 4));
    p.multiply(half);
    const core = p.clone().clamp(half.clone().subScalar(r).negate(), half.clone().subScalar(r));
    const out = p.clone().sub(core);
    if (out.lengthSq() > 0) p.copy(core).add(out.setLength(r));
    const thin = Math.min(half.x, half.y, half.z);
    const k = 1 + (full * thin) / Math.max(half.x, half.y, half.z);
    position.setXYZ(i, p.x * k, p.y * k, p.z * k);
  }
  g.computeVertexNormals();
  return smoothed(g);
}

/** One normal for each place: the box keeps its corners apart. */
function smoothed(g: BufferGeometry): BufferGeometry {
  const { position, normal } = g.attributes;
  const sums = new Map<string, Vector3>();
  const keyOf = (i: number) =>
    [position.getX(i), position.getY(i), position.getZ(i)].map((v) => Math.round(v * 1e5)).join();
  for (let i = 0; i < position.count; i++) {
    const sum = sums.get(keyOf(i)) ?? new Vector3();
    sums.set(keyOf(i), sum.add(new Vector3().fromBufferAttribute(normal, i)));
  }
  for (let i = 0; i < position.count; i++) {
    const { x, y, z } = sums.get(keyOf(i))!.clone().normalize();
    normal.setXYZ(i, x, y, z);
  }
  return g;
}
