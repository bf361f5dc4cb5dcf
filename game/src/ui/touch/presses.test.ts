/*
 * Checks that a press lasts until a frame has seen it and its shortest time is over, with short
 * and long frames. Each simulated frame lets time pass, reads the keys as a game would, then calls
 * update and endFrame.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Input } from '../../core/input';
import { Presses } from './presses';

beforeEach(() => {
  // Presses measures with performance.now() and releases in a setTimeout, so both must run on the
  // same false clock.
  vi.useFakeTimers({ toFake: ['setTimeout', 'performance'] });
});
afterEach(() => {
  vi.useRealTimers();
});

/** Fingers whose frames last so many milliseconds. */
function slowGame(frameMs: number) {
  const input = new Input({} as HTMLCanvasElement);
  const presses = new Presses(input);
  const frame = () => {
    vi.advanceTimersByTime(frameMs);
    const seen = {
      shift: input.down('ShiftLeft'),
      five: input.justPressed('Digit5'),
      jumps: input.down('Space'),
    };
    presses.update();
    input.endFrame();
    return seen;
  };
  const jump = (down: boolean) => presses.hold('jump', down, (on) => input.vkey('Space', on));
  return { presses, frame, jump };
}

test.each([16, 150])('in frames of %i ms the game sees Shift and the digit together, then neither', (ms) => {
  const { presses, frame } = slowGame(ms);
  presses.tap('Digit5', true);
  expect(frame()).toMatchObject({ shift: true, five: true });
  for (let t = 0; t < 200; t += ms) frame();
  expect(frame()).toMatchObject({ shift: false, five: false });
});

test('a touch between two frames is seen, and does not end the one that follows it', () => {
  const { frame, jump } = slowGame(16);
  jump(true);
  vi.advanceTimersByTime(100); // a frame takes its time
  // 100 ms are more than the 70 needed, but no frame has passed, so the release waits.
  jump(false);
  expect(frame().jumps).toBe(true);
  // Runs the waiting release first; left in the list, it would end this new press.
  jump(true);
  for (let i = 0; i < 10; i++) expect(frame().jumps).toBe(true);
  jump(false);
  frame();
  expect(frame().jumps).toBe(false);
});
