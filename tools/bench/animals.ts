// animals.ts: what a frame of twelve animals costs beside one of twelve people, in the lab, all with their own minds.

import { Animal } from '../../game/src/body/animal/animal';
import { addMind, live, mindHub, standPlayer } from '../../game/src/body/mind/trial';
import type { Game } from '../../game/src/game';
import type { Row } from './rows';
import { seeded } from './seeded';

const CROWD = 12;
const FRAMES = 1200;
const WARM_UP = 300; // frames
const FRAME = 1 / 60; // s
const QUIET = 600; // frames whose garbage is counted

export const benchAnimals = (): Row[] => seeded(measure, 4);

/** The two take turns, frame by frame: other work on the machine slows both alike. */
function measure(): Row[] {
  const games = [crowd(true), crowd(false)];
  const ms = [0, 0];
  for (let n = 0; n < WARM_UP + FRAMES; n++) {
    for (const [i, game] of games.entries()) {
      const start = performance.now();
      live(game, FRAME);
      if (n >= WARM_UP) ms[i] += performance.now() - start;
    }
  }
  const [animals, people] = ms.map((sum) => sum / FRAMES);
  return [
    { what: `${CROWD} animals`, value: animals, unit: 'ms per frame' },
    { what: `${CROWD} people`, value: people, unit: 'ms per frame' },
    { what: 'animals / people', value: animals / people, unit: '(goal: at most 1)' },
    { what: 'garbage of the animals', value: garbage(games[0]), unit: 'KB per frame' },
    { what: 'garbage of the people', value: garbage(games[1]), unit: 'KB per frame' },
  ];
}

function crowd(animals: boolean): Game {
  const game = mindHub();
  game.onHumanHit = () => {};
  standPlayer(game, 0, 9, { x: 0, z: 0 });
  for (let n = 0; n < CROWD; n++) {
    const x = 3 * ((n % 4) - 1.5);
    const z = 3 * (Math.floor(n / 4) - 2);
    if (!animals) addMind(game, { x, z });
    else {
      const kind = n % 2 === 0 ? 'animal_l' : 'animal_s';
      game.creatures.push(new Animal(game, game._id++, kind, x, z, n));
    }
  }
  return game;
}

function garbage(game: Game): number {
  const before = process.memoryUsage().heapUsed;
  let grown = 0;
  let last = before;
  for (let n = 0; n < QUIET; n++) {
    live(game, FRAME);
    const now = process.memoryUsage().heapUsed;
    grown += Math.max(0, now - last); // not where the collector has run
    last = now;
  }
  return grown / 1024 / QUIET;
}
