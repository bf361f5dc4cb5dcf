/*
 * Holds predict to the flight that the game's own bullets make, and to the people standing in its
 * way. Each case builds its own range, and foretell flies from the same eye with the same gun's
 * ballistics, so only direction and distance differ.
 */
import { Vector3 } from 'three';
import { expect, test } from 'vitest';
import { addPerson } from '../../body/human/test-hub';
import { GUNS } from '../profiles';
import { rangeHub } from '../trial';
import { noImpact, predict } from './predict';

const WALL = 100; // m
const EYE = new Vector3(0, 1.6, 0);
const AHEAD = new Vector3(0, 0, 1);
const UP_A_LITTLE = new Vector3(0, 0.012, 1).normalize();
const { muzzleVelocity, dragK = 0, gravK } = GUNS.barrett;

const foretell = (game: ReturnType<typeof rangeHub>, dir = UP_A_LITTLE, far = 600) =>
  predict(game, EYE, dir, muzzleVelocity, dragK, far, noImpact(), gravK ?? 1);

test.each([20, 30, 60, 144, 1000])('a bullet arrives where it was foretold, at %i frames a second', (fps) => {
  const game = rangeHub([[0, 3, WALL + 0.5, 20, 6, 1]]);
  const barrett = game.guns.get('barrett')!;
  const st = barrett.shot(EYE, UP_A_LITTLE);
  game.bullets.add(barrett, st, EYE);
  // One second of flight at most, cut into fps steps.
  for (let i = 0; i < fps && st.alive; i++) game.bullets.update(1 / fps, game.camera);
  const { ok, c, point, dist } = foretell(game);
  expect({ ok, c }).toEqual({ ok: true, c: null });
  expect(point.distanceTo(st.o)).toBeLessThan(0.01);
  expect(dist).toBeCloseTo(WALL, 1);
  // Unbent, the line would climb 0.012 * 100 = 1.2 m by the wall, so this asks for a drop of over
  // 0.4 m.
  expect(point.y).toBeLessThan(EYE.y + 1.2 - 0.4); // it has fallen
});

test('whoever stands in the way is named, as long as the bullet gets there', () => {
  const game = rangeHub();
  const near = addPerson(game, { z: 40 });
  addPerson(game, { z: 50 });
  expect(foretell(game, AHEAD).c === near).toBe(true);
  // The flight ends at 30 m, short of the nearer person at 40.
  expect(foretell(game, AHEAD, 30)).toMatchObject({ ok: false, c: null });
});
