// bombs.ts: the bomber's grenades: dropped, falling in the world's time, and where the next one would land.

import type { Mesh } from 'three';
import { Vector3 } from 'three';
import { pull } from '../../core/gravity';
import { clamp } from '../../core/maths';
import { openWater } from '../../world/queries';
import { leaveMachine } from '../projectile-way';
import { cast } from './contacts';
import { crash } from './crash';
import type { DroneTool } from './drone';
import { DOWN, GRENADE } from './kinds';
import { bombModel } from './models/grenade';

export interface Bomb {
  readonly m: Mesh; // its place is the bomb's
  readonly v: Vector3; // m/s
  t: number; // s
}

const DROP_V = 0.4; // m/s: the hooks push it off
const HANGS = 0.14; // m below the middle, times the frame's scale
const LASTS = 20; // s
const LOWEST = -30; // m
const SELF_KILL = 4; // m from its own grenade's burst at which a drone crashes,
const SELF_SHAKE = 9; // and up to which it is thrown about

const next = new Vector3();
const v = new Vector3();
const p = new Vector3();
const way = new Vector3();
const normal = new Vector3();
const NOSE = new Vector3(0, -1, 0);

export function dropBomb(d: DroneTool): void {
  const { game, bombs, spareBombs } = d;
  d.bomb = false;
  d.showBomb(false);
  const m = spareBombs.pop() ?? bombModel();
  m.visible = true;
  game.world.scene.add(m);
  const bomb = { m, v: new Vector3(), t: 0 };
  release(d, m.position, bomb.v);
  point(bomb);
  bombs.push(bomb);
  game.audio.click(0.25);
}

/** Where a grenade dropped now begins, and how fast. */
function release({ pos, vel, K }: DroneTool, from: Vector3, speed: Vector3): void {
  from.copy(pos);
  from.y -= HANGS * K.fs;
  speed.copy(vel);
  speed.y -= DROP_V;
}

const point = ({ m, v: speed }: Bomb) => m.quaternion.setFromUnitVectors(NOSE, way.copy(speed).normalize());

export function clearBombs({ bombs, spareBombs }: DroneTool): void {
  for (const { m } of bombs) spareBombs.push(putAway(m));
  bombs.length = 0;
}

function putAway(m: Mesh): Mesh {
  m.visible = false;
  m.removeFromParent();
  return m;
}

/** On world time, wherever the drone is by now. */
export function flyBombs(d: DroneTool, dt: number): void {
  if (dt <= 0) return;
  const { bombs, spareBombs } = d;
  for (let i = bombs.length - 1; i >= 0; i--) {
    const bomb = bombs[i];
    const burst = fall(d, bomb, dt);
    if (!burst && bomb.t <= LASTS && next.y >= LOWEST) {
      bomb.m.position.copy(next);
      point(bomb);
      continue;
    }
    bombs.splice(i, 1);
    spareBombs.push(putAway(bomb.m));
    if (burst) explode(d, burst.clone());
  }
}

/** No air slows it. Where it bursts on its way to `next`. */
function fall({ game }: DroneTool, bomb: Bomb, dt: number): Vector3 | null {
  const from = bomb.m.position;
  bomb.t += dt;
  arc(from, bomb.v, dt);
  const level = openWater(game.world, next.x, next.z);
  if (from.y >= level && next.y < level) {
    game.water.splash(next.x, next.z, 12, 2, 0.3);
    return p.set(next.x, level - 0.05, next.z);
  }
  const hit = cast(game, from, next);
  return hit && p.copy(hit.p).addScaledVector(hit.n, 0.05);
}

/** The way of dt s leads to `next`, and `speed` is what it has there. */
function arc(from: Vector3, speed: Vector3, dt: number): void {
  const g = pull();
  next.copy(from).addScaledVector(speed, dt);
  next.y -= 0.5 * g * dt * dt;
  speed.y -= g * dt;
}

function explode(d: DroneTool, at: Vector3): void {
  leaveMachine(d.game, at);
  d.game.explode(at, { ...GRENADE });
  if (d.state !== 'fly') return;
  const far = d.pos.distanceTo(at);
  if (far < SELF_KILL) crash(d, d.pos);
  else if (far < SELF_SHAKE) {
    const k = (SELF_SHAKE - far) / (SELF_SHAKE - SELF_KILL);
    d.vel.addScaledVector(way.subVectors(d.pos, at).normalize(), 7 * k);
    d.glitch = Math.max(d.glitch, 0.5 + 0.8 * k);
  }
}

// ---- where the next one would land

const FORESEES = 0.05; // s: between two predictions, and of each of their steps
const STEPS = 120;
const GIMBAL_MAX = 0.8; // rad ahead of straight down

/** Anew every 0.05 s, when it returns true. Its camera turns to that place. */
export function foresee(d: DroneTool, dt: number): boolean {
  d.predT -= dt;
  if (d.predT > 0) return false;
  d.predT = FORESEES;
  d.impactT = predict(d, d.impactAt);
  d.gimbal = DOWN;
  if (d.impactT < 0) return true;
  const { impactAt, pos, yaw } = d;
  const ahead = -Math.sin(yaw) * (impactAt.x - pos.x) - Math.cos(yaw) * (impactAt.z - pos.z);
  const high = Math.max(0.5, pos.y - impactAt.y);
  d.gimbal += clamp(0.9 * Math.atan2(ahead, high), 0, GIMBAL_MAX);
  return true;
}

/** s that a grenade dropped now would fall to the point `out`; -1 when it would not land. No body, door or car counts. */
function predict(d: DroneTool, out: Vector3): number {
  const { world } = d.game;
  release(d, out, v);
  for (let i = 0; i < STEPS; i++) {
    arc(out, v, FORESEES);
    const level = openWater(world, next.x, next.z);
    if (out.y >= level && next.y < level) {
      const f = (out.y - level) / Math.max(1e-6, out.y - next.y);
      out.lerp(next, f);
      return (i + f) * FORESEES;
    }
    const s = world.segmentInFlight(out.x, out.y, out.z, next.x, next.y, next.z, normal);
    if (s <= 1) {
      out.lerp(next, s);
      return (i + s) * FORESEES;
    }
    out.copy(next);
  }
  return -1;
}
