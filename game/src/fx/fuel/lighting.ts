// lighting.ts: how fuel on the ground catches fire, and how the fire runs along it.

import type { Creature } from '../../body/creature/creature';
import { clamp, flat } from '../../core/maths';
import { uniform } from '../../core/random';
import { MAXP } from '../fire/patches';
import type { FuelPuddles } from './fuel-puddles';
import { type FuelNode, isPool, reachOf, remove } from './trails';

const SPREAD = 2.4; // m/s

// ---- bullets

const SPARKS = 6;

export function shot(fuel: FuelPuddles, x: number, y: number, z: number): boolean {
  const { list, game } = fuel;
  const i = list.findIndex(
    (node) =>
      node.igAt < 0 && Math.abs(node.y - y) <= 0.25 && flat(node.x - x, node.z - z) <= reachOf(node) + 0.06,
  );
  if (i < 0) return false;
  for (let n = 0; n < SPARKS; n++) {
    const vx = uniform(-1.5, 1.5);
    const vz = uniform(-1.5, 1.5);
    game.fire?.flames.spawn(x, y + 0.02, z, vx, uniform(0, 2.5), vz, 0.012, 0, uniform(0.08, 0.18), 1.6);
  }
  const node = list[i];
  if (++node.hits >= node.need) light(fuel, i, game.simTime);
  return true;
}

// ---- the fire on its way

export function ignite(fuel: FuelPuddles, x: number, z: number, r: number): void {
  const { list, game } = fuel;
  for (let i = list.length - 1; i >= 0; i--) {
    if (flat(list[i].x - x, list[i].z - z) < r + reachOf(list[i])) light(fuel, i, game.simTime);
  }
}

/** Lights what the fire has reached. It keeps its own time, so that it runs as fast however long a frame takes. */
export function runFire(fuel: FuelPuddles): void {
  for (let i = nextDue(fuel); i >= 0; i = nextDue(fuel)) light(fuel, i, fuel.list[i].igAt);
}

/** The first one that should burn by now; -1: none. */
function nextDue({ list, game }: FuelPuddles): number {
  let first = -1;
  for (let i = 0; i < list.length; i++) {
    const { igAt } = list[i];
    if (igAt < 0 || igAt > game.simTime) continue;
    if (first < 0 || igAt < list[first].igAt) first = i;
  }
  return first;
}

/** Fire moves on from it first, along its trail and to whatever touches it: a spot that is gone has no neighbours. */
function light(fuel: FuelPuddles, i: number, now: number): void {
  const node = fuel.list[i];
  const reach = reachOf(node);
  const burnsAtOnce = isPool(node) ? reach : 0;
  for (const o of fuel.list) {
    if (o === node) continue;
    const d = flat(o.x - node.x, o.z - node.z);
    if (o.prev === node || o.next === node) schedule(o, now, d);
    else if (o.igAt < 0 && Math.abs(o.y - node.y) <= 0.3 && d < reach + reachOf(o) + 0.05) {
      schedule(o, now, Math.max(0, d - burnsAtOnce));
    }
  }
  remove(fuel, i);
  burn(fuel, node);
}

function schedule(node: FuelNode, now: number, d: number): void {
  const t = d / SPREAD;
  if (node.igAt < 0 || node.igAt > now + t) node.igAt = now + t * uniform(0.85, 1.15);
}

const PATCH = 0.85; // m of a pool that one patch of fire covers

function burn({ game: { fire } }: FuelPuddles, node: FuelNode): void {
  if (!fire) return;
  const { x, y, z, L, r, w } = node;
  if (!isPool(node)) {
    // On its own: a trail must not run together into one blaze
    const fuel = Math.min(12, 2.6 + 120 * L);
    fire.addPatch(x, y, z, 0, 1, 0, fuel, { r: Math.max(0.1, 1.5 * w), solo: true, src: 'fuel' });
    return;
  }
  const n = clamp(Math.round((r / PATCH) ** 2), 1, 6);
  const fuel = Math.min(40, 5 + (4 * L) / n);
  for (let k = 0; k < n; k++) {
    const a = uniform(0, 2 * Math.PI);
    const off = k === 0 ? 0 : 0.75 * r * Math.sqrt(Math.random());
    fire.addPatch(x + off * Math.cos(a), y, z + off * Math.sin(a), 0, 1, 0, fuel, { src: 'fuel' });
  }
}

// ---- what lights it

const PASSES_ON = 0.12; // s from burning fuel to more of it
const HIGH = 1.2; // m over or under it from where a burning body or car lights nothing
const BURNS_WELL = 0.25; // level of a car's fire that drips

// Patches of fire on the ground, copied for a search: nearly all of 41,000 pairs are far apart
const fires = new Float32Array(4 * MAXP); // x, y, z, and how far they reach, m
const fromFuel = new Uint8Array(MAXP);
let burning = 0;

export function meetFires(fuel: FuelPuddles, creatures: readonly Creature[]): void {
  const { list, game } = fuel;
  findFires(fuel);
  for (let i = list.length - 1; i >= 0; i--) {
    const node = list[i];
    if (node.igAt >= 0) continue;
    const fire = fireAt(node);
    const passes = fire >= 0 && fromFuel[fire] === 1;
    if ((fire >= 0 && !passes) || bodyAt(creatures, node) || carAt(fuel, node)) light(fuel, i, game.simTime);
    else if (passes) node.igAt = game.simTime + PASSES_ON;
  }
}

function findFires({ game: { fire } }: FuelPuddles): void {
  burning = 0;
  for (const patch of fire?.patches ?? []) {
    if (patch.host || burning === MAXP) continue;
    const o = 4 * burning;
    fires[o] = patch.x;
    fires[o + 1] = patch.y;
    fires[o + 2] = patch.z;
    fires[o + 3] = 0.6 * patch.r;
    fromFuel[burning++] = patch.src === 'fuel' ? 1 : 0;
  }
}

/** The first one that touches it; -1: none. */
function fireAt(node: FuelNode): number {
  const { x, y, z } = node;
  const reach = 0.85 * reachOf(node);
  for (let k = 0; k < burning; k++) {
    const o = 4 * k;
    const dx = fires[o] - x;
    const dz = fires[o + 2] - z;
    const r = reach + fires[o + 3];
    if (dx * dx + dz * dz < r * r && Math.abs(fires[o + 1] - y) <= 0.5) return k;
  }
  return -1;
}

function bodyAt(creatures: readonly Creature[], node: FuelNode): boolean {
  const reach = reachOf(node) + 0.3;
  for (const { burning, def, rag } of creatures) {
    if (burning === 0) continue;
    const { x } = rag;
    const o = 3 * def.ROOT;
    if (Math.abs(x[o + 1] - node.y) < HIGH && flat(x[o] - node.x, x[o + 2] - node.z) < reach) return true;
  }
  return false;
}

function carAt({ game }: FuelPuddles, node: FuelNode): boolean {
  for (const { burn, pos, spec } of game.cars) {
    if (!burn || burn.level < BURNS_WELL || Math.abs(pos.y - node.y) > HIGH) continue;
    if (flat(pos.x - node.x, pos.z - node.z) < spec.len / 2 + reachOf(node)) return true;
  }
  return false;
}
