// along.ts: moves a body, and all that its motion keeps in the world, with the car.

import { Matrix4 } from 'three';
import { carryBody } from '../../body/creature/carried';
import type { Human } from '../../body/human/human';
import type { Ragdoll } from '../../body/ragdoll/ragdoll';
import type { Car } from '../car';

/** What the car that carries its people now has done in this substep. */
export const ride = {
  step: new Matrix4(), // takes what was fixed to it at the start to where it is now
  turn: 0, // rad
  still: false, // it has not moved at all
  wakes: false, // who sleeps is thrown about

  /** Who is no longer carried flies on with the car's speed. */
  keepSpeed({ x, px }: Ragdoll): void {
    // px' = px - (step x - x)
    const e = ride.step.elements;
    for (let o = 0; o < x.length; o += 3) {
      const a = x[o];
      const b = x[o + 1];
      const c = x[o + 2];
      px[o] -= e[0] * a + e[4] * b + e[8] * c + e[12] - a;
      px[o + 1] -= e[1] * a + e[5] * b + e[9] * c + e[13] - b;
      px[o + 2] -= e[2] * a + e[6] * b + e[10] * c + e[14] - c;
    }
  },
};

const SHAKEN = 0.5; // s after a crash

export const wakesSleepers = ({ tumble, crashT, hoist, game }: Car): boolean =>
  (tumble !== null && !tumble.sleep) || hoist !== null || game.simTime - crashT < SHAKEN;

/** Sleepers are moved as one piece. */
export function moveAlong(c: Human): void {
  const { rag } = c;
  if (ride.wakes && rag.sleeping) rag.wake();
  if (!ride.still) carryBody(c, ride.step, ride.turn);
}
