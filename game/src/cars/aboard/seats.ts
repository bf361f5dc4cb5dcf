// seats.ts: where the seats of a car are in the world, and who takes them.

import { Quaternion, Vector3 } from 'three';
import type { Human } from '../../body/human/human';
import { clamp01 } from '../../core/maths';
import type { SeatPoint } from '../../ports';
import type { SeatHold } from '../../world/course';
import type { Car } from '../car';
import { REAR_WINDOW } from '../escape/openings';
import type { CarSeat, CarSpec, SeatSlot } from '../specs/spec';
import type { WorldSeat } from './records';
import { Upholstery } from './upholstery';

const LAP = 0.3; // m over a seat's top, where one points at it
const NEAREST = 0.3; // m along a ray

const at = new Vector3();

export function seatWorld<T extends SeatPoint>(car: Car, sl: SeatSlot, out: T): T {
  const { mat, heading, spec } = car;
  at.set(sl.x, sl.y, sl.z).applyMatrix4(mat);
  out.x = at.x;
  out.y = at.y;
  out.z = at.z;
  out.fx = Math.sin(heading);
  out.fz = Math.cos(heading);
  out.low = sl.low ?? 0;
  if (out.hold) holdBy(car, sl, out.hold);
  out.floorY = at.set(sl.x, spec.cab?.floor ?? 0, sl.z).applyMatrix4(mat).y;
  return out;
}

const LINING = 0.06; // m of roof
const UP = new Vector3(0, 1, 0);
const heading = new Quaternion();
const ROLLS = 0.5; // m/s
const TAKES = 0.02; // a substep, to put both hands on the steering wheel

function holdBy(car: Car, sl: SeatSlot, hold: SeatHold): void {
  const { spec, roofCrush } = car;
  hold.roof = Math.min(spec.y1 - LINING, underRearWindow(spec, sl.z, hold.size)) - roofCrush - sl.y;
  leanWith(car, hold);
  if (!sl.driver) return;
  const [, y, z] = spec.wheelS;
  hold.wheel ??= { y: y - sl.y, z: z - sl.z, r: spec.wheelR, tilt: spec.wheelTilt, turn: 0, k: 0 };
  hold.wheel.turn = car.steer * spec.steerRatio;
  const drives = car.npcDrive || Math.abs(car.speed) > ROLLS;
  hold.wheel.k = clamp01(hold.wheel.k + (drives ? TAKES : -TAKES));
}

const HEAD = 0.1; // m, half its height,
const HAIR = 0.16; // and as far from its middle comes what grows on it
const BEHIND = 0.13; // m from a seat's middle to the head's,
const LEANS = 0.7; // m more for who is twice as tall: under a low roof they lean back

/** m over the car's base, up to where a head fits in that seat. In the back the window lies over it. */
function underRearWindow({ car, windows }: CarSpec, z: number, size: number): number {
  if (!car) return Number.POSITIVE_INFINITY;
  const { o, Z } = windows[REAR_WINDOW];
  const head = z - BEHIND - LEANS * (size - 1);
  return o.y + HEAD - ((head - o.z) * Z.z + HAIR) / Z.y;
}

/** As the vehicle does, whatever its heading. */
export function leanWith(car: Car, hold: SeatHold): void {
  heading.setFromAxisAngle(UP, -car.heading);
  hold.lean.setFromRotationMatrix(car.mat).multiply(heading);
}

export const isFree = ({ game }: Car, { by }: CarSeat): boolean => !by || !game.creatures.includes(by);

/** The nearest free seat that a ray passes within `maxD` m, but never the driver's. */
export function seatOnRay(car: Car, o: Vector3, d: Vector3, maxT: number, maxD: number): CarSeat | null {
  let nearest = maxT;
  let found: CarSeat | null = null;
  for (const sl of car.seats) {
    if (sl.driver) continue;
    at.set(sl.x, sl.y + LAP, sl.z)
      .applyMatrix4(car.mat)
      .sub(o);
    const t = at.dot(d);
    if (t < NEAREST || t > nearest || at.lengthSq() - t * t > maxD * maxD || !isFree(car, sl)) continue;
    nearest = t;
    found = sl;
  }
  return found;
}

export function addRider(car: Car, c: Human, sl: CarSeat, ws: WorldSeat): void {
  sl.by = c;
  c.rag.rideCar = car;
  c.ride = { car, sl, ws };
  car.riders.push({ c, sl, ws, want: null, swing: null, lies: Upholstery.ofSeat(car, sl) });
}
