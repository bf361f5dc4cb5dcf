// step.ts: all fired cartridges, on world time: probes, then what has been dropped, then the wires between them.

import { smoothstep } from '../../core/maths';
import { holdsBody, type TaserShot } from './cartridge';
import { dropStep } from './dropped';
import { npcDrop } from './officers';
import { probeStep } from './probes';
import type { Taser } from './taser';
import { wireStep } from './wires';

/**
 * Moves every shot on by one step and removes it once it has been of no use for more than 27 s. A
 * shot counts as used while it is the live one, has an owner or holds a body; any of these sets
 * its clock back to zero.
 */
const FADES = 25; // s
const GONE = 27;

export function stepShots(taser: Taser, dt: number): void {
  const { groups } = taser;
  // Backwards, so that taking a shot out doesn't shift one still to come.
  for (let i = groups.length - 1; i >= 0; i--) {
    const shot = groups[i];
    stepShot(taser, shot, dt);
    if (isForgotten(taser, shot, dt)) taser.remove(shot);
  }
}

function stepShot(taser: Taser, shot: TaserShot, dt: number): void {
  const { creatures } = taser.game;
  for (const probe of shot.probes) probeStep(taser.game, shot, probe, dt);
  if (shot.drop) dropStep(taser.game.world, shot, shot.drop, dt);
  for (const i of [0, 1] as const) wireStep(taser, shot, i, dt);
  for (const probe of shot.probes) {
    if (!probe.host?.c || creatures.includes(probe.host.c)) continue;
    // The body has left the game: without this, the probe would go on following its bones.
    probe.host = null;
    probe.state = 'rest';
  }
  if (shot.owner && !creatures.includes(shot.owner)) npcDrop(shot);
}

function isForgotten({ live }: Taser, shot: TaserShot, dt: number): boolean {
  const needed = shot === live || shot.owner !== null || holdsBody(shot);
  shot.dead = needed ? 0 : shot.dead + dt;
  // Full until 25 s, then down to nothing at 27 s.
  shot.fade = 1 - smoothstep(FADES, GONE, shot.dead);
  return shot.dead > GONE;
}
