// riders.ts: what the physics of a full bus cost, near the camera and 40 m from it, where the car moves calm passengers as
// one piece; and of the dead in a parked car.

import { addMind, live } from '../../game/src/body/mind/trial';
import { collideCreatures } from '../../game/src/body/ragdoll/creature-contacts';
import { H } from '../../game/src/body/ragdoll/trial';
import { addCar, press, roadHub } from '../../game/src/cars/trial';
import type { Game } from '../../game/src/game';
import type { Row } from './rows';
import { bestRound } from './timing';

const FAR = 40; // m
const PASSENGERS = 33;
const STEPS = 240;
const ROUNDS = 6;

export function benchRiders(): Row[] {
  const near = busSteps(0);
  const far = busSteps(FAR);
  const [dying, dead] = corpseSteps();
  return [
    { what: `${PASSENGERS} passengers beside the camera`, value: near, unit: 'ms per substep' },
    { what: `${FAR} m from it`, value: far, unit: 'ms per substep' },
    { what: 'far / near', value: far / near, unit: '(goal: at most 0.1)' },
    { what: '4 who sit in a parked car', value: dying, unit: 'ms per substep' },
    { what: '4 corpses there', value: dead, unit: 'ms per substep' },
  ];
}

/** In a bus that drives in a wide circle. */
function busSteps(away: number): number {
  const game = roadHub([]);
  const bus = addCar(game, 'bus');
  bus.npcDrive = true;
  bus.topSpeed = 5;
  // The row's name takes it for granted that the bus has 33 seats or more: slice would quietly
  // return fewer.
  for (const sl of bus.seats.slice(0, PASSENGERS)) addMind(game, { x: 20 }).h.sitInCar(bus, sl);
  press(bus, { throttle: 1, steer: 1 });
  // The bus keeps moving, so this is called again after each substep; otherwise the distance that
  // tells the near case from the far one would drift.
  const follow = () => game.camera.position.copy(bus.pos).setX(bus.pos.x + away);
  // Four seconds with the camera already in place, so the bus is under way when the timing begins.
  live(game, 4, follow);
  return perStep(game, follow);
}

function corpseSteps(): [alive: number, dead: number] {
  const game = roadHub([]);
  const car = addCar(game, 'sedan');
  const people = car.seats.slice(0, 4).map((sl) => {
    const { h } = addMind(game, { x: 20 });
    h.sitInCar(car, sl);
    return h;
  });
  live(game, 2);
  // The same four people are measured twice, so the living have to come first. The 8 s of play
  // after their death are in neither figure.
  const alive = perStep(game);
  for (const { phys } of people) phys.kill('hypoxia');
  live(game, 8);
  return [alive, perStep(game)];
}

/**
 * The best round in ms, divided by its substeps: 12 ms for 240 make 0.05 ms. What `each` costs is
 * included.
 */
function perStep(game: Game, each?: () => void): number {
  return (
    bestRound(ROUNDS, () => {
      for (let n = 0; n < STEPS; n++) {
        substep(game);
        each?.();
      }
    }) / STEPS
  );
}

/**
 * The physics alone, without minds or the rest of a frame. The order matters: all positions are
 * kept in x0 before anything moves, the game's own substep work goes ahead of the bodies, and
 * contacts between creatures wait until all have stepped.
 */
function substep(game: Game): void {
  for (const { rag } of game.creatures) rag.x0.set(rag.x);
  game.onSubstep?.(H);
  for (const c of game.creatures) {
    c.preStep();
    c.rag.step(H);
  }
  collideCreatures(game.creatures, H);
}
