/*
 * Plays both ratchet sounds on a mocked clock, with `_tick` replaced by a recorder of when and
 * where each tick falls.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Audio } from '../audio';

// Date is mocked along with the timers, so the differences below are exact milliseconds.
beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

// The long step is gap plus pause: 114 + 38 + 160 = 312.
test.each([
  { what: 'handcuffs bite', event: 'cuffs', times: [0, 38, 76, 114, 312, 350, 388] },
  {
    what: 'a cable tie ratchets',
    event: 'zip',
    times: [0, 22, 44, 66, 88, 110, 132, 154, 296, 318, 340, 362],
  },
] as const)('$what in two rounds, where the wrist was', ({ event, times }) => {
  const audio = new Audio();
  const start = Date.now();
  const heard: number[] = [];
  const wrist = { x: 1, y: 1, z: 2 };
  audio._tick = (_freq, _dur, _vol, pos) => {
    heard.push(Date.now() - start);
    expect(pos).toEqual({ x: 1, y: 1, z: 2 });
  };
  audio[event](wrist);
  wrist.x = 50; // callers use their vectors again
  vi.runAllTimers();
  expect(heard).toEqual(times);
});
