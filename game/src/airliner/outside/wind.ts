// wind.ts: fire and smoke of explosions outside. The air there passes as fast as the aircraft flies.

import type { Sprites } from '../../fx/sprites';
import { AB } from '../../world/maps/airliner/outline';
import type { Airbus } from '../airliner';

const TAKES = 6; // 1/s

/** Once a frame of dt s of world time. */
export function blowAstern({ game: { fire }, V }: Airbus, dt: number): void {
  const share = Math.min(1, TAKES * dt);
  for (const pool of [fire.flames, fire.smoke]) carry(pool, -V, share);
}

function carry({ n, pos, vel }: Sprites, wind: number, share: number): void {
  for (let o = 0; o < 3 * n; o += 3) {
    if (Math.abs(pos[o + 2]) > AB.SKIN) vel[o] += (wind - vel[o]) * share;
  }
}
