// looking.ts: where a person turns its head in this frame.

import type { Brain } from './brain';

/** At a point in the world. */
export function lookAt({ h }: Brain, x: number, y: number, z: number): void {
  h.loco.look.set(x, y, z);
  h.loco.lookActive = true;
}

/** At the threat, at the height y over the floor. Who knows none looks ahead. */
export function watchThreat(b: Brain, y: number): void {
  if (b.knowsThreat) lookAt(b, b.threat.x, y, b.threat.z);
}
