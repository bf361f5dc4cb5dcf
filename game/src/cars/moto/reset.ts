// reset.ts: a motorbike stood up, made whole, or put back at its home.

import { letGo } from '../damage/reset';
import { stand } from '../driving/place';
import type { Moto } from './moto';
import { leaveBehind } from './riders';
import { ON_STAND } from './riding';

export function standUp(m: Moto): void {
  if (!m.down) return;
  m.down = false;
  m.roll = ON_STAND;
  m.speed = m.spinV = 0;
  m.slide.set(0, 0);
  m._syncMover();
}

/** Stains and bullet holes stay on it, and so does a crane's magnet. */
export function respawn(m: Moto, quiet: boolean): void {
  const { game, home, hoist } = m;
  if (game.player.vehicle === m) game.exitCar();
  leaveBehind(m);
  letGo(m);
  stand(m, { ...home, y: game.world.groundAt(home.x, home.z, 1) }, home.heading);
  m.hoist = hoist;
  m.roll = ON_STAND;
  m.down = false;
  m._over = 0;
  m.thrown.length = 0;
  m._resetDamage();
  m._syncMover();
  game.world.movers.sync();
  m.update(0);
  if (!quiet) game.audio.click();
}

/** Where it stands or lies. */
export function repair(m: Moto, quiet: boolean): void {
  m._resetDamage();
  m.update(0);
  if (!quiet) m.game.audio.click();
}
