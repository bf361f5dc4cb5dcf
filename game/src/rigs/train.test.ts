/*
 * Sets people on the rails of a train in a small game and checks where they end up. In each
 * substep the train moves first and the movers are synced after it, so that bodies meet it where
 * it is now.
 */
import { expect, test, vi } from 'vitest';
import { addMind, live } from '../body/mind/trial';
import { roadHub } from '../cars/trial';
import { Train } from './train';

test('who stands on the rails is taken along or thrown aside, never passed over', () => {
  for (let n = 0; n < 12; n++) {
    const game = roadHub([]);
    // Five places across the track in turn, from 0.8 m on one side of its middle to 0.8 m on the
    // other, each time with another heading.
    const { h } = addMind(game, { z: 36 + 0.4 * ((n % 5) - 2), heading: n });
    h.stayPut = true;
    game.onHumanHit = vi.fn();
    const train = new Train(game, { z: 36, gauge: 1.435, x0: -6, x1: 400 });
    game.onSubstep = (step) => {
      train.step(step);
      game.world.movers.sync();
    };
    train.call();
    live(game, 1.5);
    const [x, , z] = h.rag.x;
    const aside = Math.abs(z - 36) > 1.5;
    // Either thrown clear of the track or still ahead of the train's `x`, with 0.3 m to spare.
    expect(aside || x > train.x - 0.3).toBe(true);
    expect(h.lastHitT).toBeGreaterThan(0);
    expect(game.onHumanHit).toHaveBeenCalledWith(h); // bystanders take fright
  }
});

test('whom it takes along lies before the wall at the end of its track, not behind', () => {
  const game = roadHub([[20.5, 3, 0, 1, 6, 8]]);
  const people = [-0.8, 0, 0.8].flatMap((z) => [4, 8, 12, 16].map((x) => addMind(game, { x, z }).h));
  for (const h of people) h.stayPut = true;
  const train = new Train(game, { z: 0, gauge: 1.435, x0: -6, x1: 20 });
  game.onSubstep = (step) => {
    train.step(step);
    game.world.movers.sync();
  };
  train.call();
  live(game, 5);
  expect(train.running).toBe(false);
  for (const h of people) expect(h.pelvis.x).toBeLessThan(20);
});
