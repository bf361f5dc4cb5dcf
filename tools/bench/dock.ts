// dock.ts: what the dock's 18 containers cost asleep, and when all of them are pushed about.

import { H } from '../../game/src/body/ragdoll/trial';
import { addCar, roadHub } from '../../game/src/cars/trial';
import { Containers } from '../../game/src/rigs/containers/containers';
import { dock } from '../../game/src/world/maps/dock/dock';
import { World } from '../../game/src/world/world';
import type { Row } from './rows';
import { bestRound } from './timing';

const STEPS = 600;
const ROUNDS = 8;
const TURNS = 60; // substeps in which they slide one way
const SPEED = 1; // m/s

export function benchDock(): Row[] {
  const game = roadHub(new World(null, null, dock));
  for (const { kind, x, z, heading } of game.world.course.cars) addCar(game, kind, x, z, heading);
  const boxes = new Containers(game, game.world.course.containers ?? []);
  // Turns the milliseconds of the best round into microseconds per substep: 6 ms for 600 substeps
  // make 10. The time that `push` takes is included.
  const perStep = (push?: (n: number) => void) =>
    (1000 / STEPS) *
    bestRound(ROUNDS, () => {
      for (let n = 0; n < STEPS; n++) {
        push?.(n);
        boxes.step(H);
      }
    });
  // Has to come before the pushed rounds, because those wake every container in the same `boxes`.
  const asleep = perStep();
  const moving = perStep((n) => {
    for (const b of boxes.list) {
      // Woken and given its speed anew in each substep, so that none can come to rest during a
      // round.
      boxes.wake(b);
      // Substeps 0 to 59 go towards negative x, 60 to 119 back again. A round holds ten such
      // turns, five each way, so the pushes cancel out.
      b.vel.x = Math.floor(n / TURNS) % 2 ? SPEED : -SPEED;
    }
  });
  return [
    { what: `${boxes.list.length} containers asleep`, value: asleep, unit: 'us per substep' },
    { what: 'all of them pushed about', value: moving, unit: 'us per substep' },
    { what: 'asleep / pushed about', value: asleep / moving, unit: '(goal: below 0.1)' },
  ];
}
