// bounds.ts: how far one gets on foot. Walls hold whoever jumps as on the earth; on the moon, or as a giant, one gets over
// them, to where no ground is drawn, and not back. Whoever flies through walls gets back.

import type { Vector3 } from 'three';
import { clamp } from '../core/maths';
import type { World } from '../world/world';

/** Moves p into the nearest of the map's rectangles. */
export function holdInside(p: Vector3, { bounds }: Pick<World, 'bounds'>): void {
  if (!bounds) return;
  let nearest = Number.POSITIVE_INFINITY;
  let { x, z } = p;
  for (let i = 0; i < bounds.length && nearest > 0; i++) {
    const { x0, x1, z0, z1 } = bounds[i];
    const bx = clamp(p.x, x0, x1);
    const bz = clamp(p.z, z0, z1);
    const off = Math.abs(p.x - bx) + Math.abs(p.z - bz);
    if (off >= nearest) continue;
    nearest = off;
    x = bx;
    z = bz;
  }
  p.x = x;
  p.z = z;
}
