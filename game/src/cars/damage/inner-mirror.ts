// inner-mirror.ts: an inner mirror falls when the windscreen gives way where it is glued on.

import { Matrix4, Vector3 } from 'three';
import type { Sheet } from '../../doors/sheet/sheet';
import type { Car } from '../car';
import { dropLoose, type LoosePart } from './loose-parts';

/** The mirror of a car that has one. */
export interface InnerMirror {
  readonly part: LoosePart;
  readonly root: Vector3; // on the windscreen, in the car's frame
  wait: number; // s until the next look
}

const EVERY = 0.2; // s
const FOOT = 0.035; // m round its root
const HOLDS = 2; // broken cells that are too many

const at = new Vector3();
const toPane = new Matrix4();

export function checkMirror(car: Car, h: number): void {
  const { mirror, glass } = car;
  if (!mirror || mirror.part.deb) return;
  mirror.wait -= h;
  if (mirror.wait > 0) return;
  mirror.wait = EVERY;
  const screen = glass.at(0);
  if (!screen) return;
  at.copy(mirror.root).applyMatrix4(toPane.copy(screen.local0 ?? screen.local).invert());
  let broken = 0;
  for (let i = -1; i <= 1; i++) {
    for (let j = -1; j <= 1; j++) if (isBroken(screen.sheet, at.x + i * FOOT, at.y + j * FOOT)) broken++;
  }
  if (broken >= HOLDS) dropLoose(car, mirror.part, 0.3);
}

/** Gone, or crossed by a crack. */
function isBroken(sheet: Sheet, u: number, v: number): boolean {
  const c = sheet.cellAt(u, v);
  if (c < 0 || !sheet.inShape[c]) return false;
  return !sheet.alive[c] || sheet.crackT[2 * c] > 0 || sheet.crackT[2 * c + 1] > 0;
}
