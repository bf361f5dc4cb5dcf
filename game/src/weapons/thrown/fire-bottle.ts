// fire-bottle.ts: a bottle of burning fuel breaks: on the ground, on somebody, or on the water.

import { Vector3 } from 'three';
import { chance, uniform } from '../../core/random';
import { rideCar, rideOn } from '../../fx/fire/hosts';
import type { PatchOptions } from '../../fx/fire/patches';
import type { Game } from '../../game';
import { firstHit } from '../../world/first-hit';
import type { GrenadeTool } from './grenade-tool';
import type { LiveThrowable } from './kinds';

const FUEL = 14;
const DROPS = 40;
const HEARD = 0.4; // x a pistol

export function shatter(tool: GrenadeTool, g: LiveThrowable): void {
  const { game } = tool;
  tool._remove(g);
  game.audio.impact('glass', g.p);
  if (!spillOnWater(game, g.p)) burst(game, g);
  if (!g.hitC) return;
  g.hitC.brain?.onHit(game.camera.position, false);
  game.lastTouched = g.hitC;
}

const FLICKERS = 40; // 1/s
const NECK = 0.115; // m from its middle

const neck = new Vector3();

/** The lit rag trails fire while the bottle flies. */
export function burnRag({ fire }: Game, { kind, inert, wet, mesh, p, v }: LiveThrowable, dt: number): void {
  if (kind !== 'molotov' || inert || wet || v.lengthSq() < 1 || !chance(FLICKERS * dt)) return;
  const { x, y, z } = neck.set(0, NECK, 0).applyQuaternion(mesh.quaternion).add(p);
  fire.flames.spawn(x, y, z, 0.4 * v.x, 0.4 * v.y + 0.5, 0.4 * v.z, 0.05, 0.15, uniform(0.1, 0.22), 1.4);
}

const AT_SURFACE = 0.15; // m: the rag still burns
const BLOBS = 14;

function spillOnWater({ oil, world }: Game, { x, y, z }: Vector3): boolean {
  const water = world.openWater(x, z);
  if (y >= water + AT_SURFACE) return false;
  if (y > water - AT_SURFACE) {
    oil.add(x, z, 0.3, 0.35);
    oil.ignite(x, z, 0.2);
    return true;
  }
  const aside = () => uniform(-0.6, 0.6);
  for (let i = 0; i < BLOBS; i++) oil.emit(x, y, z, aside(), uniform(0, 0.6), aside(), 0.3 / BLOBS);
  return true;
}

function burst(game: Game, { p, v, hitN: n, hitC, hitI }: LiveThrowable): void {
  const { fire, world } = game;
  const floor = world.groundAt(p.x, p.z, p.y + 0.2);
  if (hitC)
    fire.addPatch(p.x, floor + 0.01, p.z, 0, 1, 0, FUEL); // it runs down to their feet
  else fire.addPatch(p.x, Math.max(p.y, floor) + 0.01, p.z, n.x, n.y, n.z, FUEL, hostAt(game, p, n));
  for (let i = 0; i < DROPS; i++) {
    const a = uniform(0, 2 * Math.PI);
    const s = uniform(1.5, 5);
    const vx = s * Math.cos(a) + 0.3 * v.x + 1.5 * n.x;
    const vz = s * Math.sin(a) + 0.3 * v.z + 1.5 * n.z;
    fire.fuelDrop(p.x, p.y + 0.05, p.z, vx, uniform(0, 2.5) + 1.2 * n.y, vz, 0.3);
  }
  fire.fireball(p, 0.5);
  hitC?.ignite(hitI, 2);
  game.onGunshot(p, HEARD);
}

const REACH = 0.08; // m: it lies against what it broke on
const inward = new Vector3();

/** A vehicle or a machine takes the fire along. */
function hostAt(game: Game, p: Vector3, n: Vector3): PatchOptions {
  const { car, machine } = firstHit(game, p, inward.copy(n).negate(), REACH);
  if (machine?.drawn) return rideOn(machine.drawn, p, n);
  const hit = car && game.rayVehicles?.([car], p, inward, REACH);
  return hit ? rideCar(hit, p, n) : {};
}
