// scalp.ts: the skin of the standard head as a surface to lay hair on.

import { smoothstep } from '../../core/maths';
import { headRelief } from '../shape/person/face-relief';
import { headRing } from './face';

const NAPE = 1.545; // m: below, only hair that hangs goes on
const WIDE = 1.685; // m: from here up the skull is half an egg
const CROWN = 0.0885; // m from there to the top, just over the skin
const OVER = 0.137; // m along the skin from the top down to there
export const WIDEST = 1.67; // m, from where hair falls straight

/** A point of the scalp and the unit normal there. */
export interface ScalpPoint {
  x: number;
  y: number;
  z: number;
  nx: number;
  ny: number;
  nz: number;
}

export const scalpPoint = (): ScalpPoint => ({ x: 0, y: 0, z: 0, nx: 0, ny: 0, nz: 0 });

/** m along the skin from the crown down to the height y, and back. */
export const wayDownTo = (y: number): number =>
  y > WIDE ? (OVER * Math.acos(Math.min(1, (y - WIDE) / CROWN))) / (Math.PI / 2) : OVER + WIDE - y;
export const heightAt = (way: number): number =>
  way < OVER ? WIDE + CROWN * Math.cos((way / OVER) * (Math.PI / 2)) : WIDE + OVER - way;

const above = scalpPoint();
const below = scalpPoint();

/** At the angle phi round the head. Hanging hair leaves the head at its widest place. */
export function scalpAt(phi: number, y: number, hangs: boolean, out: ScalpPoint): ScalpPoint {
  const falls = hangs ? smoothstep(1.72, 1.64, y) : 0;
  if (falls > 0 && falls < 1) {
    hug(phi, y, above);
    hang(phi, y, below);
    for (const key of ['x', 'y', 'z', 'nx', 'ny', 'nz'] as const) {
      out[key] = above[key] + falls * (below[key] - above[key]);
    }
    return unit(out);
  }
  return falls === 1 || y < NAPE ? hang(phi, y, out) : hug(phi, y, out);
}

function hug(phi: number, y: number, out: ScalpPoint): ScalpPoint {
  const [, rx, rz, cz] = y > WIDE ? eggRing(y) : headRing(y);
  const x = rx * Math.sin(phi);
  const z = cz + rz * Math.cos(phi);
  out.x = x;
  out.y = y;
  out.z = z + headRelief(x, y, z);
  out.nx = x / 0.079 ** 2;
  out.ny = (y - WIDE) / (y > WIDE ? CROWN : 0.115) ** 2; // up on the crown, down under the widest place
  out.nz = (z - cz) / 0.1 ** 2;
  return unit(out);
}

const ring = [0, 0, 0, 0];

/** The head's own cross-sections end in a small flat lid, over which hair would stand like a knob. */
function eggRing(y: number): readonly number[] {
  const up = Math.min(1, (y - WIDE) / CROWN);
  const round = Math.sqrt(1 - up * up);
  ring[1] = 0.079 * round;
  ring[2] = 0.1 * round * (1 + 0.2 * (up * round) ** 2); // a skull is longer than an egg
  ring[3] = 0.004 - 0.0127 * up;
  return ring;
}

function hang(phi: number, y: number, out: ScalpPoint): ScalpPoint {
  const [, rx, rz, cz] = headRing(WIDEST);
  const under = 0.08 * smoothstep(NAPE + 0.02, NAPE - 0.14, y); // m: over the shoulders, and then down the back
  out.x = (rx + 0.004 + 0.15 * under) * Math.sin(phi);
  out.y = y;
  out.z = cz - 0.05 * under + (rz + 0.004 + 0.24 * under) * Math.cos(phi);
  out.nx = Math.sin(phi);
  out.ny = 0;
  out.nz = Math.cos(phi);
  return out;
}

function unit(out: ScalpPoint): ScalpPoint {
  const length = Math.hypot(out.nx, out.ny, out.nz);
  out.nx /= length;
  out.ny /= length;
  out.nz /= length;
  return out;
}
