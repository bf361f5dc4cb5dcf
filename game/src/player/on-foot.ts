// on-foot.ts: a frame of the player on their own feet: look, lean, pace, and the way that fits the place:
// ladder, climb, flight, water or ground.

import { MathUtils, Vector3 } from 'three';
import type { Input } from '../core/input';
import { approach, clamp, smooth, smoothstep, wrapPi } from '../core/maths';
import { S } from '../core/settings';
import { holdInside } from '../world/bounds';
import { STEP } from '../world/floor';
import { staysPut } from './at-rest';
import type { Bystander } from './bystanders';
import { freeAim } from './chest-camera';
import { advanceClimb } from './climb-move';
import { meetPeople, radiusOf } from './collision';
import { ahead, aside } from './keys';
import type { LookRequest, Player } from './player';
import { swim } from './swimming';

const { damp } = MathUtils;

const MAX_PITCH = 1.5; // rad
const AIM_PACE = 0.6; // x of the walking speed, down the sights
const WADE_DRAG = 0.55; // share of the walking speed lost in water up to the neck
const FLY = 2; // x of the speed on foot, without collision
const MIN_GRAVITY = 0.03; // x, or a jump would never end
const MOST_PARTS = 64; // of one frame's move

const NOBODY: readonly Bystander[] = [];
const wish = new Vector3(); // unit direction that the movement keys ask for, or zero

export function onFoot(P: Player, dt: number, input: Input, humans: readonly Bystander[]): void {
  look(P, dt, input);
  lean(P, dt, input);
  if (P.lookTo) turnAsAsked(P, P.lookTo, dt, input);
  readKeys(P, input);
  const crouching = input.down('KeyC') || P._lowCeil;
  const speed = pace(P, dt, input, crouching);
  move(P, dt, input, humans, speed, crouching);
  if (!S.debug.noClip) holdInside(P.position, P.world);
  P.speed2D = Math.hypot(P.velocity.x, P.velocity.z);
  P.syncCamera(dt);
}

function move(
  P: Player,
  dt: number,
  input: Input,
  humans: readonly Bystander[],
  speed: number,
  crouching: boolean,
): void {
  const { noClip } = S.debug;
  if (noClip) fly(P, dt, input, speed, crouching);
  else if (P._climb) advanceClimb(P, P._climb, dt);
  else if (P._ladderGrab(input)) P._ladderStep(dt, input);
  else if (P._swimming()) swim(P, dt, input, wish, crouching);
  else walk(P, dt, input, speed, humans);
}

// ---- the head

function look(P: Player, dt: number, input: Input): void {
  const sens = sensitivity(P);
  if (P.bodycam) {
    freeAim(P, dt, input, sens);
    return;
  }
  P.yaw -= input.mouse.dx * sens;
  P.pitch = clamp(P.pitch - input.mouse.dy * sens, -MAX_PITCH, MAX_PITCH);
  P.aimYaw = P.aimPitch = P.aimVYaw = P.aimVPitch = 0;
}

/** Slower while aiming. A magnification counts only once the eye is at the glass, that of a lens by half. */
function sensitivity(P: Player): number {
  const zoom = P.scopeZoom > 1 ? P.scopeZoom : 1 + (P.lensZoom - 1) * 0.5;
  const share = zoom > 1 ? smoothstep(0.8, 0.98, P.adsBlend) : 0;
  const divisor = Math.max(1, 0.85 * (1 + (zoom - 1) * share));
  return (S.player.sensitivity * (1 - 0.35 * P.adsBlend)) / divisor;
}

function lean(P: Player, dt: number, input: Input): void {
  const keys = P.ads ? Number(input.down('KeyE')) - Number(input.down('KeyQ')) : 0;
  const target = P._swim || P.onLadder ? 0 : keys || P.peekTouch;
  P.peekK = damp(P.peekK, target, 9, dt);
}

function turnAsAsked(P: Player, ask: LookRequest, dt: number, { mouse }: Input): void {
  ask.t += dt;
  if (mouse.dx || mouse.dy || ask.t > ask.delay + 1.6) {
    P.lookTo = null;
    return;
  }
  if (ask.t <= ask.delay) return;
  const away = Math.atan2(P.position.x - ask.x, P.position.z - ask.z) - P.yaw;
  P.yaw += wrapPi(away) * Math.min(1, 4 * dt);
  P.pitch += (-0.35 - P.pitch) * Math.min(1, 3 * dt);
}

// ---- the feet

function readKeys(P: Player, input: Input): void {
  const fwd = ahead(input);
  const right = aside(input);
  const sin = Math.sin(P.yaw);
  const cos = Math.cos(P.yaw);
  wish.set(cos * right - sin * fwd, 0, -sin * right - cos * fwd).normalize();
}

/** Crouch and sprint; returns the speed in m/s that they allow. */
function pace(P: Player, dt: number, input: Input, crouching: boolean): number {
  const { crouchSpeed, sprintSpeed, walkSpeed } = S.player;
  P.crouch = damp(P.crouch, crouching ? 1 : 0, 12, dt);
  P.sprinting = input.down('ShiftLeft') && input.down('KeyW') && !crouching && !P.ads;
  P._sprintT = damp(P._sprintT, P.sprinting ? 1 : 0, 5, dt);
  P.sprintK = smooth(P._sprintT);

  const walking = walkSpeed * (P.ads ? AIM_PACE : 1) * (1 - WADE_DRAG * P._wade());
  return (crouching ? crouchSpeed : P.sprinting ? sprintSpeed : walking) * S.debug.playerSpeed;
}

function walk(P: Player, dt: number, input: Input, speed: number, humans: readonly Bystander[]): void {
  if (P.onGround && !P.noJump && input.justPressed('Space')) {
    P.velocity.y = S.player.jumpSpeed * Math.sqrt(S.debug.playerSize * S.debug.jumpBonus);
    P.onGround = false;
  }
  if (wish.x === 0 && wish.z === 0 && staysPut(P)) {
    P._dt = dt;
    meetPeople(P, humans);
    return;
  }
  const parts = partsOfMove(P, speed, dt);
  P._dt = dt / parts;
  for (let part = 1; part <= parts; part++) {
    moveOn(P, speed, P._dt);
    P._collide(part < parts ? NOBODY : humans);
  }
}

/** One for every ordinary frame. A long fall or a raised speed would else skip over a floor or a wall. */
function partsOfMove(P: Player, speed: number, dt: number): number {
  const { velocity: v } = P;
  const across = (Math.max(speed, Math.hypot(v.x, v.z)) * dt) / radiusOf(P);
  const down = ((S.player.gravity * dt - v.y) * dt) / STEP;
  return clamp(Math.ceil(Math.max(across, down)), 1, MOST_PARTS);
}

/**
 * Moves by the mean of the speeds before and after. With the new speed alone a jump at 20 frames/s rose 10 cm
 * higher than one at 144.
 */
function moveOn({ position: p, velocity: v, onGround }: Player, speed: number, dt: number): void {
  const { accel, airAccel, gravity } = S.player;
  const k = approach(onGround ? accel : airAccel, dt);
  p.addScaledVector(v, dt / 2);
  v.x += (wish.x * speed - v.x) * k;
  v.z += (wish.z * speed - v.z) * k;
  v.y -= gravity * Math.max(MIN_GRAVITY, S.debug.gravity) * dt;
  p.addScaledVector(v, dt / 2);
}

/** Flight through walls. */
function fly(P: Player, dt: number, input: Input, speed: number, crouching: boolean): void {
  const v = P.velocity.copy(wish);
  if (v.x || v.z) v.y = Math.sin(P.pitch) * ahead(input);
  v.y += Number(input.down('Space')) - Number(crouching);
  v.multiplyScalar(FLY * speed);
  P.position.addScaledVector(v, dt);
  P.onGround = P._lowCeil = P._swim = false;
  P._prevHead = null;
  P.letGo(); // or a ladder held before would take the player back afterwards
}
