// skin-crossings.ts: where a ray goes into a posed body and comes out again.

import { meetTriangle, met } from '../../core/triangle';
import type { SkinHit } from './ballistics';
import { type PosedSkin, posedSkin, posePatch, type TracedBody } from './posed-skin';

// The crossings of one ray, nearest first. Kept between rays: most of a body's rays find two, some none.
let found = 0;
const dist: number[] = []; // m along the ray
const tri: number[] = [];
const inward: boolean[] = [];
const across: number[] = []; // where in the triangle: `met`'s u and v, one after the other

/**
 * The skin crossings of a ray within maxT m, d a unit vector: entry, exit, entry, exit ... Parts of the mesh that
 * overlap, as the upper arm does with the shoulder, count as one.
 */
export function traceSkin(
  c: TracedBody,
  ox: number,
  oy: number,
  oz: number,
  dx: number,
  dy: number,
  dz: number,
  maxT: number,
): SkinHit[] {
  const skin = posedSkin(c);
  const { patches, which, bounds, posed } = skin;
  found = 0;
  for (let o = 0; o < 4 * skin.shown; o += 4) {
    const x = bounds[o] - ox;
    const y = bounds[o + 1] - oy;
    const z = bounds[o + 2] - oz;
    const r = bounds[o + 3];
    const along = x * dx + y * dy + z * dz;
    if (x * x + y * y + z * z - along * along > r * r || along < -r || along > maxT + r) continue;
    const p = which[o / 4];
    if (!posed[p]) posePatch(skin, p);
    crossPatch(skin, patches[p].tris, ox, oy, oz, dx, dy, dz, maxT);
  }
  return merged(skin);
}

function crossPatch(
  { mesh: { idx }, xyz }: PosedSkin,
  tris: Uint32Array,
  ox: number,
  oy: number,
  oz: number,
  dx: number,
  dy: number,
  dz: number,
  maxT: number,
): void {
  for (let i = 0; i < tris.length; i++) {
    const k = 3 * tris[i];
    const t = meetTriangle(xyz, 3 * idx[k], 3 * idx[k + 1], 3 * idx[k + 2], ox, oy, oz, dx, dy, dz);
    if (t > 0 && t <= maxT) keep(t, tris[i], met.det > 0);
  }
}

/** Of two at one distance, on a shared edge, the first triangle of the mesh comes first. */
function keep(t: number, triangle: number, entry: boolean): void {
  let i = found++;
  for (; i > 0 && (dist[i - 1] > t || (dist[i - 1] === t && tri[i - 1] > triangle)); i--) {
    dist[i] = dist[i - 1];
    tri[i] = tri[i - 1];
    inward[i] = inward[i - 1];
    across[2 * i] = across[2 * i - 2];
    across[2 * i + 1] = across[2 * i - 1];
  }
  dist[i] = t;
  tri[i] = triangle;
  inward[i] = entry;
  across[2 * i] = met.u;
  across[2 * i + 1] = met.v;
}

/** Only what leads from air into flesh or back counts; `depth` is the number of parts that the ray is in. */
function merged(skin: PosedSkin): SkinHit[] {
  const hits: SkinHit[] = [];
  let depth = 0;
  let lastExit = -1;
  for (let i = 0; i < found; i++) {
    if (inward[i]) {
      if (depth++ === 0) hits.push(skinHit(skin, i));
    } else {
      lastExit = i;
      if (depth > 0 && --depth === 0) hits.push(skinHit(skin, i));
    }
  }
  // An exit slipped through a gap in the mesh, or lies beyond the ray's end.
  if (depth > 0 && lastExit >= 0) hits.push(skinHit(skin, lastExit));
  return hits;
}

function skinHit({ mesh: { idx, triBone, pos }, xyz }: PosedSkin, i: number): SkinHit {
  const k = 3 * tri[i];
  const [a, b, c] = [3 * idx[k], 3 * idx[k + 1], 3 * idx[k + 2]];
  const e1x = xyz[b] - xyz[a];
  const e1y = xyz[b + 1] - xyz[a + 1];
  const e1z = xyz[b + 2] - xyz[a + 2];
  const e2x = xyz[c] - xyz[a];
  const e2y = xyz[c + 1] - xyz[a + 1];
  const e2z = xyz[c + 2] - xyz[a + 2];
  const nx = e1y * e2z - e1z * e2y;
  const ny = e1z * e2x - e1x * e2z;
  const nz = e1x * e2y - e1y * e2x;
  const len = Math.hypot(nx, ny, nz) || 1;
  const [u, v] = [across[2 * i], across[2 * i + 1]];
  const rest = new Float32Array(3);
  for (let k = 0; k < 3; k++) rest[k] = (1 - u - v) * pos[a + k] + u * pos[b + k] + v * pos[c + k];
  const normal = { nx: nx / len, ny: ny / len, nz: nz / len };
  return { t: dist[i], entry: inward[i], bone: triBone[tri[i]], ...normal, rest };
}
