// lasting.ts: where sounds that last enter the mix: fire, water, sirens, flies, chimes. While the world stands still, in
// frozen time or behind a menu, they go on unheard; afterwards they are as loud as they are by then.

import type { Audio } from './audio';
import { level, wire } from './graph';

export interface Entrance {
  readonly master: GainNode;
  readonly revIn: GainNode;
  readonly echoIn: GainNode;
  readonly out: GainNode; // past all that dulls the world
}

const FADE = 0.08; // s

export function buildEntrance(a: Entrance, ctx: BaseAudioContext): Entrance {
  const before = (bus: GainNode): GainNode => {
    const gate = level(ctx, 1);
    wire(gate, bus);
    return gate;
  };
  return {
    master: before(a.master),
    revIn: before(a.revIn),
    echoIn: before(a.echoIn),
    out: before(a.out),
  };
}

/** Once a frame. */
export function standStill(a: Audio, still: boolean): void {
  const { ctx, lasting } = a;
  if (!ctx || still === a.still) return;
  a.still = still;
  for (const { gain } of Object.values(lasting)) gain.setTargetAtTime(still ? 0 : 1, ctx.currentTime, FADE);
}
