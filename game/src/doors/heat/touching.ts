// touching.ts: what burns against a door or pane, and how hot things blacken its paint.

import { Vector3 } from 'three';
import { clamp } from '../../core/maths';
import type { Doors } from '../doors';
import { markFlames } from '../leaf-marks';
import type { Panel } from '../records';
import { GLASS } from '../sheet/materials';

const NEAR = 0.05; // m off the surface that still touch it
const INSIDE = 0.01; // m
const GLASS_TAKES = 1.2; // heat a second
const WOOD_TAKES = 0.35;

const local = new Vector3();
const normal = new Vector3();

export function touchFire(D: Doors, e: Panel, p: Vector3, r: number, dt: number): boolean {
  if (e.window || e.removed || e.kind === 'carglass' || isFar(e, p, r + NEAR)) return false;
  const { bx0, by0, bx1, by1, t, sheet, pid } = e;
  const { x, y, z } = local.copy(p).applyMatrix4(e.inv);
  if (Math.abs(z) > t / 2 + r + NEAR || x < bx0 - r || x > bx1 + r || y < by0 - r || y > by1 + r)
    return false;
  const u = clamp(x, bx0 + INSIDE, bx1 - INSIDE);
  const v = clamp(y, by0 + INSIDE, by1 - INSIDE);
  const c = sheet.cellAt(u, v);
  if (c < 0 || !sheet.alive[c] || sheet.owner[c] !== pid) return false;
  if (sheet.mat[c] === GLASS) D.heatGlass(e, u, v, GLASS_TAKES * dt);
  else {
    const side = z >= 0 ? 1 : -1;
    D.burnWood(e, local.set(u, v, (side * t) / 2), normal.set(0, 0, side), WOOD_TAKES * dt);
  }
  return true;
}

/** Every part of everybody who burns asks about every door: this is all that most of them cost. */
function isFar({ M: { elements: m }, rayR }: Panel, { x, y, z }: Vector3, r: number): boolean {
  return (m[12] - x) ** 2 + (m[13] - y) ** 2 + (m[14] - z) ** 2 > (rayR + r) ** 2;
}

export function scorch(D: Doors, e: Panel, lp: Vector3, ln: Vector3, r: number): void {
  markFlames(D, e, lp, ln, r, 0.5);
}
