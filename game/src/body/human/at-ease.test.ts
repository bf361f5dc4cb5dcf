import { expect, test, vi } from 'vitest';
import { addMind, mindHub } from '../mind/trial';
import { play } from './test-hub';

test('who is at peace thinks in every second frame, and at once when a bullet passes', () => {
  const game = mindHub([]);
  const crowd = Array.from({ length: 4 }, (_, n) => addMind(game, { x: 3 * n, z: 20 }));
  for (const { h } of crowd) h.stayPut = true;
  play(game, 3);
  const thinks = crowd.map(({ b }) => vi.spyOn(b, 'update'));
  const perFrame: number[] = [];
  let thought = 0;
  play(game, 1, () => {
    const all = thinks.reduce((sum, { mock }) => sum + mock.calls.length, 0);
    perFrame.push(all - thought);
    thought = all;
  });
  expect(thought).toBe(120);
  expect(Math.max(...perFrame)).toBe(2); // never all at once

  const time = crowd.map(({ h }) => h.time);
  for (const { b } of crowd) b.onNearMiss(game.player.position, 0.5);
  play(game, 1 / 60);
  expect(crowd.every(({ h }, n) => h.time > time[n] && h.brain.fear > 0.15)).toBe(true);
});
