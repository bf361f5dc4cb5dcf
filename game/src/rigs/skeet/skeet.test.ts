/*
 * Runs the launcher for 240 s in a small game without a player and checks its bookkeeping: shots,
 * hits, where targets are removed, and how many fly at once.
 */
import { expect, test } from 'vitest';
import { live } from '../../body/mind/trial';
import { roadHub } from '../../cars/trial';
import { addSpawning } from '../../main/spawn';
import { Skeet } from './skeet';

test('targets that nobody shoots clear the wall, count as no hits, and are taken away outside', () => {
  const game = roadHub();
  addSpawning(game);
  const { skeet: place } = game.world.course;
  if (!place) throw new Error('the lab has a range');
  const skeet = new Skeet(game, place);
  game.onSubstep = (h) => skeet.step(h);
  const first = game._id;
  let inside = 0;
  let most = 0;
  const { remove, world } = game;
  // Skeet looks `remove` up on the game at each call, so this wrapper is used although the
  // launcher was built before it. It has to pass the body on, or nobody would be taken away.
  game.remove = (c) => {
    if (c.rag.x[0] < world.half) inside++;
    remove(c);
  };
  skeet.toggle();
  live(game, 240, () => {
    skeet.update(1 / 60);
    most = Math.max(most, skeet.live.length);
  });
  expect(skeet.shots).toBeGreaterThan(80);
  expect([skeet.hits, inside]).toEqual([0, 0]);
  expect(most).toBeLessThan(7);
  expect(game._id).toBe(first); // by which other people's looks are drawn
});
