// upholstery.ts: what a body lies on and leans against that slumps in a seat or has sunk off it: cushions, backrests, the seat
// or dashboard in front and the cabin's walls. Its ragdoll meets them in each round of constraints: held by the cabin's box alone it would twitch
// for ever.

import { Vector3 } from 'three';
import type { CabinFloor, Normal } from '../../body/ragdoll/ragdoll';
import type { Car } from '../car';
import type { CarSpec, SeatSlot, SolidBox } from '../specs/spec';
import { cabGap } from './gaps';
import { type Room, roomAt } from './room';

const WIDE = 0.25; // m, half a seat
const BESIDE = 0.09; // m by which the backrest is narrower: elbows hang beside it, or they would slip round its edge
const NEXT = 0.5; // m: seats so close are one bench
const DEEP = 0.24; // m, half a cushion, and from its middle back to the backrest
const BACK = 0.62; // m, height of a backrest
const GIVES = 0.3; // share of a sphere that sinks in
const AHEAD = 0.2; // m from the seat's middle: nearer parts are the seat itself
const LEGROOM = 0.2; // m over the floor, under seats and dashboard
const OUT = 0.25; // m past a wall: it went through an opening

const l = new Vector3();
const way = new Vector3(); // out of what it is in, in the car's frame
const room: Room = { x: 0, y0: 0, y1: 0, z0: 0, z1: 0 };

export class Upholstery implements CabinFloor {
  private readonly boxes: Float64Array; // x0 y0 z0 x1 y1 z1 of each

  private constructor(
    private readonly car: Car,
    boxes: readonly SolidBox[],
  ) {
    this.boxes = Float64Array.from(boxes.flat());
  }

  /** Round one seat. */
  static ofSeat(car: Car, sl: SeatSlot): Upholstery {
    return new Upholstery(car, [...seatOf(car.spec, sl), ...partsAhead(car.spec, sl)]);
  }

  /** All of a small cabin. */
  static ofCabin(car: Car): Upholstery {
    const { spec } = car;
    const { seats } = spec;
    const boxes = seats.flatMap((sl, i) => {
      const ofBench = seats.slice(0, i).some(({ x, z }) => z === sl.z && Math.abs(x - sl.x) < NEXT);
      return ofBench ? [] : seatOf(spec, sl);
    });
    return new Upholstery(car, [...boxes, ...(spec.solids ?? [])]);
  }

  floorPen(x: number, y: number, z: number, r: number, outN: Normal): number {
    const { car, boxes } = this;
    l.set(x, y, z).applyMatrix4(car.inv);
    deepest[0] = wallDepth(car, r);
    meetBoxes(boxes, (1 - GIVES) * r);
    if (deepest[0] <= 0) return 0;
    way.transformDirection(car.mat);
    outN.set(way.x, way.y, way.z);
    return deepest[0];
  }
}

function seatOf({ seats, cab }: CarSpec, { x, y, z }: SeatSlot): SolidBox[] {
  let x0 = x;
  let x1 = x;
  const row = seats.filter((sl) => Math.abs(sl.z - z) < 0.05).map((sl) => sl.x);
  for (const at of row.toSorted((a, b) => a - b)) if (at > x1 && at - x1 < NEXT) x1 = at;
  for (const at of row.toSorted((a, b) => b - a)) if (at < x0 && x0 - at < NEXT) x0 = at;
  x0 -= WIDE;
  x1 += WIDE;
  const back = z - DEEP;
  return [
    [x0, cab?.floor ?? 0, back, x1, y, z + DEEP],
    [x0 + BESIDE, y, back - 0.2, x1 - BESIDE, y + BACK, back],
  ];
}

function partsAhead({ solids = [], cab, car, wheelS, wheelR }: CarSpec, sl: SeatSlot): SolidBox[] {
  const { x, z, driver } = sl;
  const under = car && cab ? cab.floor + LEGROOM : 0;
  const [wx, wy, wz] = wheelS;
  const wheel: SolidBox = [wx - wheelR, wy - 0.14, wz - 0.05, wx + wheelR, wy + 0.12, wz + 0.05];
  const parts = solids
    .filter(([x0, , z0, x1]) => z0 > z + AHEAD && z0 < z + 1.5 && x1 > x - NEXT && x0 < x + NEXT)
    .map(([x0, y0, z0, x1, y1, z1]): SolidBox => [x0, Math.max(y0, under), z0, x1, y1, z1]);
  return driver ? [...parts, wheel] : parts;
}

/** How deep the sphere at `l` is in a wall of the cabin. */
function wallDepth(car: Car, r: number): number {
  roomAt(car, l, r, room);
  const side = Math.abs(l.x) - room.x - 0.02;
  const open = side > 0 && (side >= OUT || cabGap(car, l, r));
  if (open && Math.abs(l.x) > (car.spec.cab?.hw ?? 0)) return 0; // nor does the floor reach out there
  let deep = room.y0 - l.y;
  way.set(0, 1, 0);
  if (l.y - room.y1 > deep) {
    deep = l.y - room.y1;
    way.set(0, -1, 0);
  }
  if (room.z0 - l.z > deep) {
    deep = room.z0 - l.z;
    way.set(0, 0, 1);
  }
  if (l.z - room.z1 > deep) {
    deep = l.z - room.z1;
    way.set(0, 0, -1);
  }
  if (side > 0 && side > deep && !open) {
    deep = side;
    way.set(l.x < 0 ? 1 : -1, 0, 0);
  }
  return deep;
}

/** m by which the sphere at `l` is in whatever it is deepest in: kept here, since a number that is handed on costs memory. */
const deepest = new Float64Array(1);

/** Where the sphere is deeper in a box, it writes `deepest` and `way`. */
function meetBoxes(boxes: Float64Array, r: number): void {
  const { x, y, z } = l;
  for (let k = 0; k < boxes.length; k += 6) {
    const dx = x < boxes[k] ? x - boxes[k] : x > boxes[k + 3] ? x - boxes[k + 3] : 0;
    const dy = y < boxes[k + 1] ? y - boxes[k + 1] : y > boxes[k + 4] ? y - boxes[k + 4] : 0;
    const dz = z < boxes[k + 2] ? z - boxes[k + 2] : z > boxes[k + 5] ? z - boxes[k + 5] : 0;
    const d2 = dx * dx + dy * dy + dz * dz;
    if (d2 >= r * r) continue;
    if (d2 <= 1e-10) {
      leaveBox(boxes, k, r);
      continue;
    }
    const d = Math.sqrt(d2);
    if (r - d <= deepest[0]) continue;
    deepest[0] = r - d;
    way.set(dx / d, dy / d, dz / d);
  }
}

/** The middle is inside: out through the nearest face, but never down. */
function leaveBox(boxes: Float64Array, k: number, r: number): void {
  const left = l.x - boxes[k];
  const right = boxes[k + 3] - l.x;
  const behind = l.z - boxes[k + 2];
  const ahead = boxes[k + 5] - l.z;
  const up = boxes[k + 4] - l.y;
  const side = Math.min(left, right);
  const along = Math.min(behind, ahead);
  const least = Math.min(up, side, along) + r;
  if (least <= deepest[0]) return;
  deepest[0] = least;
  if (up <= side && up <= along) way.set(0, 1, 0);
  else if (side <= along) way.set(left < right ? -1 : 1, 0, 0);
  else way.set(0, 0, behind < ahead ? -1 : 1);
}
