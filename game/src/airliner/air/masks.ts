// masks.ts: oxygen masks fall, swing and are worn.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { headOf } from '../../body/creature/points';
import { isPerson } from '../../body/human/person';
import { pull as gravity } from '../../core/gravity';
import { flat } from '../../core/maths';
import { uniform } from '../../core/random';
import type { Airbus } from '../airliner';
import { rho } from '../flight/atmosphere';
import type { Mask } from '../records';

const FALLS = 3; // 1/s, by which its tube pays out
const HANGS = 0.9; // of its tube, out of which a mask can be taken
const DRAG = 2.5; // 1/s
const AIRY = { k: 0.04, near: 0.12, most: 2 }; // m2/kg, share of the pull close to a hole, and m/s2
const BEFORE_MOUTH = 0.05; // m

const pull = new Vector3();
const tube = new Vector3();
const head = new Vector3();

/** Once a frame of dt s of world time. */
export function masks(a: Airbus, dt: number): void {
  if (a.masks) {
    for (const unit of a.spec.psu) {
      if (unit.open < 1) unit.open = Math.min(1, unit.open + uniform(2, 5) * dt);
    }
  }
  for (const mask of a.maskList) {
    if (mask.quick) keepQuick(a, mask);
    else if (mask.psu && mask.psu.open >= 1) hang(a, mask, dt);
  }
}

/** A pilot's stays on, whatever happens. */
function keepQuick(a: Airbus, mask: Mask): void {
  const { worn } = mask;
  if (!worn || worn === 'player' || !a.game.creatures.includes(worn)) {
    mask.worn = null;
    mask.p.copy(mask.anchor);
  } else a._faceMask(worn, mask.p);
}

function hang(a: Airbus, mask: Mask, dt: number): void {
  mask.drop = Math.min(1, mask.drop + FALLS * dt);
  const { worn } = mask;
  if (worn === 'player') return;
  if (worn && !worn.phys.dead && a.game.creatures.includes(worn)) {
    a._faceMask(worn, mask.p);
    mask.v.set(0, 0, 0);
    return;
  }
  if (worn) worn._abMask = mask.worn = null;
  swing(a, mask, dt);
}

function swing(a: Airbus, { p, v, anchor, len, drop }: Mask, dt: number): void {
  v.addScaledVector(a.acc, dt);
  v.y -= gravity() * dt;
  if (a._pullOn) {
    a._suckAt(p.x, p.y, p.z, pull, rho(a.cab.alt), AIRY.k, AIRY.near);
    v.addScaledVector(pull.clampLength(0, AIRY.most), dt);
  }
  v.multiplyScalar(1 - Math.min(0.5, DRAG * dt));
  p.addScaledVector(v, dt);
  const long = len * drop;
  const d = tube.subVectors(p, anchor).length();
  if (d <= long) return;
  tube.divideScalar(d);
  p.copy(anchor).addScaledVector(tube, long);
  v.addScaledVector(tube, -Math.max(0, v.dot(tube)));
}

/** The nearest that nobody wears and that suits, less than `reach` m from there; the height doesn't matter. */
export function nearestMask(
  { maskList }: Airbus,
  x: number,
  z: number,
  reach: number,
  suits: (mask: Mask) => boolean,
): Mask | null {
  let found: Mask | null = null;
  let best = reach;
  for (const mask of maskList) {
    const d = flat(mask.p.x - x, mask.p.z - z);
    if (d >= best || mask.worn || !suits(mask)) continue;
    best = d;
    found = mask;
  }
  return found;
}

/** Not a pilot's, and it has fallen. */
export const hangsDown = ({ quick, drop }: Mask): boolean => !quick && drop >= HANGS;

/** Where it sits on somebody's face. */
export function faceMask(c: Creature, out: Vector3): Vector3 {
  out.fromArray(c.rag.x, 3 * c.def.MOUTH);
  headOf(c, head);
  tube.subVectors(out, head).normalize();
  if (isPerson(c)) {
    c._abFace ??= new Vector3();
    c._abFace.copy(tube);
  }
  return out.addScaledVector(tube, BEFORE_MOUTH);
}
