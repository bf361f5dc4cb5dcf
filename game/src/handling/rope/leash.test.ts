/*
 * Ties three calm people to nails by ropes a little longer than the way between, and records what
 * they do through a long run. Nobody may leave the calm state or be grabbed, and even the one who
 * strays least must get farther from his start than the row's `walks`.
 */
import { Vector3 } from 'three';
import { expect, test } from 'vitest';
import { addMind } from '../../body/mind/trial';
import { P } from '../../body/skeleton/particles';
import { bodyEnd, endAt, type WorldEnd } from './ends';
import { ropeHub, runRopes } from './trial';

test.each([
  { what: 'a wrist', part: P.WRI_L, slack: 0.03, y: 1.2, walks: 0 },
  { what: 'the neck', part: P.HEAD, slack: 0.03, y: 2, walks: 0 },
  { what: 'an ankle, on a long rope,', part: P.ANK_L, slack: 1.5, y: 0.3, walks: 1 },
])('who is tied by $what and at ease stands near its end', ({ part, slack, y, walks }) => {
  const game = ropeHub([[0, 2, -2, 8, 4, 1]]);
  const people = [-3, 0, 3].map((x) => {
    const { h } = addMind(game, { x });
    const end = bodyEnd(h, part);
    const nail: WorldEnd = { k: 'world', p: new Vector3(x, y, -1.5), n: new Vector3(0, 0, 1) };
    // Measured from the tied particle, not from `part`: bodyEnd() turns the head into the neck
    // while the two hang together.
    game.ropes.add(end, nail, endAt(end, new Vector3()).distanceTo(nail.p) + slack);
    return { h, x, farthest: 0 };
  });
  const states = new Set<string>();
  runRopes(game, 30, () => {
    for (const one of people) {
      const { loco, state, grabbed } = one.h;
      states.add(grabbed ? 'hangs' : state);
      one.farthest = Math.max(one.farthest, Math.hypot(loco.root.x - one.x, loco.root.z));
    }
  });
  expect([...states]).toEqual(['calm']);
  expect(Math.min(...people.map(({ farthest }) => farthest))).toBeGreaterThan(walks);
});
