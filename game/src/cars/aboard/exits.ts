// exits.ts: how people get out of a car.

import { Vector3 } from 'three';
import type { Human } from '../../body/human/human';
import type { HumanState } from '../../body/human/states';
import type { Car } from '../car';
import type { DoorState } from '../doors/door-state';
import { escapeOK, startEscape } from '../escape/escape';
import { npcPush } from '../water/pressure';
import { isFreeBeside, pastRoof } from './driver-exit';
import { spotTaken } from './elbow-room';
import { isOpen } from './gaps';
import type { Rider } from './records';
import { isUnderWay } from './under-way';

/** False: not yet; "walk": on foot inside a bus; true: stands outside. */
export function exitRider(car: Car, c: Human, want: HumanState | null): boolean | 'walk' {
  const k = car.riders.findIndex((rider) => rider.c === c);
  if (k < 0) return true;
  const rider = car.riders[k];
  if (isUnderWay(car)) return waits(rider, want);
  if (car.spec.bus) {
    car._dropRider(k);
    car._board(c);
    return 'walk';
  }
  if (escapeOK(car, c)) return startEscape(car, rider, want);
  const st = car._exitDoor(rider.sl);
  if (!st || !isOpen(car, st)) {
    if (st && !st.target) car.toggleDoor(st, true, npcPush(c)); // also one that somebody has stopped half-way
    return waits(rider, want);
  }
  if (car.cabWet) car._waterOut(c, { st });
  else {
    car._dropRider(k);
    placeOutside(car, c, st);
  }
  return true;
}

/** The carry pass asks again when the door is open, the mind when the car stands. */
function waits(rider: Rider, want: HumanState | null): false {
  if (want) rider.want = want;
  return false;
}

const DOOR_BESIDE = 0.5; // s of impacts that are the door's
const LEAVES_ALONE = 72; // substeps in which the car doesn't push

/** Standing, and facing away from the car. */
export function placeOutside(car: Car, c: Human, st: DoorState): void {
  const { heading } = car;
  const { rag, loco } = c;
  const away = heading + findSpot(car, c, st);
  const { x, y, z } = spot;
  rag.reset(x, y, z, away);
  loco.place(x, y, z, away);
  loco.mode = 'stand';
  c.prevT.set(rag.T);
  c.exitGraceT = c.time + DOOR_BESIDE;
  rag.noCar = car;
  rag.noCarN = LEAVES_ALONE;
}

const spot = new Vector3();
const local = new Vector3();

const BEYOND = 0.53; // m past its ends
const FURTHER = [0, -0.7, 0.7, -1.4, 1.4]; // m along the car

/**
 * Writes `spot`, in the world: by the door, near it, the same across the car, before its nose or behind its tail. Returns the
 * way from the car to it, as rad from its heading.
 */
function findSpot(car: Car, c: Human, st: DoorState): number {
  const { x, z } = car.outsideSpot(st, local);
  const isFree = (lx: number, lz: number) => isFreeBeside(car, lx, lz, spot) && !spotTaken(car.game, c, spot);
  const left = Math.PI / 2;
  for (const side of [1, -1]) {
    const lx = pastRoof(car, side * x);
    for (const off of FURTHER) if (isFree(lx, z + off)) return Math.sign(lx) * left;
  }
  const end = car.spec.len / 2 + BEYOND;
  if (isFree(0, end)) return 0;
  if (isFree(0, -end)) return Math.PI;
  isFreeBeside(car, pastRoof(car, -x), z, spot);
  return Math.sign(-x) * left;
}

/** Outside that door at once, lying: when nothing else helps. */
export function forceOut(car: Car, c: Human, st: DoorState | null): void {
  const seat = car.riders.findIndex((rider) => rider.c === c);
  if (seat >= 0) car._dropRider(seat);
  const k = car.aboard.indexOf(c);
  if (k >= 0) car._unboard(k);
  layOutside(car, c, st ?? car.doorSt[0]);
}

const HALF = 0.85; // m, of somebody who lies
const SIDE_UP = 0.25; // m, the middle of a body on its side

/** On its side, along the car. */
export function layOutside(car: Car, c: Human, st: DoorState): void {
  placeOutside(car, c, st);
  layDown(car, c);
}

/** Who was just put on their feet beside the car. */
export function layDown(car: Car, c: Human): void {
  const { x, px, T } = c.rag;
  const { root } = c.loco;
  const size = c.def.scale ?? 1;
  const bx = -Math.sin(car.heading);
  const bz = -Math.cos(car.heading);
  for (let o = 0; o < x.length; o += 3) {
    const up = x[o + 1] - root.y;
    const back = (x[o] - root.x) * bx + (x[o + 2] - root.z) * bz;
    const along = up - HALF * size - back;
    x[o] += along * bx;
    x[o + 1] = root.y + SIDE_UP * size - back;
    x[o + 2] += along * bz;
  }
  px.set(x);
  T.set(x);
  c.prevT.set(x);
  c.rag.updateFrames();
  c.loco.mode = 'hold'; // it may have lain before
  if (c.alive) c.setState('fallen');
}
