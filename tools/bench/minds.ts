// minds.ts: a minute of thirty frightened people in the lab: what their minds cost, and the whole frame.

import type { Brain } from '../../game/src/body/mind/brain';
import { addMind, live, mindHub, standPlayer } from '../../game/src/body/mind/trial';
import type { Game } from '../../game/src/game';
import { randomizer } from '../../game/src/world/random-field';
import type { Row } from './rows';

const PEOPLE = 30;
const SECONDS = 60;
const SHOT_EVERY = 4; // s, so that nobody calms down

export function benchMinds(): Row[] {
  const random = Math.random;
  Math.random = randomizer(1);
  try {
    return measure();
  } finally {
    Math.random = random;
  }
}

function measure(): Row[] {
  const game = mindHub();
  standPlayer(game, 0, 9, { x: 0, z: 0 });
  const minds = { ms: 0 };
  const crowd = Array.from({ length: PEOPLE }, () => addTimed(game, minds));

  const frames = { minds: [] as number[], all: [] as number[] };
  let shotAt = 0;
  let start = performance.now();
  live(game, SECONDS, (t) => {
    frames.all.push(performance.now() - start);
    frames.minds.push(minds.ms);
    if (t > shotAt) {
      shotAt = t + SHOT_EVERY;
      scare(game, crowd);
    }
    minds.ms = 0;
    start = performance.now();
  });
  return [
    { what: `minds of ${PEOPLE} frightened people`, value: mean(frames.minds), unit: 'ms per frame' },
    { what: 'the same in one frame of a hundred', value: slow(frames.minds), unit: 'ms' },
    { what: 'minds, muscles and physics', value: mean(frames.all), unit: 'ms per frame' },
    { what: 'the same in one frame of a hundred', value: slow(frames.all), unit: 'ms' },
  ];
}

function addTimed(game: Game, clock: { ms: number }): Brain {
  let x = 0;
  let z = 0;
  do {
    x = 24 * Math.random() - 12;
    z = 24 * Math.random() - 12;
  } while (game.world.blocked(x, z, 0.6));
  const { b } = addMind(game, { x, z, heading: 6.28 * Math.random() });
  const think = b.update;
  b.update = function timed(dt) {
    const start = performance.now();
    think.call(this, dt);
    clock.ms += performance.now() - start;
  };
  return b;
}

function scare({ player }: Game, crowd: readonly Brain[]): void {
  const from = player.position.clone().setY(1.5);
  for (const b of crowd) b.onNearMiss(from, 0.5);
}

const mean = (ms: readonly number[]): number => ms.reduce((sum, v) => sum + v, 0) / ms.length;

/** Exceeded by one frame of a hundred. */
const slow = (ms: readonly number[]): number => ms.toSorted((a, b) => a - b)[Math.floor(0.99 * ms.length)];
