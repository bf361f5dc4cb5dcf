// extract.ts: an officer opens a car's door and pulls out who sits there, dead or alive; or he pulls him off a motorbike.

import { Vector3 } from 'three';
import { chestOf } from '../body/creature/points';
import { layHand, leanTo } from '../body/human/handwork';
import type { Human } from '../body/human/human';
import { canWork } from '../body/mind/beside-body';
import type { Brain } from '../body/mind/brain';
import { standOutsideCar } from '../body/mind/obstacles';
import { P } from '../body/skeleton/particles';
import type { Car } from '../cars/car';
import type { DoorState } from '../cars/doors/door-state';
import { offSaddle } from '../cars/escape/helped-route';
import { clamp01, flat } from '../core/maths';
import { lookAt, stand, turnTo } from '../factions/goals';
import { lowReady } from '../weapons/carried/holding';
import { aimAt, hold, holster, shout, take } from './drill';
import type { CopState } from './officer';
import { drawOut, letGo, type Pulling, takeHold } from './pull-out';

const PULL = 600; // N
const EVERY = 0.6; // s
const TRIES = 3;
const WIDE = 0.6; // rad through which one gets somebody out
const REACHES_IN = 1; // s

const spot = new Vector3();
const chest = new Vector3();

export function extract(h: Human, cop: CopState, b: Brain, s: Human, dt: number, vmax: number): void {
  const { ride } = s;
  if (!ride) return;
  const { car, sl } = ride;
  chestOf(s, chest);
  if (take(cop, 'extract', s) || !cop.door) {
    cop.door = clearDoor(car, s, car._exitDoor(sl));
    cop.tries = cop.pullT = 0;
  }
  const { door } = cop;
  const { root } = h.loco;
  if (door) besideDoor(car, door);
  else besideSaddle(car, sl.z);
  const d = flat(spot.x - root.x, spot.z - root.z);
  if (d > 0.55) {
    cop.jobT = 0;
    hold(h, cop, 'glock');
    goToDoor(h, b, s, d > 5 ? Math.min(vmax, 3.4) : 1.6);
    return;
  }
  stand(h);
  turnTo(h, chest);
  lookAt(h, chest);
  if (!door || isOpen(cop, door)) pullOut(h, cop, car, s, dt);
  else {
    hold(h, cop, 'glock');
    if (door.latched) pull(cop, car, door, dt);
    lowReady(h, chest);
  }
  if (door) keepOpening(car, door);
  shout(h, cop, dt, null);
}

/** `own`, or another where no wall stands beside the car. */
function clearDoor(car: Car, s: Human, own: DoorState | null): DoorState | null {
  const isClear = (st: DoorState) => {
    besideDoor(car, st);
    return canWork(s, chest, spot);
  };
  if (!own || isClear(own)) return own;
  return car.doorSt.find((st) => st.d.handle && !car.doorJammed(st) && isClear(st)) ?? own;
}

const BODY = 0.4; // m

/** Clear of the door's leaf, which swings ahead. */
function besideDoor(car: Car, door: DoorState): void {
  car.outsideSpot(door, spot);
  spot.x += 0.45 * (Math.sign(spot.x) || door.d.sg);
  spot.z -= 0.5;
  spot.applyMatrix4(car.mat).setY(0);
  standOutsideCar(car.game, spot.x, spot.z, BODY, spot); // a wreck may lie over it
}

/** `z`: m ahead of the bike's middle. */
function besideSaddle(car: Car, z: number): void {
  const { sg } = offSaddle(car, z);
  spot
    .set(sg * (car.spec.wid / 2 + ARMS), 0, z)
    .applyMatrix4(car.mat)
    .setY(0);
}

/** Sideways, never with his back to who might still shoot. */
function goToDoor(h: Human, b: Brain, s: Human, speed: number): void {
  const { root } = h.loco;
  const watches = flat(chest.x - root.x, chest.z - root.z) < 5 && s.alive && s.phys.conscious > 0.5;
  if (watches) aimAt(h, chest);
  else lowReady(h, spot);
  b._steer(spot, speed, 0.4);
}

const isOpen = ({ tries }: CopState, { off, a }: DoorState): boolean =>
  off !== null || a > WIDE || tries >= TRIES;

function pull(cop: CopState, car: Car, door: DoorState, dt: number): void {
  cop.pullT -= dt;
  if (cop.pullT > 0) return;
  cop.pullT = EVERY;
  const jammed = car.doorJammed(door); // which it answers as if it had opened
  cop.tries++; // it may fall shut again, or lie on the ground
  if (car.toggleDoor(door, true, PULL) && !jammed) return;
  if (cop.tries < TRIES) cop.door = otherDoor(car, door) ?? door;
}

const otherDoor = (car: Car, door: DoorState): DoorState | undefined =>
  car.doorSt.find((st) => st !== door && st.d.sg === door.d.sg && st.d.handle && !car.doorJammed(st));

/** A door that something stops is pushed on. */
function keepOpening(car: Car, door: DoorState): void {
  if (door.off || door.latched || door.a > door.d.max - 0.05) return;
  if (car.cabWet && car.doorPushNeed(door) > PULL) return;
  door.target = door.d.max;
}

function pullOut(h: Human, cop: CopState, car: Car, s: Human, dt: number): void {
  holster(h);
  h.loco.leanF = leanTo(h.loco, chest, 0);
  for (const hand of [0, 1] as const) layHand(h, hand, chest, UP);
  cop.jobT += dt;
  if (cop.jobT >= REACHES_IN) cop.pulls = takeHold(s, car, cop.door);
}

const UP = new Vector3(0, 1, 0);

// ---- with his hands under the arms

const ARMS = 0.6; // m from the other's chest
const ASIDE = 0.2; // m to the rear of it: out of his way
const BACKS = 4; // 1/s

/** Backwards from the car, until the man lies there. */
export function bringOut(h: Human, cop: CopState, pulls: Pulling, dt: number): void {
  const { s, car, door, sg } = pulls;
  const { loco, want } = h;
  cop.task = 'extract';
  spot.copy(chestOf(s, chest)).applyMatrix4(car.inv);
  spot.x = sg * Math.max(car.spec.wid / 2 + ARMS, Math.abs(spot.x) + ARMS);
  spot.z -= ASIDE;
  spot.applyMatrix4(car.mat);
  want.set(BACKS * (spot.x - loco.root.x), 0, BACKS * (spot.z - loco.root.z)).clampLength(0, 2.4);
  turnTo(h, chest);
  lookAt(h, chest);
  loco.crouch = clamp01((1 - (chest.y - loco.root.y)) / 0.7) * 0.6;
  loco.leanF = leanTo(loco, chest, 0);
  for (const side of [0, 1] as const) layHand(h, side, at.fromArray(s.rag.x, 3 * (P.SHO_R - side)), UP);
  if (door) keepOpening(car, door);
  if (!drawOut(pulls, dt)) return;
  cop.pulls = cop.door = null;
  take(cop, 'secure', s);
  cop.jobT = 0;
  shout(h, cop, dt, 'staydown', 6);
  h.game.scenario?.onExtracted?.(s, h);
}

export function letGoOf(cop: CopState): void {
  if (cop.pulls) letGo(cop.pulls);
  cop.pulls = null;
}

const at = new Vector3();
