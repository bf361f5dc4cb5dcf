// grid-surface.ts: adds a surface that is given as rings of points, each ring as long as the others.

import { add, cross, dot, normalize, scale, sub, type Vec3 } from '../../shape/vectors';
import type { Accumulator, Tissue } from './accumulator';

export interface GridPoint {
  p: Vec3;
  tissue: Tissue;
}

/** Normals come from the triangles, so that grooves catch the light; a surface whose inside faces out is turned. */
export function gridSurf(g: Accumulator, rows: readonly (readonly GridPoint[])[]): void {
  const points = rows.flat();
  const around = rows[0].length;
  const triangles: (readonly [number, number, number])[] = [];
  for (let j = 0; j < rows.length - 1; j++) {
    for (let i = 0; i < around; i++) {
      const a = j * around + i;
      const b = j * around + ((i + 1) % around);
      triangles.push([a, b, a + around], [b, b + around, a + around]);
    }
  }
  const centre = scale(
    points.reduce<Vec3>((sum, { p }) => add(sum, p), [0, 0, 0]),
    1 / points.length,
  );
  const normals = points.map((): [number, number, number] => [0, 0, 0]);
  let outwards = 0;
  for (const corners of triangles) {
    const [a, b, c] = corners.map((v) => points[v].p);
    const face = cross(sub(b, a), sub(c, a)); // as long as the triangle is large
    outwards += dot(face, sub(a, centre));
    for (const v of corners) for (let k = 0; k < 3; k++) normals[v][k] += face[k];
  }
  const turn = outwards < 0 ? -1 : 1;
  const base = g.nv;
  for (const [v, { p, tissue }] of points.entries()) g.v(p, scale(normalize(normals[v]), turn), tissue);
  for (const corners of triangles) g.idx.push(...corners.map((v) => base + v));
}
