// minds.ts: a minute of thirty frightened people in the lab: what their minds cost, and the whole frame.

import type { Brain } from '../../game/src/body/mind/brain';
import { addMind, live, mindHub, standPlayer } from '../../game/src/body/mind/trial';
import { withDoors } from '../../game/src/doors/trial';
import type { Game } from '../../game/src/game';
import type { Row } from './rows';
import { seeded } from './seeded';
import { frameRows } from './timing';

const PEOPLE = 30;
const SECONDS = 60;
const SHOT_EVERY = 4; // s, so that nobody calms down

export function benchMinds(): Row[] {
  return seeded(measure);
}

function measure(): Row[] {
  const game = mindHub();
  withDoors(game); // which looks and ways meet
  standPlayer(game, 0, 9, { x: 0, z: 0 });
  // One clock for the whole crowd: each timed brain adds to it, and the callback below reads it
  // and sets it back to 0, so it holds the sum of one frame.
  const minds = { ms: 0 };
  const crowd = Array.from({ length: PEOPLE }, () => addTimed(game, minds));

  const frames = { minds: [] as number[], all: [] as number[] };
  let shotAt = 0;
  let start = performance.now();
  live(game, SECONDS, (t) => {
    frames.all.push(performance.now() - start);
    frames.minds.push(minds.ms);
    // The first scare comes at the first callback with t above 0, each later one more than 4 s
    // after the last.
    if (t > shotAt) {
      shotAt = t + SHOT_EVERY;
      // Sits between reading the clocks and resetting them, so the scare itself counts in neither
      // list; what the minds make of it afterwards does.
      scare(game, crowd);
    }
    minds.ms = 0;
    start = performance.now();
  });
  return [
    ...frameRows(`minds of ${PEOPLE} frightened people`, frames.minds),
    ...frameRows('minds, muscles and physics', frames.all),
  ];
}

function addTimed(game: Game, clock: { ms: number }): Brain {
  let x = 0;
  let z = 0;
  // Draws places in a square from -12 to 12 until one is free, so it needs a map with some room
  // there.
  do {
    x = 24 * Math.random() - 12;
    z = 24 * Math.random() - 12;
  } while (game.world.blocked(x, z, 0.6));
  const { b } = addMind(game, { x, z, heading: 6.28 * Math.random() });
  // The old method is fetched before it is replaced, or the wrapper would call itself. It is put
  // on this one brain, and passing on `this` lets it work as before.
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
