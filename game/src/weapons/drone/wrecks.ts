// wrecks.ts: what is left of a drone whose link has broken: it tumbles down and lies there.

import { Quaternion, Vector3 } from 'three';
import { pull } from '../../core/gravity';
import { uniform } from '../../core/random';
import type { Game } from '../../game';
import type { DroneTool } from './drone';
import { disposeTree } from './models/dispose';
import { type DroneModel, droneModel } from './models/drone-model';

export interface Wreck {
  readonly o: DroneModel;
  readonly v: Vector3; // m/s
  readonly w: Vector3; // rad/s about its own axes
  rest: boolean;
}

const MAX_WRECKS = 3;
const HOP = 0.8; // m/s up, at least
const LOWEST = -30; // m
const OFF = 0.02; // m over what it lies on
const STILL = 0.25; // m2/s2
const SINKS = 0.6; // m/s
const LEVEL = 0.5; // upward part of a normal on which it can lie

const next = new Vector3();
const normal = new Vector3();
const turn = new Quaternion();
const axis = new Vector3();

/** The drone as it is now stays behind at p. */
export function leaveWreck(d: DroneTool, p: Vector3): void {
  const { game, wrecks } = d;
  const o = droneModel(d.kind, d.rifle());
  if (o.payload) o.payload.visible = d.bomb;
  o.led.material.color.setRGB(0.05, 0.02, 0.02);
  o.position.copy(p);
  o.quaternion.copy(d.quat);
  game.world.scene.add(o);
  const v = d.vel.clone().multiplyScalar(-0.25);
  v.y = Math.max(HOP, v.y);
  wrecks.push({ o, v, w: new Vector3(uniform(-4, 4), uniform(-4, 4), uniform(-4, 4)), rest: false });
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
  if (world.inHole(p.x, p.z) && p.y < world.pool.water) {
    v.multiplyScalar(0.9 ** (60 * dt));
    v.y = Math.max(-SINKS, v.y);
  }
  next.copy(p).addScaledVector(v, dt);
  const s = world.segment(p.x, p.y, p.z, next.x, next.y, next.z, normal);
  if (s <= 1) {
    p.lerp(next, s).addScaledVector(normal, OFF);
    v.addScaledVector(normal, -1.3 * v.dot(normal)).multiplyScalar(0.35);
    w.multiplyScalar(0.4);
    wreck.rest = v.lengthSq() < STILL && normal.y > LEVEL;
  } else p.copy(next);
  spin(o.quaternion, w, dt);
  if (p.y < LOWEST) wreck.rest = true;
}

function spin(q: Quaternion, w: Vector3, dt: number): void {
  const rate = w.length();
  if (rate > 1e-6) q.multiply(turn.setFromAxisAngle(axis.copy(w).divideScalar(rate), rate * dt));
}
