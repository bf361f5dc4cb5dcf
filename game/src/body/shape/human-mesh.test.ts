/*
 * Checks the finished human mesh as geometry: whether its surface is closed and faces outward,
 * whether limbs stay rooted in the trunk when they move, and whether cuts, normals and skin
 * weights fit together. Most of this rests on skinsAround, which counts the surfaces enclosing a
 * point, either at rest or in a pose that withRaisedArm supplies. Several tests pick body parts by
 * vertex range and so depend on the order in which the mesh is built.
 */
import { expect, test } from 'vitest';
import { B, NB } from '../skeleton/bones';
import { computeFrames, REST_INV } from '../skeleton/frames';
import { P, REST } from '../skeleton/particles';
import { xformPoint } from '../skeleton/transform';
import { FACE_RANGES, HUMAN_BODY, TORSO_RINGS } from './human-mesh';
import { BRIDGE, isCutFace, NO_CUT, REGION } from './regions';
import { add, cross, dot, scale, sub, type Vec3 } from './vectors';

const { pos, idx, si, sw, triCut, regionArr, verts } = HUMAN_BODY;

const vertex = (v: number): Vec3 => [pos[3 * v], pos[3 * v + 1], pos[3 * v + 2]];
/**
 * Only the triangles that no cut shows or hides; torn faces and bridges would spoil the count of
 * surfaces.
 */
const skin = [...triCut.keys()]
  .filter((t) => triCut[t] === NO_CUT)
  .map((t) => [idx[3 * t], idx[3 * t + 1], idx[3 * t + 2]] as const);

/** How many closed skins lie around a point: entries against exits along a ray that leaves the body. */
function skinsAround(p: Vec3, triangles = skin, place = vertex): number {
  const ray: Vec3 = [0.13, 0.94, 0.31]; // along no edge, and away from the open roots of the fingers
  let depth = 0;
  for (const corners of triangles) {
    const [a, b, c] = corners.map((v) => sub(place(v), p)) as [Vec3, Vec3, Vec3];
    // The ray passes through the triangle when these three have the sign of `facing`. They test
    // the whole line, so `ahead` must rule out hits behind the point.
    const sides = [dot(cross(a, b), ray), dot(cross(b, c), ray), dot(cross(c, a), ray)];
    // +1 where the ray leaves through an outward face, -1 where it enters. Inside one closed skin
    // the sum is 1; inside a part wound the wrong way it would be -1.
    const facing = Math.sign(dot(cross(sub(b, a), sub(c, a)), ray));
    const ahead = dot(cross(sub(b, a), sub(c, a)), a) * facing > 0;
    if (ahead && sides.every((s) => s * facing > 0)) depth += facing;
  }
  return depth;
}

test('the skin is closed all over; the open core of the nose lies under it', () => {
  const place = (v: number) =>
    vertex(v)
      .map((x) => x.toFixed(6))
      .join();
  // Directed edges still waiting for their partner. They are keyed by rounded position, not by
  // vertex number, because separate vertices may share a place.
  const open = new Map<string, { from: number; to: number }>();
  for (const [a, b, c] of skin) {
    if (new Set([a, b, c].map(place)).size < 3) continue; // at the pole of an ellipsoid
    for (const [from, to] of [
      [a, b],
      [b, c],
      [c, a],
    ] as const) {
      // Two triangles that wind alike pass their common edge in opposite directions.
      if (!open.delete(`${place(to)} ${place(from)}`)) open.set(`${place(from)} ${place(to)}`, { from, to });
    }
  }
  const [noseFirst, noseEnd] = FACE_RANGES.nose;
  const isNose = (v: number) => v >= noseFirst && v < noseEnd;
  expect([...open.values()].filter(({ from }) => !isNose(from))).toEqual([]);
  // The nose is left open, so each of its vertices must lie inside some other skin.
  for (let v = noseFirst; v < noseEnd; v++) expect(skinsAround(vertex(v))).toBeGreaterThan(0);
});

test.each([
  { where: 'belly', p: [0, 1.1, 0], skins: 1 },
  { where: 'head', p: [0, 1.65, 0], skins: 1 },
  { where: 'left knee', p: [0.1, 0.5, 0.03], skins: 1 },
  { where: 'right elbow', p: [-0.205, 1.135, -0.045], skins: 1 },
  { where: 'left shoulder, with the arm sunk into it', p: [0.165, 1.42, -0.02], skins: 2 },
  { where: 'air between the legs', p: [0, 0.6, 0.02], skins: 0 },
  { where: 'air above the head', p: [0, 1.8, 0], skins: 0 },
])('everything faces outward: $skins skins around the $where', ({ p, skins }) => {
  expect(skinsAround(p as unknown as Vec3)).toBe(skins);
});

/** Where the skin is once the left arm is raised sideways (axis 0) or forward (axis 2). */
function withRaisedArm(axis: 0 | 2, degrees: number): (v: number) => Vec3 {
  // The particles turn about the shoulder from their rest places at each step, so rounding errors
  // do not add up. At 90 degrees a particle that hung 0.25 m straight below the shoulder is 0.25 m
  // out, at shoulder height.
  const x = REST.slice();
  const frames = new Float32Array(16 * NB);
  const twist = Float32Array.from({ length: 3 * NB }, (_, i) => (i % 3 === 2 ? 1 : 0));
  const shoulder = 3 * P.SHO_L;
  // Steps of 5 degrees, with the same frames and twist arrays handed on each time. An angle that
  // is no multiple of 5 would stop short.
  for (let angle = 0; angle <= degrees; angle += 5) {
    const [sin, cos] = [Math.sin((angle * Math.PI) / 180), Math.cos((angle * Math.PI) / 180)];
    for (const i of [P.HUM_L, P.ELB_L, P.FA_L, P.WRI_L, P.HAND_L]) {
      const out = REST[3 * i + axis] - REST[shoulder + axis];
      const up = REST[3 * i + 1] - REST[shoulder + 1];
      x[3 * i + axis] = REST[shoulder + axis] + out * cos - up * sin;
      x[3 * i + 1] = REST[shoulder + 1] + out * sin + up * cos;
    }
    computeFrames(x, frames, twist);
  }
  // Skins a vertex on the CPU: for each of its four bones from rest into the bone's space, then
  // out through the posed frame, blended by weight.
  return (v) => {
    const p = new Float32Array(3);
    let sum: Vec3 = [0, 0, 0];
    for (let s = 4 * v; s < 4 * v + 4; s++) {
      xformPoint(REST_INV, 16 * si[s], ...vertex(v), p, 0);
      xformPoint(frames, 16 * si[s], p[0], p[1], p[2], p, 0);
      sum = add(sum, scale([p[0], p[1], p[2]], sw[s]));
    }
    return sum;
  };
}

test.each([
  { way: 'sideways', axis: 0 },
  { way: 'forward', axis: 2 },
] as const)('an arm raised $way grows out of the trunk, which hides its end', ({ axis }) => {
  // The torso is built before the head, so its vertices come first.
  const trunk = skin.filter(([v]) => v < FACE_RANGES.head[0]);
  // The limbs are built after the head, whose last part is the right ear.
  const limbs = [...regionArr.keys()].slice(FACE_RANGES.ear[1][1]);
  const left = limbs.filter((v) => pos[3 * v] > 0);
  // The highest vertex of the left limbs at rest is the upper end of the arm.
  const end = left.reduce((top, v) => (pos[3 * v + 1] > pos[3 * top + 1] ? v : top));
  for (const degrees of [0, 45, 90, 130, 170]) {
    const place = withRaisedArm(axis, degrees);
    expect(skinsAround(place(end), trunk, place), `${degrees} degrees`).toBe(1);
  }
});

test('the neck is cut between head and neck, and the sleeve ends above the cut of the arm', () => {
  // Positions are stored as 32-bit floats, so heights are compared with a tolerance.
  const at = (y: number, part: (x: number) => boolean) =>
    [...regionArr.keys()].filter((v) => Math.abs(pos[3 * v + 1] - y) < 1e-6 && part(pos[3 * v]));
  const neck = new Set(at(1.565, () => true).map((v) => si[4 * v]));
  expect(neck).toEqual(new Set([B.HEAD, B.NECK]));
  const arm = at(1.28, (x) => x > 0.1);
  expect(arm.length).toBeGreaterThan(0);
  expect(new Set(arm.map((v) => regionArr[v]))).toEqual(new Set([REGION.SKIN]));
});

test('no seam shows where a whole body could be cut', () => {
  const { normal, aCut } = HUMAN_BODY.geometry.attributes as Record<string, { array: ArrayLike<number> }>;
  const shadingAt = new Map<string, Set<string>>();
  for (let v = 0; v < verts; v++) {
    // Torn faces are hidden while the body is whole, so their normals may differ.
    if (isCutFace(aCut.array[v])) continue;
    const place = vertex(v).join();
    const shading = [0, 1, 2].map((k) => normal.array[3 * v + k].toFixed(4)).join();
    shadingAt.set(place, (shadingAt.get(place) ?? new Set()).add(shading));
  }
  for (let v = 0; v < verts; v++) {
    if (aCut.array[v] >= BRIDGE) expect(shadingAt.get(vertex(v).join())?.size).toBe(1);
  }
});

test('every vertex hangs on its bones with a whole weight, the strongest first', () => {
  for (let v = 0; v < verts; v++) {
    const w = sw.slice(4 * v, 4 * v + 4);
    expect(w.reduce((a, b) => a + b)).toBeCloseTo(1, 5);
    // The order matters: meshBody takes the bone in the first slot as the one that a shot hits.
    expect([...w].sort((a, b) => b - a)).toEqual([...w]);
  }
});

test('the torso solid runs from the shoulders down to the hips', () => {
  // TORSO_RINGS keeps the rows of TORSO_R from y 0.92 to 1.475, so a row added in that span
  // changes this count.
  expect(TORSO_RINGS).toHaveLength(14);
  expect(TORSO_RINGS[0]).toEqual([1.474, 0.088, 0.064, -0.025]);
  expect(TORSO_RINGS[13]).toEqual([0.93, 0.163, 0.112, -0.012]);
});
