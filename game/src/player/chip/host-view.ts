// host-view.ts: the world through somebody else's eyes, or from behind them.

import { type PerspectiveCamera, Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { drawnPose } from '../../body/creature/drawn-shape';
import { chestOf, headOf, rootOf } from '../../body/creature/points';
import { P } from '../../body/skeleton/particles';
import type { Input } from '../../core/input';
import { approach, clamp, flat, wrapPi } from '../../core/maths';
import { S } from '../../core/settings';
import type { Game } from '../../game';

/**
 * What one view keeps from frame to frame. It outlives a host: `enterHost` sets it anew for the
 * next one.
 */
export class HostView {
  yaw = 0; // rad
  pitch = -0.1;
  hitT = 0; // s of red left
  readonly eyeR = new Vector3(); // of the eye, seen from the chest
  eyeOK = false; // that is known
  lastHit = -1; // s, of the host's own time
  shake = 0;
}

export function enterHost(view: HostView, c: Creature): void {
  const heading = c.loco?.heading ?? 0;
  // A body with heading 0 faces +z but a camera with yaw 0 looks along -z, hence the half turn
  // between them.
  view.yaw = Math.atan2(-Math.sin(heading), -Math.cos(heading));
  view.pitch = -0.08;
  view.eyeOK = false;
  // Taken over as already seen, or a blow from before the takeover would flash red at once.
  view.lastHit = c.lastHitT;
  view.hitT = view.shake = 0;
}

export function lookAround(view: HostView, { mouse }: Input): void {
  const k = S.player.sensitivity;
  view.yaw -= mouse.dx * k;
  view.pitch = clamp(view.pitch - mouse.dy * k, -1.45, 1.4);
}

// ---- which way the body faces

const front = new Vector3();
/**
 * Also a result: `torsoFront` leaves a human's spine here, from pelvis to neck, and `limitNeck`
 * reads it. For animals it isn't set.
 */
const up = new Vector3();
const a = new Vector3();

/** Out of the chest; up for who lies on the back. False for a body without one. */
function torsoFront(c: Creature): boolean {
  const { def } = c;
  const x = drawnPose(c);
  if (def.kind === 'human') {
    // `front` only serves as scratch for both subtractions; the cross product of shoulder line and
    // spine then overwrites it.
    a.fromArray(x, 3 * P.SHO_L).sub(front.fromArray(x, 3 * P.SHO_R));
    up.fromArray(x, 3 * P.NECK).sub(front.fromArray(x, 3 * P.PELVIS));
    front.crossVectors(a, up);
  } else chestOf(c, front, x).sub(rootOf(c, a, x));
  if (front.length() <= 1e-4) return false;
  front.normalize();
  return true;
}

const NECK = { human: 1.45, animal: 1.22 }; // rad either way

export function limitNeck(view: HostView, c: Creature): void {
  if (!torsoFront(c)) return;
  const human = c.def.kind === 'human';
  let { x, z } = front;
  // Keeps a heading for who bends or lies. Bent over towards +z, the chest points down (y = -1)
  // and the spine along +z, so z gains 1 and the heading is still +z.
  if (human) {
    const long = flat(up.x, up.z) || 1;
    x -= (front.y * up.x) / long;
    z -= (front.y * up.z) / long;
  }
  if (x * x + z * z < 1e-6) return;
  const body = Math.atan2(-x, -z);
  const most = human ? NECK.human : NECK.animal;
  const off = wrapPi(view.yaw - body);
  // A human's view 2 rad off the chest comes back to 1.45 rad. The yaw itself is changed, so mouse
  // travel beyond the limit isn't stored up.
  if (Math.abs(off) > most) view.yaw = body + Math.sign(off) * most;
}

// ---- the camera

const eye = new Vector3();
const chest = new Vector3();
const way = new Vector3();
const normal = new Vector3();

export function placeCamera(
  view: HostView,
  { camera, player, world }: Game,
  c: Creature,
  third: boolean,
  dt: number,
): void {
  fitField(camera);
  c.fpHide = !third;
  findEye(c, third);
  chestOf(c, chest, drawnPose(c));
  // Works in place: from here on `eye` holds the offset from the chest, no longer a place in the
  // world.
  const rel = eye.sub(chest);
  // Only the offset is smoothed, so the camera doesn't trail behind a moving body. A new host, or
  // a jump of more than 1.5 m, is taken over at once.
  if (!view.eyeOK || view.eyeR.distanceTo(rel) > 1.5) view.eyeR.copy(rel);
  else view.eyeR.lerp(rel, approach(28, dt));
  view.eyeOK = true;
  feelBlows(view, c, dt);
  const s = view.shake * S.fx.screenShake;
  const now = performance.now() / 1000;
  camera.rotation.set(
    view.pitch + 0.04 * s * Math.sin(47 * now),
    view.yaw + 0.04 * s * Math.sin(61 * now),
    0.02 * s * Math.sin(33 * now),
    'YXZ',
  );
  if (third) {
    const human = c.def.kind === 'human';
    const most = human ? 2.4 : c.def.kind.endsWith('_s') ? 1.8 : 3.4;
    chest.y += human ? 0.45 : 0.6;
    // A camera looks along its own -z, so +z leads backwards, away from what it sees.
    way.set(0, 0, 1).applyQuaternion(camera.quaternion);
    const wall = world.raycast(chest.x, chest.y, chest.z, way.x, way.y, way.z, most, normal);
    // Stops 0.25 m short of a wall, but stays at least 0.3 m from the raised chest point: a wall
    // at 1.2 m gives 0.95 m, one at 0.4 m gives 0.3 m.
    camera.position.copy(chest).addScaledVector(way, Math.max(0.3, Math.min(most, wall - 0.25)));
  } else camera.position.copy(chest).add(view.eyeR);
  camera.updateMatrixWorld();
  player.eyePos.copy(camera.position);
}

/** A scope or a weapon's zoom stays with the player's own eyes. */
export function fitField(camera: PerspectiveCamera): void {
  if (Math.abs(camera.fov - S.player.fov) <= 0.01) return;
  camera.fov = S.player.fov;
  camera.updateProjectionMatrix();
}

/** Between the eyes, and in first person a little before the face: nobody sees the inside of a head. */
function findEye(c: Creature, third: boolean): void {
  const { def } = c;
  const x = drawnPose(c);
  const human = def.kind === 'human';
  const mouth = def.MOUTH ?? def.HEAD;
  eye.fromArray(x, 3 * mouth);
  way.subVectors(eye, headOf(c, a, x)).normalize();
  if (human && !third) eye.addScaledVector(way, -0.02);
  eye.y += human ? 0.03 : 0.05;
  if (third || !torsoFront(c)) return;
  const level = flat(front.x, front.z);
  if (level <= 1e-3) return;
  // The push fades as the chest tips up or down: whole up to a slope of 0.35, half at 0.6, none
  // from 0.85 on.
  const push = (human ? 0.06 : 0.05) * Math.max(0, 1 - 2 * Math.max(0, Math.abs(front.y) - 0.35));
  eye.x += (push * front.x) / level;
  eye.z += (push * front.z) / level;
}

function feelBlows(view: HostView, { lastHitT }: Creature, dt: number): void {
  // Any change of the time counts as a new blow; several between two frames count as one.
  if (lastHitT !== view.lastHit) {
    view.lastHit = lastHitT;
    view.hitT = 0.25;
    // Blows in quick succession add up to 1.5 at most. The decay is exponential in dt, so it
    // doesn't depend on the frame rate.
    view.shake = Math.min(1.5, view.shake + 0.8);
  }
  view.hitT = Math.max(0, view.hitT - dt);
  view.shake *= Math.exp(-6 * dt);
}
