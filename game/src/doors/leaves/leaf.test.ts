/*
 * Builds a leaf of each listed style and shoots rays at it from both sides. A coarse grid of rays
 * tells solid leaf from open glass, and a finer sweep around the lock's height looks for something
 * that stands out far enough to grip. A separate test pins the number that hashSeed gives for one
 * position.
 */
import { DoubleSide, Mesh, MeshBasicMaterial, Raycaster, Vector3 } from 'three';
import { expect, test } from 'vitest';
import type { DoorSpec } from '../../world/course';
import { hashSeed, LOCK_Y } from '../kinds';
import { buildLeaf } from './leaf';
import type { GlassRect } from './shape';

const [w, h, t] = [0.9, 2, 0.045];
const WINDOW: GlassRect = [0.25, 1.1, 0.65, 1.8];

type Look = Pick<DoorSpec, 'kind' | 'style'> & { what: string; glass?: GlassRect };

test.each<Look>([
  { what: 'wooden', kind: 'wood' },
  { what: 'plywood', kind: 'wood', style: 'ply' },
  { what: 'classroom', kind: 'class', glass: WINDOW },
  { what: 'glass', kind: 'glass', glass: [0.07, 0.17, 0.83, 1.93] },
  { what: 'steel', kind: 'steel' },
  { what: 'cockpit', kind: 'steel', style: 'cockpit' },
])('a $what door fills its frame but for its glass, and has a handle to both sides', ({ glass, ...look }) => {
  const { geo, glass: open } = buildLeaf({ ...look, w, h }, t, glass ?? null);
  const leaf = new Mesh(geo, new MeshBasicMaterial({ side: DoubleSide }));
  // Distance of the first hit from the leaf's middle plane. A ray that passes through gives 0,
  // which is below the 0.018 (0.4 * t) that counts as solid.
  const depthAt = (u: number, v: number, side: number) => {
    const [hit] = new Raycaster(new Vector3(u, v, side), new Vector3(0, 0, -side)).intersectObject(leaf);
    return hit ? Math.abs(hit.point.z) : 0;
  };
  expect(open).toEqual(glass ? [glass] : []);
  for (const side of [1, -1]) {
    for (let u = 0.031; u < w; u += 0.1) {
      for (let v = 0.041; v < h; v += 0.1) {
        const inGlass = glass && u > glass[0] && u < glass[2] && v > glass[1] && v < glass[3];
        // Even entries of the rectangle are u edges, odd ones v edges. Without glass the list is
        // empty and Math.min gives Infinity, so no point is skipped.
        const near = Math.min(...(glass ?? []).map((edge, k) => Math.abs((k % 2 ? v : u) - edge)));
        if (near < 0.06) continue; // beads and frames stand over the edge
        const there = depthAt(u, v, side) > 0.4 * t;
        const bar = u > w - 0.1; // a push bar runs before the glass
        // With the coordinates in both arrays, a failure shows which point it was.
        if (!bar) expect([u, v, there]).toEqual([u, v, !inGlass]);
      }
    }
    const reach = [];
    for (let u = 0.5; u < w; u += 0.01)
      for (const up of [0, 0.04, -0.06]) reach.push(depthAt(u, LOCK_Y + up, side));
    expect(Math.max(...reach)).toBeGreaterThan(t / 2 + 0.03);
  }
});

test('a door is the same at every load', () => expect(hashSeed({ x: 1.2, z: -3.4 })).toBe(3172));
