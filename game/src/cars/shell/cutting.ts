// cutting.ts: cuts windows out of a body, its doors off the rest, and draws the lines between panels that stay shut.

import type { Vector3 } from 'three';
import type { WindowFrame } from './frames';
import type { Corner, Patchwork } from './patchwork';

/** Where a point lies on a frame: along its axes, and out of its plane. */
interface Seen extends Corner {
  readonly u: number;
  readonly v: number;
}

const PANE = 0.035; // m from an opening's plane: the far side of the car is left alone
export const DOOR = 0.22;
const SNAP = 1e-6; // of an edge

/** Panels beyond the doors' ids: dark lines that belong to the body. */
export const SEAM = 16;
const SEAM_SHADE = 0; // x the paint: as dark on a black car

export function cutWindows(sheet: Patchwork, openings: readonly WindowFrame[]): void {
  for (const frame of openings) cut(sheet, frame, PANE, () => {});
}

/** A triangle stays with the first door that takes a piece of it. */
export function splitRegions(sheet: Patchwork, regions: readonly WindowFrame[]): void {
  regions.forEach((frame, i) => {
    const id = frame.id ?? i + 1;
    cut(sheet, frame, DOOR, (inside) => sheet.add(inside, id));
  });
}

/** Narrow frames, within which the paint ends. */
export function drawSeams(sheet: Patchwork, lines: readonly WindowFrame[]): void {
  for (const frame of lines) {
    cut(sheet, frame, DOOR, (inside) => {
      sheet.add(
        inside.map((p) => ({ ...p, shade: SEAM_SHADE })),
        SEAM,
      );
    });
  }
}

/** Hands what lies within a frame's outline to `inside`; the rest stays, in pieces. */
function cut(sheet: Patchwork, frame: WindowFrame, reach: number, inside: (piece: Seen[]) => void): void {
  const { u0, u1, v0, v1 } = frame;
  const { points, index, panels } = sheet;
  const { u, v, w } = seenFrom(frame, points);
  const seen = (i: number): Seen => ({ ...points[i], u: u[i], v: v[i] });
  const count = panels.length;
  for (let t = 0; t < count; t++) {
    if (panels[t] !== 0) continue;
    const a = index[3 * t];
    const b = index[3 * t + 1];
    const c = index[3 * t + 2];
    const beside =
      Math.max(Math.abs(w[a]), Math.abs(w[b]), Math.abs(w[c])) > reach ||
      Math.max(u[a], u[b], u[c]) < u0 ||
      Math.min(u[a], u[b], u[c]) > u1 ||
      Math.max(v[a], v[b], v[c]) < v0 ||
      Math.min(v[a], v[b], v[c]) > v1;
    if (!beside && carve(sheet, [seen(a), seen(b), seen(c)], frame, inside)) sheet.remove(t);
  }
}

function seenFrom({ o, X, Y, Z }: WindowFrame, points: readonly Corner[]) {
  const along = (axis: Vector3) =>
    Float64Array.from(points, ({ x, y, z }) => (x - o.x) * axis.x + (y - o.y) * axis.y + (z - o.z) * axis.z);
  return { u: along(X), v: along(Y), w: along(Z) };
}

/** Edge by edge, what lies beyond it is put back. False: it lies beside the outline. */
function carve(
  sheet: Patchwork,
  piece: Seen[],
  { poly }: WindowFrame,
  inside: (piece: Seen[]) => void,
): boolean {
  const beyond: Seen[][] = [];
  let rest = piece;
  for (let e = 0; e < poly.length && rest.length >= 3; e++) {
    const a = poly[e];
    const b = poly[(e + 1) % poly.length];
    const side = ({ u, v }: Seen) => (b[0] - a[0]) * (v - a[1]) - (b[1] - a[1]) * (u - a[0]);
    beyond.push(half(rest, (p) => -side(p)));
    rest = half(rest, side);
  }
  if (rest.length < 3) return false;
  for (const part of beyond) if (part.length >= 3) sheet.add(part, 0);
  inside(rest);
  return true;
}

/** The part of a convex piece on which f isn't negative. */
function half(piece: readonly Seen[], f: (p: Seen) => number): Seen[] {
  const part: Seen[] = [];
  piece.forEach((p, i) => {
    const q = piece[(i + 1) % piece.length];
    const [fp, fq] = [f(p), f(q)];
    if (fp >= 0) part.push(p);
    if (fp >= 0 === fq >= 0) return;
    const t = fp / (fp - fq);
    part.push(t < SNAP ? p : t > 1 - SNAP ? q : between(p, q, t));
  });
  return part;
}

function between(p: Seen, q: Seen, t: number): Seen {
  const mix = (a: number, b: number) => a + (b - a) * t;
  return {
    x: mix(p.x, q.x),
    y: mix(p.y, q.y),
    z: mix(p.z, q.z),
    shade: mix(p.shade, q.shade),
    u: mix(p.u, q.u),
    v: mix(p.v, q.v),
  };
}
