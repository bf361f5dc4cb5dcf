/*
 * Checks the pushes that keep a body from passing through itself: particle pairs, arms against the
 * torso, limb against limb, severed pieces against the rest. A test writes a pose straight into
 * the positions `x` or the muscle targets `T`, runs a pass, and compares the displacement with
 * figures that follow from the solver's constants. Pushes on positions must also add up to no
 * momentum and turn up in `cPush`. For random poses a slow reference without shortcuts supplies
 * the wanted targets.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import type { BodyDef } from '../shape/body-def';
import { HUMAN } from '../shape/human-def';
import { add, dot, normalize, scale, sub, type Vec3 } from '../shape/vectors';
import { P } from '../skeleton/particles';
import { invertRigid, xformDir, xformPoint } from '../skeleton/transform';
import { _ss, addSeg, segSeg } from './geometry';
import type { Ragdoll } from './ragdoll';
import { bendAtRandom, seeded } from './random-pose';
import { bodyCollide, pieceBounce, pieceCollide, selfCollide } from './self-contact';
import { H, limpBody, trialWorld } from './trial';

const world = trialWorld();
let body: Ragdoll;
// The world is shared, the body is not: tests overwrite its positions, break its bones and cut it.
beforeEach(() => {
  body = limpBody(world);
});

const at = (x: Float32Array, i: number): Vec3 => [x[i * 3], x[i * 3 + 1], x[i * 3 + 2]];
const length = (v: Vec3) => Math.hypot(...v);
const gap = (a: number, b: number) => length(sub(at(body.x, a), at(body.x, b)));
const place = (i: number, p: Vec3) => body.x.set(p, i * 3);
/**
 * Offsets whose value changed, folded into particle indices: 3, 4 and 5 all give particle 1, and
 * the set keeps it once.
 */
const moved = (before: Float32Array) => [
  ...new Set([...before.keys()].filter((o) => before[o] !== body.x[o]).map((o) => Math.floor(o / 3))),
];

/** Checks that the pushes since `before` gave the body no momentum and are all remembered. */
function expectFairPushes(before: Float32Array): void {
  let sum: Vec3 = [0, 0, 0];
  for (let i = 0; i < body.def.NP; i++) {
    const push = sub(at(body.x, i), at(before, i));
    // An attached particle is left out of the momentum, but its displacement must still match
    // `cPush`. That record is kept only while `comesToRest` holds for the body, so this check
    // suits resting bodies alone.
    if (!body.attached[i]) sum = add(sum, scale(push, body.def.MASS[i]));
    expect(length(sub(push, at(body.cPush, i)))).toBeLessThan(1e-6);
  }
  expect(length(sum)).toBeLessThan(1e-5);
}

describe('particles of one body', () => {
  // At a stiffness of 0.45 an overlap of 0.01 m closes by 0.0045 m. One of 0.04 m counts as 0.02
  // m, the most that a pass corrects, and closes by 0.009 m.
  test.each([
    { what: 'barely', overlap: 0.01, closes: 0.0045 },
    { what: 'deeply', overlap: 0.04, closes: 0.009 },
    { what: 'not', overlap: -0.001, closes: 0 },
  ])('that $what overlap part by $closes m', ({ overlap, closes }) => {
    // The solver lets spheres touch at 0.85 of their summed radii, so the overlap is measured from
    // there.
    const reach = (HUMAN.RADIUS[P.HAND_L] + HUMAN.RADIUS[P.HAND_R]) * 0.85;
    place(P.HAND_L, [0, 1, 1]);
    place(P.HAND_R, [0, 1, 1 + reach - overlap]);
    const before = body.x.slice();
    const was = gap(P.HAND_L, P.HAND_R);
    selfCollide(body, 0.45);
    expect(gap(P.HAND_L, P.HAND_R) - was).toBeCloseTo(closes, 6);
    expectFairPushes(before);
  });

  test('include the middle of a bone only once it is broken', () => {
    place(P.FA_L, [0, 1, 1]);
    place(P.WRI_R, [0, 1, 1.01]);
    const before = body.x.slice();
    selfCollide(body, 0.45);
    expect(body.x).toEqual(before);
    // The near pairs are listed anew in a first pass, which is the default here, so the second
    // call sees the change and takes up the pairs with mid particles.
    body.attached[P.FA_L] = 0;
    selfCollide(body, 0.45);
    expect(moved(before).sort()).toEqual([P.FA_L, P.WRI_R].sort());
  });
});

describe('arms and torso', () => {
  // The rings of the torso keep their size: the solver divides positions and sample radii by the
  // scale before it looks them up, and multiplies the way out by it again.
  const scaled = (k: number): BodyDef => ({
    ...HUMAN,
    scale: k,
    REST: HUMAN.REST.map((v) => v * k),
    BODY_COL: {
      ...HUMAN.BODY_COL!,
      armSamples: HUMAN.BODY_COL!.armSamples.map(([a, b, t, r]) => [a, b, t, r * k]),
      caps: HUMAN.BODY_COL!.caps.map(([a, b, r]) => [a, b, r * k]),
    },
  });

  // At a height of 1.25 m the torso is 0.33 m wide and 0.236 m deep, its middle 1.2 cm in front.
  test.each([
    { what: 'a person', size: 1 },
    { what: 'a tall person', size: 1.2 },
    { what: 'a small person', size: 0.8 },
  ])("$what's hand target inside the chest comes out to its skin, and the torso stays", ({ size }) => {
    body = limpBody(world, {}, scaled(size));
    body.reset(0, 0, 0, 0);
    const { T } = body;
    T.set([0.3 * size, 1.25 * size, 0.2 * size], P.WRI_L * 3);
    T.set([0.05 * size, 1.25 * size, 0.06 * size], P.HAND_L * 3);
    const before = T.slice();
    bodyCollide(body, T, 1, true);
    const [x, y, z] = scale(at(T, P.HAND_L), 1 / size);
    expect(y).toBeCloseTo(1.25, 3);
    // The hand's centre ends on an ellipse wider than the torso by 0.015 m all round: 0.33 / 2 +
    // 0.015 = 0.18 and 0.236 / 2 + 0.015 = 0.133, about a centre at z = 0.012.
    expect((x / 0.18) ** 2 + ((z - 0.012) / 0.133) ** 2).toBeCloseTo(1, 2);
    for (const p of [P.PELVIS, P.SPINE, P.CHEST, P.NECK, P.HIP_L]) expect(at(T, p)).toEqual(at(before, p));
  });

  test('a hand sunk into the chest comes out by at most 1 cm a pass, the chest gives way', () => {
    place(P.ELB_L, [0.5, 1.25, 0.4]);
    place(P.WRI_L, [0.3, 1.25, 0.2]);
    place(P.HAND_L, [0.05, 1.25, 0.06]);
    const before = body.x.slice();
    // Seen from the chest, because both sides move and the hand's own path would show only part of
    // the parting.
    const sight = () => sub(at(body.x, P.HAND_L), at(body.x, P.CHEST));
    const was = sight();
    bodyCollide(body, body.x, 0.5, false);
    // The way out is radial from the centre of the cross-section, so z counts from there: 0.06 -
    // 0.012 = 0.048.
    const out = dot(sub(sight(), was), normalize([0.05, 0, 0.048]));
    expect(out).toBeGreaterThan(0.005);
    expect(out).toBeLessThan(0.016); // two samples of the hand push
    expect(moved(before)).toContain(P.CHEST);
    expectFairPushes(before);
  });

  test('after a cut through the trunk the arms still meet the chest, no longer the pelvis', () => {
    // True when the hand's target is moved by more than 1 cm, whichever section of the torso does
    // it.
    const inPelvis = (pose: Vec3) => {
      body.reset(0, 0, 0, 0);
      body.T.set([0.4, pose[1], 0.4], P.WRI_L * 3);
      body.T.set(pose, P.HAND_L * 3);
      bodyCollide(body, body.T, 1, true);
      return length(sub(at(body.T, P.HAND_L), pose)) > 0.01;
    };
    expect([inPelvis([0.05, 1.25, 0.06]), inPelvis([0.05, 0.97, 0.05])]).toEqual([true, true]);
    body.sever(HUMAN.CUT_TORSO!);
    // Sections are skipped once their carriers belong to another piece than those of the last
    // section, so the lower pose stays where it was put. The cut has to outlast the `reset` in
    // each call.
    expect([inPelvis([0.05, 1.25, 0.06]), inPelvis([0.05, 0.97, 0.05])]).toEqual([true, false]);
  });
});

test('crossed forearms part along their common perpendicular, coincident ones upwards', () => {
  // The left forearm lies along x and the right one along `right`, both with their middle at the
  // same point, 1 m in front of the body and so out of the torso's reach.
  const lay = (right: Vec3) => {
    body.reset(0, 0, 0, 0);
    const centre: Vec3 = [0, 1.3, 1];
    const { T } = body;
    for (const [p, side] of [
      [P.ELB_L, -0.12],
      [P.WRI_L, 0.12],
    ])
      T.set(add(centre, [side, 0, 0]), p * 3);
    for (const [p, side] of [
      [P.ELB_R, -0.12],
      [P.WRI_R, 0.12],
    ])
      T.set(add(centre, scale(right, side)), p * 3);
    T.set([0.3, 1.3, 1], P.HAND_L * 3);
    T.set(add(centre, scale(right, 0.3)), P.HAND_R * 3);
    bodyCollide(body, T, 1, true);
    return sub(at(T, P.ELB_L), at(T, P.ELB_R));
  };
  const apart = lay([0, 0, 1]);
  // The axes meet, so the whole reach of 0.068 m is overlap, and each arm takes half. The sign
  // depends on the order of the cross product, hence the absolute value.
  expect(Math.abs(apart[1])).toBeCloseTo(0.068, 3);
  // Parallel axes have no common perpendicular, and the solver falls back to straight up for the
  // first limb. The contact need not be at the middle here, so the bound is loose.
  expect(lay([1, 0, 0])[1]).toBeGreaterThan(0.03);
});

// The same for targets without shortcuts: every sample against every section, every limb against every other.
function plainTargets(x: Float32Array): void {
  const { rings, sections, torsoFrames, armSamples, caps, capPairs } = HUMAN.BODY_COL!;
  const { REST_FRAMES, REST_INV } = HUMAN;
  const frames = new Float32Array(48);
  const inverse = new Float32Array(48);
  // Laid once, before any sample moves: the solver does the same, and samples and pairs must also
  // come in its order, since each push changes what the next one finds.
  torsoFrames(x, frames);
  for (let s = 0; s < 3; s++) invertRigid(frames, s * 16, inverse, s * 16);
  const through = (f: typeof xformPoint, m: Float32Array, s: number, p: Vec3): Vec3 => {
    const out = new Float32Array(3);
    f(m, s * 16, ...p, out, 0);
    return [out[0], out[1], out[2]];
  };
  for (const [a, b, t, r] of armSamples) {
    const p = add(scale(at(x, a), 1 - t), scale(at(x, b), t));
    let out: Vec3 = [0, 0, 0];
    sections.forEach(({ y: [low, high] }, s) => {
      // Out of the section's present frame and into its rest frame, where the rings are known.
      const q = through(xformPoint, REST_FRAMES, s, through(xformPoint, inverse, s, p));
      if (q[1] < low || q[1] > high) return;
      // Rings run from top to bottom, so this finds the lower of the two around the point. Below
      // the last ring, the last two serve.
      const below = rings.findIndex(([y], n) => n > 0 && y <= q[1]);
      const k = below < 0 ? rings.length - 1 : below;
      const u = Math.min(1, Math.max(0, (rings[k - 1][0] - q[1]) / (rings[k - 1][0] - rings[k][0])));
      const [, rx, rz, cz] = rings[k].map((v, n) => v * u + rings[k - 1][n] * (1 - u));
      const e = (q[0] / (rx + r)) ** 2 + ((q[2] - cz) / (rz + r)) ** 2;
      const f = 1 / Math.sqrt(e) - 1;
      const way: Vec3 = [q[0] * f, 0, (q[2] - cz) * f];
      // Of several sections the longest way out wins, and a tie keeps the earlier one. If none
      // holds the point, `out` stays zero and the push below changes nothing.
      if (e >= 1 || length(way) <= length(out)) return;
      out = through(xformDir, frames, s, through(xformDir, REST_INV, s, way));
    });
    addSeg(x, a, b, t, ...out);
  }
  for (let k = 0; k < capPairs.length; k += 2) {
    const [a1, b1, r1] = caps[capPairs[k]];
    const [a2, b2, r2] = caps[capPairs[k + 1]];
    segSeg(x, a1, b1, a2, b2);
    const d: Vec3 = [_ss.dx, _ss.dy, _ss.dz];
    if (length(d) >= r1 + r2) continue;
    const push = scale(normalize(d), (r1 + r2 - length(d)) / 2);
    addSeg(x, a1, b1, _ss.s, ...push);
    addSeg(x, a2, b2, _ss.t, ...scale(push, -1));
  }
}

test('every overlap of limbs and torso is found, in any pose, and the pushes are fair', () => {
  const random = seeded(9);
  for (let n = 0; n < 1000; n++) {
    bendAtRandom(body, random, n % 2 ? 0.5 : 2.5);
    const wanted = body.x.slice();
    plainTargets(wanted);
    body.T.set(body.x);
    bodyCollide(body, body.T, 1, true);
    const off = Math.max(...wanted.map((v, o) => Math.abs(v - body.T[o])));
    // Exact equality is not asked for: the comparison runs only once a coordinate is off by more
    // than 0.1 mm, and then fails with the pose's number and both arrays.
    if (off > 1e-4) expect(Array.from(body.T), `pose ${n}`).toEqual(Array.from(wanted));

    // `cPush` adds up over passes, and must start from zero to equal the displacement of this one.
    body.cPush.fill(0);
    const before = body.x.slice();
    bodyCollide(body, body.x, 0.5, false);
    expectFairPushes(before);
  }
});

describe('severed pieces', () => {
  test('an uncut body has none', () => {
    body.contact.fill(2);
    // With a contact of 2 and this speed a severed particle would bounce and have its `_vin`
    // cleared. That it stays -1 shows that the pass ended before the loop.
    body._vin.fill(-1);
    const before = body.x.slice();
    pieceCollide(body, 0.5);
    pieceBounce(body, H);
    expect(body.x).toEqual(before);
    expect(body._vin[0]).toBe(-1);
  });

  test('stay out of the body and of each other, whatever they were neighbours of', () => {
    body.sever(0); // upper arm
    body.sever(2); // forearm
    for (const [p, other] of [
      [P.HAND_L, P.ELB_L],
      [P.HAND_L, P.CHEST],
    ]) {
      body.reset(0, 0, 0, 0);
      body.cPush.fill(0);
      // The 2 cm give the push a direction: centres closer than 1e-5 m are left alone.
      place(p, add(at(body.x, other), [0.02, 0, 0]));
      const before = body.x.slice();
      const was = gap(p, other);
      pieceCollide(body, 0.5);
      expect(gap(p, other)).toBeGreaterThan(was + 0.005);
      expectFairPushes(before);
    }
  });

  // Below 1.5 m/s nothing happens. Above, 0.3 of the impact speed comes back, and friction takes
  // 0.6 * (out + speed) off the slide: 0.6 * 3.9 = 2.34 exceeds the 2 m/s there are, while 0.6 *
  // 2.6 = 1.56 leaves 0.44.
  test.each([
    { what: 'a slow piece stays down', speed: 1.4, out: 0, slide: 2 },
    { what: 'a fast one bounces and scrapes', speed: 3, out: 0.9, slide: 0 },
    { what: 'a glancing one slides on', speed: 2, out: 0.6, slide: 0.44 },
  ])('$what', ({ speed, out, slide }) => {
    body.sever(2);
    const i = P.WRI_L;
    body.contact[i] = 2;
    body.contactN.set([0, 1, 0], i * 3);
    body._vin[i] = -speed * H;
    // Velocity is the difference between `x` and `px`: this one slides at 2 m/s along the ground
    // and has no speed away from it yet.
    body.px.set(sub(at(body.x, i), [2 * H, 0, 0]), i * 3);
    pieceBounce(body, H);
    const v = scale(sub(at(body.x, i), at(body.px, i)), 1 / H);
    expect(v[1]).toBeCloseTo(out, 3);
    expect(v[0]).toBeCloseTo(slide, 3);
    // Used up even by an impact too slow to bounce, so it can't count again in a later step.
    expect(body._vin[i]).toBe(0);
  });
});

test('a body that hangs at rest is not parted', () => {
  const before = body.x.slice();
  selfCollide(body, 0.45);
  expect(body.x).toEqual(before);
});
