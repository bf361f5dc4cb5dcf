import { afterEach, expect, test } from 'vitest';
import { S } from '../../core/settings';
import { addMind, live, mindHub } from './trial';

afterEach(() => {
  S.debug.eDance = false;
});

test('everybody who stands dances on the spot, whatever happens, and stops with the music', () => {
  const game = mindHub([]);
  const { h, b } = addMind(game);
  S.debug.eDance = true;
  live(game, 1);
  b.onHit(game.player.position);
  let armsUp = 0;
  live(game, 4, () => {
    if (h.loco.armMode[0] === 'dance') armsUp++;
  });
  expect(armsUp).toBeGreaterThan(220);
  expect(Math.hypot(h.pelvis.x, h.pelvis.z)).toBeLessThan(1);
  expect(h.state).toBe('calm');
  S.debug.eDance = false;
  live(game, 0.5);
  expect(h.loco.armMode[0]).not.toBe('dance');
});
