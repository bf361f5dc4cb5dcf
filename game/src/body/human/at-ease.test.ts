/*
 * Counts how often b.update, the mind, runs against the frames played, to check who may leave
 * frames out and that a disturbance ends this at once. Crowds are played for 3 s before anything
 * is counted, because peace sets in only after 60 undisturbed frames. A frame lasts 1/60 s, so the
 * expected counts are plain fractions of the time played.
 */
import { expect, test, vi } from 'vitest';
import { addMind, mindHub } from '../mind/trial';
import { P } from '../skeleton/particles';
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
  // Four people over 60 frames, each in every second one: 4 * 60 / 2.
  expect(thought).toBe(120);
  expect(Math.max(...perFrame)).toBe(2); // never all at once

  const time = crowd.map(({ h }) => h.time);
  for (const { b } of crowd) b.onNearMiss(game.player.position, 0.5);
  play(game, 1 / 60);
  expect(crowd.every(({ h }, n) => h.time > time[n] && h.brain.fear > 0.15)).toBe(true);
});

test('who is run into catches himself at once, seen or not', () => {
  const game = mindHub([]);
  const crowd = [false, true].map((unseen, n) => {
    const { h, b } = addMind(game, { x: 6 * n, z: 20 });
    h.unseen = unseen;
    h.stayPut = true;
    return { h, thinks: vi.spyOn(b, 'update') };
  });
  play(game, 3);
  for (const { h, thinks } of crowd) {
    h.onShove(0, 1, 3.5, 'body');
    thinks.mockClear();
  }
  // Well within the second after a shove in which isLeftAlone stays false, so no frame may be left
  // out.
  play(game, 10 / 60);
  for (const { thinks } of crowd) expect(thinks).toHaveBeenCalledTimes(10);
});

test('he thinks in every second frame, small in the picture or out of it in every fourth, gets as far, and starts at a bullet at once', () => {
  const game = mindHub([]);
  const walkers = [0, 6, 12, 18].map((x, n) => {
    const { h, b } = addMind(game, { x, z: 20 });
    h.unseen = n === 1;
    h.distant = n === 3;
    b.dest.set(x, 0, 40);
    b.hasDest = true;
    b.speedMul = 1;
    if (n === 2) h.script = () => false; // somebody has to do with him: no frame is left out
    return { h, b, thinks: vi.spyOn(b, 'update') };
  });
  play(game, 3);
  const from = walkers.map(({ h }) => h.pelvis.z);
  const thought = walkers.map(({ thinks }) => thinks.mock.calls.length);
  play(game, 4);
  // Over 240 frames the first thinks in every second. The unseen one lives only in every fourth;
  // the distant one still moves in every second, but his mind waits for every fourth. The script
  // keeps the third at all 240, which makes his way the measure for the others.
  expect(walkers.map(({ thinks }, n) => thinks.mock.calls.length - thought[n])).toEqual([120, 60, 240, 60]);
  const ways = walkers.map(({ h }, n) => h.pelvis.z - from[n]);
  expect(ways[2]).toBeGreaterThan(3);
  for (const way of ways) expect(Math.abs(way - ways[2])).toBeLessThan(0.03 * ways[2]);

  // Slow motion may begin between two poses.
  const [, { h: unseen }] = walkers;
  // Leaves at least a frame's time to the pose thought out, so that the tiny step below falls
  // between two poses. goOn must spread the way over that time; divided by 1/1200 s instead, the
  // speeds would soar.
  while (unseen._ahead < 1 / 60) play(game, 1 / 60);
  unseen.update(1 / 1200);
  expect(Math.max(...unseen.rag.TV)).toBeLessThan(8); // m/s

  for (const { b } of walkers) b.onNearMiss(game.player.position, 0.5);
  play(game, 1 / 60);
  for (const { h } of walkers) expect(h.want.length()).toBeGreaterThan(0.3); // away from it
});

test('who limps may trip at each footfall: his mind hears of all', () => {
  const game = mindHub([]);
  const { h, b } = addMind(game, { z: 20 });
  h.phys.nerve.femoral[0] = 0.5;
  b.dest.set(0, 0, 40);
  b.hasDest = true;
  b.speedMul = 1;
  let steps = 0;
  let heard = 0;
  // Bound before b.update is replaced, or the wrapper would call itself.
  const think = b.update.bind(b);
  b.update = (dt) => {
    if (h.loco.stepEvent >= 0) heard++;
    think(dt);
  };
  play(game, 8, () => {
    if (h.loco.stepEvent >= 0) steps++;
  });
  expect(h.loco.limp[0]).toBeGreaterThan(0.55);
  expect(steps).toBeGreaterThan(5);
  expect(heard).toBeGreaterThan(steps - 2);
});

test('a corpse at rest thinks of nothing, bleeds on, and stirs when somebody kicks it', () => {
  const game = mindHub([]);
  const { h, b } = addMind(game, { z: 20 });
  h.phys.addBleed('vein', 'a.femoral', 8, false, null, 0);
  h.phys.kill('trauma');
  play(game, 12);
  expect(h.rag.sleeping).toBe(true);
  const thinks = vi.spyOn(b, 'update');
  const { blood } = h.phys;
  play(game, 2);
  // A resting corpse's mind waits until 0.1 s have gone by, which makes about 20 turns in 2 s
  // instead of 120.
  expect(thinks.mock.calls.length).toBeLessThan(25);
  expect(h.phys.blood).toBeLessThan(blood);
  const y = h.rag.x[3 * P.HAND_L + 1];
  h.rag.impulse(P.HAND_L, 0, 4, 0, 1 / 120);
  h.rag.wake();
  play(game, 0.1);
  expect(h.rag.x[3 * P.HAND_L + 1]).toBeGreaterThan(y + 0.02);
});
