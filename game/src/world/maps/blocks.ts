// blocks.ts: what the maps' builders put up: boxes, lamps, and meshes that stay where they are.

import { type Object3D, PointLight } from 'three';
import type { BoxOptions, CarEntry } from '../course';
import type { Kit } from '../kit';
import type { World } from '../world';

const BUTTON = { post: 0x6f7880, cap: 0xc8141e, second: 0xe8e6e0 };

/** From and to along one axis, m, in either order. */
export type Span = readonly [number, number];

/** Around a middle. */
export const about = (middle: number, size: number): Span => [middle - size / 2, middle + size / 2];

/** Of what runs along z: west or east. */
export type Side = -1 | 1;
export const SIDES: readonly Side[] = [-1, 1];

/** Every `step` from `from`, as long as it is less than `to`. */
export function every(step: number, from: number, to: number): number[] {
  return Array.from({ length: Math.ceil((to - from) / step) }, (_, i) => from + step * i);
}

export function block(W: World, x: Span, y: Span, z: Span, color: number, opts?: BoxOptions): void {
  W._box(middle(x), middle(y), middle(z), length(x), length(y), length(z), color, opts);
}

/** A square post with its axis at (x, z). */
export function post(W: World, x: number, z: number, side: number, y: Span, color: number): void {
  W._box(x, middle(y), z, side, length(y), side, color);
}

/** Four legs up to the height `top`, at (x +- dx, z +- dz). */
export function legs(
  W: World,
  x: number,
  z: number,
  dx: number,
  dz: number,
  side: number,
  top: number,
  color: number,
): void {
  for (const lx of [x - dx, x + dx])
    for (const lz of [z - dz, z + dz]) post(W, lx, lz, side, [0, top], color);
}

/** A waist-high post with a red cap to press. */
export function buttonPost(W: World, x: number, z: number, base = 0, side = 0.3, cap = 0.2): void {
  post(W, x, z, side, [base, base + 1], BUTTON.post);
  post(W, x, z, cap, [base + 1, base + 1.06], BUTTON.cap);
}

/** Two buttons beside each other along an axis: red brings a car back without airbags, white with them. */
export function airbagPost(W: World, x: number, z: number, axis: 'x' | 'z'): NonNullable<CarEntry['button']> {
  const apart = 0.09;
  const [dx, dz] = axis === 'x' ? [apart, 0] : [0, apart];
  post(W, x, z, 0.3, [0, 1], BUTTON.post);
  W._box(x, 1.01, z, dx ? 0.4 : 0.3, 0.02, dz ? 0.4 : 0.3, BUTTON.post);
  post(W, x - dx, z - dz, 0.15, [1.01, 1.07], BUTTON.cap);
  post(W, x + dx, z + dz, 0.15, [1.01, 1.07], BUTTON.second);
  return { x: x - dx, y: 1.06, z: z - dz, bags: [x + dx, 1.06, z + dz] };
}

/** The white fixture of a lamp, under a ceiling at the height y. */
export function ceilingPlate(k: Kit, x: number, y: number, z: number): void {
  k.box(2.4, 0.04, 0.3, 0xffffff, x, y - 0.02, z);
}

/** Range in m. The light falls off with the distance to the power of `decay`. */
export function lamp(
  W: World,
  color: number,
  intensity: number,
  range: number,
  decay: number,
  ...at: [x: number, y: number, z: number]
): void {
  const light = new PointLight(color, intensity, range, decay);
  light.position.set(...at);
  W.scene.add(light);
}

/** It never moves: drawing doesn't work out its place again. */
export function fixed<T extends Object3D>(object: T): T {
  object.matrixAutoUpdate = false;
  return object;
}

function middle([a, b]: Span): number {
  return (a + b) / 2;
}

function length([a, b]: Span): number {
  return Math.abs(b - a);
}
