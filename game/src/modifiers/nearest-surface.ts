// nearest-surface.ts: which part of a body lies nearest to a point, pieces that have come off included.

import type { Vector3 } from 'three';
import type { Creature } from '../body/creature/creature';
import type { Particle } from '../body/shape/body-def';

export interface Nearest {
  i: Particle;
  gap: number; // m
}

/** Writes into `out` what is nearer than `out.gap`. True when there was something. */
export function nearerPart(
  { rag, def }: Creature,
  { x, y, z }: Vector3,
  out: Nearest,
  toSkin: boolean,
): boolean {
  const { x: at, gone } = rag;
  let found = false;
  for (let i = 0, o = 0; i < def.NP; i++, o += 3) {
    if (gone?.[i]) continue;
    const gap = Math.hypot(at[o] - x, at[o + 1] - y, at[o + 2] - z) - (toSkin ? def.RADIUS[i] : 0);
    if (gap >= out.gap) continue;
    out.i = i;
    out.gap = gap;
    found = true;
  }
  return found;
}
