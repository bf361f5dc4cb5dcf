// fire.ts: as much fire as there can be, in the midst of thirty people: what it costs beside their own step.

import { addMind, live, mindHub, standPlayer } from '../../game/src/body/mind/trial';
import { uniform } from '../../game/src/core/random';
import { MAXD } from '../../game/src/fx/fire/drops';
import { MAXP } from '../../game/src/fx/fire/patches';
import type { Game } from '../../game/src/game';
import type { Row } from './rows';
import { seeded } from './seeded';
import { frameRows } from './timing';

const PEOPLE = 30;
const FIELD = 5; // m either way
const SECONDS = 8;

export function benchFire(): Row[] {
  return seeded(measure);
}

function measure(): Row[] {
  const game = mindHub([]);
  standPlayer(game, 0, 9, { x: 0, z: 0 });
  // Rows of six, 1.6 m apart: x runs from -4 to 4 and z from -3 to 3.4, so everybody stands within
  // the field that `stoke` sets alight.
  for (let n = 0; n < PEOPLE; n++) addMind(game, { x: (n % 6) * 1.6 - 4, z: Math.floor(n / 6) * 1.6 - 3 });
  const fire: number[] = [];
  const people: number[] = [];
  // Set here for the first step only; after that the callback sets it at its end.
  let start = performance.now();
  live(game, SECONDS, () => {
    const thought = performance.now();
    people.push(thought - start);
    // Refilled between two readings of the clock, so the cost of new drops and patches goes to
    // neither list.
    stoke(game);
    const stoked = performance.now();
    game.fire.update(1 / 60, game.creatures);
    // One reading serves twice: it ends the fire's time and begins that of the people's next step.
    start = performance.now();
    fire.push(start - stoked);
  });
  return [
    ...frameRows(`${MAXD} drops and ${MAXP} patches among ${PEOPLE} people`, fire),
    ...frameRows('these people themselves', people),
  ];
}

/** Keeps both at their most. */
function stoke({ fire }: Game): void {
  const anywhere = () => uniform(-FIELD, FIELD);
  // Tops up what the last update used up; on the first call it fills the whole store. The loop
  // ends only at the limit, so it relies on `fuelDrop` to raise `dn`.
  while (fire.dn < MAXD) {
    fire.fuelDrop(
      anywhere(),
      uniform(0.5, 2.5),
      anywhere(),
      uniform(-9, 9),
      uniform(0, 4),
      uniform(-9, 9),
      0.35,
    );
  }
  // The same for patches, all at height 0 and spread over the same 10 m square as the drops.
  while (fire.patches.length < MAXP) fire.addPatch(anywhere(), 0, anywhere(), 0, 1, 0, 5, { solo: true });
}
