/*
 * Checks `traceSkin` against a plain reference that poses the whole mesh and asks each triangle,
 * so that leaving out patches may neither lose nor add a crossing. One limp body is bent anew for
 * each of 60 rays, and both tracers get the same pose, mask, mesh and ray. Their hits must agree
 * in order, direction, bone and distance.
 */
import { expect, test } from 'vitest';
import { TrialCreature, trialGame } from '../creature/trial';
import { bendAtRandom, seeded } from '../ragdoll/random-pose';
import { limpBody, trialWorld } from '../ragdoll/trial';
import { HUMAN_BODY } from '../shape/human-mesh';
import type { MeshBody } from '../shape/mesh-body';
import { BRIDGE } from '../shape/regions';
import { LONG } from '../skeleton/particles';
import { xformPoint } from '../skeleton/transform';
import { cutPlane } from '../skin/cut-plane';
import { sliceSkin } from '../skin/slice-skin';
import { newBallisticsFrame, type TracedBody } from './posed-skin';
import { traceSkin } from './skin-crossings';

type Ray = [ox: number, oy: number, oz: number, dx: number, dy: number, dz: number];

/** Every vertex posed and every triangle asked, in the plainest way. */
function slowTrace({ def, rag, cutMask, BD }: TracedBody, [ox, oy, oz, dx, dy, dz]: Ray) {
  const { pos, si, sw, idx, triCut, triBone, verts, tris } = BD ?? HUMAN_BODY;
  const xyz = new Float32Array(3 * verts);
  const p = new Float32Array(3);
  // Each vertex has four bone slots: slot 9 belongs to vertex 2, so v is 6. The rest point goes
  // into the bone's own frame, out again through its posed frame, and is added by weight.
  for (let s = 0; s < 4 * verts; s++) {
    const v = 3 * (s >> 2);
    xformPoint(def.REST_INV, 16 * si[s], pos[v], pos[v + 1], pos[v + 2], p, 0);
    xformPoint(rag.frames, 16 * si[s], p[0], p[1], p[2], p, 0);
    for (let k = 0; k < 3; k++) xyz[v + k] += sw[s] * p[k];
  }
  const found: { t: number; entry: boolean; bone: number }[] = [];
  for (let t = 0; t < tris; t++) {
    const cut = triCut[t];
    // Triangles with a negative code stay whatever the mask. Those from 0 up to `BRIDGE` show only
    // once their bit is set, those from `BRIDGE` on vanish when theirs is; mask 0 skips just the
    // former.
    if (cut >= BRIDGE ? cutMask & (1 << (cut - BRIDGE)) : cut >= 0 && !(cutMask & (1 << cut))) continue;
    const corner = (k: number) => [0, 1, 2].map((axis) => xyz[3 * idx[3 * t + k] + axis]);
    const [a, b, c] = [corner(0), corner(1), corner(2)];
    const e1 = b.map((v, k) => v - a[k]);
    const e2 = c.map((v, k) => v - a[k]);
    const s = [ox - a[0], oy - a[1], oz - a[2]];
    const d = [dx, dy, dz];
    const det = dot(e1, cross(d, e2));
    const u = dot(s, cross(d, e2)) / det;
    const v = dot(d, cross(s, e1)) / det;
    const at = dot(e2, cross(s, e1)) / det;
    if (Math.abs(det) < 1e-9 || u < 0 || v < 0 || u + v > 1 || at <= 0) continue;
    found.push({ t: at, entry: det > 0, bone: triBone[t] });
  }
  found.sort((a, b) => a.t - b.t);
  // Overlapping parts nest: entries at 1 and 2 with exits at 3 and 4 leave only 1 and 4. An exit
  // at depth 0 is dropped.
  let depth = 0;
  const merged = found.filter(({ entry }) => {
    if (entry) return depth++ === 0;
    return depth > 0 && --depth === 0;
  });
  // A ray that ends with an entry still open gets the last exit found, even one that the filter
  // dropped, as in `traceSkin`.
  const lastExit = found.findLast(({ entry }) => !entry);
  return depth > 0 && lastExit ? [...merged, lastExit] : merged;
}

const dot = (a: number[], b: number[]) => a[0] * b[0] + a[1] * b[1] + a[2] * b[2];
const cross = (a: number[], b: number[]) => [
  a[1] * b[2] - a[2] * b[1],
  a[2] * b[0] - a[0] * b[2],
  a[0] * b[1] - a[1] * b[0],
];

/** Its skin after one cut through each of these limbs. */
function sliced(...limbs: number[]): MeshBody | null {
  const c = new TrialCreature(trialGame());
  for (const ci of limbs) sliceSkin(c, ci, cutPlane(c.def, ci, null, null));
  return c.BD;
}

test.each([
  { what: 'bodies bent in every joint', cutMask: 0 },
  { what: 'bodies without an arm and a head', cutMask: 0b100000001 },
  { what: 'bodies sliced through an arm and a thigh', cutMask: 0, limbs: [LONG.HUMERUS_L, LONG.FEMUR_R] },
])('rays through $what find the same skin as a test of every triangle', ({ cutMask, limbs = [] }) => {
  const random = seeded(5);
  const rag = limpBody(trialWorld());
  const c = { def: rag.def, rag, cutMask, BD: sliced(...limbs) };
  let crossed = 0;
  for (let n = 0; n < 60; n++) {
    bendAtRandom(rag, random, 1.2);
    newBallisticsFrame();
    const i = 3 * Math.floor(random() * rag.def.NP);
    const [dx, dy, dz] = unit(random);
    const away = 2 * random();
    const near = () => 0.1 * (random() - 0.5);
    const ray: Ray = [
      rag.x[i] - away * dx + near(),
      rag.x[i + 1] - away * dy + near(),
      rag.x[i + 2] - away * dz + near(),
      ...[dx, dy, dz],
    ] as Ray;
    const expected = slowTrace(c, ray);
    const skin = traceSkin(c, ...ray, 10);
    crossed += skin.length;
    expect(skin.map(({ entry, bone }) => ({ entry, bone }))).toEqual(
      expected.map(({ entry, bone }) => ({ entry, bone })),
    );
    for (const [k, { t }] of skin.entries()) expect(t).toBeCloseTo(expected[k].t, 4);
  }
  // Two empty lists would agree as well, so the rays must really meet skin: more than 100
  // crossings from 60 rays.
  expect(crossed).toBeGreaterThan(100);
});

function unit(random: () => number): [number, number, number] {
  // An even height and an even turn spread the directions evenly over the sphere; y = 0.6 leaves
  // 0.8 for the flat part.
  const y = 2 * random() - 1;
  const a = 2 * Math.PI * random();
  const flat = Math.sqrt(1 - y * y);
  return [flat * Math.cos(a), y, flat * Math.sin(a)];
}
