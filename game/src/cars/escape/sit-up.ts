// sit-up.ts: somebody who lies in a seat, or has just crawled onto it, sits up by the strength of their own muscles.

import type { Human } from '../../body/human/human';
import { bodyForGait } from '../../body/human/size';
import { uniform } from '../../core/random';
import type { WorldSeat } from '../aboard/records';
import type { Car } from '../car';
import type { CarSeat } from '../specs/spec';

const SOFTLY = 0.7; // s

export function takeSeat(car: Car, c: Human, sl: CarSeat): void {
  const ws = car.seatWorld<WorldSeat>(sl, { x: 0, y: 0, z: 0, fx: 0, fz: 1, by: null });
  car.addRider(c, sl, ws);
  sitUp(c, ws);
}

/** On the seat that it has already. */
export function sitUp(c: Human, ws: WorldSeat): void {
  const { brain, loco } = c;
  loco.snapSitChair(ws, ws.floorY ?? 0);
  loco.blendFrom(bodyForGait(c), SOFTLY);
  ws.by = c;
  brain.seat = ws;
  brain.seatT = 0;
  brain.sitFor = uniform(60, 260);
  c.state = 'sitchair';
  c.stateT = 0;
}
