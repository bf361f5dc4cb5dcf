// hull.ts: the inside of a car's body, as half its width at each height and length. Who asks for water in a cabin asks it.

import { Vector3 } from 'three';
import { atOnce } from '../../core/steps';
import { HNY, HNZ } from '../../world/water/underwater';
import type { HullTable } from '../../world/world';
import type { Car } from '../car';
import { loftSteps } from '../shell/loft';
import type { CarSpec } from '../specs/spec';

const WIDEST = 2; // m, stored as 255
const MARGIN = 0.01; // m round the body

const tables = new WeakMap<CarSpec, HullTable>();
const at = new Vector3();

/** m from the middle to the body's side at (z, y) of its frame, -1 beyond the table. */
export function hullHalf({ data, z0, z1, y0, y1 }: HullTable, z: number, y: number): number {
  if (y < y0 || y > y1 || z < z0 || z > z1) return -1;
  const u = ((z - z0) / (z1 - z0)) * (HNZ - 1);
  const v = ((y - y0) / (y1 - y0)) * (HNY - 1);
  const i = Math.min(HNZ - 2, Math.floor(u));
  const j = Math.min(HNY - 2, Math.floor(v));
  const k = j * HNZ + i;
  const low = data[k] + (data[k + 1] - data[k]) * (u - i);
  const high = data[k + HNZ] + (data[k + HNZ + 1] - data[k + HNZ]) * (u - i);
  return ((low + (high - low) * (v - j)) / 255) * WIDEST;
}

/** The cabin's water over a point of the world, null outside its body. */
export function cabinWaterY({ hull, inv, cabWY }: Car, x: number, y: number, z: number): number | null {
  if (!hull) return null;
  const l = at.set(x, y, z).applyMatrix4(inv);
  return hullHalf(hull, l.z, l.y) > Math.abs(l.x) ? cabWY : null;
}

export const hullOf = (spec: CarSpec): HullTable | null => atOnce(hullSteps(spec));

/** Made once a kind, from the body without its openings. */
export function* hullSteps(spec: CarSpec): Generator<void, HullTable | null> {
  if (!spec.car || !spec.cab) return null;
  const known = tables.get(spec);
  if (known) return known;
  const { geo } = yield* loftSteps(spec, false);
  yield;
  const P = geo.attributes.position.array;
  const index = geo.index?.array ?? [];
  const table = emptyTable(P);
  const widths = new Float64Array(HNZ * HNY).fill(Number.POSITIVE_INFINITY);
  for (let t = 0; t < index.length; t += 3) {
    shade(table, widths, P, 3 * index[t], 3 * index[t + 1], 3 * index[t + 2]);
  }
  widths.forEach((w, i) => {
    table.data[i] = w === Number.POSITIVE_INFINITY ? 0 : Math.min(255, Math.round((w / WIDEST) * 255));
  });
  tables.set(spec, table);
  return table;
}

function emptyTable(P: ArrayLike<number>): HullTable {
  const range = (axis: 1 | 2) => {
    let low = Number.POSITIVE_INFINITY;
    let high = Number.NEGATIVE_INFINITY;
    for (let o = axis; o < P.length; o += 3) {
      low = Math.min(low, P[o]);
      high = Math.max(high, P[o]);
    }
    return [low - MARGIN, high + MARGIN] as const;
  };
  const [y0, y1] = range(1);
  const [z0, z1] = range(2);
  return { data: new Uint8Array(HNZ * HNY), z0, z1, y0, y1 };
}

/** Seen from the side, a triangle covers some points of the grid: of all that cover one, the innermost counts. */
function shade(
  { z0, z1, y0, y1 }: HullTable,
  widths: Float64Array,
  P: ArrayLike<number>,
  a: number,
  b: number,
  c: number,
): void {
  const column = (o: number) => ((P[o + 2] - z0) / (z1 - z0)) * (HNZ - 1);
  const row = (o: number) => ((P[o + 1] - y0) / (y1 - y0)) * (HNY - 1);
  const [ua, va, ub, vb, uc, vc] = [column(a), row(a), column(b), row(b), column(c), row(c)];
  const area = (ub - ua) * (vc - va) - (uc - ua) * (vb - va);
  if (Math.abs(area) < 1e-9) return;
  for (let j = Math.ceil(Math.min(va, vb, vc)); j <= Math.max(va, vb, vc); j++) {
    for (let i = Math.ceil(Math.min(ua, ub, uc)); i <= Math.max(ua, ub, uc); i++) {
      const kb = ((i - ua) * (vc - va) - (uc - ua) * (j - va)) / area;
      const kc = ((ub - ua) * (j - va) - (i - ua) * (vb - va)) / area;
      if (kb < -1e-6 || kc < -1e-6 || kb + kc > 1 + 1e-6) continue;
      const x = Math.abs(P[a] + kb * (P[b] - P[a]) + kc * (P[c] - P[a]));
      widths[j * HNZ + i] = Math.min(widths[j * HNZ + i], x);
    }
  }
}
