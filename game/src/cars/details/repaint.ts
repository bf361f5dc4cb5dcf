// repaint.ts: changes the paint of a body, and leaves everything else on it alone: each part keeps its own shade.

import { type BufferGeometry, Color } from 'three';
import { clamp01 } from '../../core/maths';

const DARKEST = 0.12; // x the paint: what is darker is a seal or a gap
const LIGHTEST = 1.3;
const SAME = 0.04; // by how much the channels of a shade may differ

/** Of each vertex, how bright it is beside the paint that the car was built in; 0 where it isn't painted. */
const shades = new WeakMap<BufferGeometry, Float32Array>();

const base = new Color();
const next = new Color();

/** A colour that runs over the body: what lies ahead of `front` has the new one, what lies behind it still the old. */
export interface Sweep {
  readonly old: Float32Array; // colours when it began
  readonly front: number; // m
  readonly band: number; // m to either side, where they blend
}

export function repaint(geo: BufferGeometry, built: number, color: number, sweep: Sweep | null = null): void {
  const tint = geo.attributes.color;
  if (!tint) return;
  const rest = geo.attributes.aRest ?? geo.attributes.position;
  const shade = shadesOf(geo, built);
  next.setHex(color);
  for (let i = 0; i < shade.length; i++) {
    const s = shade[i];
    if (s === 0) continue;
    if (!sweep) {
      tint.setXYZ(i, next.r * s, next.g * s, next.b * s);
      continue;
    }
    const { old, front, band } = sweep;
    const k = clamp01((rest.getZ(i) - front + band) / (2 * band));
    const blend = (c: number, channel: number) => c * s * k + old[3 * i + channel] * (1 - k);
    tint.setXYZ(i, blend(next.r, 0), blend(next.g, 1), blend(next.b, 2));
  }
  tint.needsUpdate = true;
}

/** Taken once, before anything was repainted. */
export function shadesOf(geo: BufferGeometry, built: number): Float32Array {
  let shade = shades.get(geo);
  if (shade) return shade;
  const { color, aLight } = geo.attributes;
  base.setHex(built);
  shade = Float32Array.from({ length: color.count }, (_, i) => {
    if (aLight && aLight.getX(i) >= 0) return 0; // a lamp
    return shadeOf(color.getX(i), color.getY(i), color.getZ(i));
  });
  shades.set(geo, shade);
  return shade;
}

/** A channel that the paint lacks must be missing here, too, and says nothing else. */
function shadeOf(r: number, g: number, b: number): number {
  let sum = 0;
  let least = Number.POSITIVE_INFINITY;
  let most = 0;
  let count = 0;
  for (const [own, paint] of [
    [r, base.r],
    [g, base.g],
    [b, base.b],
  ]) {
    if (paint === 0) {
      if (own > 0.01) return 0;
      continue;
    }
    const k = own / paint;
    sum += k;
    count++;
    least = Math.min(least, k);
    most = Math.max(most, k);
  }
  const mean = count > 0 ? sum / count : 0;
  const painted = mean > DARKEST && mean < LIGHTEST;
  return painted && most - mean < SAME * mean && mean - least < SAME * mean ? mean : 0;
}
