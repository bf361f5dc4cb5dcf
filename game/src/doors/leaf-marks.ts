// leaf-marks.ts: bullet holes and soot on a leaf's paint. Panes take none: their broken cells show.

import { BufferAttribute, type BufferGeometry, Vector3 } from 'three';
import { uniform } from '../core/random';
import { ANY_WAY, mark, UP } from '../fx/blood/mark';
import { BR } from '../fx/paint/brushes';
import type { Doors } from './doors';
import type { Panel } from './records';

const at = new Vector3();

const EDGE = 0.01; // m

/**
 * Mouldings, handles and locks take the paint of the face on which they stand. By their own sides they would take that of
 * the leaf's narrow edges, and shine white out of soot.
 */
export function paintOnFaces(geometry: BufferGeometry, w: number, h: number): void {
  const { position, normal } = geometry.attributes;
  const faces = new Float32Array(3 * position.count);
  for (let k = 0; k < position.count; k++) {
    const x = position.getX(k);
    const y = position.getY(k);
    const inside = x > EDGE && x < w - EDGE && y > EDGE && y < h - EDGE;
    if (inside) faces[3 * k + 2] = Math.sign(position.getZ(k));
    else faces.set([normal.getX(k), normal.getY(k), normal.getZ(k)], 3 * k);
  }
  geometry.setAttribute('aRest', position);
  geometry.setAttribute('aRestN', new BufferAttribute(faces, 3));
}

/** Around a point of the panel, on the face that `ln` points out of; r in m. */
export function markHole(
  D: Doors,
  { body }: Panel,
  lp: Vector3,
  ln: Vector3,
  r: number,
  amount: number,
): void {
  if (!body) return;
  const { surf } = D.game.blood;
  mark(surf, surf.bodyFace(body, ln.x, ln.y, ln.z), BR.HOLE, lp, ln, ANY_WAY, r, r, amount);
}

/** `rays`: 0..1, how far it reaches out in streaks. */
export function markSoot(
  D: Doors,
  { body }: Panel,
  lp: Vector3,
  ln: Vector3,
  r: number,
  amount: number,
  rays = 0.5,
  way: Readonly<Vector3> = UP,
): void {
  if (!body) return;
  const { surf } = D.game.blood;
  mark(surf, surf.bodyFace(body, ln.x, ln.y, ln.z), BR.SOOT, lp, ln, way, r, r, amount, Math.random(), rays);
}

/**
 * Of a fire that stays there. It plays about, mostly upwards, and what it only licks turns grey: marks of one size, all in
 * one place, would add up to a hard disc.
 */
export function markFlames(D: Doors, e: Panel, lp: Vector3, ln: Vector3, r: number, amount: number): void {
  if (!e.body) return;
  const size = 0.4 + 2 * uniform(0, 1) ** 3;
  at.copy(lp);
  at.x += r * uniform(-0.4, 0.4);
  at.y += r * (uniform(-0.3, 0.6) + 0.5 * size);
  const { surf } = D.game.blood;
  const face = surf.bodyFace(e.body, ln.x, ln.y, ln.z);
  const wide = r * size;
  mark(surf, face, BR.SOOT, at, ln, UP, 1.5 * wide, wide, amount * Math.min(1, 0.5 / size), Math.random(), 0);
}
