// leaving.ts: the driver is let go, and drives off into the fog.

import { toot } from '../../cars/horn';
import { tr } from '../../core/text';
import { ZONE_ESC } from '../../world/street/zones';
import { driveLane, LANE_X } from './lane';
import type { TrafficStop } from './stop';

/**
 * Sees the car off after a stop: it signals, pulls out into the lane and ends the scenario once it
 * is far enough north. leave runs with the frame time and leaveT sets the order of the steps,
 * while driveOff chooses between driving on and waiting with the horn for a player in the way.
 */
const SIGNALS = 1.2; // s until he does
const GOES = 2.8;
const MOST = 30; // s that it takes
const CRUISE = 11; // m/s
const HONKS_EVERY = 2.5; // s
const GONE = ZONE_ESC + 6; // m north

export function leave(stop: TrafficStop, dt: number): void {
  const { car } = stop;
  stop.leaveT += dt;
  stop._goal(tr('Stop complete. Let them go.', '攔檢完成，讓他離開。'));
  if (stop.leaveT >= SIGNALS) car.blinker = car.pos.x < LANE_X - 0.6 ? 1 : 0;
  if (stop.leaveT >= GOES) driveOff(stop);
  // The time limit ends the stop even if the player blocks the car for good.
  if (car.pos.z <= GONE && stop.leaveT <= MOST) return;
  const lines = stop.statLines();
  if (stop.idResult !== 'valid') lines.push(tr('License check: suspended', '查詢結果：駕照吊扣'));
  stop.end(true, tr('Stop complete', '攔檢完成'), lines);
}

function driveOff(stop: TrafficStop): void {
  const { car, game } = stop;
  if (!playerInWay(stop)) {
    driveLane(car, LANE_X, CRUISE);
    return;
  }
  car.ctl.throttle = 0;
  car.ctl.brake = true;
  if (game.simTime < stop.hornT) return;
  stop.hornT = game.simTime + HONKS_EVERY;
  toot(car);
}

/** On foot, right before the car. */
function playerInWay({ car: { pos, forward }, game: { player } }: TrafficStop): boolean {
  if (player.vehicle) return false;
  const dx = player.position.x - pos.x;
  const dz = player.position.z - pos.z;
  const ahead = dx * forward.x + dz * forward.z;
  const aside = dx * forward.z - dz * forward.x;
  // With forward at x 0, z 1, a player 5 m ahead and 1 m aside blocks the car; at 2 m aside he
  // doesn't.
  return ahead > 0 && ahead < 7 && Math.abs(aside) < 1.5;
}
