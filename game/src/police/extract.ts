// extract.ts: an officer opens a car's door and pulls out who sits there, dead or alive.

import { Vector3 } from 'three';
import { chestOf } from '../body/creature/points';
import type { Human } from '../body/human/human';
import type { Brain } from '../body/mind/brain';
import type { Car } from '../cars/car';
import type { DoorState } from '../cars/doors/door-state';
import { takeOver } from '../cars/escape/take-over';
import { flat } from '../core/maths';
import { lookAt, stand, turnTo } from '../factions/goals';
import { lowReady } from '../weapons/carried/holding';
import { aimAt, hold, holdDown, shout, take } from './drill';
import type { CopState } from './officer';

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
  if (take(cop, 'extract', s) || !cop.door) {
    cop.door = car._exitDoor(sl);
    cop.tries = cop.pullT = 0;
  }
  const { door } = cop;
  if (!door) return;
  hold(h, cop, 'glock');
  chestOf(s, chest);
  const { root } = h.loco;
  besideDoor(car, door);
  const d = flat(spot.x - root.x, spot.z - root.z);
  if (d > 0.55) {
    cop.jobT = 0;
    goToDoor(h, b, s, d > 5 ? Math.min(vmax, 3.4) : 1.6);
    return;
  }
  stand(h);
  turnTo(h, chest);
  lookAt(h, chest);
  if (isOpen(cop, door)) pullOut(h, cop, car, door, s, dt);
  else {
    if (door.latched) pull(cop, car, door, dt);
    lowReady(h, chest);
  }
  keepOpening(car, door);
  shout(h, cop, dt, null);
}

/** Clear of the door's leaf, which swings ahead. */
function besideDoor(car: Car, door: DoorState): void {
  car.outsideSpot(door, spot);
  spot.x += 0.45 * (Math.sign(spot.x) || door.d.sg);
  spot.z -= 0.5;
  spot.applyMatrix4(car.mat).setY(0);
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
  if (car.toggleDoor(door, true, PULL) && !jammed) return;
  cop.tries++;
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

function pullOut(h: Human, cop: CopState, car: Car, door: DoorState, s: Human, dt: number): void {
  const { loco, game } = h;
  loco.armMode[0] = 'hold'; // the hand on his collar
  loco.armTarget[0].copy(chest);
  loco.armMode[1] = 'swing';
  cop.jobT += dt;
  if (cop.jobT < REACHES_IN) return;
  takeOver(car, s);
  car.forceOut(s, door);
  s.rag.wake();
  holdDown(s, 3);
  cop.door = null;
  take(cop, 'secure', s);
  cop.jobT = 0;
  shout(h, cop, dt, 'staydown', 6);
  game.scenario?.onExtracted?.(s, h);
}
