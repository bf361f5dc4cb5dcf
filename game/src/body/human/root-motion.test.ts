/*
 * Plays short scenes with a person in a hub made of boxes, and checks how the root of the gait and
 * the body over it stand, walk, fall, run and turn. Mostly a callback renews the person's wish
 * while play runs the frames, and the extremes gathered on the way are compared with limits at the
 * end. The last two tests call moveRoot and followPelvis directly, so that the sums of a single
 * step can be checked.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { randomizer } from '../../core/random';
import { S } from '../../core/settings';
import type { TrialBox } from '../ragdoll/trial';
import { P } from '../skeleton/particles';
import { followPelvis, moveRoot } from './root-motion';
import { addPerson, play, testHub } from './test-hub';

test('a standing person neither trembles nor wanders nor sinks', () => {
  const game = testHub();
  const h = addPerson(game);
  const { x } = h.rag;
  const last = x.slice();
  const before = x.slice();
  let roughest = 0; // m/s2
  let off = 0; // m
  let low = 2;
  play(game, 20, (t) => {
    if (t > 1) {
      for (let o = 0; o < 24 * 3; o++) {
        // The second difference over three frames, times 60 squared, is an acceleration: the limit
        // of 0.5 m/s2 lets a coordinate deviate by about 0.14 mm a frame.
        roughest = Math.max(roughest, Math.abs(x[o] - 2 * last[o] + before[o]) * 3600);
      }
      off = Math.max(off, Math.hypot(h.pelvis.x, h.pelvis.z));
      low = Math.min(low, h.pelvis.y);
    }
    // Runs from the first frame, so the history is filled when measuring starts, and in this
    // order, or both arrays would hold the same frame.
    before.set(last);
    last.set(x);
  });
  expect(roughest).toBeLessThan(0.5);
  expect(off).toBeLessThan(0.1);
  expect(low).toBeGreaterThan(0.95);
  expect(h.state).toBe('calm');
});

test.each([
  { height: 1, state: 'calm', far: true },
  { height: 2, state: 'fallen', far: false },
])('walking off a wall of $height m: $state', ({ height, state, far }) => {
  // Centre first, then full sizes: the top lies at the wall's height, the edge at z = 1. A drop of
  // 1 m is below DROP_MAX and gets jumped; 2 m is above it, so the root stays at the edge and
  // never passes z = 2.
  const game = testHub([[0, height / 2, 0, 2, height, 2]]);
  const h = addPerson(game, { y: height }, () => h.want.set(0, 0, 1.4));
  play(game, 3);
  expect(h.state).toBe(state);
  expect(h.pelvis.y).toBeLessThan(1.1);
  expect(h.loco.root.z > 2).toBe(far);
});

test('who crawls off a bench comes down to the ground', () => {
  const game = testHub([[0, 0.23, 0, 3, 0.46, 3]]);
  const h = addPerson(game, { y: 0.46 }, () => {
    // The bench is 0.46 m high, just over the 0.45 m that steerCrawl takes for a slope, so its
    // edge turns a crawler back to fallen, and he has to start crawling again.
    if (h.state === 'fallen' && h.stateT > 1) h.setState('crawl');
    h.want.set(0, 0, 1);
  });
  h.setState('fallen');
  play(game, 14);
  expect(Math.max(Math.abs(h.pelvis.x), Math.abs(h.pelvis.z))).toBeGreaterThan(1.6);
  expect(h.pelvis.y).toBeLessThan(0.3);
});

test.each([
  { solver: 'default', speed: 3 },
  { solver: 'default', speed: 4.6 },
  { solver: 'small-step', speed: 3 },
])(
  'who runs off a wall at $speed m/s lands on his feet and runs on ($solver solver)',
  ({ solver, speed }) => {
    // The settings are shared between tests, so the solver is put back even when an expectation
    // fails.
    S.body.ragdollV2 = solver === 'small-step';
    onTestFinished(() => {
      S.body.ragdollV2 = false;
    });
    for (let n = 0; n < 12; n++) {
      vi.spyOn(Math, 'random').mockImplementation(randomizer(n + 1));
      const game = testHub([[0, 0.55, 0, 2, 1.1, 8]]);
      const h = addPerson(game, { y: 1.1, z: 0.12 * n - 3 }, () => h.want.set(0, 0, speed)); // each with another step
      let low = Number.POSITIVE_INFINITY;
      let rises = 0; // m
      play(game, 4.5, () => {
        low = Math.min(low, h.pelvis.y);
        // Since low is updated first, the fall itself counts as no rise, only what the pelvis
        // regains above its lowest point.
        rises = Math.max(rises, h.pelvis.y - low);
        expect(h.state, `runner ${n}`).toBe('calm');
      });
      expect(rises, `runner ${n}`).toBeLessThan(0.75);
      expect(h.pelvis.z, `runner ${n}`).toBeGreaterThan(6);
    }
  },
);

test('nobody strides over a chair, and who stands close to one is not thrown off', () => {
  // The slab's top is at 0.43 + 0.04 / 2 = 0.45 m, exactly DROP_STEP: the border case that
  // ROUNDING in meetsSomething decides.
  const chair: TrialBox = [0, 0.43, 1.5, 0.42, 0.04, 0.4];
  const walks = testHub([chair]);
  const walker = addPerson(walks, {}, () => walker.want.set(0, 0, 1.4));
  let high = 0;
  play(walks, 2, () => {
    high = Math.max(high, walker.loco.root.y);
  });
  expect(high).toBeLessThan(0.05);

  const stands = testHub([chair]);
  // The chair ends at z = 1.7, so a circle of 0.24 m around z = 1.8 overlaps it and has to move to
  // about 1.94. easeOut does that at 1.2 m/s, not in one frame.
  const { root } = addPerson(stands, { z: 1.8 }).loco;
  let fastest = 0; // m/s
  let before = root.z;
  play(stands, 1, () => {
    fastest = Math.max(fastest, (root.z - before) * 60);
    before = root.z;
  });
  expect(root.z).toBeGreaterThan(1.9);
  expect(fastest).toBeLessThan(1.5);
});

test.each([
  { speed: 1.35, slides: 0.04 },
  { speed: 2.6, slides: 0.075 },
  { speed: 4.6, slides: 0.1 },
])('at $speed m/s a foot that has landed stays there', ({ speed, slides }) => {
  const game = testHub();
  const h = addPerson(game, {}, () => h.want.set(0, 0, speed));
  const { x } = h.rag;
  const last = x.slice();
  let slid = 0; // m, both feet
  let steps = 0;
  play(game, 6, (t) => {
    if (t > 3) {
      if (h.loco.stepEvent >= 0) steps++;
      for (let s = 0; s < 2; s++) {
        const heel = 3 * (P.HEEL_L + s);
        const toe = 3 * (P.TOE_L + s);
        if (Math.min(x[heel + 1], x[toe + 1]) > 0.045) continue;
        // The smaller way of heel and toe counts, so a foot that rolls over its toe isn't sliding:
        // heel 3 cm, toe 1 mm adds 1 mm.
        slid += Math.min(Math.abs(x[heel + 2] - last[heel + 2]), Math.abs(x[toe + 2] - last[toe + 2]));
      }
    }
    last.set(x);
  });
  expect(steps).toBeGreaterThan(4);
  expect(slid / steps).toBeLessThan(slides);
});

test('a runner turns in arcs, somebody who stands on the spot', () => {
  const turned = (speed: number) => {
    const h = addPerson(testHub());
    h.want.set(speed, 0, 0);
    // With the velocity already equal to the wish, accelerate changes nothing and turn sees
    // exactly this speed.
    h.loco.vel.copy(h.want);
    h.face = Math.PI / 2;
    moveRoot(h, 0.01);
    // A quarter turn is far more than one step allows, so the heading shows the limit itself: 8 /
    // speed, held between 1.6 and 5.5. At 6 m/s 8 / 6 = 1.33 is raised to 1.6.
    return h.loco.heading / 0.01; // rad/s
  };
  expect(turned(0)).toBeCloseTo(5.5);
  expect(turned(4.6)).toBeCloseTo(8 / 4.6);
  expect(turned(6)).toBeCloseTo(1.6);
});

test('the root goes after a body that was pushed away, and stops pressing against what holds it', () => {
  const h = addPerson(testHub());
  h.loco.vel.set(0, 0, 1);
  // Only the body moves, its target stays. Of the 0.3 m lag 0.1 is tolerated, so the root follows
  // by 0.2; the brake could take 0.5 * (0.3 - 0.16) * 60 = 4.2 m/s, but stops at the 1 m/s there
  // is.
  h.rag.x[3 * P.PELVIS + 2] -= 0.3;
  followPelvis(h, 1 / 60);
  expect(h.loco.root.z).toBeCloseTo(-0.2);
  expect(h.balanceErr).toBeCloseTo(0.3);
  expect(h.loco.vel.z).toBeCloseTo(0);
});
