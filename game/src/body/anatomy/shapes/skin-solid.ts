// skin-solid.ts: a body's skin in the rest pose as a solid: what lies inside, and where the surface is nearest.

import { Triangle, Vector3 } from 'three';
import type { BodyDef, SkinBone } from '../../shape/body-def';
import { isCutFace } from '../../shape/regions';

const CELL = 0.02; // m: upright columns, each with the triangles that touch it
const REACH = 3; // columns around in which the surface is looked for

const triangle = new Triangle();
const here = new Vector3();
const onSkin = new Vector3();
const best = new Vector3();

export class SkinSolid {
  private readonly columns = new Map<number, number[]>();

  constructor(private readonly def: Pick<BodyDef, 'BODY' | 'regionOf'>) {
    const { idx, pos, tris, triCut } = def.BODY;
    for (let t = 0; t < tris; t++) {
      if (isCutFace(triCut[t])) continue;
      const [a, b, c] = [3 * idx[3 * t], 3 * idx[3 * t + 1], 3 * idx[3 * t + 2]];
      const [x0, x1] = [Math.min(pos[a], pos[b], pos[c]), Math.max(pos[a], pos[b], pos[c])];
      const [z0, z1] = [
        Math.min(pos[a + 2], pos[b + 2], pos[c + 2]),
        Math.max(pos[a + 2], pos[b + 2], pos[c + 2]),
      ];
      for (let i = Math.floor(x0 / CELL); i <= Math.floor(x1 / CELL); i++) {
        for (let k = Math.floor(z0 / CELL); k <= Math.floor(z1 / CELL); k++) {
          const there = this.columns.get(column(i, k));
          if (there) there.push(t);
          else this.columns.set(column(i, k), [t]);
        }
      }
    }
  }

  /** Limbs and trunk overlap: a line upwards from inside any of them leaves the skin once more than it enters. */
  holds(px: number, y: number, pz: number): boolean {
    const x = px + 1.3e-7; // never along an edge: many lie in the middle plane
    const z = pz + 2.7e-7;
    const { idx, pos } = this.def.BODY;
    let left = 0;
    for (const t of this.columns.get(column(Math.floor(x / CELL), Math.floor(z / CELL))) ?? []) {
      const [a, b, c] = [3 * idx[3 * t], 3 * idx[3 * t + 1], 3 * idx[3 * t + 2]];
      const [ax, az] = [pos[a] - x, pos[a + 2] - z];
      const [bx, bz] = [pos[b] - x, pos[b + 2] - z];
      const [cx, cz] = [pos[c] - x, pos[c + 2] - z];
      const u = bz * cx - bx * cz;
      const v = cz * ax - cx * az;
      const w = az * bx - ax * bz;
      const up = u > 0 && v > 0 && w > 0;
      if (!up && !(u < 0 && v < 0 && w < 0)) continue;
      const height = (u * pos[a + 1] + v * pos[b + 1] + w * pos[c + 1]) / (u + v + w);
      if (height > y) left += up ? 1 : -1;
    }
    return left > 0;
  }

  /**
   * The nearest place of the skin over the limb, trunk or head that a bone belongs to, for something not far outside;
   * null when there is none. The result is reused.
   */
  nearest(x: number, y: number, z: number, bone: SkinBone): Vector3 | null {
    const { BODY, regionOf } = this.def;
    const region = regionOf(bone);
    here.set(x, y, z);
    let least = REACH * CELL;
    let found = false;
    for (let r = 0; r <= REACH && least > (r - 1) * CELL; r++) {
      for (const t of this.around(Math.floor(x / CELL), Math.floor(z / CELL), r)) {
        if (regionOf(BODY.triBone[t]) !== region || !this.spans(t, y - least, y + least)) continue;
        triangle.a.fromArray(BODY.pos, 3 * BODY.idx[3 * t]);
        triangle.b.fromArray(BODY.pos, 3 * BODY.idx[3 * t + 1]);
        triangle.c.fromArray(BODY.pos, 3 * BODY.idx[3 * t + 2]);
        triangle.closestPointToPoint(here, onSkin);
        const d = onSkin.distanceTo(here);
        if (d >= least) continue;
        least = d;
        best.copy(onSkin);
        found = true;
      }
    }
    return found ? best : null;
  }

  /** The triangles in the columns r steps away. */
  private around(ci: number, ck: number, r: number): number[] {
    const triangles: number[] = [];
    for (let i = -r; i <= r; i++) {
      for (let k = -r; k <= r; k++) {
        if (Math.max(Math.abs(i), Math.abs(k)) < r) continue;
        for (const t of this.columns.get(column(ci + i, ck + k)) ?? []) triangles.push(t);
      }
    }
    return triangles;
  }

  /** Whether a triangle has a part between two heights. */
  private spans(t: number, low: number, high: number): boolean {
    const { idx, pos } = this.def.BODY;
    const [a, b, c] = [0, 1, 2].map((k) => pos[3 * idx[3 * t + k] + 1]);
    return Math.min(a, b, c) <= high && Math.max(a, b, c) >= low;
  }
}

const column = (i: number, k: number): number => 1000 * i + k;
