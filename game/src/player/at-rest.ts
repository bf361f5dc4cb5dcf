// at-rest.ts: who stands still on bare floor, with nothing near that could push, is left standing there. Half of the player's
// time in a frame went to ceilings, walls, cars and doors that were nowhere near.

import { S } from '../core/settings';
import { isOpen, ROOM } from '../world/open-floor';
import { radiusOf } from './collision';
import type { Player } from './player';

const STILL = 0.001; // m/s: from there on a walker gets a tenth of a millimetre farther
const CLEAR = 0.5; // m around the player

/** With no key that moves the feet. False wherever anything but people may move them: whatever moves has a collider. */
export function staysPut(P: Player): boolean {
  const { position: p, velocity: v, world } = P;
  if (!P.onGround || p.y !== 0 || v.y !== 0 || Math.abs(v.x) + Math.abs(v.z) > STILL) return false;
  if (P._prevHead === null || P._size !== S.debug.playerSize) return false; // has been put there, or has grown
  const r = radiusOf(P);
  if (r > ROOM || !isOpen(world, p.x, p.z) || world.movers.isNear(p, r + CLEAR)) return false;
  v.set(0, 0, 0);
  return true;
}
