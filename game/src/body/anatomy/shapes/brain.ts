// brain.ts: the brain's surfaces. Their sizes follow the structure's radius, so they serve persons and animals.

import { smoothstep } from '../../../core/maths';
import { add, cross, lerp3, normalize, scale, sub, type Vec3 } from '../../shape/vectors';
import { brainClear } from '../fields/clearances';
import type { Accumulator, Tissue } from './accumulator';
import { type Capsule, distance } from './chains';
import { type GridPoint, gridSurf } from './grid-surface';

const bell = (x: number, width: number): number => Math.exp(-((x / width) ** 2));

const darkened = (tissue: Tissue, by: number): Tissue => ({ ...tissue, color: scale(tissue.color, 1 - by) });

const grid = (rows: number, around: number, point: (j: number, i: number) => GridPoint): GridPoint[][] =>
  Array.from({ length: rows }, (_, j) => Array.from({ length: around }, (_, i) => point(j, i)));

/**
 * Two halves, flat where they face each other, with the temporal lobes under the deep fissure on each side. Yields now
 * and then: it is the largest surface of all.
 */
export function* brainMesh(g: Accumulator, s: Capsule, tissue: Tissue): Generator<undefined> {
  const { a, b, r } = s;
  const along = normalize(sub(a, b));
  const front = along[2] < 0 ? scale(along, -1) : along;
  const left = normalize(cross([0, 1, 0], front));
  const top = cross(front, left);
  const centre = lerp3(a, b, 0.5);
  const halfLength = distance(a, b) / 2 + r;
  const halfWidth = 0.5 * r;
  const gap = 0.02 * r; // to the middle
  const [rows, around] = [45, 38];

  for (const side of [1, -1]) {
    const inHalf = (f: number, outwards: number, up: number) =>
      add(
        add(centre, scale(front, f)),
        add(scale(left, side * (halfWidth + gap + outwards)), scale(top, up)),
      );
    const middle = inHalf(0, 0, 0);
    const point = (j: number, i: number): GridPoint => {
      const phi = (Math.PI * j) / (rows - 1);
      const theta = (2 * Math.PI * i) / around;
      const f = Math.cos(phi); // 1 at the frontal pole
      const out = Math.cos(theta) * Math.sin(phi); // 1 at the temple, -1 where the halves meet
      const up = Math.sin(theta) * Math.sin(phi);
      const { x, y, z } = lobes(f, out, up);
      const [forward, outwards, high] = [f * halfLength * x, halfWidth * y, r * z];
      const size = 0.62 * r;
      const folds = sulci(forward / size, outwards / size, high / size, side);
      const groove = Math.max(out < -0.2 ? folds / 2 : folds, 1.6 * lateralFissure(f, out, up));
      const surface = inHalf(forward, outwards, high);
      const p = sub(surface, scale(normalize(sub(surface, middle)), 0.06 * r * groove));
      return { p: s.clear ? brainClear(p) : p, tissue: darkened(tissue, 0.38 * Math.min(1, groove)) };
    };
    const surface: GridPoint[][] = [];
    for (let j = 0; j < rows; j++) {
      if (j % 8 === 0) yield;
      surface.push(Array.from({ length: around }, (_, i) => point(j, i)));
    }
    gridSurf(g, surface);
  }
}

/** Factor of the length, and places across: y in half widths, z in radii. */
function lobes(f: number, out: number, up: number): { x: number; y: number; z: number } {
  const temporal = bell(f - 0.1, 0.34) * smoothstep(0.05, 0.7, out);
  let depth = 0.6 + 0.3 * temporal;
  if (f < -0.3) depth *= 1 - 0.28 * smoothstep(-0.3, -0.8, f);
  if (f > 0.45) depth *= 1 - 0.3 * smoothstep(0.45, 0.85, f);
  return {
    x: f > 0 ? 0.96 : 1,
    y: (out >= 0 ? out : -((-out) ** 0.3)) * (1 + 0.1 * temporal),
    z: up >= 0 ? up * 0.9 * (1 - 0.06 * Math.max(0, -f)) : -((-up) ** 0.75) * depth,
  };
}

/** Two fields of bent stripes: where their sum is nil runs a winding, branching groove. */
function sulci(x: number, y: number, z: number, side: number): number {
  const stripes =
    Math.sin(2 * Math.PI * x + 1.9 * Math.sin(4.1 * z + 0.7 * side) + 1.2 * Math.sin(5.3 * y + 1.3)) +
    Math.sin(2.2 * Math.PI * z + 1.7 * Math.sin(3.7 * x + 2.1) + 1.3 * Math.sin(4.4 * y - 0.6 * side));
  return Math.exp((-stripes * stripes) / 0.16);
}

function lateralFissure(f: number, out: number, up: number): number {
  const away = Math.abs(up + 0.28 + 0.62 * (f - 0.42)) / 1.18;
  const ends = smoothstep(-0.45, -0.1, f) * (1 - smoothstep(0.45, 0.7, f));
  return bell(away, 0.07) * smoothstep(0.15, 0.55, out) * ends;
}

/** Two halves with a notch at the back and a hollow for the brainstem in front, in fine parallel folds. */
export function cerebellumMesh(g: Accumulator, { a, b, r }: Capsule, tissue: Tissue): void {
  const left = normalize(sub(b, a));
  const across = normalize(cross(left, [0, 1, 0]));
  const front = across[2] < 0 ? scale(across, -1) : across;
  const top = normalize(cross(front, left));
  const centre = lerp3(a, b, 0.5);
  const halfWidth = distance(a, b) / 2 + 0.9 * r;
  const [rows, around] = [21, 60];
  const point = (j: number, i: number): GridPoint => {
    const phi = (Math.PI * j) / (rows - 1);
    const theta = (2 * Math.PI * i) / around;
    const x = -Math.cos(phi);
    const [forward, up] = [Math.cos(theta), Math.sin(theta)];
    const notch = 0.2 * bell(x, 0.16) * Math.max(0, -forward);
    const hollow = forward > 0.25 ? (0.45 * bell(x, 0.4) * (forward - 0.25)) / 0.75 : 0;
    const folia = Math.exp(-(Math.sin(5 * theta + 0.35 * Math.sin(4 * x)) ** 2) / 0.06);
    const k = Math.sin(phi) ** 0.7 * (1 - notch - 0.07 * folia);
    const high = up * 0.92 * r * k * (up > 0 ? 0.85 : 1);
    const p = add(
      add(centre, scale(left, x * halfWidth)),
      add(scale(front, forward * r * k * (1 - hollow)), scale(top, high)),
    );
    return { p, tissue: darkened(tissue, 0.35 * folia) };
  };
  gridSurf(g, grid(rows, around, point));
}

/** From its top down: the midbrain's two peduncles, the bulging pons, and the tapering medulla with its olives. */
export function brainstemMesh(g: Accumulator, { a, b, r }: Capsule, tissue: Tissue): void {
  const down = normalize(sub(b, a));
  const front = normalize(sub([0, 0, 1], scale(down, down[2])));
  const aside = cross(down, front);
  const [rings, around] = [21, 18];
  const point = (j: number, i: number): GridPoint => {
    const t = j / (rings - 1);
    const theta = (2 * Math.PI * i) / around;
    const size = r * stemWidth(t, theta) * (j === 0 || j === rings - 1 ? 0.6 : 1);
    const out = add(scale(front, size * Math.cos(theta)), scale(aside, size * Math.sin(theta)));
    return { p: add(lerp3(a, b, t), out), tissue };
  };
  const pole = (p: Vec3) => Array.from({ length: around }, () => ({ p, tissue }));
  gridSurf(g, [
    pole(sub(a, scale(down, 0.3 * r))),
    ...grid(rings, around, point),
    pole(add(b, scale(down, 0.25 * r))),
  ]);
}

function stemWidth(t: number, theta: number): number {
  const bothSides = (at: number, width: number) =>
    bell(theta - at, width) + bell(theta - (2 * Math.PI - at), width);
  let k = 0.9 - 0.3 * smoothstep(0.62, 1, t);
  k += 0.6 * bell(t - 0.42, 0.14) * Math.max(0, Math.cos(theta)) ** 1.4;
  if (t < 0.3) k += 0.18 * bothSides(0.65, 0.4);
  if (t > 0.62) k += 0.12 * bell(t - 0.78, 0.1) * bothSides(1.1, 0.3);
  return k;
}
