// special-bullets.ts: the player's bullets explode, or set alight what they stop at.

import { Vector3 } from 'three';
import type { Creature } from '../body/creature/creature';
import { S } from '../core/settings';
import type { Game } from '../game';
import { type Nearest, nearerPart } from './nearest-surface';

const BACK = 0.05; // m before the surface
const SETS_ALIGHT = 0.35; // m from a body's skin
const IS_NORMAL = 0.5; // least squared length; none is zero

const nearest: Nearest = { i: 0, gap: 0 };

/** Where one has stopped. `n`: of the last wall on its way, or zero; `pellets`: of each shot, which share the effect. */
export function bulletStops(game: Game, p: Vector3, n: Vector3, dir: Vector3, pellets: number): void {
  const k = 1 / pellets;
  const { bulletFx } = S.debug;
  if (bulletFx === 'explosive') {
    const centre = new Vector3().copy(p).addScaledVector(dir, -BACK); // an own one: blasts move what they are given
    game.explode(centre, { tnt: 0.005 + 0.03 * k, frags: Math.round(40 * k) + 4 }); // few: for automatic fire
  } else if (bulletFx === 'incendiary') ignite(game, p, n, k);
}

function ignite({ creatures, fire }: Game, p: Vector3, n: Vector3, k: number): void {
  let body: Creature | null = null;
  nearest.gap = SETS_ALIGHT;
  for (const c of creatures) if (nearerPart(c, p, nearest, true)) body = c;
  if (body) {
    body.ignite(nearest.i, 2.5 * k + 0.5);
    return;
  }
  const { x, y, z } = n.lengthSq() > IS_NORMAL ? n : UP;
  fire?.addPatch(p.x + 0.01 * x, p.y + 0.01 * y, p.z + 0.01 * z, x, y, z, 0.6 * k + 0.1, {
    r: 0.09,
    solo: true,
  });
}

const UP = new Vector3(0, 1, 0);
