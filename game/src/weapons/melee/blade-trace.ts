// blade-trace.ts: what one line through a swung blade meets, and what follows from a hit.

import { Vector3 } from 'three';
import { KIND } from '../../body/anatomy/structures';
import { armorBlade } from '../../body/armor/protection';
import type { BladeRay } from '../../body/creature/blades';
import type { Creature } from '../../body/creature/creature';
import { mayMeet } from '../../body/creature/picking';
import type { ShotFx } from '../../body/creature/shots';
import { type ShotTrace, traceShot } from '../../body/health/ballistics';
import { BR } from '../../fx/paint/brushes';
import type { Game } from '../../game';
import { firstHit } from '../../world/first-hit';
import type { Knife } from './knife';

export interface Met {
  c: Creature;
  res: ShotTrace;
}

/** m from the eye to the first wall, machine, door or vehicle within `reach`; Infinity where the way is clear. */
export function toObstacle({ game }: Knife, o: Vector3, d: Vector3, reach: number): number {
  const { t } = firstHit(game, o, d, reach, false, game.player.vehicle ?? null);
  return t <= reach ? t : Number.POSITIVE_INFINITY;
}

/**
 * The body whose skin the ray meets first, within maxT m. The trace goes on to the wall behind: one that ended in the body
 * would find no way out, and nothing inside.
 */
export function firstBody(
  { game, boneCost, kind }: Knife,
  o: Vector3,
  d: Vector3,
  maxT: number,
  depthCm: number,
): Met | null {
  let first: Met | null = null;
  for (const c of game.creatures) {
    if (!mayMeet(c, o, d, maxT)) continue;
    const res = traceShot(c, o.x, o.y, o.z, d.x, d.y, d.z, maxT + BEHIND, depthCm, boneCost);
    if (res && res.t0 <= maxT && (!first || res.t0 < first.res.t0)) first = { c, res };
  }
  if (!first || first.c.invuln || armorBlade(first.c, first.res, o, d, kind === 'stab')) return null;
  return first;
}

const BEHIND = 2.5; // m: the way out of the longest body

const way = new Vector3();

/** Sound, blood, and who sees it. `dir`: of the blow. */
export function afterHit(
  knife: Knife,
  c: Creature,
  list: readonly BladeRay[],
  fx: ShotFx,
  dir: Vector3,
): void {
  const { game } = knife;
  const stab = knife.kind === 'stab';
  const bone = list.some(
    ({ res }) => !res.exited && res.hits.some(({ s }) => s.kind === KIND.BONE || s.kind === KIND.SHELL),
  );
  if (!knife.hitSnd?.(game, fx.entry, stab, bone)) game.audio.flesh(stab, bone);
  knife.blood = Math.min(1, knife.blood + (stab ? 0.6 : 0.35) * knife.bloodK);
  knife.bloodAge = 0;
  way
    .copy(fx.entryN)
    .multiplyScalar(0.6)
    .addScaledVector(dir, stab ? -0.4 : 0.8)
    .normalize();
  game.blood.spray(fx.entry, way, stab ? 6 : 10, 0.6, stab ? 2 : 3.5, 0.5, 0.0012, 0.004, -1);
  game.onHumanHit(c, fx);
}

const surface = new Vector3();

/**
 * The blade scrapes what it meets `t` m along d, and leaves a mark on walls. `axis`: along the mark, `long` and `wide`:
 * half its size in m.
 */
export function scrape(
  { world, blood, audio }: Game,
  o: Vector3,
  d: Vector3,
  t: number,
  axis: Vector3,
  long: number,
  wide: number,
  depth: number,
): void {
  const { x, y, z } = way.copy(o).addScaledVector(d, t);
  audio.scrape(way);
  if (world.raycast(o.x, o.y, o.z, d.x, d.y, d.z, t + 0.01, surface) > t + 0.01) return; // a machine, a door or a vehicle
  const { x: nx, y: ny, z: nz } = surface;
  const seed = Math.random();
  blood.surf.paint(x, y, z, nx, ny, nz, BR.HOLE, long, wide, axis.x, axis.y, axis.z, depth, seed);
}
