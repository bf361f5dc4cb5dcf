// trial-car.ts: a parked car that only stands in the way, for tests.

import { Group, Vector3 } from 'three';
import type { Car } from '../../cars/car';
import type { Battery, CarFire } from '../../cars/fire/records';

interface More extends Partial<Omit<Car, 'burn' | 'batt'>> {
  burn?: Partial<CarFire>;
  batt?: Partial<Battery>;
}

/** 4 m long, 2 m wide and 1.5 m high. */
export function parkedCar(x: number, z: number, heading = 0, more: More = {}): Car {
  const spec = { len: 4, wid: 2, y0: 0.2, y1: 1.5, seats: [], ...more.spec };
  const { len, wid, y1 } = spec;
  return Object.assign(Object.create(null), {
    kind: 'sedan',
    pos: new Vector3(x, 0, z),
    heading,
    speed: 0,
    spec,
    reach: len / 2 + wid,
    rolledReach: len + wid + y1,
    group: new Group(),
    burn: null,
    aboard: [],
    doorSt: [],
    cabWet: false,
    _standUp() {},
    ...more,
  });
}
