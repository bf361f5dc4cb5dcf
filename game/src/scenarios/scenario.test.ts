import { beforeEach, expect, test } from 'vitest';
import { openGame } from '../main/scene';
import type { HouseSpec } from '../world/course';

const { game, play, until, press, heard, faults, screen } = await openGame();

const house: HouseSpec = {
  rooms: [
    { x0: -4, x1: 0, z0: -4, z1: 0, entry: true },
    { x0: 0, x1: 4, z0: -4, z1: 0, entry: false },
    { x0: 0, x1: 4, z0: 2, z1: 6, entry: false },
  ],
  spots: [{ x: 2, y: 0, z: -1, hx: 0.1, hz: 0.1, room: 1 }],
  briefing: {
    cv: null,
    tex: null,
    table: { x: -3, y: 0.7, z: -8, slots: [{ x: -3, y: 0.7, z: -8 }] },
    stand: { x: 0, z: -9 },
  },
  plan: { x0: -4, x1: 4, z0: -4, z1: 6, walls: [], entryX: 0, catZ: 0, rooms: [] },
};
const { CQBRun } = await import('./close-quarters/run');
let run = new CQBRun(game, house, undefined);
beforeEach(() => {
  game.scenario = run = new CQBRun(game, house, undefined);
});

test('hits', () => {
  game.resetScene();
  play('wait 0.5');
  console.log(
    run.hostiles.length,
    run.hostages.length,
    game.creatures.map((c) => c.state),
    screen().slice(-400),
  );
  play('strike bullet 1399');
  console.log(run.hp);
  play('strike bullet 1400');
  console.log(run.hp);
  play('secure; wait 0.2');
  console.log(screen().slice(-1800), run.ended);
  const before = run.hostiles.map((h) => h.wpn?.kind);
  play('key Enter; wait 0.3');
  console.log(
    run.ended,
    run.hostiles.map((h) => h.wpn?.kind),
    before,
    game.safeZone,
  );
});

test('they shoot', () => {
  game.resetScene();
  for (let i = 0; i < 20; i++) {
    play('wait 1');
    console.log(
      run.hp.toFixed(1),
      run.hostiles.map((h) => `${h.state} ${h.fx?.alerted} ${h.wpn?.kind}`).join(' | '),
    );
    if (run.ended) break;
    game.player.placeAt({ x: 0, y: 0, z: 1 });
  }
  console.log(screen().slice(-900));
});
