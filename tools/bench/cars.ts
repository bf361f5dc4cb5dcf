// cars.ts: what ten driven cars cost, against two people who stand there and ten motorbikes that somebody rides.

import { addMind, live } from '../../game/src/body/mind/trial';
import { H } from '../../game/src/body/ragdoll/trial';
import { addCar, driven, press, roadHub, roll } from '../../game/src/cars/trial';
import type { Game } from '../../game/src/game';
import type { VehicleKind } from '../../game/src/world/course';
import type { Row } from './rows';
import { bestRound } from './timing';

const CARS = 10;
const SLOW = 8; // m/s
const FRAMES = 600;
const ROUNDS = 8;

export function benchCars(): Row[] {
  const road = driving('sedan', 'ev');
  const cars = perFrame(() => {
    for (let frame = 0; frame < FRAMES; frame++) drive(road);
  });
  const growth = heapGrowth(road);
  const track = driving('moto');
  const bikes = perFrame(() => {
    for (let frame = 0; frame < FRAMES; frame++) drive(track);
  });
  const street = roadHub();
  for (const z of [-9, -7]) addMind(street, { z });
  live(street, 2);
  const people = perFrame(() => live(street, 2 * H * FRAMES));
  return [
    { what: `${CARS} driven cars`, value: cars, unit: 'ms per frame' },
    { what: '2 people who stand', value: people, unit: 'ms per frame' },
    { what: 'cars / people', value: cars / people, unit: '(goal: below 1)' },
    { what: 'heap growth', value: growth, unit: 'KB per 600 frames' },
    { what: `${CARS} ridden motorbikes`, value: bikes, unit: 'ms per frame' },
    { what: 'motorbikes / cars', value: bikes / cars, unit: '(goal: below 1)' },
    { what: 'heap growth, motorbikes', value: heapGrowth(track), unit: 'KB per 600 frames' },
    ...emergencyBrake(people),
  ];
}

/** Always in a threat: the player's electric car keeps its speed among a crowd. `people`: what two who stand cost, ms. */
function emergencyBrake(people: number): Row[] {
  const crowd = roadHub();
  const { tech } = driven(crowd, 'ev', 0, 20);
  if (!tech) throw new Error('An electric car without its electronics.');
  for (let i = 0; i < 40; i++) addMind(crowd, { x: 3 * (i % 8) - 10, z: 4 * (i >> 3) + 10 });
  press(tech.car, { throttle: 1, steer: 1 });
  const ms = [false, true].map((on) => {
    tech.aeb = on;
    return perFrame(() => {
      for (let frame = 0; frame < FRAMES; frame++) driveAmong(crowd);
    });
  });
  const grown = heapGrowth(crowd, driveAmong);
  tech.aeb = false;
  const without = heapGrowth(crowd, driveAmong);
  return [
    { what: 'emergency braking among 40 people', value: ms[1] - ms[0], unit: 'ms per frame' },
    { what: 'emergency braking / people', value: (ms[1] - ms[0]) / people, unit: '(goal: below 1)' },
    { what: 'heap growth by emergency braking', value: grown - without, unit: 'KB per 600 frames' },
  ];
}

function driveAmong(game: Game): void {
  const [car] = game.cars;
  car.pos.set(0, 0, 20);
  car.speed = SLOW;
  drive(game);
}

/** In circles on the lab's course, two rows of five. */
function driving(...kinds: VehicleKind[]): Game {
  const game = roadHub();
  for (let i = 0; i < CARS; i++) {
    const car = addCar(game, kinds[i % kinds.length], i % 2 ? -35 : 25, 50 - 16 * (i >> 1));
    car.npcDrive = true;
    car.topSpeed = SLOW;
    press(car, { throttle: 1, steer: 1 });
  }
  return game;
}

/** Two substeps and the drawing of all. */
function drive(game: Game): void {
  roll(game, 2 * H);
  for (const car of game.cars) {
    car.speed = Math.min(SLOW, car.speed); // a motorbike heeds no `topSpeed`
    car.update(2 * H, 0.5);
  }
}

const perFrame = (work: () => void): number => bestRound(ROUNDS, work) / FRAMES;

/** What is thrown away, too: as long as the collector sleeps the heap only grows. */
function heapGrowth(game: Game, work = drive): number {
  let grown = 0;
  for (let frame = 0; frame < FRAMES; frame++) {
    const before = process.memoryUsage().heapUsed;
    work(game);
    grown += Math.max(0, process.memoryUsage().heapUsed - before);
  }
  return grown / 1024;
}
