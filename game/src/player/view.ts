// view.ts: from the player's state to the camera's pose: bob, recoil, shake, lean, aim and zoom.

import { Euler, MathUtils, type PerspectiveCamera, type Quaternion, Vector3 } from 'three';
import { clamp, FRACTION, smoothstep, springSteps, zoomedFov } from '../core/maths';
import { S } from '../core/settings';
import type { World } from '../world/world';
import { placeOnChest } from './chest-camera';
import type { Footing, Player } from './player';

const { damp, degToRad, lerp } = MathUtils;

const PEEK_X = 0.34; // m to the side
const PEEK_ROLL = 0.2; // rad
const PEEK_GAP = 0.14; // m that the eye stays short of a wall
const LEAST_GAP = 0.06; // m, while the eye still swings back from a wall
const PEEK_EASE = 25; // 1/s
const PEEK_HALVINGS = 9; // of the way out, to within 1 mm
const CROUCHED_EYE = 1.05; // m
const KICK = 26; // 1/s: recoil as the speed of the view's springs
const KICK_PULL = 160; // 1/s2, of those springs
const KICK_DRAG = 18; // 1/s
const KICK_KEPT = 0.3; // share of the climb that stays in the aim
const MOST_LAG = 0.6; // m of the eye behind feet that step up
const TELEPORT = 1.5; // m
const MOST_FLOAT = 0.12; // m of the eye above feet that step down
const DUCKS = 5; // m/s of the eye under a car's roof, and up again
const LOW_STEP = 0.3; // m: a stair. Whoever walks off something higher falls.

/** How strong the effects of this frame are, and where the eye's feet are: shared with the chest camera. */
export interface Motion {
  amp: number; // m, of the head's bob
  shake: number; // strength
  shakeP: number; // the same at this moment, up and down
  shakeY: number; // and to the sides
  feet: number; // m, height
}

const motion: Motion = {
  amp: FRACTION,
  shake: FRACTION,
  shakeP: FRACTION,
  shakeY: FRACTION,
  feet: FRACTION,
};
const side = new Vector3();
const normal = new Vector3();
const angles = new Euler(0, 0, 0, 'YXZ');

/** Height of the eye over the feet, m. */
export const eyeOver = ({ crouch, _cap }: Player): number =>
  Math.min(_cap, lerp(S.player.eyeHeight, CROUCHED_EYE, crouch) * S.debug.playerSize);

export function syncCamera(P: Player, dt: number): void {
  const { camera } = P;
  if (P.crane) {
    P.crane.camera(camera, P);
    setFov(camera, S.player.fov);
  } else if (P.vehicle) {
    P.vehicle.camera(camera, P, dt);
    setFov(camera, S.player.fov);
  } else {
    settleKicks(P, dt);
    advanceBob(P, dt);
    followFeet(P, dt);
    duck(P, dt);
    measureMotion(P);
    if (P.bodycam) placeOnChest(P, dt, motion);
    else placeAtEye(P);
    leanOut(P, dt);
    if (P.punchBack > 0.0001) camera.translateZ(P.punchBack);
    setFov(camera, fieldOfView(P));
  }
  P.eyePos.copy(camera.position);
}

export function aimQuat(P: Player, out: Quaternion): Quaternion {
  if (!P.bodycam) return out.copy(P.camera.quaternion);
  angles.set(P.pitch + P.aimVPitch + P.punchPitch, P.yaw + P.aimVYaw + P.punchYaw, 0);
  return out.setFromEuler(angles);
}

export function addRecoil(P: Player, pitchDeg: number, yawDeg: number, back: number): void {
  const climb = degToRad(pitchDeg);
  P.punchPitchVel += climb * KICK;
  P.punchYawVel += degToRad(yawDeg) * KICK;
  P.punchBack += back;
  P.pitch = Math.min(P.pitch + climb * KICK_KEPT, Math.PI / 2 - 0.01);
}

function settleKicks(P: Player, dt: number): void {
  const steps = springSteps(dt);
  for (let i = 0; i < steps; i++) springBack(P, dt / steps);
  P.punchBack = damp(P.punchBack, 0, 14, dt);
  P.shake = damp(P.shake, 0, 7, dt);
  P.fovPunch = damp(P.fovPunch, 0, 11, dt);
}

function springBack(P: Player, h: number): void {
  P.punchPitchVel += (-KICK_PULL * P.punchPitch - KICK_DRAG * P.punchPitchVel) * h;
  P.punchPitch += P.punchPitchVel * h;
  P.punchYawVel += (-KICK_PULL * P.punchYaw - KICK_DRAG * P.punchYawVel) * h;
  P.punchYaw += P.punchYawVel * h;
}

/** A foot comes down whenever the bob passes its low point. */
function advanceBob(P: Player, dt: number): void {
  // Eased, or a wall in the way would knock the view, and every stair on the way down: each is a short fall.
  P.stride = damp(P.stride, P.onGround ? P.speedRatio : 0, 12, dt);
  const steps = Math.floor(P.bobT / Math.PI);
  P.bobT += dt * (7 + 7 * P.speedRatio);
  if (Math.floor(P.bobT / Math.PI) === steps) return;
  if (!P.onGround || P.speedRatio <= 0.15 || P._swim) return;
  P.onStep?.(P.sprinting, Math.min(1, 0.4 + 0.5 * P.speedRatio) * (1 - 0.55 * P.crouch));
}

/** Feet step up and down at once, and the eye moves after them. Jumps and falls carry it along. */
function followFeet(P: Player, dt: number): void {
  const feet = P.position.y;
  const moved = feet - P._feetY;
  const before = P._footing;
  P._feetY = feet;
  P._footing = footing(P);
  // A jump that nearly reaches a ledge ends with a step up.
  const carried = P._footing === 'falls' || (before === 'falls' && moved < 0) ? moved : 0;
  const eye = P._eyeY === null ? feet : P._eyeY + carried;
  if (dt === 0 || Math.abs(feet - eye) > TELEPORT) P._eyeY = feet;
  else P._eyeY = clamp(damp(eye, feet, 16, dt), feet - MOST_LAG, feet + MOST_FLOAT);
}

function footing({ onGround, velocity, position: p, world, _footing }: Player): Footing {
  if (onGround) return 'stands';
  if (_footing === 'falls' || velocity.y > 0) return 'falls';
  if (_footing === 'steps') return 'steps';
  return p.y - world.groundAt(p.x, p.z, p.y) < LOW_STEP ? 'steps' : 'falls';
}

/** Under the roof of a car, in the moment in which one gets in. */
function duck(P: Player, dt: number): void {
  const tall = S.player.eyeHeight * S.debug.playerSize;
  const most = Math.min(P.eyeCap, tall);
  P._cap =
    dt === 0 || P._cap === Number.POSITIVE_INFINITY
      ? most
      : clamp(most, P._cap - DUCKS * dt, P._cap + DUCKS * dt);
}

function measureMotion(P: Player): void {
  const worn = P.bodycam;
  motion.amp = S.player.bobAmount * 0.04 * P.stride * (1 - 0.8 * P.adsBlend) * (worn ? 1.7 : 1);
  motion.shake = P.shake * S.fx.screenShake * (worn ? 1.8 : 1);
  motion.shakeP = motion.shakeY = 0;
  motion.feet = (P._eyeY ?? P.position.y) + P.climbBob;
  if (motion.shake === 0) return;
  // Each the product of two waves that are never in step, so that no rhythm is felt
  const time = performance.now() / 1000;
  motion.shakeP = motion.shake * Math.sin(47 * time) * Math.sin(23.1 * time);
  motion.shakeY = motion.shake * Math.sin(61 * time) * Math.sin(17.3 * time);
}

function placeAtEye(P: Player): void {
  const { amp, shake, shakeP, shakeY, feet } = motion;
  P.camYaw = null;
  P.camera.position.set(
    P.position.x + 0.5 * amp * Math.cos(P.bobT),
    feet + eyeOver(P) - amp * Math.abs(Math.sin(P.bobT)),
    P.position.z,
  );
  P.camera.rotation.set(
    P.pitch + P.punchPitch + P.swayP + 0.05 * shakeP,
    P.yaw + P.punchYaw + P.swayY + 0.05 * shakeY,
    0.015 * shake,
    'YXZ',
  );
}

/** Sideways as far as a wall lets the eye, a little down, and tilted into the lean. */
function leanOut(P: Player, dt: number): void {
  const { camera, peekK, world } = P;
  if (Math.abs(peekK) < 0.001) {
    P._lean = 0;
    return;
  }
  const way = Math.sign(peekK);
  side.set(Math.cos(P.yaw) * way, 0, -Math.sin(P.yaw) * way);
  camera.position.y -= 0.05 * Math.abs(peekK);
  const out = roomToLean(world, camera.position, Math.abs(peekK) * PEEK_X, PEEK_GAP);
  const eased = dt === 0 ? out : damp(way * P._lean, out, PEEK_EASE, dt);
  const lean = Math.min(eased, roomToLean(world, camera.position, PEEK_X, LEAST_GAP));
  P._lean = way * lean;
  camera.position.addScaledVector(side, lean);
  camera.rotation.z -= PEEK_ROLL * peekK;
}

/**
 * How far the eye gets along `side` with `gap` m around it, at most `want` m. By a ray alone it jumped out by 19 cm as
 * soon as the player had walked past a corner, or rose over a ledge.
 */
function roomToLean(world: World, eye: Vector3, want: number, gap: number): number {
  const wall = world.raycast(eye.x, eye.y, eye.z, side.x, 0, side.z, want + gap, normal);
  let far = clamp(wall - gap, 0, want);
  if (hasRoom(world, eye, far, gap)) return far;
  let near = 0;
  for (let i = 0; i < PEEK_HALVINGS; i++) {
    const middle = (near + far) / 2;
    if (hasRoom(world, eye, middle, gap)) near = middle;
    else far = middle;
  }
  return near;
}

function hasRoom(world: World, { x, y, z }: Vector3, way: number, gap: number): boolean {
  return world.sphereDyn(x + side.x * way, y, z + side.z * way, gap - 0.001, normal) <= 0;
}

/** Vertical, in degrees. A scope's own field takes over in the last part of the aim. */
function fieldOfView(P: Player): number {
  const { fov: plain } = S.player;
  const base = P.bodycam ? 82 : plain;
  let fov = lerp(base, base * (P.bodycam ? 0.86 : 0.78), P.adsBlend);
  if (P.scopeZoom > 1) {
    fov = lerp(fov, zoomedFov(plain, P.scopeZoom), smoothstep(0.8, 0.98, P.adsBlend));
  }
  if (P.fovPunch > 0.01) fov += P.fovPunch * S.fx.screenShake * (fov / plain);
  return fov;
}

/** Degrees, vertical. */
export function setFov(camera: PerspectiveCamera, fov: number): void {
  if (Math.abs(camera.fov - fov) <= 0.01) return;
  camera.fov = fov;
  camera.updateProjectionMatrix();
}
