/*
 * Feeds pressI steps of 0.1 s and keeps what it tells. The first step only starts the count, so
 * 0.3 s ends at t = 0.2, a tap.
 */
import { expect, test } from 'vitest';
import { createPress, pressI } from './press';

test.each([
  { seconds: 0.3, told: ['tap'] },
  { seconds: 2, told: ['hold'] },
  { seconds: 11, told: ['hold', 'egg'] },
])('a key that is down for $seconds s is told as $told', ({ seconds, told }) => {
  const press = createPress();
  const frames = Array.from({ length: Math.round(seconds / 0.1) }, () => pressI(press, true, 0.1));
  expect([...frames, pressI(press, false, 0.1)].filter(Boolean)).toEqual(told);
});
