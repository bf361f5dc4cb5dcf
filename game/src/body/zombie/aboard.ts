// aboard.ts: the turned in vehicles. They want out, to whoever is there to bite, but know neither belts nor patience.

import type { Creature } from '../creature/creature';
import type { Human } from '../human/human';
import type { Brain } from '../mind/brain';

/** From its seat. The vehicle lets it out, or leads it as it fights its way out of a wreck. */
export function leaveSeat(b: Brain, dt: number): void {
  const { h } = b;
  if (h._ex) worksExit(b, dt);
  h.setState('getup');
}

/** Hands on doors and windows, as the vehicle leads them. */
function worksExit(b: Brain, dt: number): boolean {
  const works = !!b.h.script?.(b, dt);
  b.fear = 0; // it frightens those who live
  return works;
}

/** Only a bus has room to crawl. Whoever can't stand climbs out of a car, or off a motorbike, on his arms. */
export const climbsOut = ({ ride, caps }: Human): boolean =>
  !!ride && !ride.car.spec.bus && caps.arm[0] + caps.arm[1] > 0.35 && caps.trunk > 0.25;

/** On foot along the aisle to a door, which it works like any passenger. False: somebody in there is nearer. */
export function leavesBus(b: Brain, prey: Creature | null, dt: number): boolean {
  const { h } = b;
  if (!h.onBus || (prey && prey.rag.rideCar === h.rag.rideCar)) return false;
  return (!!h._bus?.job && worksExit(b, dt)) || b._busWalk(dt);
}
