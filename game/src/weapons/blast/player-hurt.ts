// player-hurt.ts: an explosion against the player, where a scenario makes them somebody who can be hurt.

import { Vector3 } from 'three';
import { uniform } from '../../core/random';
import type { Game } from '../../game';
import { machineBefore } from '../../world/in-flight';
import { wallBefore } from '../../world/sight';
import type { Blast } from './explosion';

const REACH = 20; // m, of a hand grenade
const CHEST = 0.45; // m below the eye
const FRAGS = 350;
const SEEN = 0.3; // m2 that a fragment can strike

const aim = new Vector3();
const from = new Vector3();
const way = new Vector3();

export function hurtPlayer(game: Game, { centre, wet, big, OP, opts }: Blast): void {
  const { playerHit, playerTarget, world } = game;
  if (!playerHit || !playerTarget?.active || wet) return;
  aim.copy(playerTarget.eye).y -= CHEST;
  const d = Math.max(0.3, aim.distanceTo(centre));
  if (d >= REACH * big) return;

  way.copy(aim).sub(centre).normalize();
  from.copy(centre).y += 0.05;
  const reach = d - 0.35;
  const covered = wallBefore(world, from, way, reach) || machineBefore(world, from, way, reach);
  const cover = covered ? 0.2 : 1;
  const mean = ((opts.frags ?? FRAGS) * SEEN * Math.exp(-d / 10) * cover) / (4 * Math.PI * d * d);
  const dmg = 0.3 * OP(d) * cover + poisson(Math.min(30, mean)) * uniform(16, 26);
  if (dmg > 1) playerHit({ kind: 'blast', dmg, p: centre.clone() });
}

/** How many of many unlikely hits happen. */
function poisson(mean: number): number {
  const end = Math.exp(-mean);
  let hits = 0;
  for (let p = Math.random(); p > end; p *= Math.random()) hits++;
  return hits;
}
