// maze.ts: what ten people cost among the thousands of boxes of the endless rooms, against the same ten in the lab.

import { addMind, live } from '../../game/src/body/mind/trial';
import { roadHub } from '../../game/src/cars/trial';
import { backrooms } from '../../game/src/world/maps/backrooms/backrooms';
import { lab } from '../../game/src/world/maps/lab/lab';
import type { GameMap } from '../../game/src/world/maps/maps';
import { World } from '../../game/src/world/world';
import type { Row } from './rows';
import { seeded } from './seeded';
import { bestRound } from './timing';

const PEOPLE = 10;
const FRAMES = 5; // of a round
const ROUNDS = 20;
const TURNS = 3;

export function benchMaze(): Row[] {
  let [here, there] = [Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY];
  for (let turn = 0; turn < TURNS; turn++) {
    there = Math.min(there, perFrame(lab, 0));
    here = Math.min(here, perFrame(backrooms, 6));
  }
  return [
    { what: `${PEOPLE} people in the maze`, value: here, unit: 'ms per frame' },
    { what: 'the same in the lab', value: there, unit: 'ms per frame' },
    { what: 'maze / lab', value: here / there, unit: '(goal: at most 1.5)' },
  ];
}

/** They walk about a point at (middle, middle). */
function perFrame(map: GameMap, middle: number): number {
  return seeded(() => {
    const game = roadHub(new World(null, null, map));
    for (let i = 0; i < PEOPLE; i++) {
      const angle = (2 * Math.PI * i) / PEOPLE;
      addMind(game, { x: middle + 1.8 * Math.sin(angle), z: middle + 1.8 * Math.cos(angle) });
    }
    live(game, 2);
    return bestRound(ROUNDS, () => live(game, FRAMES / 60)) / FRAMES;
  });
}
