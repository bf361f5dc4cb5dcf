// crash.ts: a drone hits something too hard.

import type { Vector3 } from 'three';
import type { DroneTool } from './drone';
import { GRENADE } from './kinds';
import { impact } from './replay';

/** At p. A grenade that still hangs goes off. */
export function crash(d: DroneTool, p: Vector3): void {
  if (d.kind === 'bomber' && d.bomb) {
    impact(d, p, GRENADE);
    return;
  }
  d.game.audio.impact('metal', p);
  d.game.audio.thud(d.vel.distanceTo(d.air), 5, p);
  d.lose(d.pos); // its middle: p lies on what it hit
}
