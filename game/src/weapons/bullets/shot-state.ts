// shot-state.ts: one bullet or pellet on its way: where it is, what it still carries, and how it goes on or stops.

import type { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import type { ShotGroup } from '../../body/creature/shots';
import type { Car } from '../../cars/car';
import { FRACTION } from '../../core/maths';
import { S } from '../../core/settings';
import type { NpcWeapon } from '../carried/record';
import type { GunProfile, Round } from '../profiles';
import type { Weapon } from '../weapon';

export interface ShotState {
  readonly o: Vector3; // m, where it is
  readonly dir: Vector3; // unit vector
  speed: number; // m/s
  budget: number; // cm of soft tissue that it can still pass
  readonly skip: Set<Creature>; // never hit: passed already, or the shooter
  alive: boolean;
  flown: number; // m
  left: number; // m still to fly in this step
  readonly W: GunProfile; // as the gun was when it fired
  skipCar: Car | null; // the shooter sits in it: its glass is hit, its body is not
  round: Round | null;
  group?: ShotGroup; // of the pellets fired together
  npc?: boolean; // not the player's: can hit the player
  by?: Creature; // who fired it, but the player
  armSelf?: NpcWeapon; // a weapon that it doesn't hit: its own, then the last one it struck
  wet?: boolean; // under water
  kc?: boolean; // the sniper's bullet camera follows it and draws it
}

/** m that a bullet flies unless its gun says otherwise. In one step of that length it arrives at once. */
export const RANGE = 250;

const SPENT = 40; // m/s
const AP_FACTOR = 2; // against armour, from which cars count a bullet as armour-piercing

export function newShot({ W, game }: Weapon, origin: Vector3, dir: Vector3): ShotState {
  const st: ShotState = {
    o: origin.clone(),
    dir: dir.clone(),
    speed: FRACTION,
    budget: FRACTION,
    skip: new Set(),
    alive: true,
    flown: FRACTION,
    left: FRACTION,
    W,
    skipCar: game.player.vehicle,
    round: W.round ?? null,
  };
  st.speed = W.muzzleVelocity;
  st.budget = W.penetrationCm;
  return st;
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

export const energy = ({ W, speed }: ShotState) => 0.5 * W.bulletMass * speed ** 2; // J

export const piercesArmour = ({ W, round }: ShotState) => round === 'ap' || (W.apK ?? 0) >= AP_FACTOR;

/** A debugging aid, for the player's bullets alone. */
export const throughWalls = (st: ShotState) => S.debug.wallShot && !st.npc;
