// chest-camera.ts: a camera worn on the chest that follows the body with inertia, and a gun that aims freely
// in front of it. Off in ordinary play.

import { MathUtils } from 'three';
import type { Input } from '../core/input';
import { clamp, springSteps, wrapPi } from '../core/maths';
import { S } from '../core/settings';
import type { Player } from './player';
import type { Motion } from './view';

const BELOW_EYE = 0.26; // m
const AHEAD = 0.14; // m
const CROUCHED = 0.86; // m
const REACH_YAW = 0.3; // rad that the gun turns before the body does
const REACH_PITCH = 0.2;
const GUN_LAG = 0.55; // share of the body's turn by which the gun stays behind

/** The mouse moves the gun; the body turns once the gun is at the edge. `sens` in rad per mouse count. */
export function freeAim(P: Player, dt: number, { mouse }: Input, sens: number): void {
  const hip = 1 - P.adsBlend;
  const yaw = P.aimYaw - mouse.dx * sens;
  const pitch = P.aimPitch - mouse.dy * sens;
  P.aimYaw = clamp(yaw, -REACH_YAW * hip, REACH_YAW * hip);
  P.aimPitch = clamp(pitch, -REACH_PITCH * hip, REACH_PITCH * hip);
  P.yaw += yaw - P.aimYaw;
  P.pitch = clamp(P.pitch + pitch - P.aimPitch, -1.5, 1.5);

  P.aimVYaw -= GUN_LAG * (P.yaw - (P._lastYaw ?? P.yaw));
  P.aimVPitch -= GUN_LAG * (P.pitch - (P._lastPitch ?? P.pitch));
  P._lastYaw = P.yaw;
  P._lastPitch = P.pitch;

  const steps = springSteps(dt);
  for (let i = 0; i < steps; i++) swingGun(P, dt / steps);
}

function swingGun(P: Player, h: number): void {
  P.aimVYawV += ((P.aimYaw - P.aimVYaw) * 120 - P.aimVYawV * 11) * h;
  P.aimVPitchV += ((P.aimPitch - P.aimVPitch) * 120 - P.aimVPitchV * 11) * h;
  P.aimVYaw += P.aimVYawV * h;
  P.aimVPitch += P.aimVPitchV * h;
}

export function placeOnChest(P: Player, dt: number, { amp, shake, shakeP, shakeY, feet }: Motion): void {
  const yaw = followBody(P, dt);
  const carried = MathUtils.lerp(S.player.eyeHeight - BELOW_EYE, CROUCHED, P.crouch) * S.debug.playerSize;
  const height = Math.min(P._cap - 0.1, carried);
  const swing = Math.abs(Math.sin(P.bobT));
  const jolt = swing ** 6 * 0.5 * amp; // of a foot coming down
  P.camera.position.set(
    P.position.x - AHEAD * Math.sin(P.yaw) + 0.7 * amp * Math.cos(P.bobT),
    feet + height - 1.2 * amp * swing - jolt,
    P.position.z - AHEAD * Math.cos(P.yaw),
  );
  P.camera.rotation.set(
    P.camPitch + 1.4 * P.punchPitch + 0.07 * shakeP + 0.6 * jolt,
    yaw + 1.4 * P.punchYaw + 0.07 * shakeY,
    0.03 * shake + 0.25 * amp * Math.cos(P.bobT),
    'YXZ',
  );
}

/** An under-damped spring from the body's direction to the camera's; the chest tilts less than the head. */
function followBody(P: Player, dt: number): number {
  if (P.camYaw === null) {
    P.camYaw = P.yaw;
    P.camPitch = P.pitch;
    P.camYawV = P.camPitchV = 0;
  }
  const steps = springSteps(dt);
  const h = dt / steps;
  for (let i = 0; i < steps; i++) {
    P.camYawV += (150 * wrapPi(P.yaw - P.camYaw) - 15 * P.camYawV) * h;
    P.camPitchV += (150 * (0.85 * P.pitch - P.camPitch) - 15 * P.camPitchV) * h;
    P.camPitch += P.camPitchV * h;
    P.camYaw += P.camYawV * h;
  }
  return P.camYaw;
}
