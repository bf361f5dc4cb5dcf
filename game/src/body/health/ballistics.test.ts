/*
 * Fires rays at standing, lying, crumpled and resting bodies and checks which structures they
 * meet, where they cross the skin and what is left of their budget. Ragdolls give the natural
 * poses, while the rest pose lets a test aim by plain body coordinates. Some tests alter a pose by
 * writing into the frames, 16 numbers to a bone with its place at offsets 12 to 14. Such edits
 * must come before the body's first trace, since that pose holds until newBallisticsFrame is
 * called.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { limpBody, run, standingBody, trialWorld } from '../ragdoll/trial';
import { HUMAN } from '../shape/human-def';
import { B } from '../skeleton/bones';
import { xformPoint } from '../skeleton/transform';
import { newBallisticsFrame, type ShotTrace, type TracedBody, traceShot, traceSkin } from './ballistics';

beforeEach(newBallisticsFrame);

type Vec = [x: number, y: number, z: number];

const standing = () => body(standingBody(trialWorld(), 3, -2, 0.7));
const FRONT: Vec = [0, 0, -1]; // into somebody who faces +Z

function body(rag: ReturnType<typeof standingBody>): TracedBody {
  rag.updateFrames();
  return { def: rag.def, rag, cutMask: 0 };
}

/** In the rest pose with the soles at the origin, so that rest coordinates are world coordinates. */
const atRest = (): TracedBody => ({ def: HUMAN, rag: { frames: HUMAN.REST_FRAMES.slice() }, cutMask: 0 });

/** As the frames of people of another height: larger axes, places further apart. */
function scaled(c: TracedBody, size: number): TracedBody {
  // Every fourth number is the bottom row of a matrix and stays 0 or 1; scaling it too would undo
  // the change of size.
  return { ...c, rag: { frames: c.rag.frames.map((v, i) => (i % 4 === 3 ? v : v * size)) } };
}

function fallen(): TracedBody {
  const rag = limpBody(trialWorld(), { tilt: 1.4, height: 0.3, heading: 1 });
  run([rag], 2);
  return body(rag);
}

function crouching(): TracedBody {
  const rag = limpBody(trialWorld(), { height: 0.02 });
  run([rag], 0.8);
  return body(rag);
}

/**
 * The range is 10 m. A boneCost left undefined lets traceShot use its own default.
 */
const shoot = (
  c: TracedBody,
  [x, y, z]: Vec,
  [dx, dy, dz]: Vec,
  budget = 62,
  boneCost?: number,
): ShotTrace | null => traceShot(c, x, y, z, dx, dy, dz, 10, budget, boneCost);

const ids = (trace: ShotTrace | null) => trace?.hits.map((h) => h.s.id) ?? [];

describe('a shot through the place of a structure meets it', () => {
  const inside = ['heart', 'liver', 'brain', 'stomach', 'femur_l', 'femur_r', 'humerus_r', 'tibia_l'];

  test.each([
    { pose: 'standing', make: standing },
    { pose: 'lying', make: fallen },
    { pose: 'in a heap', make: crouching },
    { pose: 'standing, 2.1 m tall', make: () => scaled(standing(), 1.2) },
    { pose: 'lying, 1.4 m tall', make: () => scaled(fallen(), 0.8) },
  ])('$pose', ({ make }) => {
    const c = make();
    for (const id of inside) {
      const s = c.def.STRUCTS.find((s) => s.id === id)!;
      const [x, y, z] = middleOf(c, s);
      for (const [dx, dy, dz] of [FRONT, [1, 0, 0], [0, -1, 0], [-0.48, -0.6, 0.64]] as Vec[]) {
        // The ray starts 3 m before the middle of the structure, so it has to enter at a t a
        // little under 3. The budget of 1000 keeps bones on the way from stopping it.
        const hit = shoot(c, [x - 3 * dx, y - 3 * dy, z - 3 * dz], [dx, dy, dz], 1000)?.hits.find(
          (hit) => hit.s === s,
        );
        expect(hit?.close, id).toBeGreaterThan(0.99);
        expect(hit!.t).toBeLessThan(3);
        expect(hit!.t).toBeGreaterThan(2.6);
      }
    }
  });

  function middleOf(c: TracedBody, { bone, la, lb }: (typeof HUMAN.STRUCTS)[number]): Vec {
    const out = new Float32Array(3);
    // A structure without lb is a single point: la is then averaged with itself and comes out
    // unchanged.
    const [x, y, z] = la.map((v, k) => (v + (lb ?? la)[k]) / 2);
    xformPoint(c.rag.frames, 16 * bone, x, y, z, out, 0);
    return [out[0], out[1], out[2]];
  }
});

test('what passes beside the heart, the arm or the head misses them', () => {
  const c = atRest();
  expect(ids(shoot(c, [0.02, 1.3, 2], FRONT))).toContain('heart');
  const chest = ids(shoot(c, [-0.1, 1.3, 2], FRONT));
  expect(chest).toContain('lung_r');
  expect(chest).not.toContain('heart');
  expect(shoot(c, [0.34, 1.3, 2], FRONT)).toBeNull();
  expect(shoot(c, [0.13, 1.65, 2], FRONT)).toBeNull();
});

/** The left arm hangs before the chest, 30 cm off. */
function armInFront(): TracedBody {
  const c = atRest();
  // Relies on the bones of the left arm being numbered in one run from the upper arm to the hand.
  for (let bone = B.UPARM1_L; bone <= B.HAND_L; bone++) {
    c.rag.frames[16 * bone + 12] -= 0.2;
    c.rag.frames[16 * bone + 14] += 0.4;
  }
  return c;
}

test('the air between an arm and the chest costs nothing', () => {
  const c = armInFront();
  const trace = shoot(c, [0, 1.2, 2], FRONT, 1000, 0)!;
  expect(trace.skin.map((s) => s.entry)).toEqual([true, false, true, false]);
  const [a, b, d, e] = trace.skin.map((s) => s.t);
  expect(d - b).toBeGreaterThan(0.15);
  // With bones free, only flesh is paid for, at 100 per metre: 0.1 m of arm and 0.2 m of chest
  // would cost 30, however wide the gap from b to d.
  expect(trace.budgetLeft).toBeCloseTo(1000 - 100 * (b - a + e - d), 3);
});

test('an upper arm sunk into the shoulder is one way in and one way out', () => {
  // The ray crosses the body from left to right through the shoulders. Where skins overlap, the
  // inner crossings must not be reported.
  const trace = traceSkin(atRest(), 2, 1.4, -0.03, -1, 0, 0, 5);
  expect(trace.map((s) => s.entry)).toEqual([true, false]);
  expect(trace[0].nx).toBeGreaterThan(0.5);
});

describe('the budget', () => {
  const thigh: Vec = [0.1, 0.75, 2];

  test('goes into flesh, and into a bone by how squarely it is met', () => {
    const trace = shoot(atRest(), thigh, FRONT)!;
    const femur = trace.hits.find((h) => h.s.id === 'femur_l')!;
    // A bone met squarely (close = 1) costs 11, one barely grazed 11 * 0.35 = 3.85. Flesh is
    // charged from t0 to t1, the stretch within the bone included.
    const spent = 100 * (trace.t1 - trace.t0) + 11 * (0.35 + 0.65 * femur.close);
    expect(trace.exited).toBe(true);
    expect(trace.stopT).toBe(trace.t1);
    expect(trace.budgetLeft).toBeCloseTo(62 - spent, 3);
  });

  test('ends in the first bone for a blade, which keeps the bone among its hits', () => {
    // 13 pays for 0.13 m of flesh, enough to reach the femur; at 999 even a grazed bone uses up
    // the rest.
    const trace = shoot(atRest(), thigh, FRONT, 13, 999)!;
    const bone = trace.hits.at(-1)!;
    expect(bone.s.id).toBe('femur_l');
    expect(trace).toMatchObject({ exited: false, budgetLeft: 0 });
    expect(trace.stopT).toBeCloseTo(bone.t + 0.005);
  });

  test('that runs out in flesh stops there, short of what lies beyond', () => {
    const whole = shoot(atRest(), thigh, FRONT)!;
    const femur = whole.hits.find((h) => h.s.id === 'femur_l')!;
    // Exactly the price of the flesh in front of the femur, so nothing is left on reaching it.
    const short = shoot(atRest(), thigh, FRONT, 100 * (femur.t - whole.t0))!;
    expect(ids(short)).not.toContain('femur_l');
    expect(short.exited).toBe(false);
    expect(short.stopT).toBeCloseTo(femur.t);
  });

  test.each([
    { from: 'the front', o: [0, 1.69, 2], d: FRONT },
    { from: 'the side', o: [2, 1.69, 0], d: [-1, 0, 0] },
  ] as { from: string; o: Vec; d: Vec }[])(
    'pays for the skull on either side of the brain, shot from $from',
    ({ o, d }) => {
      const trace = shoot(atRest(), o, d)!;
      // The far wall of the skull is a hit of its own, listed after the brain.
      expect(ids(trace).at(0)).toBe('skull');
      expect(ids(trace).at(-1)).toBe('skull');
      expect(ids(trace)).toContain('brain');
      expect(trace.budgetLeft).toBeLessThan(62 - 2 * 11);
    },
  );
});

describe('rays that begin or end in the body', () => {
  const [x, y]: Vec = [0.02, 1.2, 0];

  test('from inside, the way out does not count', () => {
    // The first skin crossing here is an exit, and without an entry there is no hit at all.
    expect(shoot(atRest(), [x, y, 0], FRONT)).toBeNull();
  });

  test('too short to come out, it is a skin-deep hit that flew on', () => {
    const { t } = traceSkin(atRest(), x, y, 2, ...FRONT, 5)[0];
    // The range ends 5 cm under the skin, so there is an entry without an exit. The trace then has
    // no depth: t0, t1 and stopT coincide.
    const trace = traceShot(atRest(), x, y, 2, ...FRONT, t + 0.05, 62)!;
    expect(trace.skin).toHaveLength(1);
    expect(trace).toMatchObject({ t0: t, t1: t, stopT: t, exited: true });
  });
});

test('a severed arm leaves a stump that can be hit, and no skin across the cut', () => {
  const c = atRest();
  for (let bone = B.UPARM2_L; bone <= B.HAND_L; bone++) c.rag.frames[16 * bone + 12] += 5;
  // The arm below the cut has been moved 5 m aside; the mask marks the cut, so that no skin is
  // stretched between the two parts.
  c.cutMask = 1;
  const [up] = traceSkin(c, 0.19, 0, -0.035, 0, 1, 0, 5);
  expect(up).toMatchObject({ entry: true, bone: B.UPARM1_L });
  // The ray rises from y = 0, so t is the height at which it meets the stump.
  expect(up.t).toBeGreaterThan(1.2);
  expect(up.t).toBeLessThan(1.3);
});

test('all shots of a frame meet the pose of the first', () => {
  const c = atRest();
  const aim: Vec = [0, 1.2, 2];
  const first = shoot(c, aim, FRONT);
  const other = scaled(atRest(), 1.1);
  // The kept pose belongs to one body: another one traced in the same frame is met in its own.
  expect(shoot(other, aim, FRONT)).not.toEqual(first);
  // Moves each bone 3 m along x, out of the line of fire. The old crossings must still be found
  // until a new frame begins.
  for (let o = 12; o < c.rag.frames.length; o += 16) c.rag.frames[o] += 3;
  expect(traceSkin(c, ...aim, ...FRONT, 5)).toEqual(first!.skin);
  newBallisticsFrame();
  expect(shoot(c, aim, FRONT)).toBeNull();
});
