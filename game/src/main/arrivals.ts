// arrivals.ts: whether a map's people come at once, or one by one.

import { nextFrame } from '../core/waiting';
import type { Game } from '../game';
import { boot, flags } from './page';

/** Behind the cover the lab's bodies come one by one, while shaders are being compiled: most are out of sight. */
export function arrive({ world }: Game, arrivals: IterableIterator<undefined>): void {
  if (boot.covers && world.map === 'lab' && !flags.test) void oneByOne(arrivals);
  else for (const _ of arrivals);
}

let ended = 0; // how often

async function oneByOne(arrivals: Iterator<undefined>): Promise<void> {
  const before = ended;
  do await nextFrame();
  while (before === ended && !arrivals.next().done);
}

/** Everybody has left: nobody else comes. */
export function endArrivals(): void {
  ended++;
}
