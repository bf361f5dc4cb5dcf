/*
 * Lets two teams of three fight for 25 simulated seconds with each loadout, and expects a winner.
 * The teams are set up facing each other, then factions, bullets and grenades are stepped by hand
 * after each step of the bodies. The shot statistics are logged for reading and decide nothing.
 */
import { expect, test } from 'vitest';
import type { Human } from '../body/human/human';
import { addMind, live } from '../body/mind/trial';
import type { Game } from '../game';
import { ASTATS, LOADOUTS, type Loadout } from '../weapons/carried/record';
import { rangeHub } from '../weapons/trial';

function gunmen(n: number, load: Loadout, apart = 10): Game {
  const game = rangeHub([]);
  game.factions.cycleLoad(0);
  // Steps on until the wanted loadout comes up; one that isn't in the cycle would keep this loop
  // running for ever.
  while (game.factions.loadout !== load) game.factions.cycleLoad(1);
  for (let i = 0; i < 2 * n; i++) {
    // The first n are red at z 0; the rest are blue, `apart` m away and turned by half a circle to
    // face them.
    const red = i < n;
    const { h } = addMind(game, { x: 1.6 * (i % n), z: red ? 0 : apart, heading: red ? 0 : Math.PI });
    game.factions.assign(h, red ? 'red' : 'blue');
  }
  game.factions.start();
  return game;
}

function fight(game: Game, seconds: number, each?: () => void): void {
  live(game, seconds, () => {
    game.factions.update(1 / 60, false, 1 / 60);
    game.bullets.update(1 / 60, game.camera);
    game.grenades.step(1 / 60);
    each?.();
  });
}

test.each(LOADOUTS)('with %s', (load) => {
  const game = gunmen(3, load);
  // ASTATS is shared by all the cases and keeps counting, so only the difference from this copy
  // belongs to this fight.
  const before = { ...ASTATS };
  fight(game, 25);
  const d = Object.fromEntries(
    Object.entries(ASTATS).map(([k, v]) => [k, v - before[k as keyof typeof before]]),
  );
  console.log(
    load,
    JSON.stringify(d),
    game.factions.winner,
    JSON.stringify(game.factions.count),
    game.creatures.map((c) => `${c.state}/${c.fx?.out}/${(c as Human).wpn?.why}`).join(' '),
  );
  expect(game.factions.winner).not.toBe(null);
});
