// looking.ts: where a person turns its head in this frame.

import type { Vector3 } from 'three';
import { floorAt } from '../../world/floor';
import type { Brain } from './brain';
import { THREAT_EYE } from './tables';

/** At a point, y m over the floor that the person stands on. */
export function lookAt(b: Brain, x: number, y: number, z: number): void {
  const { root } = b.h.loco;
  look(b, x, floorAt(b.h.world, root.x, root.z) + y, z);
}

/** At the threat, at the height y over its floor. Who knows none looks ahead. */
export function watchThreat(b: Brain, y: number): void {
  const { x, z } = b.threat;
  if (b.knowsThreat) look(b, x, floorAt(b.h.world, x, z) + y, z);
}

function look({ h }: Brain, x: number, y: number, z: number): void {
  h.loco.look.set(x, y, z);
  h.loco.lookActive = true;
}

/** Writes where the threat's eyes are. */
export function threatEye({ h, threat: { x, z } }: Brain, out: Vector3): Vector3 {
  return out.set(x, floorAt(h.world, x, z) + THREAT_EYE, z);
}
