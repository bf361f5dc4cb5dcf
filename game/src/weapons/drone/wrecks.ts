// wrecks.ts: what is left of a drone whose link has broken: it tumbles down and lies there.

import { Box3, Quaternion, Vector3 } from 'three';
import { pull } from '../../core/gravity';
import { approach } from '../../core/maths';
import { uniform } from '../../core/random';
import type { Game } from '../../game';
import { openWater } from '../../world/queries';
import type { DroneTool } from './drone';
import { disposeTree } from './models/dispose';
import { type DroneModel, droneModel } from './models/drone-model';

export interface Wreck {
  readonly o: DroneModel;
  readonly v: Vector3; // m/s
  readonly w: Vector3; // rad/s about its own axes
  readonly box: Box3; // m, its own
  rest: boolean;
}

const MAX_WRECKS = 3;
const HOP = 0.8; // m/s up, at least
const LOWEST = -30; // m
const OFF = 0.02; // m over what it lies on
const STILL = 0.25; // m2/s2
const SINKS = 0.6; // m/s
const LEVEL = 0.5; // upward part of a normal on which it can lie
const TOPPLES = 9; // 1/s: it ends on its feet or its back
const FLAT = 0.05; // rad

const next = new Vector3();
const up = new Vector3();
const normal = new Vector3();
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
  const v = d.vel.clone().sub(d.air).multiplyScalar(-0.25).add(d.air); // off what it has hit
  v.y = Math.max(HOP, v.y);
  const w = new Vector3(uniform(-4, 4), uniform(-4, 4), uniform(-4, 4));
  wrecks.push({ o, v, w, box, rest: false });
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
  for (const wreck of wrecks) if (!wreck.rest) tumble(game, wreck, dt);
}

function tumble({ world }: Game, wreck: Wreck, dt: number): void {
  const { o, v, w } = wreck;
  const p = o.position;
  v.y -= pull() * dt;
  if (p.y < openWater(world, p.x, p.z)) {
    v.multiplyScalar(0.9 ** (60 * dt));
    v.y = Math.max(-SINKS, v.y);
  }
  const low = lowest(wreck);
  next.copy(p).addScaledVector(v, dt);
  const s = world.segment(p.x, p.y, p.z, next.x, next.y - low, next.z, normal);
  if (s <= 1) {
    next.y -= low;
    const lies = normal.y > LEVEL;
    p.lerp(next, s).addScaledVector(normal, lies ? low : OFF);
    v.addScaledVector(normal, -1.3 * v.dot(normal)).multiplyScalar(0.35);
    w.multiplyScalar(0.4);
    wreck.rest = lies && topple(o.quaternion, dt) && v.lengthSq() < STILL;
  } else p.copy(next);
  spin(o.quaternion, w, dt);
  if (p.y < LOWEST) wreck.rest = true;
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
