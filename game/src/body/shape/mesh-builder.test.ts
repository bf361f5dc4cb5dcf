/*
 * Tests the mesh builder on small shapes whose right answer is known: weights, single rings,
 * capped tubes, a joint that can be cut, and the mesh of one creature. The joint is built once and
 * shared by its tests, which read both the builder's raw arrays and the finished body. The last
 * test covers what creatures share and what disposing one of them may free.
 */
import * as THREE from 'three';
import { describe, expect, test } from 'vitest';
import { createSkinnedMesh, MeshBuilder, type Ring, type SkinMesh } from './mesh-builder';
import { BRIDGE, isCutFace, NO_CUT, REGION } from './regions';
import { cross, dot, sub, type Vec3 } from './vectors';

describe('weights of a vertex', () => {
  test.each([
    {
      what: 'equal shares keep their order',
      list: [
        [3, 0.5],
        [1, 0.5],
      ],
      bones: [3, 1, 0, 0],
      shares: [0.5, 0.5, 0, 0],
    },
    {
      what: 'dust is dropped',
      list: [
        [3, 0.00005],
        [1, 1],
      ],
      bones: [1, 0, 0, 0],
      shares: [1, 0, 0, 0],
    },
    {
      what: 'a bone named twice counts once',
      list: [
        [3, 0.4],
        [1, 0.3],
        [1, 0.3],
      ],
      bones: [1, 3, 0, 0],
      shares: [0.6, 0.4, 0, 0],
    },
    {
      what: 'the four strongest share all',
      list: [
        [5, 1],
        [4, 2],
        [3, 3],
        [2, 4],
        [1, 1],
      ],
      bones: [2, 3, 4, 5],
      shares: [0.4, 0.3, 0.2, 0.1],
    },
  ] as { what: string; list: [number, number][]; bones: number[]; shares: number[] }[])(
    '$what',
    ({ list, bones, shares }) => {
      const mesh = new MeshBuilder();
      // In the last case five bones compete for four slots. Bones 5 and 1 tie at weight 1, and the
      // one listed first stays; the kept 4, 3, 2 and 1 are then divided by their sum, 10.
      mesh.pushWeights(list);
      expect(mesh.skinIdx).toEqual(bones);
      for (const [k, w] of shares.entries()) expect(mesh.skinW[k]).toBeCloseTo(w, 9);
    },
  );
});

const ring = (y: number, r = 0.05, extra: Partial<Ring> = {}): Ring => ({
  c: [0, y, 0],
  u: [1, 0, 0],
  v: [0, 0, 1],
  ru: r,
  rv: r,
  ...extra,
});

test('a ring is an ellipse, flatter on one side or squarer when asked', () => {
  const mesh = new MeshBuilder();
  const flat = ring(0, 1, { rv2: 0.5 });
  // Point 1 of 4 lies at 90 degrees, where rv = 1 applies; point 3 lies at 270 degrees, where rv2
  // = 0.5 takes its place.
  expect(mesh.ringPoint(flat, 1, 4)[2]).toBeCloseTo(1);
  expect(mesh.ringPoint(flat, 3, 4)[2]).toBeCloseTo(-0.5);
  // Point 1 of 8 lies at 45 degrees, with a cosine of 0.707. Exponent 2 leaves it alone; exponent
  // 4 takes its square root, 0.841, and so pushes the corner outward.
  const corner = (e?: number) => mesh.ringPoint(ring(0, 1, { e }), 1, 8)[0];
  expect(corner(2)).toBeCloseTo(corner());
  expect(corner(4)).toBeGreaterThan(corner() + 0.1);
});

test.each([
  { order: 'downward', ys: [1, 0.5, 0] },
  { order: 'upward', ys: [0, 0.5, 1] },
])('a tube listed $order faces outward all over', ({ ys }) => {
  const mesh = new MeshBuilder();
  mesh.tube(
    ys.map((y) => ring(y)),
    8,
    true,
    true,
    () => [[0, 1]],
    () => REGION.SKIN,
  );
  // The tube is convex, so a normal that points away from its middle points outward.
  const middle: Vec3 = [0, 0.5, 0];
  for (const [a, b, c] of triangles(mesh)) {
    expect(dot(cross(sub(b, a), sub(c, a)), sub(a, middle))).toBeGreaterThan(0);
  }
});

describe('a cut joint', () => {
  const BONES = [1, 2] as const;
  const mesh = new MeshBuilder();
  const [upper, lower] = [
    [ring(1), ring(0.5)],
    [ring(0.5), ring(0)],
  ] as const;
  // Both tubes hang on bone 0, so bones 1 and 2 mark only what cutJoint adds.
  const weights = () => [[0, 1]] as const;
  const a = mesh.tube(upper, 12, true, false, weights, () => REGION.SHIRT);
  const b = mesh.tube(lower, 12, false, true, weights, () => REGION.SKIN);
  // The last ring of the upper tube and the first of the lower one coincide at y = 0.5. Both ends
  // stay uncapped there.
  const [a0, b0] = [a.starts[1], b.base];
  mesh.cutJoint(7, upper[1], lower[0], 12, a0, b0, a.flip, ...BONES, [0, -1, 0], 0.01);
  const body = mesh.finish();
  const corners = (t: number) => [...body.idx.slice(3 * t, 3 * t + 3)];

  test('shows whole triangles or none when the cut is made', () => {
    const kinds = new Set(body.triCut);
    expect(kinds).toEqual(new Set([NO_CUT, 7, BRIDGE + 7]));
    body.triCut.forEach((code, t) => {
      // meshBody gives a triangle the highest code among its corners, so mixed corners would go
      // unnoticed in triCut alone.
      expect(corners(t).map((v) => mesh.cut[v])).toEqual([code, code, code]);
    });
  });

  test('has no height at rest and stretches when the two halves part', () => {
    const bridge = [...body.triCut.keys()].filter((t) => body.triCut[t] === BRIDGE + 7);
    // Lowers what hangs on the distal bone by 0.1, as if the halves had moved apart. At rest the
    // bridge has no area, so its facing can only be tested like this.
    const apart = (v: number): Vec3 =>
      body.si[4 * v] === BONES[1] ? sub(mesh.pv(v), [0, 0.1, 0]) : mesh.pv(v);
    for (const t of bridge) {
      const [p, q, r] = corners(t).map(apart) as [Vec3, Vec3, Vec3];
      expect(corners(t).every((v) => body.pos[3 * v + 1] === 0.5)).toBe(true);
      expect(dot(cross(sub(q, p), sub(r, p)), [p[0], 0, p[2]])).toBeGreaterThan(0);
    }
  });

  test('is invisible in the shading while whole', () => {
    const normal = (v: number) => [...body.geometry.attributes.normal.array.slice(3 * v, 3 * v + 3)];
    // The two rings are separate vertices; `pairs` is what ties their normals together.
    for (let i = 0; i < 12; i++) expect(normal(a0 + i)).toEqual(normal(b0 + i));
  });

  test('opens into two torn faces that look at each other, each torn in its own way', () => {
    const heights = BONES.map((bone) => {
      const face = [...body.triCut.keys()].filter(
        (t) => isCutFace(body.triCut[t]) && body.triBone[t] === bone,
      );
      // The y parts of the cross products add up to twice the signed area seen from above:
      // negative for the upper half's face, which looks down, and positive for the lower one's.
      const area = face
        .map((t) => corners(t).map((v) => mesh.pv(v)) as [Vec3, Vec3, Vec3])
        .reduce((sum, [p, q, r]) => sum + cross(sub(q, p), sub(r, p))[1], 0);
      expect(Math.sign(area)).toBe(bone === BONES[0] ? -1 : 1);
      // Distances from the cut plane without their sign, so that two mirrored faces would give
      // equal lists.
      return face.map((t) => Math.abs(mesh.pv(corners(t)[0])[1] - 0.5).toFixed(5));
    });
    expect(heights[0]).not.toEqual(heights[1]);
  });
});

test('a creature owns its colours and bones, and shares the rest', () => {
  const mesh = new MeshBuilder();
  mesh.ellipsoid([0, 1, 0], [1, 1, 1], 6, 4, 1, REGION.SHIRT);
  const body = mesh.finish();
  // Rest frames of two bones, 16 numbers each: bone 0 at the origin and bone 1 at the centre of
  // the ellipsoid.
  const rest = new Float32Array([
    ...new THREE.Matrix4().elements,
    ...new THREE.Matrix4().makeTranslation(0, 1, 0).elements,
  ]);
  const mats = { normal: new THREE.MeshBasicMaterial(), depth: new THREE.MeshDepthMaterial() };
  const [red, blue] = [new THREE.Color(1, 0, 0), new THREE.Color(0, 0, 1)].map((shirt) =>
    createSkinnedMesh(body, [new THREE.Color(), shirt], mats, rest, 2),
  ) as [SkinMesh, SkinMesh];
  // The very same attribute object, not an equal copy.
  expect(red.geometry.attributes.position).toBe(blue.geometry.attributes.position);
  expect([...red.geometry.attributes.color.array.slice(0, 3)]).toEqual([1, 0, 0]);
  expect([...blue.geometry.attributes.color.array.slice(0, 3)]).toEqual([0, 0, 1]);

  // What the renderer finds in a disposed geometry, it frees for all.
  let freed: string[] = [];
  // Added after the mesh's own listener and therefore called after it, when the shared attributes
  // are already detached.
  blue.geometry.addEventListener('dispose', () => {
    freed = Object.keys(blue.geometry.attributes);
  });
  blue.geometry.dispose();
  expect(freed).toEqual(['color']);

  // A vertex follows the world matrix that the creature writes into its bone, whatever the scene updates.
  red.skeleton.bones[1].matrixWorld.makeTranslation(5, 1, 0);
  new THREE.Scene().add(red).updateMatrixWorld(true);
  red.skeleton.update();
  // Vertex 0 is the top of the ellipsoid, at x = 0 on bone 1. Moving that bone from x 0 to 5
  // carries the vertex along.
  expect(red.getVertexPosition(0, new THREE.Vector3()).x).toBeCloseTo(5);
});

function triangles(mesh: MeshBuilder): [Vec3, Vec3, Vec3][] {
  const corner = (k: number) => mesh.pv(mesh.index[k]);
  return Array.from({ length: mesh.index.length / 3 }, (_, t) => [
    corner(3 * t),
    corner(3 * t + 1),
    corner(3 * t + 2),
  ]);
}
