// driver-door.ts: who has no gun and fights a player at the wheel opens the driver's door first.

import { Vector3 } from 'three';
import type { Human } from '../body/human/human';
import type { Brain } from '../body/mind/brain';
import { flat } from '../core/maths';
import type { ArmKind } from '../weapons/carried/record';
import type { Fighter } from './fighter';
import { bothArms } from './goals';

const PULL = 400; // N
const BESIDE = 0.5; // m from the car's side
const BEHIND = -0.6; // m: clear of the door's swing
const THERE = 0.7; // m

const spot = new Vector3();

/** True while it is on its way to the shut door. */
export function goesToDoor(h: Human, b: Brain, F: Fighter, kind: ArmKind, vmax: number): boolean {
  const car = h.game.player.vehicle;
  const door = car?.driverDoor;
  if (!car || !door || car.doorIsOpen(door)) return false;
  const { root } = h.loco;
  spot
    .set(door.d.sg * (car.spec.wid / 2 + BESIDE), 0, BEHIND)
    .applyMatrix4(car.mat)
    .setY(0);
  if (flat(spot.x - root.x, spot.z - root.z) <= THERE) {
    car.toggleDoor(door, true, PULL);
    return false;
  }
  bothArms(h, kind === 'bat' ? 'bat' : 'fight');
  if (kind === 'knife') h.loco.leadArm = 0;
  b._steer(spot, Math.min(vmax, 2.2 + F.aggr), 0.4);
  return true;
}
