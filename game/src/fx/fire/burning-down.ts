// burning-down.ts: a patch of fuel as it burns: its flames and smoke, its mark on the ground, and who stands in it.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { chance, uniform } from '../../core/random';
import { burnWhoStandsIn } from './burning-bodies';
import type { FireFX } from './fire-fx';
import { hostStep } from './hosts';
import { dropOldest, type FirePatch } from './patches';

const at = new Vector3();
const normal = new Vector3();

const SOOT_GROWS = 1.3; // x, the next mark of a fire that is fed

/** Newest first. What heats its host may set more alight: those wait for the next frame, and none is pushed out yet. */
export function stepPatches(fire: FireFX, dt: number, creatures: readonly Creature[]): void {
  const { patches } = fire;
  fire._stepping = true;
  for (let i = patches.length - 1; i >= 0; i--) {
    if (!burn(fire, patches[i], dt, creatures)) patches.splice(i, 1);
  }
  fire._stepping = false;
  dropOldest(fire);
}

/** False once it is gone. */
function burn(fire: FireFX, p: FirePatch, dt: number, creatures: readonly Creature[]): boolean {
  p.fuel -= dt * (0.9 + 0.8 * p.r);
  if (p.fuel <= 0 || (p.host && !hostStep(fire, p, dt))) return false;
  if (p.fuel > 1 && p.r > SOOT_GROWS * p.marked) {
    p.marked = p.r;
    fire.game.blood.burnMark(at.set(p.x, p.y, p.z), normal.set(p.nx, p.ny, p.nz).normalize(), p.r);
  }
  const { n, cap } = fire.flames;
  fire._acc += (2 - n / cap) * (10 + 38 * p.r) * dt; // thicker while there is room
  for (; fire._acc >= 1; fire._acc--) flame(fire, p);
  burnWhoStandsIn(p, dt, creatures);
  return true;
}

const OFF = 0.05; // m from a wall

function flame({ flames, smoke }: FireFX, p: FirePatch): void {
  onDisc(p);
  flames.spawn(
    at.x,
    at.y,
    at.z,
    uniform(-0.15, 0.15),
    uniform(0.6, 1.2),
    uniform(-0.15, 0.15),
    0.18 + 0.35 * p.r, // broad enough to close into one fire
    0.5 + 0.3 * p.r,
    uniform(0.4, 0.85),
    uniform(0.95, 1.15),
    2.2,
  );
  if (chance(0.18)) puff(smoke, p);
}

/** No two alike, or they would hang over the fire as one round ball. The hot ones rise faster, and stay small. */
function puff(smoke: FireFX['smoke'], { y, r, nx, nz }: FirePatch): void {
  const hot = Math.random();
  const vx = 0.5 * nx + uniform(-0.3, 0.3); // away from a wall, which would cut the puffs in half
  const vz = 0.5 * nz + uniform(-0.3, 0.3);
  smoke.spawn(
    at.x,
    y + 0.4 + 0.5 * r,
    at.z,
    vx,
    0.5 + 0.9 * hot,
    vz,
    uniform(0.15, 0.45),
    0.65 - 0.3 * hot,
    uniform(3, 6),
    uniform(0.45, 0.95),
    0.25 + 1.2 * hot,
  );
}

/**
 * Writes a point of the patch into `at`: on a wall beside and above its centre, else around it, and where it lies at the
 * foot of a wall only on the near side.
 */
function onDisc({ x, y, z, nx, ny, nz, r }: FirePatch): void {
  const a = uniform(0, 2 * Math.PI);
  const d = r * Math.sqrt(Math.random());
  const u = d * Math.cos(a);
  const v = d * Math.sin(a);
  const side = Math.sqrt(nx * nx + nz * nz);
  at.set(x + OFF * nx, y + 0.04, z + OFF * nz);
  if (side < 0.1) {
    at.x += u;
    at.z += v;
    return;
  }
  const ux = nz / side;
  const uz = -nx / side;
  const out = Math.abs(ny) > 0.5 * side ? Math.abs(v) : 0;
  at.x += u * ux + (out * nx) / side;
  at.z += u * uz + (out * nz) / side;
  if (out === 0) at.y += v;
}
