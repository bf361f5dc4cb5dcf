// tint.ts: paints parts of one gun, as training guns are painted.

import { type BufferGeometry, Color } from 'three';
import type { GunModel } from './model-data';

/**
 * Paints the named parts and gives all others their factory look; with null the whole gun. A painted wooden part
 * becomes plain plastic. Guns without a model file stay as they are.
 */
export function tintParts({ userData }: GunModel, map: Readonly<Record<string, number>> | null): void {
  const ranges = Object.entries(userData.ranges ?? {});
  for (const geometry of new Set(ranges.map(([, { mesh }]) => mesh.geometry))) restore(geometry);
  for (const [part, { mesh, start, count }] of ranges) {
    const paint = map?.[part];
    if (paint === undefined) continue;
    const color = new Color(paint);
    for (let i = start; i < start + count; i++) {
      mesh.geometry.getAttribute('color').setXYZ(i, color.r, color.g, color.b);
      mesh.geometry.getAttribute('aWood').setX(i, 0);
    }
  }
}

/** The first call keeps the factory look beside the geometry, where copies for other people find it. */
function restore(geometry: BufferGeometry): void {
  const [color, wood] = [geometry.getAttribute('color'), geometry.getAttribute('aWood')];
  geometry.userData.col0 ??= color.array.slice();
  geometry.userData.wood0 ??= wood.array.slice();
  color.array.set(geometry.userData.col0);
  wood.array.set(geometry.userData.wood0);
  color.needsUpdate = true;
  wood.needsUpdate = true;
}
