// car-fire.ts: what twenty burning cars and as much fuel on the ground as there can be cost in the midst of thirty people,
// beside the people's own step.

import { addMind, live, standPlayer } from '../../game/src/body/mind/trial';
import { H } from '../../game/src/body/ragdoll/trial';
import { startBurn } from '../../game/src/cars/fire/ignition';
import { vehStep } from '../../game/src/cars/fire/vehicle';
import { addCar, roadHub } from '../../game/src/cars/trial';
import { MAXN } from '../../game/src/fx/fuel/trails';
import type { Game } from '../../game/src/game';
import type { Row } from './rows';
import { seeded } from './seeded';

const CARS = 20;
const PEOPLE = 30;
const APART = 8; // m from one row of cars to the next, with people and fuel between them
const FRAMES = 600;
const FRAME = 2 * H; // s

export function benchCarFire(): Row[] {
  return seeded(measure);
}

function measure(): Row[] {
  const game = street();
  game.onSubstep = null; // cars that stand cost what `cars` measures
  const people: number[] = [];
  const fire: number[] = [];
  for (let n = 0; n < FRAMES; n++) {
    spill(game);
    const start = performance.now();
    live(game, FRAME);
    const lived = performance.now();
    burn(game);
    game.fuel.update(FRAME, game.creatures);
    game.fire.update(FRAME, game.creatures);
    people.push(lived - start);
    fire.push(performance.now() - lived);
  }
  return [
    { what: `${PEOPLE} people`, value: middle(people), unit: 'ms per frame' },
    { what: `${CARS} burning cars, ${MAXN} spots of fuel`, value: middle(fire), unit: 'ms per frame' },
    { what: 'fire / people', value: middle(fire) / middle(people), unit: '(goal: at most 0.25)' },
    { what: 'garbage of the burning cars', value: garbage(game), unit: 'KB per frame' },
  ];
}

/** One frame of the cars' own fires. */
function burn({ cars }: Game): void {
  for (let step = 0; step < 2; step++) for (const car of cars) vehStep(car, H);
}

/** Asked for once in a while: the answer itself is garbage, too. */
function garbage(game: Game): number {
  let grown = 0;
  for (let block = 0; block < FRAMES / 50; block++) {
    const before = process.memoryUsage().heapUsed;
    for (let n = 0; n < 50; n++) burn(game);
    grown += Math.max(0, process.memoryUsage().heapUsed - before);
  }
  return grown / 1024 / FRAMES;
}

function street(): Game {
  const game = roadHub([]);
  standPlayer(game, 0, -20, { x: 0, z: 0 });
  game.explode = () => {};
  for (let i = 0; i < CARS; i++) {
    const car = addCar(game, 'sedan', 3.2 * (i % 5), APART * Math.floor(i / 5));
    if (car.fuel) car.fuel.L = 1; // none bursts
    startBurn(car, 1, 1e9);
  }
  for (let i = 0; i < PEOPLE; i++) {
    addMind(game, { x: 1.4 * (i % 10), z: APART * (Math.floor(i / 10) + 0.5) }).h.invuln = i % 2 === 0;
  }
  return game;
}

/** As much as there can be, where no car lights it. */
function spill({ fuel }: Game): void {
  for (let i = 0; fuel.list.length < MAXN; i++) fuel.add(20 + (i % 20), 0, 1.5 * Math.floor(i / 20), 0.05);
}

const middle = (values: number[]): number => values.toSorted((a, b) => a - b)[values.length >> 1];
