// clamber.ts: the limbs of somebody who climbs out of a wreck: hand over hand along the way, with knees that push in turn.
// What carries the body along is not here (cars/escape/crawl.ts).

import { Vector3 } from 'three';
import type { Human, ReflexStrength } from '../human/human';
import { forward } from '../human/pull';
import { P } from '../skeleton/particles';
import { REACH } from './limb-ik';

const PACE = 1.1; // reaches of each arm in a second

const strength: ReflexStrength = { arm: 0.55, leg: 0.4, neck: 0.5, trunk: 0.35 };

const way = new Vector3(); // from the pelvis to the chest
const front = new Vector3();
const from = new Vector3();
const to = new Vector3();

/** Moves the targets of a body that is pulled along; muscles of others stay slack. */
export function clamber(h: Human): void {
  const { caps, rag, stateT } = h;
  way
    .fromArray(rag.x, 3 * P.NECK)
    .sub(from.fromArray(rag.x, 3 * P.PELVIS))
    .normalize();
  front.copy(forward(rag, 1));
  for (let s = 0; s < 2; s++) {
    const beat = Math.sin(2 * Math.PI * PACE * stateT + Math.PI * s); // 1 reaches ahead, -1 pushes behind
    if (caps.arm[s] > 0.3) reach(h, s, beat);
    if (caps.legMot[s] > 0.3) push(h, s, -beat);
  }
  lookAhead(h);
  h._euK = strength;
}

/** The head goes first, and must not hang. */
function lookAhead({ rag: { x, T } }: Human): void {
  from.fromArray(x, 3 * P.NECK);
  to.copy(from)
    .addScaledVector(way, 0.15)
    .addScaledVector(front, 0.02)
    .toArray(T, 3 * P.HEAD);
  to.addScaledVector(way, 0.06)
    .addScaledVector(front, 0.07)
    .toArray(T, 3 * P.FACE);
}

function reach({ rag: { x, T } }: Human, s: number, beat: number): void {
  from.fromArray(x, 3 * (P.SHO_L + s));
  const ahead = 0.5 + 0.4 * beat; // share of the arm
  to.copy(from)
    .addScaledVector(way, ahead * REACH)
    .addScaledVector(front, 0.16 + 0.12 * (1 - beat));
  to.toArray(T, 3 * (P.WRI_L + s));
  to.addScaledVector(way, 0.13).toArray(T, 3 * (P.HAND_L + s));
}

function push({ rag: { x, T, rideOut } }: Human, s: number, beat: number): void {
  from.fromArray(x, 3 * (P.HIP_L + s));
  if (rideOut?.[P.PELVIS] && !rideOut[P.ANK_L + s]) {
    // A bent knee would catch behind the sill that the hips have passed
    to.copy(from)
      .addScaledVector(way, -0.42)
      .toArray(T, 3 * (P.KNEE_L + s));
    to.addScaledVector(way, -0.4).toArray(T, 3 * (P.ANK_L + s));
    return;
  }
  const drawn = 0.5 + 0.5 * beat; // knee up to the belly
  to.copy(from)
    .addScaledVector(way, -0.38 + 0.16 * drawn)
    .addScaledVector(front, 0.08 + 0.2 * drawn)
    .toArray(T, 3 * (P.KNEE_L + s));
}
