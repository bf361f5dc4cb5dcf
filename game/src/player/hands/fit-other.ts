// fit-other.ts: how everything but guns is held: long things by an end, boxes around their middle or by their sides.

import { Vector3 } from 'three';
import { clamp } from '../../core/maths';
import { grip, type HandFit } from './grip';
import { type Axis, centroid, crossSection, principal, range } from './surface';

const LONG = 0.14; // m
const TWO_HANDED = 0.55; // m
const WIDE = 0.18; // m
const FLAT = 0.03; // m
const NEXT_FIST = 0.095; // m

const toward = new Vector3();

export function fitOther(V: Float32Array, all: readonly number[], elbow: Vector3): HandFit | null {
  const axis = principal(V, all);
  if (!axis) return null;
  return slender(V, all, axis, elbow) ?? box(V, all);
}

function slender(
  V: Float32Array,
  all: readonly number[],
  { c: middle, ax }: Axis,
  elbow: Vector3,
): HandFit | null {
  const along = all.map((i) => toward.fromArray(V, i).sub(middle).dot(ax));
  const lo = along.reduce((a, b) => Math.min(a, b));
  const hi = along.reduce((a, b) => Math.max(a, b));
  const long = hi - lo;
  const thickness = (from: number, to: number) => {
    let [sum, count] = [0, 0];
    all.forEach((i, k) => {
      if (along[k] < from || along[k] > to) return;
      sum += Math.sqrt(Math.max(0, toward.fromArray(V, i).sub(middle).lengthSq() - along[k] ** 2));
      count++;
    });
    return count ? sum / count : Number.POSITIVE_INFINITY;
  };
  if (long <= LONG || long <= 5 * thickness(lo, hi)) return null;

  const low = heldAtLow(ax, thickness(lo, lo + 0.18 * long), thickness(hi - 0.18 * long, hi), middle, elbow);
  const inward = Math.min(0.07, 0.2 * long);
  const s = low ? lo + inward : hi - inward;
  const a = ax.clone().multiplyScalar(low ? 1 : -1);
  const slice = all.filter((_, k) => Math.abs(along[k] - s) < 0.03);
  const c = slice.length ? centroid(V, slice) : middle.clone().addScaledVector(ax, s);
  // What hangs from its neck is held with the thumb up
  if (a.y < -0.7) a.negate();
  const o = toward.copy(elbow).sub(c);
  if (o.lengthSq() < 1e-6) o.set(1, 0, 0);
  const right = grip(c, a, o, 0, 0);
  [right.r1, right.r2] = crossSection(V, slice.length > 4 ? slice : all, c, right.a, right.o);
  const left = long > TWO_HANDED ? { ...right, c: c.clone().addScaledVector(right.a, NEXT_FIST) } : null;
  return { k: 1, R: right, L: left };
}

/** What lies along the view works with its far end; anything else is held where it is thin, or near the arm. */
function heldAtLow(ax: Vector3, low: number, high: number, middle: Vector3, elbow: Vector3): boolean {
  if (Math.abs(ax.z) > 0.7) return ax.z < 0;
  if (low < 0.85 * high) return true;
  if (high < 0.85 * low) return false;
  return toward.copy(elbow).sub(middle).dot(ax) < 0;
}

function box(V: Float32Array, all: readonly number[]): HandFit {
  const [x0, x1] = range(V, all, 0);
  const [y0, y1] = range(V, all, 1);
  const [z0, z1] = range(V, all, 2);
  const half = (a: number, b: number) => clamp((b - a) / 2, 0.008, 0.045);
  const [ry, rz] = [half(y0, y1), half(z0, z1)];
  const at = (x: number) => new Vector3(x, (y0 + y1) / 2, (z0 + z1) / 2);
  if (x1 - x0 <= WIDE) {
    const right = grip(
      at((x0 + x1) / 2),
      new Vector3(0, 1, 0),
      new Vector3(0.6, -0.4, 0.8),
      half(x0, x1),
      rz,
    );
    return { k: 1, R: right, L: null };
  }
  // Between the palms, or when it is flat with the thumbs before it and the fingers behind
  const flat = z1 - z0 < FLAT;
  const side = (x: number, out: number) =>
    grip(at(x), new Vector3(0, 1, 0), flat ? new Vector3(out, -0.4, 0) : new Vector3(0, -0.3, 1), rz, ry);
  return { k: 1, R: side(x1 - 0.02, 1), L: side(x0 + 0.02, -1) };
}
