// trial.ts: wrecks with panes and people in them, for tests and scenes.

import { Vector3 } from 'three';
import type { Human } from '../../body/human/human';
import { addMind } from '../../body/mind/trial';
import { Doors } from '../../doors/doors';
import { Shards } from '../../fx/splinters';
import type { Game } from '../../game';
import type { Car } from '../car';
import type { CarKind } from '../specs/spec';
import { addCar, roadHub, roll } from '../trial';
import { startCrawl } from './crawl';
import { enrol } from './enrol';

/** rad that a car has rolled over. */
export const LIES = { up: 0, left: -Math.PI / 2, right: Math.PI / 2, roof: Math.PI } as const;

export function wreckHub(): Game {
  const game = roadHub([]);
  game.shards = new Shards(game);
  game.doors = game.world.doors = new Doors(game, [], []);
  return game;
}

/** Has come to rest so, a moment ago. `jam`: no door opens. */
export function addWreck(game: Game, kind: CarKind, lies: keyof typeof LIES = 'up', jam = false): Car {
  const car = addCar(game, kind);
  if (LIES[lies] !== 0) {
    const { spec } = car;
    const fall = car._tumbleInit();
    fall.Q.setFromAxisAngle(new Vector3(0, 0, 1), LIES[lies]);
    fall.C.y = (lies === 'roof' ? spec.y1 - spec.hcg : spec.wid / 2) + 0.05;
    roll(game, 2);
  }
  car.crashT = game.simTime;
  car.crashV = 10;
  for (const st of car.doorSt) st.jam = jam;
  return car;
}

/** Whoever sits in it first leaves by the door (d2) or window (w4) that has just opened. */
export function leaveBy(car: Car, exit: string): void {
  const [{ c }] = car.riders;
  const n = Number(exit.slice(1));
  const e = enrol(car, c, 0.3, 0);
  if (exit.startsWith('d')) {
    const st = car.doorSt[n];
    car.toggleDoor(st, true);
    st.a = st.d.max;
    startCrawl(car, c, e, { k: 'door', st }, 0);
  } else {
    car.smashWindow(n);
    startCrawl(car, c, e, { k: 'win', i: n }, 0);
  }
}

export function seatIn(game: Game, car: Car, seat: number): Human {
  const { h } = addMind(game, { x: 20 + seat });
  h.sitInCar(car, car.seats[seat]);
  return h;
}
