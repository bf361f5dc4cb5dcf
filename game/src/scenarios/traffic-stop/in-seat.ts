// in-seat.ts: who sits in the stopped car, and what they do there while nobody attacks or runs.

import { groundTo } from '../../body/creature/points';
import type { Human } from '../../body/human/human';
import type { Brain } from '../../body/mind/brain';
import { vehicleInDanger } from '../../body/mind/chairs';
import { bodyFirst } from '../../body/mind/scripted';
import type { CarSeat } from '../../cars/specs/spec';
import { bothArms, lookAt } from '../../factions/goals';
import { addRider } from '../riders';
import { sitWithHandsUp } from './leading';
import { able, calmDriver, Occupant, roleOf, seated } from './occupant';
import type { Stage } from './records';
import type { TrafficStop } from './stop';

/**
 * Seats people in the stopped car and hands each a script that runs their body while the stop is
 * in charge of them. lead chooses between a walk script, shots from the seat and plain sitting,
 * and sits picks the pose from the offer, the raised hands and the stage. When neither has a use
 * for him, the script returns false.
 */
export function addOccupant(stop: TrafficStop, seat: CarSeat): Human {
  const role = seat === stop.drvSeat ? 'traffic' : null;
  const h = addRider(stop.car, seat, (...at) => stop.game.spawnPop(role, ...at));
  h.occupant = new Occupant();
  h.script = (b, dt) => lead(stop, h, b, dt);
  return h;
}

const LOOKS = 6; // m
const AFRAID = 0.4; // fear, from which his own mind leads him
const DUCKS: ReadonlySet<Stage> = new Set<Stage>(['fight', 'flee', 'chase', 'incident']);

/** True: the stop has led him in this frame. */
function lead(stop: TrafficStop, h: Human, b: Brain, dt: number): boolean {
  const role = roleOf(h);
  // Checked before the seat, since a walk script must go on leading him once he is out of the car.
  if (role.walkScript) return bodyFirst(b, dt) || role.walkScript(h, b, dt);
  if (!seated(h) || h.grabbed || vehicleInDanger(stop.car)) return false;
  if (role.winShoot) return bodyFirst(b, dt) || stop._winShoot(h, dt);
  if (!sits(stop, h, role, dt)) return false;
  // bodyFirst is called for what it does; the answer is true either way, as sits has already posed
  // him.
  return bodyFirst(b, dt) || true;
}

function sits(stop: TrafficStop, h: Human, role: Occupant, dt: number): boolean {
  const { loco } = h;
  const { eyePos } = stop.game.player;
  const offer = h === stop.driver && calmDriver(stop) && stop.offer;
  if (offer) {
    loco.armMode[0] = 'hand';
    loco.handPt.copy(offer.pt);
    lookAt(h, eyePos);
    return true;
  }
  const acts = able(h) && !stop.hostiles.includes(h);
  if (able(h) && (role.handsT > 0 || (role.hurt && acts))) {
    // Runs down only here, so the time stands still while he holds something out to the player.
    role.handsT = Math.max(0, role.handsT - dt);
    sitWithHandsUp(h);
    return true;
  }
  const drives = stop.fleeCar && h === stop.driver;
  if (acts && !drives && DUCKS.has(stop.stage)) {
    bothArms(h, 'duck');
    return true;
  }
  if (groundTo(h, eyePos.x, eyePos.z) > LOOKS || h.brain.fear >= AFRAID) return false;
  lookAt(h, eyePos);
  return true;
}
