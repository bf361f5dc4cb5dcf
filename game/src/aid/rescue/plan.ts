// plan.ts: through which door or window a crew gets somebody out of a car, or down from a motorbike, and where they stand
// for it.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { rootOf } from '../../body/creature/points';
import type { Human } from '../../body/human/human';
import { isPerson } from '../../body/human/person';
import { nearest } from '../../cars/aboard/doors';
import { isFreeBeside } from '../../cars/aboard/driver-exit';
import { isInCabin } from '../../cars/aboard/room';
import type { Car } from '../../cars/car';
import type { DoorState } from '../../cars/doors/door-state';
import { offSaddle } from '../../cars/escape/helped-route';
import { doorUsable, risesAlong, upright, windowPoint, windowUsable } from '../../cars/escape/openings';
import { uniform } from '../../core/random';
import { roomForTwo } from '../crew/places';
import type { EmsTeam } from '../crew/records';
import { burns } from '../fire/firefighter';
import type { ExtractionPlan } from './records';

/** The car that somebody sits or lies in. */
export const carOf = (c: Creature): Car | null => (isPerson(c) ? (c.ride?.car ?? c.inCab ?? null) : null);

const l = new Vector3();
const NEAR = 0.8; // m from the car's ends: fuel that burns there is its fire, too
const HOT = 2; // m from its body: who kneels there burns, too

export const isOnFire = (car: Car): boolean => burns(car, NEAR);

/** Nobody is treated there before the fire is out. */
export function liesInHeat(car: Car, c: Creature): boolean {
  const { wid, len } = car.spec;
  rootOf(c, l).applyMatrix4(car.inv);
  return Math.abs(l.x) < wid / 2 + HOT && Math.abs(l.z) < len / 2 + HOT && isOnFire(car);
}

/** Null for who is in no car, and beside none that burns. */
export function extPlan(c: Creature): ExtractionPlan | null {
  const car = carOf(c) ?? c.game.cars.find((near) => liesInHeat(near, c));
  if (!car) return null;
  rootOf(c, l).applyMatrix4(car.inv);
  return {
    ...{ car, ...wayOut(car, c) },
    ...{ step: 'goto', prev: 'access', t: 0, T: 0, fireT: 0, said: '', opened: false, smashed: false },
    ...{ sndT: 0, mv: null, pull: { x: 0, y: 0, z: 0, carries: 3 }, path: [], wp: 0, done: false },
  };
}

function wayOut(car: Car, c: Creature): Pick<ExtractionPlan, 'lies' | 'st' | 'exit'> {
  if (car.doorSt.length === 0) return { lies: false, st: null, exit: offSaddle(car, l.z) };
  const lies = isOverturned(car);
  const st = chooseDoor(car, (isPerson(c) ? c.ride?.sl : null) ?? l, lies);
  const exit = st ? ({ k: 'door', st } as const) : ({ k: 'win', i: chooseWindow(car) } as const);
  return { lies, st: st ?? anyDoor(car), exit };
}

/** On its side or roof. */
export const isOverturned = (car: Car): boolean => upright(car) < TILTED;

const TILTED = 0.7; // height of the car's upward axis
const WALL = 0.5; // and of an opening's normal, up to which it is one in a wall: others are out of reach from the ground

const isWall = (car: Car, x: number, y: number, z: number): boolean =>
  Math.abs(risesAlong(car, x, y, z)) < WALL;

/** For who is at that place of its frame. */
function chooseDoor(car: Car, { x, z }: Pick<Vector3, 'x' | 'z'>, lies: boolean): DoorState | null {
  if (car.spec.bus) return lies ? null : nearest(car.doorSt, ({ d }) => Math.abs(d.zc - l.z));
  const inReach = (from: number) => car._seatDoors(from, z, false).filter(({ d }) => isWall(car, d.sg, 0, 0));
  const roomy = (from: number) => inReach(from).filter((st) => hasRoom(car, st));
  const doors = [roomy(x), roomy(MIDDLE), inReach(x)].find((some) => some.length > 0) ?? [];
  return doors.find((st) => st.off !== null || !car.doorJammed(st)) ?? doors[0] ?? null;
}

const MIDDLE = 0; // m: the doors of both sides
const LAID = [0.9, 1.9]; // m from the car's side, across which the body will lie

/** Beside a wall or another car nobody is laid down: then it is the other side's door. */
function hasRoom(car: Car, { d }: DoorState): boolean {
  const middle = (d.gap[0] + d.gap[1]) / 2;
  return LAID.every((away) => isFreeBeside(car, d.sg * (car.spec.wid / 2 + away), middle, at));
}

/** Of a car on its side or roof: the nearest one that can be reached. */
function chooseWindow(car: Car): number {
  const { windows } = car.spec;
  const usable = [...windows.keys()].filter((i) => windowUsable(car, i));
  const far = (i: number) => {
    const { x, y, z } = windows[i].Z;
    return windowPoint(car.spec, i, 0.5, 0.5, at).distanceTo(l) + (isWall(car, x, y, z) ? 0 : HIGH);
  };
  return nearest(usable, far) ?? 0;
}

const HIGH = 5; // m: what one that faces the sky costs

const anyDoor = (car: Car): DoorState => car.doorSt.find((st) => doorUsable(car, st)) ?? car.doorSt[0];

// ---- where they stand

const at = new Vector3();
const out = new Vector3();
const ELBOW = 0.6; // m before a window or a saddle

/** Writes a place `away` m further out than where one gets out, and `back` m beside it: towards the tail of a car. */
export function beside({ car, exit }: ExtractionPlan, away: number, back: number, to: Vector3): Vector3 {
  const { mat, spec } = car;
  if (exit.k === 'door') {
    car.outsideSpot(exit.st, to);
    to.x += exit.st.d.sg * away;
    to.z -= back;
    return to.applyMatrix4(mat);
  }
  if (exit.k === 'saddle') {
    return to.set(exit.sg * (spec.wid / 2 + ELBOW + away), 0, exit.z - back).applyMatrix4(mat);
  }
  out.copy(spec.windows[exit.i].Z).transformDirection(mat).setY(0).normalize();
  windowPoint(spec, exit.i, 0.5, 0.5, to).applyMatrix4(mat);
  to.addScaledVector(out, ELBOW + away);
  to.x += back * out.z;
  to.z -= back * out.x;
  return to;
}

const TRIES = 16;

/** Where the crew appears, facing the way out. False when there is no room. */
export function doorSidePoint(plan: ExtractionPlan, to: Vector3): boolean {
  const { game, pos } = plan.car;
  for (let n = 0; n < TRIES; n++) {
    beside(plan, uniform(2.5, 4.5), uniform(-2, 2), to);
    to.y = game.world.groundAt(to.x, to.z, pos.y + 1);
    if (roomForTwo(game, to, to.y)) return true;
  }
  return false;
}

// ---- the end

/** Whoever still holds the casualty lets go, and who is in a bus leaves it along the aisle, the casualty as well. */
export function extEnd({ ext, patient, medics }: EmsTeam): void {
  if (!ext || ext.done) return;
  ext.done = true;
  const { car } = ext;
  if (patient.extractPull === ext.pull) patient.extractPull = null;
  patient.rag.rideOut = patient.rag.rideGap = null;
  if (car.spec.bus && isPerson(patient) && patient.inCab === car) car._board(patient);
  for (const { h, job } of medics) {
    job.act = null;
    const k = car.aboard.indexOf(h);
    if (car.spec.bus && (k >= 0 || isWithin(car, h))) car._board(h);
    else if (k >= 0) car._unboard(k);
  }
}

/** In a wreck, where one of the crew was attacked. */
const isWithin = (car: Car, h: Human): boolean =>
  isOverturned(car) && isInCabin(car, l.fromArray(h.rag.x, 0).applyMatrix4(car.inv));
