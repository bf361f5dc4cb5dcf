// wreck.ts: the maze's car has stood there for long, and somebody was angry.

import { whenDressed } from '../cars/build';
import type { Car } from '../cars/car';
import { detach, moveFallen } from '../cars/damage/bumpers';
import { crash } from '../cars/damage/crash';
import { dropLoose, moveLoose } from '../cars/damage/loose-parts';
import { breakLight } from '../cars/shell/broken-lamps';
import { congruential } from '../core/random';
import type { Game } from '../game';

const IMPACT = 3; // m/s
const H = 1 / 120; // s
const FALLS = 2; // s until what has come off lies still

/** As soon as they have bodies. With the same seed each is broken in the same places. */
export function wreckCars(game: Game): void {
  game.world.course.cars.forEach(({ wreck = 0 }, i) => {
    const car = game.cars[i];
    whenDressed(car, () => inSilence(game, () => damage(car, congruential(wreck))));
  });
}

function damage(car: Car, draw: () => number): void {
  const { spec, glass, lights, bumpers, mirror, game } = car;
  for (const pane of glass) if (draw() < 0.45) game.doors?.smashCarGlass(pane, null);
  for (let i = 0; i < lights.length; i++) if (draw() < 0.5) breakLight(car, i);
  const end = draw() < 0.5 ? 1 : -1;
  if (draw() < 0.8) {
    const aside = (draw() - 0.5) * 0.6 * spec.wid;
    crash(car, aside, 0.5, (end * spec.len) / 2, 0, 0, -end, 0.08 + 0.12 * draw(), IMPACT);
  }
  if (bumpers.length > 0 && draw() < 0.5) detach(car, bumpers[Math.floor(bumpers.length * draw())]);
  if (mirror && draw() < 0.5) dropLoose(car, mirror.part, 0.3);
  if (draw() < 0.4) car.dmg.w[Math.floor(4 * draw())].flat = car.wheelEq.rf || 1;
  for (let t = 0; t < FALLS; t += H) {
    moveFallen(car, H);
    moveLoose(car, H);
  }
}

/** It was broken long ago: nobody hears it. */
function inSilence({ audio }: Game, work: () => void): void {
  const { ctx } = audio;
  audio.ctx = null;
  try {
    work();
  } finally {
    audio.ctx = ctx;
  }
}
