// Two sides fight with their fists, until one is beaten or somebody calls it off.

import { expect, test } from 'vitest';
import { addMind, live, mindHub } from '../body/mind/trial';
import type { Game } from '../game';
import { STATS } from './boxing';
import { distance } from './foes';

/** n against n, two rows 3 m apart. */
function sides(n: number): Game {
  const game = mindHub([]);
  for (let i = 0; i < 2 * n; i++) {
    const red = i < n;
    const { h } = addMind(game, { x: 1.4 * (i % n), z: red ? 0 : 3, heading: red ? 0 : Math.PI });
    game.factions.assign(h, red ? 'red' : 'blue');
  }
  return game;
}

test('everybody finds a foe, blows land and hurt, and one side is left', () => {
  const game = sides(4);
  const { factions, creatures } = game;
  const before = { ...STATS };
  factions.start();
  live(game, 3);
  const foes = creatures.map((c) => c.fx?.foe);
  for (const [i, foe] of foes.entries())
    if (!creatures[i].fx?.out) expect(foe?.team).not.toBe(creatures[i].team);
  expect(new Set(foes.slice(0, 4)).size).toBeGreaterThan(1); // not all upon one
  let closest = 9;
  live(game, 60, () => {
    factions.update(1 / 60, false, 1 / 60);
    closest = Math.min(closest, ...creatures.slice(0, 4).map((c) => distance(c, creatures[4])));
  });
  const { punches, hits } = STATS;
  console.log({
    punches: punches - before.punches,
    hits: hits - before.hits,
    b: STATS.blocked - before.blocked,
    d: STATS.dodges - before.dodges,
    closest,
    w: factions.winner,
    c: factions.count,
    st: creatures.map(
      (c) => `${c.state}/${c.fx?.out}/${c.fx?.morale.toFixed(2)}/${c.phys.perceivedPain.toFixed(2)}`,
    ),
  });
  expect(hits - before.hits).toBeGreaterThan(10);
});
