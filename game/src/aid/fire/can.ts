// can.ts: an extinguisher in the hands of somebody who came to help: how it is carried, aimed and emptied.

import { Vector3 } from 'three';
import type { Human } from '../../body/human/human';
import { P } from '../../body/skeleton/particles';
import { layHand } from '../crew/moves';
import type { Extinguishers, Sprayer } from './extinguishers';

export interface Can extends Sprayer {
  charge: number; // %
  lean: number; // rad, of who holds it
  aims: boolean; // the nozzle is in the left hand
}

export const newCan = (): Can => ({ charge: 100, lean: 0, aims: false, puffs: 0 });

export const DRAIN = 7; // % a second, of the player's own

const PUFFS = 30; // 1/s
const LIFTS = 0.05; // of the direction: powder sinks

const LEANS = 0.12; // rad, while aiming
const EASES = 2.5; // 1/s: who snapped upright would lose a hard hat

const ahead = new Vector3();
const at = new Vector3();
const DOWN = new Vector3(0, -1, 0);

/** The right hand carries it before the hip, the left one points the nozzle. */
export function hold(h: Human, can: Can, aims: boolean, dt: number): void {
  const { loco } = h;
  const a = h.face ?? loco.heading;
  ahead.set(Math.sin(a), 0, Math.cos(a));
  layHand(h, 1, before(h, 0.22, -0.24, 0.88), ahead);
  if (aims) layHand(h, 0, before(h, 0.55, 0.05, 1.02), DOWN);
  can.aims = aims;
  can.lean += ((aims ? LEANS : 0) - can.lean) * Math.min(1, EASES * dt);
  loco.leanF = Math.max(loco.leanF, can.lean);
}

/** m ahead of the feet, to the right of them and above. */
function before({ loco: { root } }: Human, on: number, right: number, up: number): Vector3 {
  return at.set(
    root.x + on * ahead.x - right * ahead.z,
    root.y + up,
    root.z + on * ahead.z + right * ahead.x,
  );
}

const nozzle = new Vector3();
const way = new Vector3();

/** At a point, out of the left hand. `drain`: % a second. */
export function sprayAt(
  ext: Extinguishers,
  { rag }: Human,
  can: Can,
  target: Vector3,
  drain: number,
  dt: number,
): void {
  nozzle.fromArray(rag.x, 3 * P.HAND_L);
  way.subVectors(target, nozzle).normalize();
  way.y += LIFTS;
  ext.spray(nozzle, way.normalize(), dt, null, PUFFS, can);
  can.charge = Math.max(0, can.charge - drain * dt);
}
