/*
 * Drops nine limp bodies onto one spot, kills the lowest five, and tracks how fast and how high
 * the other four rise over 9 s.
 */
import { Vector3 } from 'three';
import { expect, test } from 'vitest';
import { addMind, live, mindHub, standPlayer } from '../mind/trial';
import { limpBody } from '../ragdoll/trial';
import type { Human } from './human';
import { STAND_STATES } from './states';

test('who gets up on a heap and slips between the bodies is not flung up', () => {
  const game = mindHub([]);
  standPlayer(game, 0, 30, { x: 0, z: 0 });
  // Each body starts 0.1 m higher and 2.4 rad further round than the one before, so they pile up
  // crosswise.
  const drop = (n: number): Human => {
    const { h } = addMind(game);
    const pose = { x: 0.25 * Math.sin(2.4 * n), z: 0.25 * Math.cos(2.4 * n), height: 0.5 + 0.1 * n };
    h.rag.x.set(limpBody(game.world, { ...pose, heading: 2.4 * n, tilt: Math.PI / 2 }).x);
    h.rag.px.set(h.rag.x);
    h.setState('fallen');
    live(game, 0.3);
    return h;
  };
  for (let n = 0; n < 5; n++) drop(n).phys.kill('brain');
  const people = Array.from({ length: 4 }, (_, n) => drop(n + 5));
  const v = new Vector3();
  let fastest = 0; // m/s
  let highest = 0; // m
  live(game, 9, () => {
    for (const { pelvis, rag, state } of people) {
      // Bodies still lying or falling are left out; only rising and standing ones count toward the
      // two maxima.
      if (state !== 'getup' && !STAND_STATES.has(state)) continue;
      fastest = Math.max(fastest, rag.comVel(v).y);
      highest = Math.max(highest, pelvis.y);
    }
  });
  expect(fastest).toBeLessThan(2.5);
  expect(highest).toBeLessThan(1.3);
});
