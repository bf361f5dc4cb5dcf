// swimming.ts: how a shark gets where it wants: along the sea bed, round piers and containers, and never out of the sea.

import { Vector3 } from 'three';
import { clamp, flat, wrapPi } from '../core/maths';
import { uniform } from '../core/random';
import { keepOut } from './obstacles';
import type { Mode, Shark } from './shark';

const DEEPEST = 30; // m
const SHALLOW = 3; // m of water: it doesn't wander there by itself
const TRIES = 12;

export function floor({ game: { world } }: Shark, x: number, y: number, z: number): number {
  const d = world.raycast(x, y, z, 0, -1, 0, DEEPEST, normal);
  return d < DEEPEST ? y - d : world.pool.floor;
}

export function newWander(s: Shark): void {
  const { goal, sea } = s;
  const { x0, x1, z0, z1 } = s.cfg.area;
  for (let n = 0; n < TRIES; n++) {
    const x = uniform(x0 + 6, x1 - 6);
    const z = uniform(z0 + 4, z1 - 4);
    const bed = s._floor(x, sea - 0.5, z);
    if (sea - bed <= SHALLOW) continue;
    goal.set(x, (sea + bed) / 2, z);
    return;
  }
  goal.set(x1 - 15, sea - 4, (z0 + z1) / 2 - 15);
}

/** While it attacks it may break the surface. */
const ATTACKS: ReadonlySet<Mode> = new Set(['charge', 'hold', 'ram']);

const normal = new Vector3();

export function move(s: Shark, dt: number): void {
  const { p, goal, sea } = s;
  const attacks = ATTACKS.has(s.mode);
  turn(s, dt);
  const bed = s._floor(p.x, p.y + 0.3, p.z);
  const y = Math.max(Math.min(goal.y, sea + (attacks ? 0.1 : -0.4)), bed + 0.6);
  const slope = Math.atan2(y - p.y, Math.max(flat(goal.x - p.x, goal.z - p.z), 1.5));
  s.pitch += (clamp(slope, -0.6, 0.6) - s.pitch) * Math.min(1, 2.5 * dt);
  s.v += clamp(s.vT - s.v, -4 * dt, 3 * dt);

  const { x, z } = p;
  const ahead = Math.cos(s.pitch) * s.v * dt;
  p.x += Math.sin(s.yaw) * ahead;
  p.y += Math.sin(s.pitch) * s.v * dt;
  p.z += Math.cos(s.yaw) * ahead;
  keepOut(s, dt);
  if (lacks(s, p.x, p.z) > Math.max(0, lacks(s, x, z))) {
    p.x = x; // not ashore
    p.z = z;
  }
  p.y = Math.min(Math.max(p.y, bed + 0.45), sea + (attacks ? 0.15 : -0.05));
}

// ---- its heading

const TURNS: Partial<Record<Mode, number>> = { charge: 2.2, ram: 2.2, hold: 0.56 }; // rad/s, at most
const SIDEWAYS = 0.8; // rad, where it looks for a way round
const AROUND = 1.2; // rad, by which it turns away
const EDGE = 2; // m
const SHORE = 3; // m above the water: what is higher may hang over it

function turn(s: Shark, dt: number): void {
  const most = TURNS[s.mode] ?? 1.4;
  const wanted = clamp(2.5 * wrapPi(heading(s) - s.yaw), -most, most);
  s.yawRate += (wanted - s.yawRate) * Math.min(1, 4 * dt);
  s.yaw = wrapPi(s.yaw + s.yawRate * dt);
}

function heading(s: Shark): number {
  const { p, goal, yaw } = s;
  const { x0, x1, z0, z1 } = s.cfg.area;
  if (Math.min(p.x - x0, x1 - p.x, p.z - z0, z1 - p.z) < EDGE || lacks(s, p.x, p.z) > 0) {
    return Math.atan2((x0 + x1) / 2 - p.x, (z0 + z1) / 2 - p.z);
  }
  const far = 2.5 + 0.6 * s.v;
  if (free(s, yaw, far) === far) return Math.atan2(goal.x - p.x, goal.z - p.z);
  const left = free(s, yaw + SIDEWAYS, far) >= free(s, yaw - SIDEWAYS, far);
  return yaw + (left ? AROUND : -AROUND);
}

/** m to the next wall that way, or to where the water is too shallow. */
function free(s: Shark, way: number, far: number): number {
  const { p, game } = s;
  const x = Math.sin(way);
  const z = Math.cos(way);
  let d = 1;
  while (d < far && lacks(s, p.x + d * x, p.z + d * z) <= 0) d++;
  return Math.min(d, far, game.world.raycast(p.x, p.y, p.z, x, 0, z, far, normal));
}

/** m of water that are missing there for it to swim. */
function lacks(s: Shark, x: number, z: number): number {
  const needs = ATTACKS.has(s.mode) ? 0.3 : 1;
  return s._floor(x, s.sea + SHORE, z) - s.sea + needs;
}
