/*
 * Drives people whose script calls bodyFirst and then claims the frame whatever it returns, to
 * check that such a body still takes in the player and can still fall.
 */
import { expect, test } from 'vitest';
import { LONG } from '../skeleton/particles';
import { bodyFirst } from './scripted';
import { addMind, live, mindHub, standPlayer } from './trial';

/** Somebody whose script does nothing of its own; the player stands before him. */
function scripted() {
  const game = mindHub([]);
  standPlayer(game, 0, 5, { x: 0, z: 0 });
  const { h, b } = addMind(game);
  h.script = (mind, dt) => bodyFirst(mind, dt) || true;
  return { game, h, b };
}

test('who follows a script sees the player, and the gun that points at him', () => {
  const { game, h, b } = scripted();
  live(game, 0.3);
  expect([b.seesPlayer, b._aimed(10)]).toEqual([true, false]);
  Object.assign(game.player, { aimTarget: h, ads: true });
  expect(b._aimed(10)).toBe(true);
});

// Neither broken leg can be spared by hopping on the other, so the fall comes from losesBalance
// inside bodyFirst, once fallAcc passes 0.12 s.
test('he stands until both his thighs are broken', () => {
  const { game, h } = scripted();
  live(game, 1);
  expect(h.state).toBe('calm');
  for (const bone of [LONG.FEMUR_L, LONG.FEMUR_R]) h.rag.fracture(bone, 0.5);
  live(game, 1.5);
  expect(h.state).toBe('fallen');
});
