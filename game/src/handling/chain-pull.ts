// chain-pull.ts: a chain holds its links, its ball and the body part together. All pull on each other by their masses.

import { pieceMass } from '../body/ragdoll/integrate';
import { weighDown } from '../body/ragdoll/pace';
import type { Ragdoll } from '../body/ragdoll/ragdoll';
import type { Particle } from '../body/shape/body-def';
import { S } from '../core/settings';
import { type IronWeight, invMassOf, LINK, LINKS } from './iron-weight';

const PART = -1; // the body part, where a point is asked for

/** What the chain does to the body in this substep, kg m along x, y, z. */
export const pulled = new Float64Array(3);

// Numbers travel in these and not as arguments or results, which the engine would allocate.
const stretch = new Float64Array(1); // m, the most by which the first link was too long
const heft = new Float64Array(1); // kg that the body part brings against the chain
const by = new Float64Array(3); // m

/** Before the first round. `stands`: on legs that hold the body part by themselves. */
export function beginPull({ c: { rag }, i }: IronWeight, stands: boolean): void {
  weighDown(rag);
  stretch[0] = 0;
  pulled.fill(0);
  heft[0] = massOf(rag, i);
  if (!stands) heft[0] = Math.max(heft[0], S.drag.anchor * pieceMass(rag, i));
}

/** m by which the chain was too short for the body: a slack one has 0. */
export const tautness = (): number => stretch[0];

/**
 * No point is farther from the next than a link, and none farther from the body part than all links up to it: without
 * that, a ball of 25 kg would stretch links of 180 g to twice their length.
 */
export function pullChain(w: IronWeight): void {
  tie(w, PART, 0);
  for (let k = 0; k < LINKS; k++) {
    tie(w, k, k + 1);
    tie(w, PART, k + 1);
  }
}

function tie(w: IronWeight, a: number, b: number): void {
  const { p } = w;
  const { x } = w.c.rag;
  const from = a === PART ? x : p;
  const o = a === PART ? 3 * w.i : 3 * a;
  const q = 3 * b;
  const dx = p[q] - from[o];
  const dy = p[q + 1] - from[o + 1];
  const dz = p[q + 2] - from[o + 2];
  const most = LINK * (b - a);
  const d2 = dx * dx + dy * dy + dz * dz;
  if (d2 <= most * most) return;
  const d = Math.sqrt(d2);
  if (b === 0) stretch[0] = Math.max(stretch[0], d - most);
  const wa = a !== PART ? invMassOf(a) : isFirm(w.c.rag) ? 0 : 1 / heft[0];
  const wb = invMassOf(b);
  const share = (d - most) / (d * (wa + wb));
  p[q] -= dx * share * wb;
  p[q + 1] -= dy * share * wb;
  p[q + 2] -= dz * share * wb;
  if (a !== PART) {
    p[o] += dx * share * wa;
    p[o + 1] += dy * share * wa;
    p[o + 2] += dz * share * wa;
  } else if (wa > 0) {
    by[0] = dx * share * wa;
    by[1] = dy * share * wa;
    by[2] = dz * share * wa;
    for (let axis = 0; axis < 3; axis++) pulled[axis] += by[axis] * heft[0];
    movePart(w.c.rag, w.i);
  }
}

/** kg. Who rides on a bone moves both its ends. */
const massOf = ({ attached, def }: Ragdoll, i: Particle): number =>
  attached[i] ? 2 * (def.MASS[i] + 1) : def.MASS[i];

/** A sleeping body is moved by nothing that doesn't wake it, one in a vehicle by nothing at all. */
export const isFirm = ({ sleeping, frozen }: Ragdoll): boolean => sleeping || frozen;

/** By `by`. Who rides on a bone moves it by both ends. */
function movePart(r: Ragdoll, i: Particle): void {
  const { x } = r;
  if (r.attached[i]) {
    const { prox, dist } = r.def.LONG_BONES[r.prep.midOf[i]];
    const t = r.attT[i];
    const whole = 1 / ((1 - t) * (1 - t) + t * t); // then the middle moves by just as much
    for (let axis = 0; axis < 3; axis++) {
      x[3 * prox + axis] += by[axis] * whole * (1 - t);
      x[3 * dist + axis] += by[axis] * whole * t;
    }
  }
  for (let axis = 0; axis < 3; axis++) x[3 * i + axis] += by[axis];
}

/**
 * Who doesn't stand on his legs is pulled as a whole: the part alone would be drawn out like rubber when somebody is
 * thrown with a ball at his foot. So it is as heavy as a share of the body, which here takes over the rest of the pull.
 */
export function bear(r: Ragdoll, i: Particle): void {
  const { px, def, attached, detached } = r;
  const own = massOf(r, i);
  const rest = pieceMass(r, i) - own;
  if (rest <= 0) return;
  const share = (1 - own / heft[0]) / rest;
  for (let j = 0; j < def.NP; j++) {
    if (j === i || attached[j] || detached[j] !== detached[i]) continue;
    for (let axis = 0; axis < 3; axis++) px[3 * j + axis] -= pulled[axis] * share;
  }
}
