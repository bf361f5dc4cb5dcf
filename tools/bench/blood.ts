// blood.ts: what a full store of drops costs among thirty people, against what these people cost themselves.

import { addMind, live, mindHub, standPlayer } from '../../game/src/body/mind/trial';
import { S } from '../../game/src/core/settings';
import type { Game } from '../../game/src/game';
import type { Row } from './rows';
import { seeded } from './seeded';

const PEOPLE = 30;
const FRAME = 1 / 60; // s
const FRAMES = 600;
const WARM_UP = 200; // frames

export function benchBlood(): Row[] {
  return seeded(measure);
}

/**
 * Each frame yields two samples: from `start` to `moved` for the people, from `rained` to the end
 * for the blood. The refill lies between the two and counts for neither.
 */
function measure(): Row[] {
  const game = crowd();
  const people: number[] = [];
  const drops: number[] = [];
  for (let n = 0; n < WARM_UP + FRAMES; n++) {
    const start = performance.now();
    live(game, FRAME);
    const moved = performance.now();
    rain(game);
    const rained = performance.now();
    game.blood.update(FRAME, game.creatures);
    // The first 200 frames run in full but leave no sample, so both lists end up with 600 values.
    if (n < WARM_UP) continue;
    people.push(moved - start);
    drops.push(performance.now() - rained);
  }
  const { cap } = game.blood.drops;
  const [own, blood] = [mean(people), mean(drops)];
  return [
    { what: `${PEOPLE} people`, value: own, unit: 'ms per frame' },
    { what: `${cap} drops among them, and what those that land leave`, value: blood, unit: 'ms per frame' },
    { what: 'drops / people', value: blood / own, unit: '(goal: at most 0.5)' },
    { what: 'heap growth while drops fly', value: heapGrowth(game), unit: 'KB per frame' },
  ];
}

const mean = (values: readonly number[]) => values.reduce((sum, v) => sum + v, 0) / values.length;

function crowd(): Game {
  const game = mindHub();
  standPlayer(game, 0, 9, { x: 0, z: 0 });
  // Six to a row, five rows, 1 m apart: n = 0 stands at (-2.5, -2), n = 29 at (2.5, 2).
  for (let n = 0; n < PEOPLE; n++) addMind(game, { x: (n % 6) - 2.5, z: Math.floor(n / 6) - 2 });
  return game;
}

/** Fills up what has landed: drops that spurt from where people are. */
function rain({ blood, creatures }: Game): void {
  const { drops } = blood;
  // Starts at the present count, so drops still in flight stay and only free places are filled.
  for (let n = drops.n; n < drops.cap; n++) {
    const { rag, def } = creatures[n % creatures.length];
    // Positions lie flat, three numbers to a point, so the chest's x, y and z are at `o`, `o + 1`
    // and `o + 2`.
    const o = 3 * def.CHEST;
    const way = 6.28 * Math.random();
    const v = 3 * Math.random();
    const vx = v * Math.sin(way);
    const vz = v * Math.cos(way);
    // Starts a tenth of a second along its sideways way: at v = 3 that is 0.3 m from the middle of
    // the chest.
    blood.spawn(rag.x[o] + 0.1 * vx, rag.x[o + 1], rag.x[o + 2] + 0.1 * vz, vx, 2, vz, 0.002, 0.05, 0, 0);
  }
}

/** With drops that hang in the air near people and meet nothing. */
function heapGrowth(game: Game): number {
  const { blood, creatures } = game;
  const { gravity } = S.debug;
  // Settings are shared by the whole program, so the old gravity is kept and put back before the
  // return.
  S.debug.gravity = 0;
  blood.clear();
  for (const c of creatures) c.rag.x.set(c.rag.px);
  for (let n = 0; n < blood.drops.cap; n++) {
    const { rag, def } = creatures[n % creatures.length];
    // Beside the hips and stacked upwards, 0.6 mm from one to the next: n = 1000 hangs at 0.9 m.
    blood.spawn(
      rag.x[3 * def.ROOT] + 0.45,
      0.3 + 0.0006 * n,
      rag.x[3 * def.ROOT + 2],
      0.01,
      0,
      0,
      0.002,
      0.05,
      0,
      0,
    );
  }
  const fly = () => {
    for (let n = 0; n < WARM_UP; n++) {
      // Set anew before each update, so that lifetime used up in one frame never adds up over the
      // 2200 frames flown here.
      blood.drops.life.fill(6);
      blood.update(FRAME, creatures);
    }
  };
  for (let n = 0; n < 10; n++) fly(); // until the engine has compiled all of it
  const before = process.memoryUsage().heapUsed;
  fly();
  const grown = process.memoryUsage().heapUsed - before;
  S.debug.gravity = gravity;
  // Bytes to KB, then per frame: growth of 204800 bytes over 200 frames gives 1.
  return grown / 1024 / WARM_UP;
}
