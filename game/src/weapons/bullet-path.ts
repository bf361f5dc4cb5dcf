// bullet-path.ts: one bullet on its way: how it goes on and stops, and where it meets the player or a body's parts.

import { Vector3 } from 'three';
import type { Creature } from '../body/creature/creature';
import type { ShotGroup } from '../body/creature/shots';
import type { Game } from '../game';
import type { CarPort, NpcWeapon } from '../ports';
import type { GunProfile, Round } from './profiles';
import type { Weapon } from './weapon';

export type { ShotGroup };

/** One bullet or pellet. */
export interface ShotState {
  readonly o: Vector3; // m, where it is
  readonly dir: Vector3; // unit vector
  speed: number; // m/s
  budget: number; // cm of soft tissue that it can still pass
  readonly skip: Set<Creature>; // never hit: passed already, or the shooter
  alive: boolean;
  flown: number; // m
  left: number; // m still to fly in this step
  skipCar: CarPort | null; // the shooter sits in it: its glass is hit, its body is not
  round: Round | null;
  group?: ShotGroup; // of the pellets fired together
  npc?: boolean; // not the player's: can hit the player
  armSelf?: NpcWeapon; // a weapon that it doesn't hit: its own, then the last one it struck
  wet?: boolean; // under water
  coolerHit?: boolean; // has holed the water cooler
  kc?: boolean; // the sniper's bullet camera follows it and draws it
}

const SPENT = 40; // m/s
const AP_FACTOR = 2; // against armour, from which cars count a bullet as armour-piercing

export function newShot({ W, game }: Weapon, origin: Vector3, dir: Vector3): ShotState {
  return {
    o: origin.clone(),
    dir: dir.clone(),
    speed: W.muzzleVelocity,
    budget: W.penetrationCm,
    skip: new Set(),
    alive: true,
    flown: 0,
    left: 0,
    skipCar: game.player.vehicle,
    round: W.round ?? null,
  };
}

export function advance(st: ShotState, t: number): void {
  st.o.addScaledVector(st.dir, t);
  st.left -= t;
}

export function stop(st: ShotState, t = 0): void {
  st.o.addScaledVector(st.dir, t);
  st.alive = false;
}

/** On beyond something light, with the share k of its speed. */
export function pass(st: ShotState, t: number, k: number): void {
  advance(st, t);
  st.speed *= k;
}

/** The same, unless that took its last strength. */
export function passOrEnd(st: ShotState, t: number, k: number): void {
  pass(st, t, k);
  if (st.speed < SPENT) st.alive = false;
}

export const energy = (W: GunProfile, st: ShotState) => 0.5 * W.bulletMass * st.speed ** 2; // J

export const piercesArmour = (W: GunProfile, st: ShotState) => st.round === 'ap' || (W.apK ?? 0) >= AP_FACTOR;

/** The particle nearest to a point, on what is still attached. */
export function nearestPart(c: Creature, p: Vector3): number {
  const { x, detached } = c.rag;
  let nearest = 0;
  let least = Number.POSITIVE_INFINITY;
  for (let i = 0; i < detached.length; i++) {
    if (detached[i]) continue;
    const d = (x[3 * i] - p.x) ** 2 + (x[3 * i + 1] - p.y) ** 2 + (x[3 * i + 2] - p.z) ** 2;
    if (d >= least) continue;
    least = d;
    nearest = i;
  }
  return nearest;
}

const axis = new Vector3();
const toFoot = new Vector3();

/** Metres to the player's capsule, or Infinity. */
export function rayPlayer({ playerTarget }: Game, o: Vector3, d: Vector3, maxT: number): number {
  if (!playerTarget?.active || !(maxT > 0)) return Number.POSITIVE_INFINITY;
  const { a, b, r } = playerTarget;
  // Where the ray o + t d comes nearest to the capsule's axis a + s (b - a), s in 0..1
  axis.subVectors(b, a);
  toFoot.subVectors(a, o);
  const length2 = axis.lengthSq();
  const slant = axis.dot(d);
  const det = length2 - slant * slant;
  const alongside = slant < 0 ? 1 : 0; // the end that it reaches first
  const nearest = det > 1e-9 ? (slant * toFoot.dot(d) - axis.dot(toFoot)) / det : alongside;
  const s = Math.min(1, Math.max(0, nearest));
  const t = toFoot.dot(d) + s * slant;
  if (t < 0 || t > maxT) return Number.POSITIVE_INFINITY;
  const gap2 = toFoot.addScaledVector(axis, s).addScaledVector(d, -t).lengthSq();
  return gap2 > r * r ? Number.POSITIVE_INFINITY : Math.max(0, t - Math.sqrt(r * r - gap2));
}
