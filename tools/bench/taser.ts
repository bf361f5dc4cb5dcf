// taser.ts: as many fired cartridges as there can be, their wires slack on the ground, beside people who only stand.

import { Scene, Vector3 } from 'three';
import { addMind, live } from '../../game/src/body/mind/trial';
import { randomizer } from '../../game/src/core/random';
import { blastHub } from '../../game/src/weapons/blast/trial';
import { MAXG } from '../../game/src/weapons/taser/cartridge';
import { Taser } from '../../game/src/weapons/taser/taser';
import type { Row } from './rows';

const PEOPLE = 4;
const FRAME = 1 / 60; // s
const SETTLED = 3; // s
const FRAMES = 300; // the middle one counts

/**
 * Both measurements are in ms: 0.25 ms is printed as 250 us, while the ratio needs no conversion.
 */
export function benchTaser(): Row[] {
  const random = Math.random;
  Math.random = randomizer(1);
  try {
    const people = standing();
    const wires = cartridges();
    return [
      { what: `${PEOPLE} people who stand`, value: 1000 * people, unit: 'us a frame' },
      { what: `${MAXG} cartridges with slack wires`, value: 1000 * wires, unit: 'us a frame' },
      { what: 'beside each other', value: wires / people, unit: '(goal: 1)' },
    ];
  } finally {
    Math.random = random;
  }
}

/**
 * The people live for a second first; then each timed call is one frame of the whole game.
 */
function standing(): number {
  const game = blastHub();
  for (let n = 0; n < PEOPLE; n++) addMind(game, { x: 2 * n });
  live(game, 1);
  return middle(() => live(game, FRAME));
}

/**
 * Times taser.step alone. The game isn't run here, so the people who fired cost nothing in this
 * number.
 */
function cartridges(): number {
  const game = blastHub();
  const taser = new Taser(game, { scene: new Scene(), camera: game.camera });
  for (let n = 0; n < MAXG; n++) {
    addMind(game, { x: n });
    const port = new Vector3(n, 1.4, 1);
    // creatures[n] is the person added just above, provided that the hub starts without any. The
    // cartridge is dropped as soon as it is fired.
    taser.npcDrop(taser.npcFire(game.creatures[n], port, port, new Vector3(0, -0.5, 1).normalize()));
  }
  // Steps the wires until they have come to rest, before the clock starts.
  for (let t = 0; t < SETTLED; t += FRAME) taser.step(FRAME);
  return middle(() => taser.step(FRAME));
}

/** ms. */
function middle(work: () => void): number {
  // Every call is timed by itself and index 150 of the 300 sorted times is taken, so a few slow
  // frames don't shift the result.
  const times = Array.from({ length: FRAMES }, () => {
    const start = performance.now();
    work();
    return performance.now() - start;
  });
  return times.toSorted((a, b) => a - b)[FRAMES >> 1];
}
