/*
 * Feeds each case's scrolls, in order, to one new WheelNotches, since a turn depends on the time
 * and direction of the scroll before it.
 */
import { expect, test } from 'vitest';
import { WheelNotches } from './wheel-notches';

type Scroll = [at: number, pixels: number]; // ms, px downwards

/**
 * Events 16 ms apart stay within the 160 ms pause, so only the first starts a turn.
 */
const swipe = (count: number, pixels: number): Scroll[] =>
  Array.from({ length: count }, (_, i) => [1000 + i * 16, pixels]);

// The first 10 px of the swipe give the notch at once; the other 190 give two at 90 px each, or
// one at half sensitivity, where a notch takes 180.
test.each<{ what: string; scrolls: Scroll[]; sensitivity?: number; notches: number[] }>([
  {
    what: 'two clicks of a wheel',
    scrolls: [
      [0, 100],
      [200, 100],
    ],
    notches: [-1, -1],
  },
  { what: 'a click of a wheel that reports 3 px', scrolls: [[0, -3]], notches: [1] },
  { what: 'a swipe of 200 px: one at once, two for the rest', scrolls: swipe(20, 10), notches: [-1, -1, -1] },
  { what: 'a swipe at half sensitivity', scrolls: swipe(20, 10), sensitivity: 0.5, notches: [-1, -1] },
  {
    what: 'a jolt within a swipe',
    scrolls: [
      [0, -1],
      [16, -270],
    ],
    notches: [1, 3],
  },
  {
    what: 'a change of direction',
    scrolls: [
      [0, 10],
      [16, 80],
      [32, -1],
      [48, -80],
    ],
    notches: [-1, 1],
  },
  { what: 'a sideways swipe', scrolls: [[0, 0]], notches: [] },
])('$what', ({ scrolls, sensitivity = 1, notches }) => {
  const wheel = new WheelNotches();
  const turns = scrolls.map(([at, pixels]) => wheel.turn(pixels, at, sensitivity));
  expect(turns.filter((n) => n !== 0)).toEqual(notches);
});
