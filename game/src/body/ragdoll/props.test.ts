import { expect, test } from 'vitest';
import { P } from '../skeleton/particles';
import { H, limpBody, run, trialWorld } from './trial';

test('who is taken off a heap is not pulled back to it', () => {
  const world = trialWorld();
  const lower = limpBody(world, { tilt: Math.PI / 2 });
  const upper = limpBody(world, { tilt: Math.PI / 2, height: 0.4 });
  run([lower, upper], 0.6);
  expect(upper.props.count).toBeGreaterThan(0);
  upper.reset(4, 0, 0, 0);
  upper.step(H);
  expect(upper.x[P.PELVIS * 3]).toBeCloseTo(4, 1);
  expect(upper.x[P.HEAD * 3 + 1]).toBeCloseTo(1.635, 1);
});
