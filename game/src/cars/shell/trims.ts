// trims.ts: what dresses an opening: its frame, the walls of a door's gap, flat strips beside a pane.

import { BufferAttribute, BufferGeometry, type Vector3 } from 'three';
import type { Kit, KitColor } from '../../world/kit';
import type { Polygon, WindowFrame } from './frames';
import { grown, type Spot } from './outline';

const WALL = 0.003; // m over the plane
const SEAL = 0.0025;

/** A wall into the body, a seal round it outside, and a strip inside. `lip` and `lipIn` are their widths, m. */
export function windowTrim(
  kit: Kit,
  W: WindowFrame,
  depth: number,
  lip: number,
  lipIn: number,
  color: KitColor,
  inColor: KitColor,
): void {
  const out = grown(W.poly, lip);
  const inner = grown(W.poly, lipIn);
  W.poly.forEach((a, i) => {
    const j = (i + 1) % W.poly.length;
    const b = W.poly[j];
    kit.add(quad(at(W, a, WALL), at(W, b, WALL), at(W, b, -depth), at(W, a, -depth)), color);
    kit.add(quad(at(W, out[i], SEAL), at(W, out[j], SEAL), at(W, b, SEAL), at(W, a, SEAL)), color);
    kit.add(
      quad(at(W, a, -depth), at(W, b, -depth), at(W, inner[j], -depth), at(W, inner[i], -depth)),
      inColor,
    );
  });
}

/**
 * The sheet's thickness round a door, between w0 and w1 m from the frame's plane. Not above `maxY`: there the body leans
 * inwards, and an upright wall would stick out.
 */
export function windowBand(
  kit: Kit,
  W: WindowFrame,
  d: number,
  w0: number,
  w1: number,
  color: KitColor,
  maxY: number,
): void {
  const outline = grown(W.poly, d);
  const height = ([u, v]: Spot) => W.o.y + W.X.y * u + W.Y.y * v;
  outline.forEach((from, i) => {
    let [a, b] = [from, outline[(i + 1) % outline.length]];
    const [ya, yb] = [height(a), height(b)];
    if (ya >= maxY && yb >= maxY) return;
    const cut = mix(a, b, (maxY - ya) / (yb - ya));
    if (ya > maxY) a = cut;
    else if (yb > maxY) b = cut;
    kit.add(quad(at(W, a, w1), at(W, b, w1), at(W, b, w0), at(W, a, w0)), color);
  });
}

const PIECE = 0.03; // m of an edge that runs straight
const UNDER = 0.001; // m below the skin

/**
 * The edge of a door's leaf, from `w0` m off the frame's plane out to the painted skin, up to `maxY`. `skinAt` says how far
 * that is from the car's middle.
 */
export function leafEdge(
  kit: Kit,
  W: WindowFrame,
  d: number,
  w0: number,
  skinAt: (y: number, z: number) => number,
  color: KitColor,
  maxY: number,
): void {
  const outline = grown(W.poly, d);
  const skin = (p: Spot) => {
    const point = at(W, p, 0);
    return Math.max(w0, skinAt(point.y, point.z) - Math.abs(point.x) - UNDER);
  };
  outline.forEach((from, i) => {
    const to = outline[(i + 1) % outline.length];
    const pieces = Math.ceil(Math.hypot(to[0] - from[0], to[1] - from[1]) / PIECE);
    for (let k = 0; k < pieces; k++) {
      const [a, b] = [mix(from, to, k / pieces), mix(from, to, (k + 1) / pieces)];
      if (at(W, mix(a, b, 0.5), 0).y > maxY) continue;
      const [wa, wb] = [skin(a), skin(b)];
      if (wa > w0 || wb > w0) kit.add(quad(at(W, a, wa), at(W, b, wb), at(W, b, w0), at(W, a, w0)), color);
    }
  });
}

/** A flat polygon w m out of the frame's plane. */
export function windowPatch(kit: Kit, W: WindowFrame, poly: Polygon, w: number, color: KitColor): void {
  const corners = poly.map((p) => at(W, p, w));
  const fan = corners.slice(2).flatMap((c, i) => [corners[0], corners[i + 1], c]);
  kit.add(flat(fan), color);
}

const at = ({ o, X, Y, Z }: WindowFrame, [u, v]: Spot, w: number): Vector3 =>
  o.clone().addScaledVector(X, u).addScaledVector(Y, v).addScaledVector(Z, w);

const mix = (a: Spot, b: Spot, t: number): Spot => [a[0] + (b[0] - a[0]) * t, a[1] + (b[1] - a[1]) * t];

const quad = (p: Vector3, q: Vector3, r: Vector3, s: Vector3): BufferGeometry => flat([p, q, r, p, r, s]);

function flat(points: readonly Vector3[]): BufferGeometry {
  const geo = new BufferGeometry();
  geo.setAttribute('position', new BufferAttribute(new Float32Array(points.flatMap((p) => p.toArray())), 3));
  geo.computeVertexNormals();
  return geo;
}
