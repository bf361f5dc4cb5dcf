/*
 * Meshes real structures and a ball of radius 1 from their fields, and checks counts, closedness,
 * normals, labels and owners. For the structures, shape() finds the spec and the table key,
 * sdfBuild makes the mesh, and encode, setBake and fromBake take it through the table and back.
 * That table outlives a single test, so it is emptied after each one.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { encode } from '../../../../../tools/assets/anatomy';
import { setBones } from '../fields/chest';
import { STRUCTS } from '../human-structures';
import type { AnatomyStruct } from '../structures';
import { type BakedMesh, fromBake, type SdfMesh, setBake } from './baked';
import { bakeKey, sdfSpec } from './catalogue';
import { ownerAt } from './owners';
import { sdfBuild } from './surface-nets';

afterEach(() => {
  setBake({});
  vi.restoreAllMocks();
});

const counts = ({ P, I }: SdfMesh) => [P.length / 3, I.length / 3];

function shape(id: string) {
  const s = STRUCTS.find((one): one is AnatomyStruct & { sdf: 'heart' } => one.id === id && !!one.sdf)!;
  const spec = sdfSpec(s.sdf, s);
  return { spec, key: bakeKey(s.sdf, s, spec) };
}

test('heart and jaw are meshed to their budget, and come out of the table as they went in', () => {
  setBones(STRUCTS);
  for (const { id, size } of [
    { id: 'heart', size: [900, 1800] },
    { id: 'jaw_l', size: [606, 1200] }, // four triangles without area hold on to six vertices
  ]) {
    const { spec, key } = shape(id);
    const mesh = sdfBuild(spec);
    expect(counts(mesh)).toEqual(size);
    setBake({ [key]: encode(mesh, spec) });
    const back = fromBake(key, spec)!;
    expect([...back.I]).toEqual([...mesh.I]);
    for (let i = 0; i < mesh.P.length; i++) {
      // Positions may be off by 3 micrometres and normals by 0.005 a component, while the
      // triangles must match exactly, order included.
      expect(Math.abs(back.P[i] - mesh.P[i])).toBeLessThan(3e-6);
      expect(Math.abs(back.N[i] - mesh.N[i])).toBeLessThan(0.005);
    }
  }
});

test('a mesh that no longer fits its shape, or is damaged, is not taken', () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  const { spec, key } = shape('patella_r');
  const good = encode(sdfBuild({ ...spec, h: 0.006 }), spec);
  const take = (change: Partial<BakedMesh>, f = spec.f) => {
    setBake({ [key]: { ...good, ...change } });
    return fromBake(key, { ...spec, f }) !== null;
  };
  expect(take({})).toBe(true);
  // An unknown key gives null without a warning, so the three warnings counted below come from the
  // three refusals.
  expect(fromBake(`${key}1`, spec)).toBeNull();
  expect(warn).not.toHaveBeenCalled();

  // Same key, but the field is shifted by 20 micrometres.
  expect(take({}, (x, y, z) => spec.f(x, y, z) + 2e-5)).toBe(false);
  expect(take({ chk: good.chk.slice(0, 400) })).toBe(false);
  expect(take({ p: '?' })).toBe(false);
  expect(warn).toHaveBeenCalledTimes(3);
  expect(warn.mock.lastCall?.[0]).toContain(`[anatomy] 烤好的網格過期了，現場重建：${key}`);
});

const centre = [0.013, 0.027, 0.041]; // off the grid, or vertices would coincide
/**
 * The ball reaches 1.041 along z, beyond the box; the two cells of margin, 0.2 at h = 0.1, still
 * hold it.
 */
const ball = {
  f: (x: number, y: number, z: number) => Math.hypot(x - centre[0], y - centre[1], z - centre[2]) - 1,
  lo: [-1, -1, -1],
  hi: [1, 1, 1],
} as const;

test('a ball is meshed closed, its normals outward, and fewer vertices leave it round', () => {
  // Target 0 skips the decimation.
  for (const target of [0, 200]) {
    const mesh = sdfBuild({ ...ball, h: 0.1, target });
    const [vertices, triangles] = counts(mesh);
    if (target) expect(vertices).toBe(target);
    // Euler: V - E + F = 2 with E = 3F / 2, so 200 vertices make 396 triangles.
    expect(triangles).toBe(2 * vertices - 4); // as every closed surface without a hole
    for (let v = 0; v < mesh.P.length; v += 3) {
      const out = centre.map((c, k) => mesh.P[v + k] - c);
      expect(Math.hypot(...out)).toBeCloseTo(1, 2);
      expect(out.reduce((sum, x, k) => sum + x * mesh.N[v + k], 0)).toBeGreaterThan(0.99);
    }
  }
  // A field without a change of sign gives an empty mesh.
  expect(counts(sdfBuild({ ...ball, f: () => 1, h: 0.5 }))).toEqual([0, 0]);
});

test('what belongs to different parts is never merged', () => {
  const spot = ([x, y]: readonly number[]) => (x > 0.75 && y > 0.6 ? 1 : 0);
  const inSpot = (mesh: SdfMesh) => {
    const places = Array.from({ length: mesh.P.length / 3 }, (_, v) => mesh.P.subarray(3 * v, 3 * v + 3));
    return places.filter((p) => spot([...p])).length;
  };
  const coarse = { ...ball, h: 0.1, target: 12 };
  expect(inSpot(sdfBuild(coarse))).toBe(0);
  // A collapse needs equal labels at both ends, so the last vertex of the spot cannot be merged
  // away.
  expect(inSpot(sdfBuild(coarse, spot))).toBeGreaterThan(0);
  let next = 0;
  // With a label of its own for each vertex no edge is ever queued, and the target of 12 has no
  // effect.
  expect(counts(sdfBuild(coarse, () => next++))).toEqual(counts(sdfBuild({ ...coarse, target: 0 })));
});

test('a place of the pelvis belongs to the nearest of its five parts', () => {
  const owner = ownerAt(STRUCTS, 'pelvis');
  const parts = STRUCTS.filter(({ id }) => id === 'pelvis');
  // The middle of each capsule's axis must fall to that same capsule.
  expect(
    parts.map(({ a, b }) => owner([0, 1, 2].map((k) => (a[k] + b![k]) / 2) as [number, number, number])),
  ).toEqual(parts);
});
