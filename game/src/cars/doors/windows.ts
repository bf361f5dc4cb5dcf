// windows.ts: panes that are lowered into a door, broken or smashed.

import type { Matrix4, Vector3 } from 'three';
import { clamp01 } from '../../core/maths';
import type { Car } from '../car';
import type { DoorDef } from '../specs/spec';

const SHORTEST = 0.34; // m that a pane goes down
const GONE = 0.97; // of its way, from which it is no longer seen

/** 0 shut .. 1 down. One that no door carries only counts as open. */
export function setWindow(car: Car, w: number, k: number): void {
  car.winDrop[w] = clamp01(k);
  car._doorPose();
}

/** Where a pane's way down has brought it, along the slant of the car's side. */
export function lowered({ spec, glass, winDrop }: Car, { sg }: DoorDef, w: number, out: Matrix4): Matrix4 {
  const down = Math.max(SHORTEST, 1.04 * glass[w].home.h) * winDrop[w];
  return out.makeTranslation(sg * spec.tumble * down, -down, 0);
}

/** Within the door, which is thinner than a pane is curved. */
export const isDown = ({ winDrop }: Car, w: number): boolean => winDrop[w] > GONE;

/** Cells of a window's shape that are still there. */
export function glassLeft({ glass }: Car, w: number): number {
  const sheet = glass[w]?.sheet;
  if (!sheet) return 1;
  const { alive, inShape } = sheet;
  let whole = 0;
  let left = 0;
  for (let c = 0; c < alive.length; c++) {
    if (!inShape[c]) continue;
    whole++;
    if (alive[c]) left++;
  }
  return whole > 0 ? left / whole : 1;
}

export function smashWindow({ glass, game }: Car, w: number, dir: Vector3 | null): void {
  if (glass[w]) game.doors?.smashCarGlass(glass[w], dir);
}
