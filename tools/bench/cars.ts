// cars.ts: what ten driven cars cost, against two busy people who stand there and ten motorbikes that somebody rides.

import { addMind, live } from '../../game/src/body/mind/trial';
import { H } from '../../game/src/body/ragdoll/trial';
import { addCar, driven, press, roadHub, roll } from '../../game/src/cars/trial';
import type { Game } from '../../game/src/game';
import type { VehicleKind } from '../../game/src/world/course';
import { keepBusy } from './busy';
import type { Row } from './rows';
import { bestRounds } from './timing';

const CARS = 10;
const SLOW = 8; // m/s
const FRAMES = 600;
const ROUNDS = 8;

export function benchCars(): Row[] {
  const road = driving('sedan', 'ev');
  const track = driving('moto');
  const street = roadHub();
  for (const z of [-9, -7]) addMind(street, { z });
  live(street, 2);
  const [cars, bikes, people] = perFrame(
    () => drive(road),
    () => drive(track),
    () => {
      keepBusy(street);
      live(street, 2 * H);
    },
  );
  return [
    { what: `${CARS} driven cars`, value: cars, unit: 'ms per frame' },
    { what: '2 people who stand', value: people, unit: 'ms per frame' },
    { what: 'cars / people', value: cars / people, unit: '(goal: below 1)' },
    { what: 'heap growth', value: heapGrowth(road), unit: 'KB per 600 frames' },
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
  const [without, withIt] = perFrame(
    ...[false, true].map((on) => () => {
      tech.aeb = on;
      driveAmong(crowd);
    }),
  );
  tech.aeb = true;
  const grown = heapGrowth(crowd, driveAmong);
  tech.aeb = false;
  const usual = heapGrowth(crowd, driveAmong);
  return [
    { what: 'emergency braking among 40 people', value: withIt - without, unit: 'ms per frame' },
    { what: 'emergency braking / people', value: (withIt - without) / people, unit: '(goal: below 1)' },
    { what: 'heap growth by emergency braking', value: grown - usual, unit: 'KB per 600 frames' },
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

/** Milliseconds for each kind of frame. */
function perFrame(...frames: (() => void)[]): number[] {
  const rounds = frames.map((frame) => () => {
    for (let n = 0; n < FRAMES; n++) frame();
  });
  return bestRounds(ROUNDS, ...rounds).map((ms) => ms / FRAMES);
}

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
