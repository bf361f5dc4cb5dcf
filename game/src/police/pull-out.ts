// pull-out.ts: hands under the arms of somebody who sits in a car or on a motorbike bring him out by the door, or off the
// saddle, and lay him on the ground.

import { Vector3 } from 'three';
import { rootOf } from '../body/creature/points';
import type { Human } from '../body/human/human';
import type { PullOut } from '../cars/aboard/records';
import type { Car } from '../cars/car';
import type { DoorState } from '../cars/doors/door-state';
import { isOut, keepsUp, pullTo } from '../cars/escape/crawl';
import { downFromSaddle, offSaddle, outOfWreck, throughDoor } from '../cars/escape/helped-route';
import { isFlipped } from '../cars/escape/openings';
import type { CrawlPath, CrawlRecord, Exit, OffSaddle } from '../cars/escape/records';
import { takeOver } from '../cars/escape/take-over';
import { holdDown } from './drill';

const PACE = 1.1; // m/s
const TUGS = 0.4; // of that, while he is stuck
const LONGEST = 4; // s

export interface Pulling {
  readonly s: Human;
  readonly car: Car;
  readonly door: DoorState | null; // none on a motorbike
  readonly sg: 1 | -1; // the side of that: 1 its left one
  readonly mv: CrawlRecord;
  readonly pull: PullOut;
}

export function takeHold(s: Human, car: Car, door: DoorState | null, pace = PACE): Pulling {
  takeOver(car, s);
  const from = rootOf(s, new Vector3()).applyMatrix4(car.inv);
  const exit = door ? ({ k: 'door', st: door } as const) : offSaddle(car, from.z);
  const path = wayOut(car, exit, from);
  const mv = { path, exit, T: path.long / pace, t: 0, age: 0, cutWin: -1, cut: false };
  const sg = exit.k === 'door' ? exit.st.d.sg : exit.sg;
  const pulls: Pulling = { s, car, door, sg, mv, pull: { x: 0, y: 0, z: 0, carries: door ? 1 : 3 } };
  draw(pulls, 0); // at once: nothing else holds him on a saddle
  return pulls;
}

function wayOut(car: Car, exit: Extract<Exit, { k: 'door' }> | OffSaddle, from: Vector3): CrawlPath {
  if (exit.k === 'saddle') return downFromSaddle(car, exit, from);
  return isFlipped(car) ? outOfWreck(car, exit, from) : throughDoor(car, exit.st, from);
}

const LASTS = 0.2; // s: without hands that go on he falls back

function draw(p: Pulling, u: number): void {
  p.pull.until = p.s.time + LASTS;
  pullTo(p.car, p.s, p, u);
}

/** Once a frame. True: he lies outside. */
export function drawOut(p: Pulling, dt: number): boolean {
  const { s, car, door, mv } = p;
  holdDown(s, 0.5);
  mv.age += dt;
  const out = isOut(car, s, p);
  s.rag.rideOut = null; // the walls of the cabin hold whatever hangs out; the colliders know no openings
  mv.t += out || keepsUp(car, s, mv) ? dt : TUGS * dt;
  const u = Math.min(1, mv.t / mv.T);
  if (!(out && u === 1) && mv.age < LONGEST) {
    draw(p, u);
    return false;
  }
  letGo(p);
  if (!out) car.forceOut(s, door);
  holdDown(s, 3);
  s.rag.wake();
  return true;
}

/** Wherever he is by now. */
export function letGo({ s, car, pull }: Pulling): void {
  if (s.extractPull === pull) s.extractPull = null;
  s.rag.rideOut = s.rag.rideGap = null;
  const k = car.aboard.indexOf(s);
  if (k >= 0) car._unboard(k);
}
