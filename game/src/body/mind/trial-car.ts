// trial-car.ts: a parked car that only stands in the way, for tests.

import { Object3D, Vector3 } from 'three';
import type { CarPort } from '../../ports';

/** 4 m long, 2 m wide and 1.5 m high. */
export function parkedCar(x: number, z: number, heading = 0, more: Partial<CarPort> = {}): CarPort {
  const car: Partial<CarPort> = {
    kind: 'sedan',
    pos: new Vector3(x, 0, z),
    heading,
    speed: 0,
    spec: { len: 4, wid: 2, y0: 0.2, y1: 1.5, seats: [] },
    group: new Object3D(),
    burn: null,
    aboard: [],
    cabWet: false,
    ...more,
  };
  return car as CarPort;
}
