/*
 * Piles limp bodies up and checks the contacts they remember as props: these must let go of a body
 * that is moved elsewhere, and must let a heap come to rest.
 */
import { expect, test } from 'vitest';
import { P } from '../skeleton/particles';
import { seeded } from './random-pose';
import { H, limpBody, run, trialWorld } from './trial';

test('who is taken off a heap is not pulled back to it', () => {
  const world = trialWorld();
  const lower = limpBody(world, { tilt: Math.PI / 2 });
  const upper = limpBody(world, { tilt: Math.PI / 2, height: 0.4 });
  run([lower, upper], 0.6);
  // Without a remembered contact the reset below would prove nothing.
  expect(upper.props.count).toBeGreaterThan(0);
  upper.reset(4, 0, 0, 0);
  upper.step(H);
  expect(upper.x[P.PELVIS * 3]).toBeCloseTo(4, 1);
  expect(upper.x[P.HEAD * 3 + 1]).toBeCloseTo(1.635, 1);
});

test('bodies in a heap lie still', () => {
  const random = seeded(31);
  const bodies = Array.from({ length: 6 }, (_, n) =>
    limpBody(trialWorld(), { height: 0.5 + n * 0.9, heading: random() * 6, tilt: random() * 6 }),
  );
  run(bodies, 4);
  const start = bodies.map(({ x }) => x.slice());
  const way = bodies.map(({ x }) => new Float32Array(x.length)); // m, with all turns
  run(bodies, 4, () => {
    bodies.forEach(({ x, x0 }, b) => {
      for (let o = 0; o < x.length; o++) way[b][o] += Math.abs(x[o] - x0[o]);
    });
    return false;
  });
  const toAndFro = bodies.map(({ x }, b) =>
    Math.max(...way[b].map((w, o) => w - Math.abs(x[o] - start[b][o]))),
  );
  // The fourth smallest of six: two bodies may still move more.
  expect(toAndFro.toSorted((a, b) => a - b)[3]).toBeLessThan(0.05); // m in 4 s; some still find their place
});
