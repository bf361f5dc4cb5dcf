/*
 * Checks target strengths and carried weight against exact numbers. A person stands for sixty
 * frames, something happens to it, its capacities are worked out anew, and one more look at the
 * muscles follows; that order matters, since the look reads the capacities. The tests compare kT,
 * which is set afresh at each look, except where the fading itself counts: there they read the
 * eased strengths of the ragdoll.
 */
import { expect, test } from 'vitest';
import { P } from '../skeleton/particles';
import type { Human } from './human';
import { addPerson, testHub } from './test-hub';

const FRAME = 1 / 60;

/** A standing person to whom `what` has happened, after one look at the muscles. */
function person(what: (h: Human) => void = () => {}): Human {
  const h = addPerson(testHub());
  // Long enough for the eased strengths to come up to their targets, so that a later fade starts
  // from about 1.
  for (let n = 0; n < 60; n++) h._muscles(FRAME);
  what(h);
  h._caps();
  h._muscles(FRAME);
  return h;
}

test('a hit arm goes slack for a moment and shakes the whole body a little', () => {
  const h = person((p) => {
    p.flinch = 0.3;
    p.flinchRegion = 'armR';
  });
  // The flinch is 0.55 here: the body keeps 1 - 0.3 * 0.55 = 0.835, the hit arm 0.45 of that, and
  // the support is 1 - 0.2 * 0.55 = 0.89.
  expect(h.kT[P.CHEST]).toBeCloseTo(0.835);
  expect(h.kT[P.WRI_L]).toBeCloseTo(0.835);
  expect(h.kT[P.WRI_R]).toBeCloseTo(0.835 * 0.45);
  expect(h.support).toBeCloseTo(0.89);
});

test('nothing beyond a break works, standing or swimming; the stump of a cut limb does', () => {
  const beyond = [P.KNEE_L, P.ANK_L, P.HEEL_L, P.TOE_L];
  const broken = person((p) => p.rag.fracture(4, 0.5));
  expect(beyond.map((i) => broken.kT[i])).toEqual([0, 0, 0, 0]);
  // One leg under 0.15 caps the support at 0.3, which is then multiplied by 1.08.
  expect(broken.support).toBeCloseTo(0.324);
  broken.state = 'tread';
  broken._muscles(FRAME);
  expect(beyond.map((i) => broken.kT[i])).toEqual([0, 0, 0, 0]);
  expect(broken.kT[P.KNEE_R]).toBeCloseTo(0.55);

  const cut = person((p) => {
    p.rag.sever(2);
    p.cutMask = 1 << 2;
  });
  expect([cut.kT[P.WRI_L], cut.kT[P.HAND_L]]).toEqual([0, 0]);
  expect(cut.kT[P.FA_L]).toBeCloseTo(cut.caps.arm[0]);
});

test('a body goes slack at once when its brainstem is gone, one side before the other when it faints', () => {
  const shot = person((p) => p.phys.kill('brainstem'));
  expect(Math.max(...shot.rag.k, ...shot.rag.gc)).toBe(0);

  const faints = person((p) => p.setState('unconscious'));
  const [left, right] = [P.KNEE_L, P.KNEE_R].map((i) => -Math.log(faints.rag.k[i]) / FRAME); // 1/s
  // Each knee fades with its own time, 0.15 * (1 + a) and 0.15 * (1 - a): the random a cancels out
  // in the sum, as in 0.225 + 0.075.
  expect(1 / left + 1 / right).toBeCloseTo(0.3, 2); // two times 0.15 s, shared unevenly
});

const tz = { on: 1, kNow: 0, t: 0, total: 0, peak: 0, started: true, jolt: 0, atP: -1, hold: 0, hold0: 0 };

test.each([
  { current: 0.5, state: 'calm', least: 0.47, carried: 0 },
  { current: 0.2, state: 'calm', least: 0.26, carried: 1 },
  { current: 0.5, state: 'dead', least: 0.47, carried: 0 },
] as const)(
  'current $current drives the muscles of somebody $state',
  ({ current, state, least, carried }) => {
    const h = person((p) => {
      p.state = state;
      p.tz = { ...tz, k: current };
    });
    // The floor is 0.12 + 0.7 * current, even for limp muscles: 0.47 for 0.5, 0.26 for 0.2. Only a
    // current above 0.35 takes the support away, too.
    expect(Math.min(...h.kT)).toBeCloseTo(least);
    expect(h.support).toBeCloseTo(carried);
  },
);

test('after a strong shock the body lies limp, then tense', () => {
  const strongest = (hold: number) => {
    const h = person((p) => {
      p.setState('fallen');
      p.tz = { ...tz, on: 0, k: 0, hold, hold0: 3 };
    });
    return [Math.min(...h.kT), Math.max(...h.kT)];
  };
  // 3 - 2.5 = 0.5 s have passed, less than 0.6, so 0.03 is the ceiling; after 1 s 0.22 is the
  // floor.
  expect(strongest(2.5)[1]).toBeCloseTo(0.03);
  expect(strongest(2)[0]).toBeCloseTo(0.22);
});

test('legs that reach nothing carry nothing', () => {
  const h = person((p) => {
    p.grabbed = true;
  });
  expect(h.support).toBe(1);
  // The first look counted 1/60 s in the air; ten more make 0.18 s, past the limit of 0.15 s.
  for (let n = 0; n < 10; n++) h._muscles(FRAME);
  expect(h.support).toBe(0);
});

test('a reflex lifts no muscle behind a broken bone', () => {
  const h = person((p) => {
    p.rag.fracture(5, 0.5);
    p.setState('fallen');
    p._euK = { trunk: 0.3, neck: 0.45, leg: 0.32, arm: 0.5 };
  });
  // Only strengths above 0 are lifted: the other ankle has its tone of 0.1 and rises to 0.32.
  expect(h.kT[P.ANK_R]).toBe(0);
  expect(h.kT[P.ANK_L]).toBeCloseTo(0.32);
  expect(h.kT[P.WRI_R]).toBeCloseTo(0.5);
  expect(h.kT[P.HEAD]).toBeCloseTo(0.45);
});

test('who stands in peace feels a hit at once, though its muscles are looked at seldom', () => {
  const h = person((p) => {
    Object.assign(p, { stateT: 5, _frame: 1 - p.id });
    p.rag.steady = true;
    p.phys.cord.l = 0; // what comes by and by may wait
  });
  // A settled body skips a look after 1/60 s, so the loss of the cord doesn't show yet.
  expect(h.kT[P.ANK_L]).toBe(1);
  h.flinch = 0.3;
  h._muscles(FRAME);
  expect(h.kT[P.ANK_L]).toBe(0);
});
