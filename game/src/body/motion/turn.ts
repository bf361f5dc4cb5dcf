// turn.ts: parts of a pose that turn as one, in plain numbers: Vector3.toArray and Quaternion.setFromEuler serve arrays and
// angles of every kind, and took a third of a standing pose's time.

import type { Vector3 } from 'three';
import { FRACTION } from '../../core/maths';
import type { Particle } from '../shape/body-def';
import { REST } from '../skeleton/particles';

/** A rotation: nine numbers, row by row. */
export type Turn = Float64Array;

export const newTurn = (): Turn => Float64Array.of(1, 0, 0, 0, 1, 0, 0, 0, 1);

/**
 * rad, of the next `turnBy`: roll first, then pitch, then yaw. Positive pitch tips the top forward, positive yaw turns left,
 * positive roll tips the top to the right.
 */
export const angles = { pitch: FRACTION, yaw: FRACTION, roll: FRACTION };

export function turnBy(turn: Turn): void {
  const a = Math.cos(angles.pitch);
  const b = Math.sin(angles.pitch);
  const c = Math.cos(angles.yaw);
  const d = Math.sin(angles.yaw);
  const e = Math.cos(angles.roll);
  const f = Math.sin(angles.roll);
  turn[0] = c * e + d * f * b;
  turn[1] = d * e * b - c * f;
  turn[2] = a * d;
  turn[3] = a * f;
  turn[4] = a * e;
  turn[5] = -b;
  turn[6] = c * f * b - d * e;
  turn[7] = d * f + c * e * b;
  turn[8] = a * c;
}

/** What turns by `turn` is itself carried by something that turned by `by`. */
export function carryTurn(turn: Turn, by: Turn): void {
  for (let column = 0; column < 3; column++) {
    const x = turn[column];
    const y = turn[column + 3];
    const z = turn[column + 6];
    for (let row = 0; row < 9; row += 3) turn[row + column] = by[row] * x + by[row + 1] * y + by[row + 2] * z;
  }
}

/** Turns a vector in place. */
export function applyTurn(v: Vector3, turn: Turn): void {
  const { x, y, z } = v;
  v.x = turn[0] * x + turn[1] * y + turn[2] * z;
  v.y = turn[3] * x + turn[4] * y + turn[5] * z;
  v.z = turn[6] * x + turn[7] * y + turn[8] * z;
}

/** Particles that keep their rest pose against each other, and where they are from the point about which they turn, m. */
export interface Rigid {
  readonly parts: Uint8Array;
  readonly rest: Float64Array;
}

export function rigid(parts: readonly Particle[], about: Readonly<Vector3>): Rigid {
  const rest = parts.flatMap((i) => [
    REST[3 * i] - about.x,
    REST[3 * i + 1] - about.y,
    REST[3 * i + 2] - about.z,
  ]);
  return { parts: Uint8Array.from(parts), rest: Float64Array.from(rest) };
}

/** Writes them into a pose, turned about `at`. */
export function place({ parts, rest }: Rigid, at: Vector3, turn: Turn, out: Float32Array): void {
  for (let n = 0, r = 0; n < parts.length; n++, r += 3) {
    const o = 3 * parts[n];
    const x = rest[r];
    const y = rest[r + 1];
    const z = rest[r + 2];
    out[o] = at.x + turn[0] * x + turn[1] * y + turn[2] * z;
    out[o + 1] = at.y + turn[3] * x + turn[4] * y + turn[5] * z;
    out[o + 2] = at.z + turn[6] * x + turn[7] * y + turn[8] * z;
  }
}

/** What Vector3.fromArray and toArray do, for a pose alone. */
export function load(v: Vector3, pose: Float32Array, i: Particle): void {
  const o = 3 * i;
  v.x = pose[o];
  v.y = pose[o + 1];
  v.z = pose[o + 2];
}

export function save(v: Vector3, pose: Float32Array, i: Particle): void {
  const o = 3 * i;
  pose[o] = v.x;
  pose[o + 1] = v.y;
  pose[o + 2] = v.z;
}
