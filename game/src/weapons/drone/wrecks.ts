// wrecks.ts: what is left of a drone whose link has broken: it tumbles down and lies there.

import { Box3, Matrix4, type Object3D, Quaternion, Vector3 } from 'three';
import { pull } from '../../core/gravity';
import { approach } from '../../core/maths';
import { physicsTime } from '../../core/physics-time';
import { uniform } from '../../core/random';
import type { Game } from '../../game';
import { openWater } from '../../world/queries';
import { leaveMachine } from '../projectile-way';
import { castAtThings } from './contacts';
import type { DroneTool } from './drone';
import { disposeTree } from './models/dispose';
import { type DroneModel, droneModel } from './models/drone-model';

export interface Wreck {
  readonly o: DroneModel;
  readonly v: Vector3; // m/s
  readonly w: Vector3; // rad/s about its own axes
  readonly box: Box3; // m, its own
  rest: boolean;
  on: Object3D | null; // the vehicle, container or machine on which it rests,
  readonly place: Matrix4; // and its pose there
}

const MAX_WRECKS = 3;
const HOP = 0.8; // m/s up, at least
const LOWEST = -30; // m
const OFF = 0.02; // m over what it lies on
const RISES = 0.3; // m that what it lies on may have risen in a frame
const STILL = 0.25; // m2/s2
const SINKS = 0.6; // m/s
const LEVEL = 0.5; // upward part of a normal on which it can lie
const TOPPLES = 9; // 1/s: it ends on its feet or its back
const FLAT = 0.05; // rad
const THROWN = 3; // m/s by which what it lies on must slow down in a frame to throw it off

const next = new Vector3();
const up = new Vector3();
const under = new Vector3();
const ground = new Vector3(); // m/s of what it strikes
const normal = new Vector3();
const pose = new Matrix4();
const scale = new Vector3();
const turn = new Quaternion();
const axis = new Vector3();

/** The drone as it is now stays behind at p. */
export function leaveWreck(d: DroneTool, p: Vector3): void {
  const { game, wrecks } = d;
  const o = droneModel(d.kind, d.rifle());
  if (o.payload) o.payload.visible = d.bomb;
  const box = new Box3().setFromObject(o);
  o.led.material.color.setRGB(0.05, 0.02, 0.02);
  o.position.copy(p);
  o.quaternion.copy(d.quat);
  game.world.scene.add(o);
  const v = d.vel.clone().sub(d.air).multiplyScalar(-0.25); // off what it has hit
  if (d.worldRate > 0) v.addScaledVector(d.air, 1 / d.worldRate);
  v.y = Math.max(HOP, v.y);
  const w = new Vector3(uniform(-4, 4), uniform(-4, 4), uniform(-4, 4));
  wrecks.push({ o, v, w, box, rest: false, on: null, place: new Matrix4() });
  while (wrecks.length > MAX_WRECKS) remove(wrecks.shift());
}

export function clearWrecks({ wrecks }: DroneTool): void {
  for (const wreck of wrecks) remove(wreck);
  wrecks.length = 0;
}

function remove(wreck: Wreck | undefined): void {
  if (!wreck) return;
  wreck.o.removeFromParent();
  disposeTree(wreck.o);
}

/** On world time. */
export function tumbleWrecks({ game, wrecks }: DroneTool, dt: number): void {
  if (dt <= 0) return;
  const pace = physicsTime(dt) / dt; // x, at which things move in a long frame
  for (const wreck of wrecks) {
    if (wreck.rest && isLeft(game, wreck, pace)) {
      wreck.rest = false;
      wreck.on = null;
    }
    if (!wreck.rest) tumble(game, wreck, dt, pace);
  }
}

/** Once what they lie on is placed for the picture. */
export function carryWrecks({ wrecks }: DroneTool): void {
  for (const { o, on, rest, place } of wrecks) {
    if (!rest || !on) continue;
    on.updateWorldMatrix(true, false);
    pose.multiplyMatrices(on.matrixWorld, place).decompose(o.position, o.quaternion, scale);
  }
}

/** Whether what it rested on is gone, tips it off or stops under it, or a machine comes over it. Then `v` is its speed. */
function isLeft(game: Game, wreck: Wreck, pace: number): boolean {
  const { o, v, on } = wreck;
  const p = o.position;
  if (!on) {
    game.world.sphereInFlight(p.x, p.y, p.z, OFF, normal);
    return game.world.machine !== null;
  }
  under.copy(p).setY(p.y - lowest(wreck) - OFF);
  const hit = castAtThings(game, next.copy(p).setY(p.y + RISES), under);
  if (hit?.on !== on || hit.n.y <= LEVEL || !hit.moves) return true;
  ground.copy(hit.moves).multiplyScalar(pace);
  v.sub(ground);
  const into = v.dot(hit.n);
  if (into < 0) v.addScaledVector(hit.n, -into); // it is pressed on
  const thrown = v.length() > THROWN;
  if (thrown) v.y = Math.max(HOP, v.y);
  else v.set(0, 0, 0);
  v.add(ground);
  return thrown;
}

function tumble(game: Game, wreck: Wreck, dt: number, pace: number): void {
  const { world } = game;
  const { o, v, w } = wreck;
  const p = o.position;
  v.y -= pull() * dt;
  if (p.y < openWater(world, p.x, p.z)) {
    v.multiplyScalar(0.9 ** (60 * dt));
    v.y = Math.max(-SINKS, v.y);
  }
  const low = lowest(wreck);
  next.copy(p).addScaledVector(v, dt);
  const hit = castAtThings(game, p, under.copy(next).setY(next.y - low));
  if (hit) {
    const lies = hit.n.y > LEVEL;
    p.copy(hit.p).addScaledVector(hit.n, lies ? low : OFF);
    leaveMachine(game, p);
    if (hit.moves) ground.copy(hit.moves).multiplyScalar(pace);
    else ground.set(0, 0, 0);
    v.sub(ground);
    v.addScaledVector(hit.n, -1.3 * v.dot(hit.n)).multiplyScalar(0.35);
    w.multiplyScalar(0.4);
    wreck.rest = lies && topple(o.quaternion, dt) && v.lengthSq() < STILL;
    v.add(ground);
    if (wreck.rest) lieOn(wreck, hit.on);
    else if (hit.moves) keepAhead(game, wreck, dt, low);
  } else p.copy(next);
  spin(o.quaternion, w, dt);
  if (p.y < LOWEST) wreck.rest = true;
}

/** Of what has struck it: a train would come over it again in each frame, and carry it along in the air. */
function keepAhead(game: Game, { o, v }: Wreck, dt: number, low: number): void {
  next.copy(o.position).addScaledVector(v, dt);
  if (!castAtThings(game, o.position, under.copy(next).setY(next.y - low))) o.position.copy(next);
}

function lieOn(wreck: Wreck, on: Object3D | null): void {
  const { o, w, place } = wreck;
  wreck.on = on;
  if (!on) return;
  w.set(0, 0, 0);
  o.updateMatrix();
  place.copy(on.matrixWorld).invert().multiply(o.matrix);
}

/** m from its middle down to its lowest corner. */
function lowest({ o, box: { min, max } }: Wreck): number {
  up.set(0, 1, 0).applyQuaternion(turn.copy(o.quaternion).invert());
  let low = 0;
  for (const axis of ['x', 'y', 'z'] as const) low -= up[axis] * (up[axis] > 0 ? min : max)[axis];
  return low;
}

/** Towards the nearer of its two flat sides. True once it lies on it. */
function topple(q: Quaternion, dt: number): boolean {
  up.set(0, 1, 0).applyQuaternion(q);
  const side = up.y < 0 ? -1 : 1;
  const angle = Math.acos(Math.min(1, side * up.y));
  if (angle < FLAT) return true;
  axis.set(-up.z, 0, up.x).multiplyScalar(side).normalize();
  q.premultiply(turn.setFromAxisAngle(axis, angle * approach(TOPPLES, dt)));
  return false;
}

function spin(q: Quaternion, w: Vector3, dt: number): void {
  const rate = w.length();
  if (rate > 1e-6) q.multiply(turn.setFromAxisAngle(axis.copy(w).divideScalar(rate), rate * dt));
}
