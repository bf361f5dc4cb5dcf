// highway.ts: what people cost who ride in the traffic of the highway, against busy ones who stand there.

import { addMind, live } from '../../game/src/body/mind/trial';
import { addCar, roadHub } from '../../game/src/cars/trial';
import type { Game } from '../../game/src/game';
import { addSpawning } from '../../game/src/main/spawn';
import { Highway } from '../../game/src/scenarios/highway/highway';
import { boardNext } from '../../game/src/scenarios/highway/launch';
import { highway } from '../../game/src/world/maps/highway/highway';
import { World } from '../../game/src/world/world';
import { keepBusy } from './busy';
import type { Row } from './rows';
import { seeded } from './seeded';
import { bestRounds } from './timing';

const CARS = 13;
const RIDERS = 39;
const STAND = 10;
const COMPILED = 8; // s of play until the code is as it stays: by then half of the traffic has left
const WARM_UP = 1; // s
const ROUNDS = 25;
const FRAMES = 5; // of a round: a busy machine leaves some of these alone
const FRAME = 1 / 60; // s

export function benchHighway(): Row[] {
  return seeded(measure);
}

function measure(): Row[] {
  const street = road().game;
  for (let i = 0; i < STAND; i++) addMind(street, { x: 18, z: 3 * i - 15 }).h.stayPut = true;
  ride(traffic(), COMPILED);
  wait(street, COMPILED);
  const full = traffic();
  const { game } = full;
  ride(full, WARM_UP);
  const [drives, stand] = bestRounds(
    ROUNDS,
    () => ride(full, FRAMES * FRAME),
    () => wait(street, FRAMES * FRAME),
  ).map((ms) => ms / FRAMES);
  const riders = game.creatures.length;
  const each = drives / riders / (stand / STAND);
  return [
    { what: `${riders} riders in ${CARS} moving cars`, value: drives, unit: 'ms per frame' },
    { what: `${STAND} people who stand`, value: stand, unit: 'ms per frame' },
    { what: 'a rider, with a share of the car / one who stands', value: each, unit: '(goal: below 0.75)' },
  ];
}

const ride = ({ game, hw }: ReturnType<typeof road>, seconds: number) =>
  live(game, seconds, () => hw.update(FRAME, FRAME));

const wait = (street: Game, seconds: number) => live(street, seconds, () => keepBusy(street));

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
