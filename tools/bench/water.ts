// water.ts: thirty people who swim beside thirty who run, and the water at its fullest: what it costs and allocates.

import { PerspectiveCamera } from 'three';
import { addMind, live, mindHub, standPlayer } from '../../game/src/body/mind/trial';
import { quayWorld } from '../../game/src/body/motion/swimming/trial';
import { randomizer, uniform } from '../../game/src/core/random';
import { MAXBUB } from '../../game/src/fx/water/bubbles';
import { MAXDROP } from '../../game/src/fx/water/drops';
import type { Game } from '../../game/src/game';
import { newPossessInput } from '../../game/src/player/chip/host-keys';
import type { Row } from './rows';
import { frameRows } from './timing';

const PEOPLE = 30;
const SECONDS = 20;
const FRAMES = 300;
const ROUNDS = 12;

/**
 * The seeded numbers run on from one measurement to the next, so changing their order changes what
 * each of them draws.
 */
export function benchWater(): Row[] {
  const random = Math.random;
  Math.random = randomizer(1);
  try {
    const runners = people(mindHub([]), 0);
    // The negative height also tells people() to steer them as swimmers.
    const swimmers = people(mindHub(quayWorld(12, [])), -3.5); // nobody gets out
    return [
      ...frameRows(`${PEOPLE} people who run`, runners),
      ...frameRows(`${PEOPLE} people who swim`, swimmers),
      { what: 'swimming against running', value: mean(swimmers) / mean(runners), unit: 'x' },
      ...particles(),
      ...film(),
    ];
  } finally {
    Math.random = random;
  }
}

const mean = (ms: readonly number[]): number => ms.reduce((sum, v) => sum + v, 0) / ms.length;

/** ms of every frame. `y`: m, of the ground under the feet. */
function people(game: Game, y: number): number[] {
  standPlayer(game, 0, 0, { x: 0, z: 9 });
  // Six to a row, 3 m apart: n = 8 starts at x = -2, z = -3.
  for (let n = 0; n < PEOPLE; n++) {
    const { h, b } = addMind(game, { x: (n % 6) * 3 - 8, z: Math.floor(n / 6) * 3 - 6, y });
    b.skill = h.phys.skill = 0.9;
    // Swimmers get a fixed input instead: each its own direction, of length 1 as sine and cosine
    // of n, and every second one sprints.
    if (y < 0)
      h.possessed = {
        ...newPossessInput(),
        mx: Math.sin(n),
        mz: Math.cos(n),
        mag: 1,
        sprint: n % 2 === 0,
        face: 0,
        jumpJust: false,
      };
  }
  const ms: number[] = [];
  let start = performance.now();
  // The callback closes one frame's time and, as its last act, starts the next, so its own work
  // between the two isn't counted.
  live(game, SECONDS, () => {
    ms.push(performance.now() - start);
    for (const c of game.creatures) {
      // Renewed after every frame, with full stamina, so that the alarm doesn't fade and nobody
      // tires within the 20 s.
      c.brain?.onNearMiss?.(game.player.position, 0.5);
      if (c.brain && 'stamina' in c.brain) c.brain.stamina = 1;
    }
    start = performance.now();
  });
  return ms;
}

function particles(): Row[] {
  const { water } = mindHub();
  const camera = new PerspectiveCamera();
  // Tops both up to their limits. Each loop ends only when the count reaches its maximum, so the
  // particles must not outnumber what these calls can add.
  const fill = () => {
    while (water.drops.n < MAXDROP) water.drops.add(uniform(-8, -2), 1, uniform(7, 12), 0, 5, 0, 0.01);
    while (water.bubs.n < MAXBUB) water.bubbles(uniform(-8, -2), -2.2, uniform(7, 12), 1);
  };
  return costs(`${MAXDROP} drops and ${MAXBUB} bubbles`, fill, () => water.update(1 / 60, camera));
}

function film(): Row[] {
  const game = mindHub(quayWorld(6, []));
  const { oil } = game;
  // Takes the first film of this world, so the list must not be empty.
  const [{ a, nx, nz }] = oil.list;
  const fill = () => {
    // Every cell gets the same amount again before it is lit, as burning may have changed the film
    // in the round before.
    a.fill(0.02);
    oil.ignite(0, 0, 9);
  };
  return costs(`a burning film of ${nx} x ${nz} cells`, fill, () => oil.update(1 / 60, []));
}

/** The best of several rounds, each begun at its fullest: others on the machine and the collector only ever add. */
function costs(what: string, fill: () => void, work: () => void): Row[] {
  // Time and bytes keep their minimum separately, so the two may come from different rounds.
  let ms = Number.POSITIVE_INFINITY;
  let bytes = Number.POSITIVE_INFINITY;
  for (let round = 0; round < ROUNDS; round++) {
    // Outside both measurements: refilling is neither timed nor counted as allocation.
    fill();
    const before = process.memoryUsage().heapUsed;
    const start = performance.now();
    // 300 frames in 12 rounds make 25 a round. ROUNDS must divide FRAMES, or the loop runs once
    // more than the number divided by.
    for (let n = 0; n < FRAMES / ROUNDS; n++) work();
    ms = Math.min(ms, (performance.now() - start) / (FRAMES / ROUNDS));
    const grown = process.memoryUsage().heapUsed - before;
    // Less heap than before means that the collector ran, so the round says nothing about bytes;
    // its time still counts.
    if (grown >= 0) bytes = Math.min(bytes, grown / (FRAMES / ROUNDS));
  }
  return [
    { what, value: ms, unit: 'ms per frame' },
    { what: 'the same', value: bytes, unit: 'bytes per frame' },
  ];
}
