// can.ts: an extinguisher in the hands of somebody who came to help: how it is carried, aimed and emptied.

import { Vector3 } from 'three';
import { grasp } from '../../body/human/handwork';
import type { Human } from '../../body/human/human';
import type { Extinguishers, Sprayer } from './extinguishers';
import { inHand } from './held-can';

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

/** The right hand carries it beside the hip, the left one points the nozzle. */
export function hold(h: Human, can: Can, aims: boolean, dt: number): void {
  const { loco } = h;
  const a = h.face ?? loco.heading;
  ahead.set(Math.sin(a), 0, Math.cos(a));
  grasp(h, 1, before(h, 0.12, 0.3, 0.8), ahead);
  if (aims) grasp(h, 0, before(h, 0.42, 0, 1.02), ahead);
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

const NOZZLE = 0.1; // m from the hand to its mouth

const nozzle = new Vector3();
const way = new Vector3();

/** At a point, out of the left hand. `drain`: % a second. */
export function sprayAt(
  ext: Extinguishers,
  h: Human,
  can: Can,
  target: Vector3,
  drain: number,
  dt: number,
): void {
  inHand(h, 0, h.rag.x, nozzle);
  way.subVectors(target, nozzle).normalize();
  nozzle.addScaledVector(way, NOZZLE);
  way.y += LIFTS;
  ext.spray(nozzle, way.normalize(), dt, null, PUFFS, can);
  can.charge = Math.max(0, can.charge - drain * dt);
}
