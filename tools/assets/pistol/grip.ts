// grip.ts: the grip: a rounded body that leans back, covered with small diamonds where the hand holds it.

import { BufferAttribute, BufferGeometry, CubicInterpolant } from 'three';
import { loft, type Point, type Solid } from '../solids';

/** Cuts across the grip, from the mouth of the magazine well up to the receiver. */
const CUTS = [
  // y, x of the middle, tilt (rad, front end down), half the depth, half the thickness
  [-63.4, -78.6, 0.2, 24, 15.7],
  [-58.2, -77.2, 0.2, 23.8, 15.7],
  [-55.6, -76.4, 0.2, 22.8, 14.6],
  [-40, -73, 0.2, 24, 14.8],
  [-22, -68.4, 0.18, 24.6, 15.2],
  [-4, -63.6, 0.12, 24, 14.8],
  [12, -60.5, 0.05, 23.6, 13.8],
  [22, -61, 0, 26, 12.9],
  [32, -62, 0, 28, 12.4],
];
const shape = new CubicInterpolant(
  Float32Array.from(CUTS, ([y]) => y),
  Float32Array.from(CUTS.flatMap((cut) => cut.slice(1))),
  4,
);
const USUAL = { depth: 24, half: 15 }; // mm, of a cut
const SQUARENESS = 0.62; // 1 is an ellipse, 0 a box
const POINTS = 36; // around a cut

export function grip(): Solid {
  const heights = [32, 22, 12, 5, -2, -10, -19, -28, -37, -46, -55.6, -58.2, -63.4];
  return loft(heights.map((y) => Array.from({ length: POINTS }, (_, i) => surface(i / POINTS, y))));
}

/** The place a share `s` of the way around, from the front over the right side, `lift` above the surface. */
function surface(s: number, y: number, lift = 0): Point {
  const [x, tilt, depth, half] = shape.evaluate(y) as Float32Array;
  const [forward, right] = around(s);
  const along = forward * (depth + lift);
  return [x + along * Math.cos(tilt), y - along * Math.sin(tilt), right * (half + lift)];
}

/** The rounded box of a cut, walked at an even pace. */
function around(s: number): [forward: number, right: number] {
  const steps = ROUND.length - 1;
  const place = (((s % 1) + 1) % 1) * steps;
  const i = Math.min(Math.floor(place), steps - 1);
  const [a, b] = [ROUND[i], ROUND[i + 1]];
  const k = place - i;
  return [a[0] + (b[0] - a[0]) * k, a[1] + (b[1] - a[1]) * k];
}

const ROUND = evenly(240, (angle): [number, number] => {
  const squared = (k: number) => Math.sign(k) * Math.abs(k) ** SQUARENESS;
  return [squared(Math.cos(angle)), squared(Math.sin(angle))];
});

/** Points of a closed curve over 0 to 2 pi that lie at equal distances on a cut of the usual size. */
function evenly(count: number, curve: (angle: number) => [number, number]): [number, number][] {
  const fine = Array.from({ length: count * 20 + 1 }, (_, i) => curve((i / count / 20) * 2 * Math.PI));
  const walked = [0];
  for (let i = 1; i < fine.length; i++) {
    const [a, b] = [fine[i - 1], fine[i]];
    walked.push(walked[i - 1] + Math.hypot((b[0] - a[0]) * USUAL.depth, (b[1] - a[1]) * USUAL.half));
  }
  const length = walked[walked.length - 1];
  return Array.from(
    { length: count + 1 },
    (_, i) => fine[walked.findIndex((w) => w >= (i / count) * length - 1e-9)],
  );
}

const AROUND = 28; // diamonds in a row
const ROW = 4.8; // mm, height of a diamond
const RISE = 0.5; // mm
const SUNK = 0.2; // mm, so that no gap shows where the grip curves

/** Low pyramids without a floor, each on its diamond of the surface. */
export function diamonds(): BufferGeometry {
  const points: Point[] = [];
  const triangles: number[] = [];
  for (let row = 0; row < 23; row++) {
    const y = 1 - (row * ROW) / 2;
    for (let i = 0; i < AROUND; i++) {
      const s = (i + (row % 2) / 2) / AROUND;
      if (!isHeld(s, y)) continue;
      const first = points.length;
      const [w, h] = [0.46 / AROUND, ROW * 0.46];
      points.push(
        surface(s, y, RISE),
        surface(s + w, y, -SUNK),
        surface(s, y - h, -SUNK),
        surface(s - w, y, -SUNK),
        surface(s, y + h, -SUNK),
      );
      for (let k = 0; k < 4; k++) triangles.push(first, first + 1 + k, first + 1 + ((k + 1) % 4));
    }
  }
  const geometry = new BufferGeometry();
  geometry.setAttribute('position', new BufferAttribute(new Float32Array(points.flat()), 3));
  geometry.setIndex(triangles);
  return geometry;
}

/** All around but for a smooth band on both sides of the back, and lower at the sides, where the thumb lies. */
function isHeld(s: number, y: number): boolean {
  const fromBack = Math.abs(s - 0.5);
  const band = fromBack > 0.095 && fromBack < 0.145;
  const thumb = fromBack > 0.14 && fromBack < 0.4 && y > -4 - 20 * (0.4 - fromBack);
  return !band && !thumb;
}
