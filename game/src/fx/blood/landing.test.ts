/*
 * Checks how the speed, slant and size of a drop shape its stain, and when it feeds a pool
 * instead. Some tests fill the shared record `landing` and call `land` directly, which gives exact
 * numbers; the pool test lets real drops fall through `pass`.
 */
import { expect, test } from 'vitest';
import { BR } from '../paint/brushes';
import { land, landing } from './landing';
import { pass, trialBlood } from './trial';

// A wall whose face looks to -z at z = 2
const WALL = [0, 1.5, 2.25, 6, 3, 0.5] as const;

/** A drop of `size` m strikes the wall at v m/s, so many degrees off its surface. */
function strike(size: number, v: number, degrees: number, vol = 0.01) {
  const { fx, painted } = trialBlood([WALL]);
  const angle = (degrees * Math.PI) / 180;
  // `landing` keeps its values from one test to the next, so every field is set here. The default
  // vol of 0.01 is too little to feed a run on the wall.
  landing.at.set(0, 1.5, 2);
  landing.n.set(0, 0, -1);
  landing.v.set(v * Math.cos(angle), 0, v * Math.sin(angle));
  Object.assign(landing, { size, vol, arterial: false });
  land(fx);
  return { fx, painted, stain: painted[0] };
}

// The stretch is 1 / sine of the angle, and the tail 0.25 + 0.3 * (stretch - 1): at 45 degrees
// 1.414 and 0.374. Below a stretch of 1.35 there is no tail.
test.each([
  { what: 'square on', degrees: 90, stretch: 1, tail: 0 },
  { what: 'at 45 degrees', degrees: 45, stretch: 1.41, tail: 0.374 },
  { what: 'at 15 degrees', degrees: 15, stretch: 3.864, tail: 1.109 },
])('a drop that strikes $what leaves a stain as long as its slant, its tail pointing on', (slant) => {
  const { stain } = strike(0.003, 3, slant.degrees);
  expect(stain.type).toBe(BR.DROP);
  expect(stain.long / stain.wide).toBeCloseTo(slant.stretch, 1);
  expect(stain.params[1]).toBeCloseTo(slant.tail, 2);
  if (slant.tail > 0) expect(stain.d.clone().normalize().x).toBeCloseTo(1);
});

test('the harder a drop strikes, the wider and spikier its stain; the smallest are mist', () => {
  const { stain, painted } = strike(0.003, 3, 90);
  expect(painted).toHaveLength(1);
  // 0.003 * (1.25 + 0.42 * sqrt(3)) = 0.00593. The spikes below are (3 - 2.2) / 6 = 0.133.
  expect(stain.wide).toBeCloseTo(0.00593, 4);
  expect(stain.amount).toBeCloseTo(0.656, 2);
  expect(stain.params[0]).toBeCloseTo(0.133, 2);

  const hard = strike(0.004, 8, 90).painted;
  expect(hard[0].params[0]).toBeCloseTo(0.7);
  // At 8 m/s the count is at least 0.6 * (8 - 3) = 3, plus the stain itself.
  expect(hard.length).toBeGreaterThanOrEqual(4); // it throws smaller ones around
  for (const dot of hard.slice(1)) expect(dot.wide).toBeLessThan(0.4 * hard[0].wide);

  expect(strike(0.001, 1, 90).stain.type).toBe(BR.MIST);
});

test('slow drops on a floor flow together; a hard one leaves a stain too', () => {
  const { fx, painted } = trialBlood();
  const fall = (height: number, vol: number) => {
    painted.length = 0;
    fx.spawn(0, height, 0, 0, 0, 0, 0.004, vol);
    pass(fx, 1.5);
    return painted.some(({ type }) => type === BR.DROP);
  };
  expect(fall(0.05, 0.1)).toBe(true); // the first one is seen as a dot
  fx._feedPool(0, 0, 0, 20);
  pass(fx, 3);
  expect(fall(0.05, 0.1)).toBe(false);
  expect(fall(1.5, 1)).toBe(true);
  expect(fx.pools).toHaveLength(1);
  // Slow drops bring all they hold, the hard one 0.7 of its 1 ml: 0.1 + 20 + 0.1 + 0.7 = 20.9.
  expect(fx.pools[0].vol).toBeCloseTo(20.9);
});

test('on a moving body drops leave stains alone', () => {
  const { fx } = trialBlood([WALL]);
  landing.n.set(0, 1, 0);
  landing.v.set(0, -1, 0);
  Object.assign(landing, { size: 0.004, vol: 2, arterial: false });
  // In the world this slow drop of 2 ml on an upward face would join a pool.
  land(fx, 3);
  landing.n.set(0, 0, -1);
  land(fx, 3);
  expect([fx.pools, fx.runs]).toEqual([[], []]);
});
