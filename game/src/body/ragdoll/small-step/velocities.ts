// velocities.ts: the small-step solver's velocities, and what a correction of the positions does to them. All of what bones
// pull counts. A joint limit, a contact of the body with itself, or a settling body's bones can only stop motion.

import { idleOnes } from '../gone';
import type { Ragdoll } from '../ragdoll';
import { addSpins, clearSpin, solveSpin, turn } from '../spin';

const MOST = 256; // particles of a body

// All of the body at work: steps run one after another.

/** m/s */
export const v = new Float64Array(3 * MOST);

/** The particles that move by themselves. */
export const parts = {
  count: 0,
  list: new Uint8Array(MOST),
  mass: new Float64Array(MOST), // kg, with the share of the body that hangs from a held one
};

const whole = new Float64Array(10); // kg; m/s it travels; rad/s it turns, about which point
const mark = new Float32Array(3 * MOST); // m, where it was before the correction at hand
const gained = new Float64Array(3 * MOST); // m/s

export function listParts(r: Ragdoll): void {
  const idle = idleOnes(r);
  parts.count = 0;
  for (let i = 0; i < idle.length; i++) if (!idle[i]) parts.list[parts.count++] = i;
}

export function weighParts({ invM }: Ragdoll): void {
  const { count, list, mass } = parts;
  let sum = 0;
  for (let n = 0; n < count; n++) {
    mass[n] = 1 / invM[list[n]];
    sum += mass[n];
  }
  whole[0] = sum;
}

export function setMark({ x }: Ragdoll): void {
  mark.set(x);
}

export function backToMark({ x }: Ragdoll): void {
  for (let o = 0; o < x.length; o++) x[o] = mark[o];
}

const LITTLE = 2e-5; // m in a substep, 1.4 cm/s: somebody who stands still is hardly ever corrected by more

/** Whether the corrections since the mark are worth another look. */
export function hasMoved({ x }: Ragdoll): boolean {
  for (let o = 0; o < x.length; o++) {
    const d = x[o] - mark[o];
    if (d > LITTLE || d < -LITTLE) return true;
  }
  return false;
}

/** The whole way since the mark becomes speed. */
export function gainSpeed({ x, _ih }: Ragdoll): void {
  const { count, list } = parts;
  for (let n = 0; n < count; n++) {
    const o = 3 * list[n];
    v[o] += (x[o] - mark[o]) * _ih;
    v[o + 1] += (x[o + 1] - mark[o + 1]) * _ih;
    v[o + 2] += (x[o + 2] - mark[o + 2]) * _ih;
  }
}

/** The way since the mark may stop motion against it, and gives no other speed. */
export function onlyStop(r: Ragdoll): void {
  whole.fill(0, 1);
  stop(r);
  const { count, list } = parts;
  for (let n = 0; n < count; n++) for (let o = 3 * list[n], end = o + 3; o < end; o++) v[o] += gained[o];
}

/**
 * The same for parts of the body that push each other. They neither see nor change how it travels and, in the air, how it
 * `turns`. Judged by their whole speed, they would brake its fall, and whip up its tumbling until the limbs fly.
 */
export function onlyStopWithin(r: Ragdoll, turns: boolean): void {
  const { x } = r;
  const { count, list } = parts;
  measureWhole(x, v, turns);
  stop(r);
  measureWhole(x, gained, turns);
  const ux = whole[1];
  const uy = whole[2];
  const uz = whole[3];
  const wx = whole[4];
  const wy = whole[5];
  const wz = whole[6];
  const cx = whole[7];
  const cy = whole[8];
  const cz = whole[9];
  for (let n = 0; n < count; n++) {
    const o = 3 * list[n];
    const rx = x[o] - cx;
    const ry = x[o + 1] - cy;
    const rz = x[o + 2] - cz;
    v[o] += gained[o] - ux - (wy * rz - wz * ry);
    v[o + 1] += gained[o + 1] - uy - (wz * rx - wx * rz);
    v[o + 2] += gained[o + 2] - uz - (wx * ry - wy * rx);
  }
}

/** For the correction c and the velocity u against the whole: c min(-(u c) / (c c), 1 / h), into `gained`. */
function stop({ x, _ih }: Ragdoll): void {
  const { count, list } = parts;
  const ux = whole[1];
  const uy = whole[2];
  const uz = whole[3];
  const wx = whole[4];
  const wy = whole[5];
  const wz = whole[6];
  const ox = whole[7];
  const oy = whole[8];
  const oz = whole[9];
  for (let n = 0; n < count; n++) {
    const o = 3 * list[n];
    const cx = x[o] - mark[o];
    const cy = x[o + 1] - mark[o + 1];
    const cz = x[o + 2] - mark[o + 2];
    const c2 = cx * cx + cy * cy + cz * cz;
    let share = 0;
    if (c2 > 1e-18) {
      const rx = x[o] - ox;
      const ry = x[o + 1] - oy;
      const rz = x[o + 2] - oz;
      const against =
        (ux + wy * rz - wz * ry - v[o]) * cx +
        (uy + wz * rx - wx * rz - v[o + 1]) * cy +
        (uz + wx * ry - wy * rx - v[o + 2]) * cz;
      share = Math.max(0, Math.min(against / c2, _ih));
    }
    gained[o] = share * cx;
    gained[o + 1] = share * cy;
    gained[o + 2] = share * cz;
  }
}

/** Writes into `whole` how the body travels by the velocities u and, when asked, how it turns. */
function measureWhole(x: Float32Array, u: Float64Array, turns: boolean): void {
  const { count, list, mass } = parts;
  let ux = 0;
  let uy = 0;
  let uz = 0;
  for (let n = 0; n < count; n++) {
    const o = 3 * list[n];
    const m = mass[n];
    ux += m * u[o];
    uy += m * u[o + 1];
    uz += m * u[o + 2];
  }
  whole[1] = ux / whole[0];
  whole[2] = uy / whole[0];
  whole[3] = uz / whole[0];
  whole.fill(0, 4);
  if (turns) measureTurn(x, u);
}

const centre = new Float64Array(3);

function measureTurn(x: Float32Array, u: Float64Array): void {
  findCentre(x, parts.mass, centre);
  clearSpin();
  addSpins(x, u, parts, parts.mass, centre);
  if (!solveSpin()) return;
  whole.set(turn, 4);
  whole.set(centre, 7);
}

/** Writes the middle of the parts, each with its own mass. */
export function findCentre(x: Float32Array, mass: Float64Array, out: Float64Array): void {
  const { count, list } = parts;
  let all = 0;
  let cx = 0;
  let cy = 0;
  let cz = 0;
  for (let n = 0; n < count; n++) {
    const o = 3 * list[n];
    const m = mass[n];
    all += m;
    cx += m * x[o];
    cy += m * x[o + 1];
    cz += m * x[o + 2];
  }
  out[0] = cx / all;
  out[1] = cy / all;
  out[2] = cz / all;
}
