// window-cracks.ts: the windows in a map's walls crack and never break.

import { Vector3 } from 'three';
import { uniform } from '../core/random';
import type { Doors } from './doors';
import type { MapWindow } from './records';
import { glassCracks } from './sheet/cracks';

const at = new Vector3();

/** A blow of E J at a point of the window. */
export function crackWindow(
  D: Doors,
  { cv, M }: MapWindow,
  u: number,
  v: number,
  E: number,
  blunt = false,
): void {
  const length = blunt ? 0.15 + Math.min(0.6, E / 800) : 0.12 + Math.min(1, E / 2400); // m
  const { rays, rings } = glassCracks(u, v, length * uniform(0.7, 1.3), Math.floor(uniform(7, 13)));
  for (const ray of rays) cv.line(ray, 0.002, 0.9);
  for (const ring of rings) cv.line(ring, 0.0016, 0.75);
  if (blunt) cv.dot(u, v, 0.03, 0.5);
  else cv.dot(u, v, 0.006, 0.9);
  D.game.audio.glassCrack(at.set(u, v, 0).applyMatrix4(M), 0.45);
}
