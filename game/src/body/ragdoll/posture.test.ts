/*
 * Measures whether slack bodies end up in poses that a person can get into, and whether putting
 * them right disturbs their fall. `kneeAstray` and `wrung` turn particle positions into degrees
 * without using the code under test for the angles. Some tests drop whole bodies and judge how
 * they lie; one calls `keepPosture` alone on a leg twisted by hand, so that nothing else can move
 * it.
 */
import { expect, test } from 'vitest';
import { LONG, P } from '../skeleton/particles';
import { pairFrame } from './geometry';
import { keepPosture } from './posture';
import type { Ragdoll } from './ragdoll';
import { bendAtRandom, seeded, turn } from './random-pose';
import { H, limpBody, run, standingBody, type TrialBox, trialWorld } from './trial';

type Vec = [number, number, number];

const dot = (a: Vec, b: Vec) => a[0] * b[0] + a[1] * b[1] + a[2] * b[2];
const cross = (a: Vec, b: Vec): Vec => [
  a[1] * b[2] - a[2] * b[1],
  a[2] * b[0] - a[0] * b[2],
  a[0] * b[1] - a[1] * b[0],
];
const unit = (v: Vec): Vec => {
  const l = Math.hypot(...v);
  return [v[0] / l, v[1] / l, v[2] / l];
};
const degrees = (rad: number) => (rad * 180) / Math.PI;

function way({ x }: Ragdoll, to: number, from: number): Vec {
  return [x[to * 3] - x[from * 3], x[to * 3 + 1] - x[from * 3 + 1], x[to * 3 + 2] - x[from * 3 + 2]];
}

/** Seen from the pelvis: X to the body's left, Y up, Z to the front. */
function inPelvis(body: Ragdoll, v: Vec): Vec {
  const F = new Float64Array(9);
  // The rows of F are the pelvis's axes, so three dot products give the coordinates of v.
  pairFrame(body.x, P.HIP_L * 3, P.HIP_R * 3, P.PELVIS * 3, P.HIP_L * 3, F);
  return [dot(v, [F[0], F[1], F[2]]), dot(v, [F[3], F[4], F[5]]), dot(v, [F[6], F[7], F[8]])];
}

/** Degrees by which a well bent knee points away from where its hip can turn it; 0 for a sound or a straight leg. */
function kneeAstray(body: Ragdoll, s: 0 | 1): number {
  const thigh = unit(inPelvis(body, way(body, P.KNEE_L + s, P.HIP_L + s)));
  const shin = unit(inPelvis(body, way(body, P.ANK_L + s, P.KNEE_L + s)));
  const axis = cross(thigh, shin);
  // Bent by less than about 32 degrees, a knee shows its axis too poorly to be judged.
  if (dot(thigh, shin) > 0.85) return 0;
  // The axis of a sound knee: X, carried along when the thigh swings from hanging slightly forward to where it is.
  const neutral: Vec = [0, -Math.cos(0.3), Math.sin(0.3)];
  const k = cross(neutral, thigh);
  const c = dot(neutral, thigh);
  // X turned by the smallest rotation from `neutral` to `thigh`: c X + k x X + k (k . X) / (1 +
  // c). With the thigh at `neutral`, k is 0 and c is 1, which leaves (1, 0, 0). A thigh pointing
  // exactly the other way would divide by 0.
  const sound: Vec = [
    c + (k[0] * k[0]) / (1 + c),
    k[2] + (k[0] * k[1]) / (1 + c),
    (k[0] * k[2]) / (1 + c) - k[1],
  ];
  // A hip may turn the thigh 60 degrees either way, so an axis 75 degrees off counts as 15.
  // Rounding can lift the dot product over 1, where acos gives NaN.
  return Math.max(0, degrees(Math.acos(Math.min(1, dot(unit(axis), sound)))) - 60);
}

/** Degrees between the lines through the shoulders and through the hips, seen along the spine. */
function wrung(body: Ragdoll): number {
  const spine = unit(way(body, P.NECK, P.PELVIS));
  // The cross product drops what lies along the spine and turns both lines by the same right
  // angle, so the angle between them stays.
  const across = (v: Vec): Vec => unit(cross(spine, v));
  return degrees(Math.acos(dot(across(way(body, P.SHO_L, P.SHO_R)), across(way(body, P.HIP_L, P.HIP_R)))));
}

const EDGE: TrialBox = [0, 0.5, 0, 1.2, 1, 0.5];
/**
 * Each step's middle is at half its height, so all stand on the floor, with tops from 1.44 m down
 * to 0.18 m.
 */
const STEPS = Array.from(
  { length: 8 },
  (_, n): TrialBox => [0, (8 - n) * 0.09, n * 0.3 - 1, 2.4, (8 - n) * 0.18, 0.3],
);

const SHINS = [LONG.TIBIA_L, LONG.TIBIA_R];

test.each([
  { on: 'the floor', boxes: [], breaks: [] },
  { on: 'the floor with broken shins', boxes: [], breaks: SHINS },
  { on: 'an edge', boxes: [EDGE], breaks: [] },
  { on: 'stairs', boxes: STEPS, breaks: [] },
])('who falls on $on lies there as a person can', ({ boxes, breaks }) => {
  const random = seeded(9);
  const world = trialWorld(boxes);
  for (let n = 0; n < 12; n++) {
    const [heading, tilt, roll] = [random() * 6.28, random() * 6.28, random() * 6.28];
    const body = limpBody(world, { height: 2, heading, tilt, roll });
    for (const bone of breaks) body.fracture(bone, 0.5);
    run([body], 8, () => body.sleeping);
    expect(Math.max(kneeAstray(body, 0), kneeAstray(body, 1))).toBeLessThan(30);
    expect(wrung(body)).toBeLessThan(75);
  }
});

test.each([
  { who: 'a limp leg', strength: 0 },
  { who: 'the leg of somebody who lies awake', strength: 0.1 },
])('$who comes back under its thigh', ({ strength }) => {
  const body = limpBody(trialWorld(), { height: 1 });
  const thigh = unit(way(body, P.KNEE_L, P.HIP_L));
  for (const p of [P.ANK_L, P.HEEL_L, P.TOE_L]) {
    // First the knee is bent by 80 degrees, or its axis could not be told, then shin and foot are
    // twisted by 143 about the thigh. That is some 83 beyond the 60 allowed.
    turn(body.x, p, P.KNEE_L, 1, 0, 0, 1.4);
    turn(body.x, p, P.KNEE_L, ...thigh, 2.5);
  }
  body.px.set(body.x);
  body.k.fill(strength);
  expect(kneeAstray(body, 0)).toBeGreaterThan(70);
  for (let n = 0; n < 150; n++) keepPosture(body);
  expect(kneeAstray(body, 0)).toBeLessThan(3);

  // Over the slack limit neither legs nor trunk are touched, so the positions must be equal to the
  // last bit.
  body.k.fill(0.5);
  const x = body.x.slice();
  keepPosture(body);
  expect(body.x).toEqual(x); // muscles know better
});

test('a limp body falls as fast as a stone, however its limbs touch and bend', () => {
  const world = trialWorld();
  for (const seed of [3, 6, 9, 10]) {
    const body = limpBody(world);
    bendAtRandom(body, seeded(seed), 0.9);
    // High enough that a fall of 1.5 s, some 11 m, ends before the floor.
    for (let o = 1; o < body.x.length; o += 3) body.x[o] += 20;
    body.px.set(body.x);
    const start = body.com({ x: 0, y: 0, z: 0 });
    run([body], 1.5);
    const end = body.com({ x: 0, y: 0, z: 0 });
    expect(start.y - end.y).toBeGreaterThan(9.5); // 9.9 with the damping of all motion
    expect(Math.hypot(end.x - start.x, end.z - start.z)).toBeLessThan(0.4);
  }
});

test('who goes limp and falls on the back lays the head on the floor', () => {
  const heads = Array.from({ length: 8 }, (_, n) => {
    const body = standingBody(trialWorld());
    body.k.fill(0);
    body.gc.fill(0);
    for (let o = 0; o < body.x.length; o += 3) {
      // Speed is x - px, so this tips the body sideways by -0.35 to 0.35 m/s per metre of height,
      // and the next line backwards by 0.5. Feet hardly move and the head goes fastest, as in a
      // real topple.
      body.px[o] -= (0.1 * n - 0.35) * body.x[o + 1] * H;
      body.px[o + 2] += 0.5 * body.x[o + 1] * H;
    }
    run([body], 5);
    return body.x[3 * P.HEAD + 1];
  });
  expect(heads.reduce((sum, y) => sum + y) / heads.length).toBeLessThan(0.16); // m, its radius is 0.1
});
