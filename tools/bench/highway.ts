// highway.ts: what people cost who ride in the traffic of the highway, against some who only stand there.

import { addMind, live } from '../../game/src/body/mind/trial';
import { addCar, roadHub } from '../../game/src/cars/trial';
import type { Game } from '../../game/src/game';
import { addSpawning } from '../../game/src/main/spawn';
import { Highway } from '../../game/src/scenarios/highway/highway';
import { boardNext } from '../../game/src/scenarios/highway/launch';
import { highway } from '../../game/src/world/maps/highway/highway';
import { World } from '../../game/src/world/world';
import type { Row } from './rows';
import { seeded } from './seeded';
import { bestRound } from './timing';

const CARS = 13;
const RIDERS = 39;
const STAND = 10;
const ROUNDS = 25;
const FRAMES = 5; // of a round: a busy machine leaves some of these alone

export function benchHighway(): Row[] {
  const [riders, drives] = seeded(() => {
    const { game, hw } = traffic();
    return [game.creatures.length, perFrame(game, (dt) => hw.update(dt, dt))];
  });
  const stand = seeded(() => {
    const { game } = road();
    for (let i = 0; i < STAND; i++) addMind(game, { x: 18, z: 3 * i - 15 }).h.stayPut = true;
    return perFrame(game);
  });
  return [
    { what: `${riders} riders in ${CARS} moving cars`, value: drives, unit: 'ms per frame' },
    { what: `${STAND} people who stand`, value: stand, unit: 'ms per frame' },
    { what: 'riders / people who stand', value: drives / stand, unit: '(goal: at most 1)' },
  ];
}

/** The player is on the footbridge, and all vehicles are out of sight. */
function road(): { game: Game; hw: Highway } {
  const game = roadHub(new World(null, null, highway));
  addSpawning(game);
  Object.assign(game, { drag: { grab: null } });
  const { course } = game.world;
  for (const { kind, x, z } of course.cars) addCar(game, kind, x, z);
  if (!course.highway || !course.spawn) throw new Error('This is no highway.');
  game.player.placeAt(course.spawn);
  game.player.syncCamera(0);
  const hw = new Highway(game, course.highway);
  for (const { car } of hw.cars) car.group.visible = false;
  return { game, hw };
}

/** Three people in each car, spread over both carriageways. */
function traffic(): { game: Game; hw: Highway } {
  const { game, hw } = road();
  const cars = hw.cars.filter(({ car }) => car.spec.car).slice(0, CARS);
  for (const T of cars) {
    for (let tries = 0; T.st === 'idle' && tries < 50; tries++) hw._launch(T, 200 * Math.random() - 100);
    T.waiting = T.car.seats.filter((sl) => !sl.by).slice(0, RIDERS / CARS - T.people.length);
    while (T.waiting.length > 0) boardNext(hw, T);
  }
  return { game, hw };
}

function perFrame(game: Game, each?: (dt: number) => void): number {
  const dt = 1 / 60;
  const frame = () => each?.(dt);
  live(game, 1, frame);
  return bestRound(ROUNDS, () => live(game, FRAMES * dt, frame)) / FRAMES;
}
