// water.ts: pools, from the bodies of water that the author has put into them.

import { worldBox } from '../triangles';
import { colourOf, materialOf } from './look';
import type { Unit } from './units';

const SAME = 0.02; // m between two surfaces
const HIGHEST = 0.05; // m

export function water(units: readonly Unit[], report: string[]): object {
  const pools: object[] = [];
  let surface: { level: number; color?: unknown; opacity?: unknown } | null = null;
  for (const { name, meshes, reg } of units) {
    const box = worldBox(meshes);
    if (box.isEmpty()) continue;
    const { min, max } = box;
    // The first body of water that has a shape sets level and look for all. Later ones add only
    // their outline and floor, and one whose top is more than 2 cm off is reported but still
    // becomes a pool. Without any, surface stays null and the result holds just an empty list of
    // pools.
    surface ??= { level: max.y, ...lookOfWater(meshes, reg) };
    const { level } = surface;
    if (Math.abs(max.y - level) > SAME)
      report.push(`water ${name}: all water shares one level (${level.toFixed(2)} m)`);
    if (max.y > HIGHEST)
      report.push(`water ${name}: surface above the ground plane (y > 0) is not supported`);
    pools.push({ x0: min.x, x1: max.x, z0: min.z, z1: max.z, floor: min.y });
  }
  return { ...surface, pools };
}

function lookOfWater(meshes: Unit['meshes'], reg: Unit['reg']): { color?: unknown; opacity?: unknown } {
  const material = materialOf(meshes);
  if (!material) return {};
  // The map's list goes first, then a material's own opacity if below 1. An opaque material gives
  // 0.6.
  const opacity = reg.opacity ?? (material.opacity < 1 ? material.opacity : 0.6);
  return { color: reg.color ?? colourOf(material), opacity };
}
