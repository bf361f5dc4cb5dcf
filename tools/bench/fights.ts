// fights.ts: sixteen people who shoot at each other in the lab, beside as many who only run: what their minds cost.

import type { Brain } from '../../game/src/body/mind/brain';
import { addMind, live } from '../../game/src/body/mind/trial';
import { randomizer } from '../../game/src/core/random';
import type { Game } from '../../game/src/game';
import { rangeHub } from '../../game/src/weapons/trial';
import { World } from '../../game/src/world/world';
import type { Row } from './rows';
import { frameRows } from './timing';

const PEOPLE = 16;
const SECONDS = 30;
const CROWDS = [2, 3, 4, 5]; // no two fight alike
const SHOT_EVERY = 4; // s, so that nobody calms down

export function benchFights(): Row[] {
  const random = Math.random;
  const frames: Record<'armed' | 'running', number[]> = { armed: [], running: [] };
  try {
    Math.random = randomizer(1);
    measure(true); // whoever comes first pays for compiling what both share
    for (const seed of CROWDS) {
      Math.random = randomizer(seed);
      frames.armed.push(...measure(true));
      frames.running.push(...measure(false));
    }
  } finally {
    Math.random = random;
  }
  return [
    ...frameRows(`minds of ${PEOPLE} gunmen`, frames.armed),
    ...frameRows(`minds of ${PEOPLE} who run`, frames.running),
  ];
}

function measure(armed: boolean): number[] {
  const game = rangeHub(new World(null));
  game.nav._build(); // once a map
  const clock = { ms: 0 };
  const crowd = Array.from({ length: PEOPLE }, (_, i) => addTimed(game, clock, i));
  if (armed) arm(game);
  const frames: number[] = [];
  let shotAt = 0;
  live(game, SECONDS, (t) => {
    frames.push(clock.ms);
    clock.ms = 0;
    game.factions.update(0, false, 1 / 60);
    game.bullets.update(1 / 60, game.camera);
    if (armed || t < shotAt) return;
    shotAt = t + SHOT_EVERY;
    const from = game.player.position.clone().setY(1.5);
    for (const b of crowd) b.onNearMiss(from, 0.5);
  });
  return frames;
}

/** Nobody dies or gives up: they fight to the end. */
function arm({ factions, creatures }: Game): void {
  while (factions.loadout !== 'ak') factions.cycleLoad(1);
  creatures.forEach((c, i) => {
    factions.assign(c, i % 2 ? 'red' : 'blue');
    c.invuln = true;
    if (c.fx) c.fx.committed = true;
  });
  factions.start();
}

function addTimed(game: Game, clock: { ms: number }, i: number): Brain {
  let x = 0;
  let z = 0;
  do {
    x = 20 * Math.random() - 10;
    z = (i % 2 ? 2 : -10) + 8 * Math.random();
  } while (game.world.blocked(x, z, 0.6));
  const { b } = addMind(game, { x, z, heading: i % 2 ? Math.PI : 0 });
  const think = b.update;
  b.update = function timed(dt) {
    const start = performance.now();
    think.call(this, dt);
    clock.ms += performance.now() - start;
  };
  return b;
}
