// painting.ts: gives a car another colour, at once or running from its nose to its tail.

import { Color, MeshStandardMaterial } from 'three';
import type { Car } from '../car';
import { colourGear } from './mount-gear';
import { repaint, shadesOf } from './repaint';

const TIME = 0.45; // s that it runs
const BAND = 0.18; // m

export interface PaintRun {
  readonly old: Float32Array;
  t: number; // 0..1
  rear: boolean; // it has reached the rear bumper
}

export type Livery = (x: number, y: number, z: number, door: number) => number;

const tint = new Color();

export function paint(car: Car, color: number, runs: boolean): void {
  const before = car.paintHex ?? car.baseColor;
  car.paintHex = color;
  car._paintAnim = null;
  if (!car.deform) return; // it comes in this colour
  if (runs && color !== before) {
    car._paintAnim = { old: Float32Array.from(car.deform.geo.attributes.color.array), t: 0, rear: false };
    paintStep(car, 0);
  } else {
    repaint(car.deform.geo, car.baseColor, color);
  }
  paintBumper(car, 1, color);
  if (!car._paintAnim) paintBumper(car, -1, color);
  colourGear(car);
}

export function paintStep(car: Car, dt: number): void {
  const run = car._paintAnim;
  if (!run) return;
  const { len } = car.spec;
  const color = car.paintHex ?? car.baseColor;
  run.t = Math.min(1, run.t + dt / TIME);
  const front = len / 2 + BAND - run.t * (len + 2 * BAND);
  const sweep = run.t < 1 ? { old: run.old, front, band: BAND } : null;
  repaint(car.deform.geo, car.baseColor, color, sweep);
  if (!run.rear && front < 0.3 - len / 2) {
    run.rear = true;
    paintBumper(car, -1, color);
  }
  if (run.t >= 1) car._paintAnim = null;
}

/** Several colours at once, each in the shades of the parts that it covers. No other paint follows it. */
export function livery(car: Car, colourAt: Livery, bumper?: number): void {
  const { geo } = car.deform;
  const { color, aRest, aDoor } = geo.attributes;
  repaint(geo, car.baseColor, car.baseColor);
  shadesOf(geo, car.baseColor).forEach((s, i) => {
    if (s === 0) return;
    const hex = colourAt(aRest.getX(i), aRest.getY(i), aRest.getZ(i), aDoor?.getX(i) ?? 0);
    const { r, g, b } = tint.setHex(hex);
    color.setXYZ(i, r * s, g * s, b * s);
  });
  color.needsUpdate = true;
  if (bumper !== undefined) for (const end of [1, -1]) paintBumper(car, end, bumper);
  car.fixedPaint = true;
}

function paintBumper({ bumpers }: Car, end: number, color: number): void {
  for (const { sg, part } of bumpers) {
    const { material } = part.mesh;
    if (sg === end && material instanceof MeshStandardMaterial) material.color.setHex(color);
  }
}
