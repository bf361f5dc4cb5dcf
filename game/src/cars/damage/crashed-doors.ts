// crashed-doors.ts: what a crash does to the doors: their frames bend, hinges break, latches give way or jam.

import { clamp } from '../../core/maths';
import { chance, uniform } from '../../core/random';
import type { Car } from '../car';
import type { DoorState } from '../doors/door-state';

const JAMS_FROM = 0.06; // m that its frame is bent
const STAYS_AJAR = 0.07; // the same of an open one

/** A blow at a point of the car's frame, that would dent it `depth` m, at `impact` m/s. */
export function crashDoors(car: Car, lx: number, lz: number, depth: number, impact: number): void {
  const atEnd = Math.abs(lz) > car.spec.len / 2 - 0.6;
  for (const door of car.doorSt) {
    const { d } = door;
    if (door.off || d.bus !== undefined) continue;
    const near = Math.abs(lz - d.zc) < 1 && lx * d.sg > 0;
    const ahead = !near && atEnd && lz * d.zc > 0;
    if (near) door.crush += depth;
    else if (ahead && impact > 11) door.crush += 0.35 * depth;
    if (door.latched) strikeShut(car, door, near, ahead, impact);
    else strikeOpen(car, door, near, impact);
  }
}

function strikeOpen(car: Car, door: DoorState, near: boolean, impact: number): void {
  car._doorDamage(door, impact * (near ? 0.09 : 0.02));
  if (door.crush > STAYS_AJAR) door.minA = Math.max(door.minA, Math.min(0.3, 0.08 + door.crush));
}

function strikeShut(car: Car, door: DoorState, near: boolean, ahead: boolean, impact: number): void {
  if (near && impact > 10) car._doorDamage(door, (impact - 10) * 0.05);
  if (door.off) return;
  const pops = clamp((impact - 6) / 14, 0, 0.6) * (near ? 1 : ahead ? 0.45 : 0.2);
  if (!door.jam && chance(pops)) popOpen(car, door);
  else if (door.crush > JAMS_FROM && chance(Math.min(0.9, 8 * door.crush))) door.jam = true;
}

function popOpen(car: Car, door: DoorState): void {
  door.latched = false;
  door.target = null;
  door.minA = Math.max(door.minA, 0.02);
  door.om += uniform(2, 6) * (door.d.gull ? 0.6 : 1);
  car.game.audio.clank(0.5, door.hp);
}
