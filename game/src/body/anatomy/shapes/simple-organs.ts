// simple-organs.ts: organs drawn straight from their capsules: blobs in their own shape, a coil, a ringed pipe.

import { add, lerp3, normalize, scale, sub, type Vec3 } from '../../shape/vectors';
import type { AnatomyStruct } from '../structures';
import type { Accumulator, Tissue } from './accumulator';
import { line } from './simple-bones';
import { blob, type Deform, tube } from './solids';

/**
 * A ringed structure without b has no line to follow, so it falls through to the blob, as does any
 * shape deformOf doesn't know.
 */
export function simpleOrgan(g: Accumulator, s: AnatomyStruct, tissue: Tissue): void {
  const { r, b, shape } = s;
  if (shape === 'coil') coil(g, s, tissue);
  else if (shape === 'ringed' && b) ringedPipe(g, s, b, tissue);
  else {
    const fine = shape === 'brain' ? { sides: 28, stacks: 18 } : { sides: 16, stacks: 10 };
    // An undefined deform makes blob fall back to its unchanged ellipsoid.
    blob(g, s, [r, shape === 'lung' ? 0.8 * r : r], tissue, { deform: deformOf(s), ...fine });
  }
}

function deformOf({ shape, side }: AnatomyStruct): Deform | undefined {
  // Side 0 or none counts as 1, so the factor never cancels the lung's flattening or the bean's
  // notch.
  const inward = side || 1;
  switch (shape) {
    case 'heart': // from its broad base to the apex
      return (lx) => {
        const k = 0.55 + 0.45 * ((1 - lx) / 2) ** 0.7;
        return [1, k, k];
      };
    case 'lung':
      return (lx, _, lz) => {
        // 0.45 at a, growing to full width at lx = 0.43 and staying there up to b.
        const k = 0.45 + 0.55 * Math.min(1, 0.7 * (lx + 1));
        return [1, k, k * (1 - 0.25 * Math.max(0, -lz * inward))];
      };
    case 'liver': // thick on the right, thin on the left
      return (lx) => {
        const k = 0.35 + (0.65 * (1 - lx)) / 2;
        return [1, 0.6 + 0.6 * k, 0.5 + 0.5 * k];
      };
    case 'bean': // notched halfway along
      // Deepest at lx = 0, ly * inward = -1: 0.75 * 0.65 = 0.49; at the ends the notch has all but
      // faded.
      return (lx, ly) => [1, 1, 0.75 * (1 - 0.35 * Math.exp(-6 * lx * lx) * Math.max(0, -ly * inward))];
    case 'brain': // folded, with a groove between its halves
      return (lx, ly, lz) => {
        const folds = 1 + 0.035 * Math.sin(19 * lx + 13 * ly) * Math.sin(17 * lz - 7 * ly);
        const groove = 1 - 0.12 * Math.exp((-lz * lz) / 0.01) * Math.max(0, ly);
        return [folds, groove * folds, folds];
      };
    default:
      return undefined;
  }
}

function coil(g: Accumulator, { a, b, r }: AnatomyStruct, tissue: Tissue): void {
  const centre = b ? lerp3(a, b, 0.5) : a;
  const axis: Vec3 = b ? normalize(sub(b, a)) : [0, 1, 0];
  // The extra 0.6 * r leaves a coil without b some width to swing in.
  const half = (b ? Math.hypot(...sub(b, a)) / 2 : 0) + 0.6 * r;
  const points = Array.from({ length: 91 }, (_, k) => {
    const t = k / 90;
    // Three and a half swings between the ends, while y climbs from -0.8 * r to 0.8 * r.
    const along = scale(axis, Math.sin(7 * Math.PI * t) * 0.85 * half);
    const y = (t - 0.5) * 1.6 * r + Math.sin(23 * Math.PI * t) * 0.12 * r;
    const z = Math.cos(7 * Math.PI * t) * 0.35 * r + Math.sin(17 * t) * 0.1 * r;
    return add(add(centre, along), [0, y, z]);
  });
  tube(g, points, 6, () => 0.16 * r, tissue);
}

function ringedPipe(g: Accumulator, { a, r }: AnatomyStruct, b: Vec3, tissue: Tissue): void {
  const last = 16;
  // Needs one point per step of t * last: even points are narrow, odd ones wide, so 16 steps give
  // 8 ridges and narrow ends.
  const ringed = (t: number) => (Math.round(t * last) % 2 === 0 ? 0.92 * r : 1.04 * r);
  tube(g, line(a, b, last + 1), 8, ringed, tissue);
}
