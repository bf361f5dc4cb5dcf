/*
 * Puts an arm behind a wall and checks that it returns to the body's side at its proper length.
 */
import { expect, test } from 'vitest';
import { LONG, P } from '../skeleton/particles';
import { addPerson, play, testHub } from './test-hub';

test('an arm that has hooked behind a thin wall comes back', () => {
  const game = testHub([[0, 1.2, 0, 3, 2.4, 0.16]]);
  const h = addPerson(game, { z: -0.4 });
  play(game, 0.5);
  const { x, px, def } = h.rag;
  // x and px get the same value, so that the jump itself gives the arm no speed along z.
  for (const i of [P.HUM_L, P.ELB_L, P.FA_L, P.WRI_L, P.HAND_L]) x[3 * i + 2] = px[3 * i + 2] = 0.25;
  play(game, 1.5);
  const [shoulder, elbow] = [P.SHO_L, P.ELB_L].map((i) => [...x.subarray(3 * i, 3 * i + 3)]);
  expect(elbow[2]).toBeLessThan(-0.08);
  const length = Math.hypot(...shoulder.map((at, axis) => at - elbow[axis]));
  expect(length).toBeCloseTo(def.LONG_LEN[LONG.HUMERUS_L], 2);
});
