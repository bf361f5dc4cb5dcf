// crash.ts: what a hard crash costs in the frame in which it happens, against a step of the game with 30 busy people.

import { addMind, live } from '../../game/src/body/mind/trial';
import { H } from '../../game/src/body/ragdoll/trial';
import { addCar, roadHub, roll } from '../../game/src/cars/trial';
import { Doors } from '../../game/src/doors/doors';
import { Shards } from '../../game/src/fx/splinters';
import { keepBusy } from './busy';
import type { Row } from './rows';

const PEOPLE = 30;
const TIMES = 41;
const FAST = 15; // m/s

export function benchCrash(): Row[] {
  const game = roadHub([[0, 2, 10, 5, 4, 1]]);
  game.shards = new Shards(game);
  game.doors = new Doors(game, [], []);
  const car = addCar(game, 'sedan');
  game.simTime = 1; // long after its glass last cracked
  car.home = { x: 0, z: 9.45 - car.spec.len / 2, heading: 0 };
  const street = roadHub();
  for (let i = 0; i < PEOPLE; i++) addMind(street, { x: 2 * (i % 6) - 5, z: -9 - 2 * Math.floor(i / 6) });
  live(street, 1);
  const [crash, step] = best(
    () => {
      car.respawn(true, true);
      car.setVel(0, FAST);
      return timed(() => {
        roll(game, H);
        car.update(H);
      });
    },
    () => {
      keepBusy(street);
      return timed(() => live(street, 2 * H));
    },
  );
  return [
    { what: `a crash at ${FAST} m/s`, value: crash, unit: 'ms' },
    { what: `a step with ${PEOPLE} people`, value: step, unit: 'ms' },
    { what: 'crash / step', value: crash / step, unit: '(goal: below 3)' },
  ];
}

function timed(work: () => void): number {
  const start = performance.now();
  work();
  return performance.now() - start;
}

/** The least of each, in turns: other work on the machine only ever slows one down. */
function best(...samples: (() => number)[]): number[] {
  const rounds = Array.from({ length: TIMES }, () => samples.map((sample) => sample()));
  return samples.map((_, i) => Math.min(...rounds.map((round) => round[i])));
}
