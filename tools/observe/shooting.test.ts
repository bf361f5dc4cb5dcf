/*
 * Stages the shooting with seeded chance and checks the crowd shortly after each of the two shots.
 */
import { expect, test, vi } from 'vitest';
import { randomizer } from '../../game/src/core/random';
import { FLOOR_SHOT, HIT, stageShooting } from './shooting';

test('the shot into the floor is heard and harms nobody, the second hits one of them', () => {
  vi.spyOn(Math, 'random').mockImplementation(randomizer(2));
  const { crowd, play } = stageShooting(4);
  const hit = () => crowd.filter(({ h }) => h.phys.injuries.length > 0);
  // Stops at 6 s; the next call goes on from there to 21 s.
  play(FLOOR_SHOT + 1);
  expect(crowd.map(({ h }) => h.state)).toContain('alert');
  expect(hit()).toHaveLength(0);
  play(HIT - FLOOR_SHOT);
  expect(hit()).toHaveLength(1);
});
