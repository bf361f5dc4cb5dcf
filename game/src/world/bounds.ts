// bounds.ts: how far one gets on a map. Its outer walls hold whoever goes or drives as on the earth; on the moon, as a giant
// or with thrusters one gets over them, to where no ground is drawn, and not back. Whoever flies through walls gets back.

import { clamp } from '../core/maths';
import type { FloorPoint, Rect } from './course';
import type { World } from './world';

/** m from a map's rectangles to the walls around them, as the player's middle keeps. */
export const TO_WALL = 0.3;

/** The rectangle between the inner faces of four walls. */
export const withinWalls = (x: readonly [number, number], z: readonly [number, number]): Rect => ({
  x0: x[0] + TO_WALL,
  x1: x[1] - TO_WALL,
  z0: z[0] + TO_WALL,
  z1: z[1] - TO_WALL,
});

/** Moves p into the nearest of the map's rectangles; `beyond`: so many m past their sides still count as inside. */
export function holdInside(p: FloorPoint, { bounds }: Pick<World, 'bounds'>, beyond = 0): void {
  if (!bounds) return;
  let nearest = Number.POSITIVE_INFINITY;
  let { x, z } = p;
  for (let i = 0; i < bounds.length && nearest > 0; i++) {
    const { x0, x1, z0, z1 } = bounds[i];
    const bx = clamp(p.x, x0 - beyond, x1 + beyond);
    const bz = clamp(p.z, z0 - beyond, z1 + beyond);
    const off = Math.abs(p.x - bx) + Math.abs(p.z - bz);
    if (off >= nearest) continue;
    nearest = off;
    x = bx;
    z = bz;
  }
  p.x = x;
  p.z = z;
}
