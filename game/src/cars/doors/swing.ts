// swing.ts: doors swing by the car's motion, the wind and whoever pushes them, and fall into their latches.

import { Vector3 } from 'three';
import { clamp } from '../../core/maths';
import type { Car } from '../car';
import { doorBlocked } from './blocking';
import type { DoorState } from './door-state';
import { fallOn, lies } from './fallen';
import { chime, doorBang } from './sounds';

const TELEPORT = 30; // m/s in one substep: no car is that quick
const HELD = 0.15; // s after the drag tool's last pull

const v = new Vector3();

/** Change of the car's velocity in this substep, in its own frame, m/s. */
const jolt = { x: 0, z: 0 };

/** One substep of h s, after the car has moved. */
export function doorStep(car: Car, h: number): void {
  feel(car);
  let moved = false;
  let open = false;
  for (const door of car.doorSt) {
    door.was = door.a;
    if (door.off) {
      fallOn(car, door, door.off, h);
      moved ||= !lies(door.off) || !car.mat.equals(car._m0);
      continue;
    }
    if (door.latched) {
      if (!door.target) {
        door.target = null;
        continue;
      }
      door.latched = false;
    }
    door.grab = car.game.simTime - door.grabT < HELD;
    if (!door.grab) swing(car, door, h);
    open ||= !door.latched && !door.off;
    moved ||= door.a !== door.was || door.off !== null;
  }
  if (moved) car._doorPose();
  car._doorMovers();
  chime(car, open);
}

/** All shut, drawn so, and no longer heard: nothing changes until one is opened. */
export function doorsRest({ doorSt, _chimes }: Car): boolean {
  if (_chimes) return false;
  for (let i = 0; i < doorSt.length; i++) {
    const door = doorSt[i];
    if (!door.latched || door.target || door.off || door.was !== door.a) return false;
  }
  return true;
}

function feel(car: Car): void {
  car.vel(v);
  const before = car._doorVel;
  let dx = v.x - before.x;
  let dz = v.z - before.z;
  before.copy(v);
  if (!(dx * dx + dz * dz <= TELEPORT ** 2)) dx = dz = 0; // also after a reset, when there is none before
  const s = Math.sin(car.heading);
  const c = Math.cos(car.heading);
  jolt.x = dx * c - dz * s;
  jolt.z = dx * s + dz * c;
}

function swing(car: Car, door: DoorState, h: number): void {
  const { d } = door;
  const hinged = !d.gull && d.bus === undefined;
  if (hinged) blow(car, door, h);
  if (door.target !== null) drive(door, door.target, h);
  else if (d.gull) {
    // Gravity, and the strut that lifts it once it is half open
    door.om += ((door.a > 0.55 ? 4.2 : 0) - 3 * Math.cos(door.a)) * h;
    door.om *= Math.exp(-2.5 * h);
  }
  if (car.sub > 0.05) door.om *= Math.exp(-7 * Math.min(1, 1.5 * car.sub) * h);
  if (hinged) {
    if (door.a > 0 && car.cabWet) door.om -= Math.min(40, car.doorPushNeed(door) / 25) * h;
    door.om *= Math.exp(-1.2 * h);
    door.om = Math.sign(door.om) * Math.max(0, Math.abs(door.om) - 0.3 * h);
  }
  const before = door.a;
  door.a += door.om * h;
  if (door.a > d.max) stopOpen(car, door);
  else if (door.a < door.minA || (d.bus === undefined && fallsShut(door))) shut(car, door);
  if (d.bus === undefined && !door.latched && !door.off && door.a > 0.04) meetWorld(car, door, before);
}

/** Inertia and the head wind at the leaf's middle, which moves along t as the door opens. */
function blow({ speed }: Car, door: DoorState, h: number): void {
  const { d, k, a } = door;
  const s = Math.sin(k * a);
  const c = Math.cos(k * a);
  const x = d.box.c[0] - d.hinge[0];
  const z = d.zc - d.hinge[1];
  const tx = k * (z * c - x * s);
  const tz = -k * (x * c + z * s);
  const air = 0.02 * speed * Math.abs(speed) * Math.abs(s) * h;
  door.om += (-jolt.x * tx - (jolt.z + air) * tz) / door.I3;
}

function drive(door: DoorState, target: number, h: number): void {
  const left = target - door.a;
  door.om += clamp(40 * left - 9 * door.om, -60, 60) * (door.d.gull ? 0.35 : 1) * h;
  if (door.d.bus === undefined) {
    if (Math.abs(left) < 0.03 && Math.abs(door.om) < 0.3) door.target = null;
  } else if (target > 0 && Math.abs(left) < 1e-3 && Math.abs(door.om) < 0.01) {
    door.a = target; // held there, but at rest
    door.om = 0;
  }
}

function stopOpen(car: Car, door: DoorState): void {
  const { om, d } = door;
  door.a = d.max;
  if (om <= 0) return;
  door.om *= -0.25;
  if (om > 2.5) doorBang(car, door, om);
  if (om > 7) car._doorDamage(door, (om - 7) * 0.12);
}

const fallsShut = ({ target, a, om }: DoorState): boolean => target === null && a < 0.03 && om <= 0.05;

/** Into its latch, or against a frame that it no longer fits. */
function shut(car: Car, door: DoorState): void {
  const { om, d } = door;
  if (door.minA <= 0 && door.target !== d.max) {
    if (car.spec.car) {
      const force = Math.min(1, 0.3 - om / 4);
      car.game.audio.door(om < -2 ? 'slam' : 'latch', door.hp, 'car', force);
    }
    door.a = door.om = 0;
    door.latched = true;
    door.target = null;
  } else if (door.a < door.minA) {
    door.a = door.minA;
    if (om < 0) {
      if (om < -2.5) doorBang(car, door, -om);
      door.om *= -0.3;
    }
    if (door.target === 0) door.target = null;
  }
}

function meetWorld(car: Car, door: DoorState, before: number): void {
  if (!doorBlocked(car, door, door.a)) return;
  const speed = Math.abs(door.om);
  door.target = null;
  if (door.a !== before && !doorBlocked(car, door, before)) {
    door.a = before;
    door.om *= -0.2;
    if (speed > 2) doorBang(car, door, speed);
    if (speed > 6) car._doorDamage(door, (speed - 6) * 0.08);
  } else {
    // The car itself presses it against something
    door.a = Math.max(0, door.a - 0.05);
    door.om = Math.min(0, door.om);
  }
}
