// update.ts: a car as it is drawn, once a frame, between its last two substeps.

import { Euler, Quaternion } from 'three';
import type { Car } from '../car';
import { drawDoors } from '../doors/pose';
import { isParked } from '../driving/parked';
import { turnNeedles } from '../interior/needles';
import { showWater } from '../water/shown';
import { hangBumpers } from './bumpers';
import { shine } from './lamps';
import { placeWheels } from './wheels';

const before = new Quaternion();
const now = new Quaternion();
const angles = new Euler(0, 0, 0, 'YXZ');

/** `simDt` is 0 while the world stands still, and after a car was put elsewhere. */
export function update(car: Car, simDt: number, alpha: number): void {
  if (simDt === 0) forgetMotion(car);
  showWater(car);
  car._paintStep(simDt);
  car.tech?.update(simDt);
  car.rocket?.tick(simDt);
  const rests = isParked(car) && !car.npcDrive && !car.npcLights;
  if (!rests || !car._drawn || simDt === 0) drawOutside(car, simDt, alpha);
  car._drawn = rests;
  drawDoors(car, alpha);
  showHandles(car);
  car._bagStep(simDt);
  car.deform?.show();
}

/** The one that F would take is lit. */
function showHandles({ doorSt, game }: Car): void {
  const { current } = game.interact;
  for (let i = 0; i < doorSt.length; i++) {
    const { entry, hl } = doorSt[i];
    if (hl) hl.visible = entry !== null && entry === current;
  }
}

/** All that follows its motion, its pedals and its wheel, and breaks with it. */
function drawOutside(car: Car, simDt: number, alpha: number): void {
  placeBody(car, alpha);
  car.spin += (car.speed / car.spec.wr) * simDt;
  car.rsteer = car._steer0 + (car.steer - car._steer0) * alpha;
  placeWheels(car, simDt, alpha);
  if (simDt > 0) car._tireTracks();
  if (car.steerSpin) car.steerSpin.rotation.z = -car.rsteer * car.spec.steerRatio;
  turnNeedles(car, simDt);
  hangBumpers(car, simDt);
  shine(car);
}

function forgetMotion(car: Car): void {
  car._m0.copy(car.mat);
  car._steer0 = car.steer;
  for (const wheel of car.sp) wheel.was = wheel.rel;
}

/** The three angles jump while a car rolls over; its rotation as a whole doesn't. */
function placeBody(car: Car, alpha: number): void {
  const { rpos, prevPos, pos, group, body } = car;
  rpos.lerpVectors(prevPos, pos, alpha);
  before.setFromRotationMatrix(car._m0);
  now.setFromRotationMatrix(car.mat);
  angles.setFromQuaternion(before.slerp(now, alpha), 'YXZ');
  car.rheading = angles.y;
  group.position.copy(rpos);
  group.rotation.set(0, angles.y, 0);
  body.rotation.set(angles.x, 0, angles.z, 'YXZ');
}
