// tail-mesh.ts: the tail, from within the rump to its tip.

import type { MeshBuilder, Ring } from '../../shape/mesh-builder';
import { REGION } from '../../shape/regions';
import { finer, only } from '../../shape/ring-tables';
import { cross, normalize, sub, type Vec3 } from '../../shape/vectors';
import { QB } from './bones';
import type { TailRow } from './profile';

/**
 * Refines the profile rows into centre points and radii in the plane x = 0, sets a round ring on
 * each and joins them into one hair tube held by the tail bone alone.
 */
export function buildTail(mesh: MeshBuilder, rows: readonly TailRow[]): void {
  const smooth = finer(
    rows.map((row, i) => [i, ...row]),
    0.34,
  );
  const points = smooth.map(([, y, z]): Vec3 => [0, y, z]);
  const rings = smooth.map(([, , , r], i): Ring => {
    // Runs between both neighbours, or one at either end. Without an x part it is square to u.
    const axis = normalize(sub(points[Math.min(i + 1, points.length - 1)], points[Math.max(i - 1, 0)]));
    const u: Vec3 = [1, 0, 0];
    return { c: points[i], u, v: cross(axis, u), ru: r, rv: r };
  });
  mesh.tube(
    rings,
    12,
    true,
    true,
    () => only(QB.TAIL),
    () => REGION.HAIR,
  );
}
