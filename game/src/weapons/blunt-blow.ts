// blunt-blow.ts: what all blows have in common that don't enter a body: it reels, falls, or drops what it holds.

import { Vector3 } from 'three';
import type { Creature } from '../body/creature/creature';
import type { HitRegion } from '../body/motion/locomotion';
import { P } from '../body/skeleton/particles';
import { chance } from '../core/random';
import type { Game } from '../game';

const REGIONS: Partial<Record<number, HitRegion>> = {
  [P.HEAD]: 'head',
  [P.FACE]: 'head',
  [P.ELB_L]: 'armL',
  [P.WRI_L]: 'armL',
  [P.HAND_L]: 'armL',
  [P.ELB_R]: 'armR',
  [P.WRI_R]: 'armR',
  [P.HAND_R]: 'armR',
  [P.KNEE_L]: 'legL',
  [P.ANK_L]: 'legL',
  [P.KNEE_R]: 'legR',
  [P.ANK_R]: 'legR',
};

/** Bodies that reel while they stand. */
interface Reeling {
  heading: number;
  mode?: string;
  hit?(
    fwd: number,
    lat: number,
    region: HitRegion,
    off: number,
    k: number,
    dirWorld: Vector3,
    J: number,
  ): void;
}

export function regionOf(c: Creature, i: number): HitRegion {
  if (c.def.kind !== 'human') return i === c.def.HEAD ? 'head' : 'torso';
  return REGIONS[i] ?? 'torso';
}

/** `share`: x the momentum, for a body that stands. */
export function reel(c: Creature, dir: Vector3, region: HitRegion, J: number, share: number): void {
  const loco: Reeling | undefined = c.loco;
  if (!loco?.hit || loco.mode !== 'stand') return;
  const sin = Math.sin(loco.heading);
  const cos = Math.cos(loco.heading);
  const fwd = dir.x * sin + dir.z * cos;
  const left = dir.x * cos - dir.z * sin;
  loco.hit(fwd, left, region, 0, Math.min(1, J / 8), dir, J * share);
}

/** By the part that was struck. */
export interface FallChance {
  head: number;
  leg: number;
  else: number;
}

const knock = new Vector3();

export function fell(c: Creature, region: HitRegion, k: number, by: FallChance): void {
  if (c.phys.dead || c.state === 'fallen') return;
  const leg = region === 'legL' || region === 'legR';
  if (chance(k * (region === 'head' ? by.head : leg ? by.leg : by.else))) c.setState('fallen');
}

/** `loses`: chance that it drops its weapon, unless the arm is hit. */
export function disarm(
  game: Game,
  c: Creature,
  dir: Vector3,
  region: HitRegion,
  J: number,
  loses: number,
): void {
  if (!c.wpn) return;
  const arm = region === 'armL' || region === 'armR';
  if (arm || chance(loses)) game.armsKnock?.(c, knock.copy(dir).multiplyScalar(0.3 * J));
}
