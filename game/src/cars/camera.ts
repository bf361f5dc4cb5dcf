// camera.ts: what a driver sees: the road from the seat, or the car from behind.

import { type PerspectiveCamera, Quaternion, Vector3 } from 'three';
import { approach, clamp, springSteps, wrapPi } from '../core/maths';
import type { Player } from '../player/player';
import type { Car } from './car';

/** Whoever looks: the player, or somebody who steers a car from afar. */
export type Look = Pick<Player, 'yaw' | 'pitch' | '_idleLook' | '_fpHd' | 'punchPitch' | 'punchPitchVel'>;

const NECK = 2.6; // rad to either side
const KICK_PULL = 160; // 1/s2
const KICK_DRAG = 18; // 1/s

const BEHIND_PITCH = -0.18; // rad
const RESTS = 1.2; // s without a move of the mouse, after which the view returns behind the car
const RAISED = 0.6; // m
const LOWEST = 0.4; // m over the car's base
const GAP = 0.3; // m between the camera and a wall
const RETURNS = 9; // m/s to its place when no wall is in its way any more

/** Where the equipment's menu looks from, rad about the car and up. */
const PARTS = { front: { yaw: 0, pitch: -0.2 }, wheel: { yaw: 0.95, pitch: -0.08 } } as const;
const PART_TIME = 1; // s in which the view turns there; afterwards the player looks around

const UP = new Vector3(0, 1, 0);
const target = new Vector3();
const wanted = new Vector3();
const normal = new Vector3();
const turn = new Quaternion();

/** Whoever looks from behind now begins at full distance, not where a wall held the camera the last time. */
export function takeView(car: Car): void {
  car._camAway = Number.POSITIVE_INFINITY;
}

export function placeCamera(car: Car, camera: PerspectiveCamera, look: Look, dt: number): void {
  if (car.fp && !car.modCam) fromSeat(car, camera, look, dt);
  else fromBehind(car, camera, look, dt);
  car._modCamWas = car.modCam;
}

// ---- the driver's eyes

function fromSeat(car: Car, camera: PerspectiveCamera, look: Look, dt: number): void {
  const { rheading, body, spec } = car;
  car._modCamT = 0;
  takeView(car);
  look.yaw += rheading - (look._fpHd ?? rheading); // the view turns with the car
  look._fpHd = rheading;
  const aside = clamp(wrapPi(look.yaw - rheading - Math.PI), -NECK, NECK);
  look.yaw = rheading + Math.PI + aside;
  body.updateWorldMatrix(true, false);
  camera.position.set(...spec.eye).applyMatrix4(body.matrixWorld);
  body.getWorldQuaternion(camera.quaternion).multiply(turn.setFromAxisAngle(UP, aside + Math.PI));
  settleKick(look, dt);
  camera.rotateX(look.pitch + look.punchPitch);
}

/** The same spring as on foot. */
function settleKick(look: Look, dt: number): void {
  const steps = springSteps(dt);
  const h = dt / steps;
  for (let i = 0; i < steps; i++) {
    look.punchPitchVel += (-KICK_PULL * look.punchPitch - KICK_DRAG * look.punchPitchVel) * h;
    look.punchPitch += look.punchPitchVel * h;
  }
}

// ---- from behind

function fromBehind(car: Car, camera: PerspectiveCamera, look: Look, dt: number): void {
  const { rpos, pos, spec, game } = car;
  look._fpHd = null;
  look._idleLook += dt;
  showParts(car, look, dt);
  if (look._idleLook > RESTS) {
    turnTo(look, car.rheading + Math.PI, BEHIND_PITCH, approach(2.5, dt), approach(2, dt));
  }
  target.copy(rpos).setY(rpos.y + spec.camH);
  const level = Math.cos(look.pitch) * spec.camDist;
  wanted.set(
    Math.sin(look.yaw) * level,
    RAISED - Math.sin(look.pitch) * spec.camDist,
    Math.cos(look.yaw) * level,
  );
  wanted.add(target);
  wanted.y = Math.max(wanted.y, pos.y + LOWEST);
  const { x, y, z } = wanted.sub(target);
  const far = wanted.length();
  const wall = game.world.raycast(target.x, target.y, target.z, x / far, y / far, z / far, far, normal);
  const free = wall < far ? Math.max(GAP, wall - GAP) : far;
  const away = Math.min(free, car._camAway + RETURNS * dt);
  car._camAway = away === far ? Number.POSITIVE_INFINITY : away;
  camera.position.copy(target).addScaledVector(wanted, away / far);
  camera.lookAt(target);
}

/** While the player chooses equipment, the camera shows where it goes. */
function showParts(car: Car, look: Look, dt: number): void {
  const { modCam, modOpen, rheading } = car;
  if (modCam) {
    car._modCamT += dt;
    const { yaw, pitch } = PARTS[modCam];
    if (car._modCamT < PART_TIME) turnTo(look, rheading + yaw, pitch, approach(5, dt), approach(4, dt));
    look._idleLook = 0;
  } else {
    car._modCamT = 0;
    if (modOpen) look._idleLook = 0;
    else if (car._modCamWas) look._idleLook = 2; // back at once
  }
}

function turnTo(look: Look, yaw: number, pitch: number, yawK: number, pitchK: number): void {
  look.yaw += wrapPi(yaw - look.yaw) * yawK;
  look.pitch += (pitch - look.pitch) * pitchK;
}
