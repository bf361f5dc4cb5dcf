// blown-doors.ts: an explosion breaks the hinges of doors, and flings them open or shut.

import { Vector3 } from 'three';
import type { Car } from '../car';

const LEAST = 60; // kPa
const FLINGS = 150;
const CLOSEST = 0.3; // m
const FASTEST = 12; // rad/s

const at = new Vector3();

/** `OP`: kPa at r m from the centre. */
export function blowDoors(car: Car, centre: Readonly<Vector3>, OP: (r: number) => number): void {
  const within = Math.abs(at.copy(centre).applyMatrix4(car.inv).x) < car.spec.wid / 2 - 0.1;
  for (const door of car.doorSt) {
    if (door.off) continue;
    at.set(...door.d.box.c)
      .applyMatrix4(door.M)
      .applyMatrix4(car.mat);
    const p = OP(Math.max(CLOSEST, at.distanceTo(centre)));
    if (p < LEAST) continue;
    car._doorDamage(door, p / (door.latched ? 1600 : 700));
    if (p < FLINGS || !isOn(door) || door.d.bus !== undefined) continue;
    door.latched = false;
    door.target = null;
    door.om += Math.min(FASTEST, p / 120) * (within ? 1 : -1);
  }
}

/** Still, after the blow. */
const isOn = ({ off }: Car['doorSt'][number]): boolean => off === null;
