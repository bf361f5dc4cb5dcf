// horde.ts: fifteen of the turned hunt fifteen others, beside thirty who only fear the player: a whole frame of each.

import { addMind, live, mindHub, standPlayer } from '../../game/src/body/mind/trial';
import { infect } from '../../game/src/body/zombie/infection';
import { randomizer } from '../../game/src/core/random';
import type { Row } from './rows';
import { frameRows } from './timing';

const PEOPLE = 30;
const SECONDS = 20;

export function benchHorde(): Row[] {
  // Keeps the real generator, so that the finally below can put it back even if a run throws.
  const random = Math.random;
  Math.random = randomizer(3);
  try {
    // Both runs draw from the one seeded sequence: the second goes on where the first left off, so
    // swapping them changes where everybody stands.
    return [...measure(true), ...measure(false)];
  } finally {
    Math.random = random;
  }
}

function measure(turned: boolean): Row[] {
  const game = mindHub();
  game.onHumanHit = () => {};
  standPlayer(game, 0, 9, { x: 0, z: 0 });
  for (let i = 0; i < PEOPLE; i++) {
    let x = 0;
    let z = 0;
    do {
      x = 24 * Math.random() - 12;
      z = 24 * Math.random() - 12;
    } while (game.world.blocked(x, z, 0.6));
    const { h, b } = addMind(game, { x, z, heading: 6.28 * Math.random() });
    // Of 30 people the odd ones, 1 to 29, are infected, which makes 15; the even ones are left as
    // they are. In the other run each of the 30 is scared.
    if (turned && i % 2) infect(h, true);
    else if (!turned) b.onNearMiss(game.player.position.clone().setY(1.5), 0.5);
  }
  if (turned) live(game, 12);
  const frames: number[] = [];
  let start = performance.now();
  live(game, SECONDS, () => {
    // Time from the end of one callback to the start of the next; the clock restarts last, so the
    // push isn't counted.
    frames.push(performance.now() - start);
    start = performance.now();
  });
  return frameRows(turned ? '15 of the turned and 15 others' : `${PEOPLE} frightened people`, frames);
}
