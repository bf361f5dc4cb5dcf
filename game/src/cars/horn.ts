// horn.ts: where a car's horn sounds, and who minds.

import { Vector3 } from 'three';
import type { Car } from './car';

const HEARD = 28; // m ahead
const BUS_HEARD = 34;
const NEAR = 6; // m from its front: heard from any side

export function hornPos({ pos, heading, spec }: Car, out: Vector3): Vector3 {
  const ahead = 0.46 * spec.len;
  return out.set(pos.x + Math.sin(heading) * ahead, pos.y + 0.75, pos.z + Math.cos(heading) * ahead);
}

/** By which its recording is found. */
export function hornVoice({ spec: { bus, moto, ev } }: Car): string {
  return bus ? 'bus' : moto ? 'moto' : ev ? 'ev' : 'car';
}

const SHORT = 350; // ms
const blast = new Vector3();

/** A short blast. There is one horn to be heard: while the player drives, it is that of the player's car. */
export function toot(car: Car): void {
  const { player, audio } = car.game;
  if (player.vehicle) return;
  audio.carHorn(true, hornPos(car, blast), hornVoice(car));
  setTimeout(() => {
    if (!player.vehicle) audio.carHorn(false, blast, hornVoice(car));
  }, SHORT);
}

/** Who stands in its way runs aside, others look up. */
export function honk(car: Car): void {
  const { game, pos, spec, heading } = car;
  const reach = spec.bus ? BUS_HEARD : HEARD;
  const s = Math.sin(heading);
  const c = Math.cos(heading);
  for (const creature of game.creatures) {
    if (!creature.alive || !creature.brain || creature.menu) continue;
    const { x } = creature.rag;
    const dx = x[0] - pos.x;
    const dz = x[2] - pos.z;
    const ahead = dx * s + dz * c - spec.len / 2;
    const aside = dx * c - dz * s;
    const near = Math.hypot(Math.max(0, ahead), aside) < NEAR;
    if ((ahead < -0.5 || ahead > reach) && !near) continue;
    const inPath = ahead > -0.5 && Math.abs(aside) < spec.wid / 2 + 0.7 + 0.1 * ahead;
    if (!inPath && !near && Math.abs(aside) > 4 + 0.35 * ahead) continue;
    creature.brain.onHorn(car, Math.max(0, ahead), aside, inPath);
  }
}
