// gut.ts: the tubes of the digestive tract, the stomach, and the small bowel in its packed loops.

import { clamp, smooth } from '../../../core/maths';
import { add, lerp3, normalize, scale, sub, type Vec3 } from '../../shape/vectors';
import { STOMACH_N, STOMACH_R } from '../centrelines';
import { gutAvoid } from '../fields/clearances';
import type { AnatomyStruct } from '../structures';
import type { Accumulator, Tissue } from './accumulator';
import { type Capsule, type Chain, chainAt, chainBones, distance, ringTube, type Sample } from './chains';
import { crossSection } from './solids';

const STEP = 0.005; // m

/** Its calibre changes smoothly from segment to segment. */
export function gutTube(g: Accumulator, chain: Chain, color: Vec3): void {
  const { segs, nodes } = chain;
  const samples: Sample[] = [];
  let way = 0; // m from the start
  for (const [j, s] of segs.entries()) {
    const r0 = ((segs[j - 1]?.r ?? s.r) + s.r) / 2;
    const r1 = (s.r + (segs[j + 1]?.r ?? s.r)) / 2;
    const step = s.ringed ? Math.min(STEP, 0.3 * s.r) : STEP;
    const count = clamp(Math.round(distance(nodes[j], nodes[j + 1]) / step), 3, s.ringed ? 70 : 40);
    for (let k = j > 0 ? 1 : 0; k <= count; k++) {
      const t = k / count;
      const p = chainAt(chain, j, t);
      const previous = samples.at(-1);
      if (previous) way += distance(p, previous.p);
      samples.push({
        p,
        r: (r0 + (r1 - r0) * smooth(t)) * relief(s, way),
        tissue: { color, struct: s.index, ...chainBones(chain, j, t) },
      });
    }
  }
  const widest = Math.max(...segs.map(({ r }) => r));
  ringTube(g, samples, widest > 0.03 ? 14 : widest > 0.008 ? 10 : 6);
}

/** Pouches with narrow waists between them, or rings of cartilage. */
function relief({ haustra, ringed, r }: AnatomyStruct, way: number): number {
  if (haustra) return 0.84 + 0.24 * Math.abs(Math.sin((Math.PI * way) / 0.03)) ** 0.6;
  if (ringed) return 0.93 + 0.12 * Math.abs(Math.sin((Math.PI * way) / (1.1 * r))) ** 6;
  return 1;
}

/** Shaped like a J: the fundus bulges up to the left, the body runs down, the antrum to the right. */
export function stomachTube(g: Accumulator, tissue: Tissue): void {
  const steps = 8;
  const line = { nodes: [...STOMACH_N] };
  const samples: Sample[] = [];
  for (let j = 0; j < STOMACH_N.length - 1; j++) {
    for (let k = j > 0 ? 1 : 0; k <= steps; k++) {
      const t = k / steps;
      const r = STOMACH_R[j] + (STOMACH_R[j + 1] - STOMACH_R[j]) * smooth(t);
      samples.push({ p: chainAt(line, j, t), r, tissue });
    }
  }
  ringTube(g, samples, 14);
}

/** Loops folded back and forth in layers, inside a flattened ellipsoid. */
export function packedGut(g: Accumulator, s: Capsule, tissue: Tissue): void {
  const r = 0.13 * s.r; // of a loop
  const samples = roundTurns(foldedPath(s, r), r).map((p): Sample => ({ p, r, tissue }));
  const near = gutAvoid(s.avoid);
  if (!near) {
    ringTube(g, samples, 7);
    return;
  }
  // What would pierce a neighbour is left out: the loops seem to pass behind it
  let run: Sample[] = [];
  for (const sample of [...samples, null]) {
    if (sample && near(...sample.p) > 1.15 * r) {
      run.push(sample);
      continue;
    }
    if (run.length >= 3) ringTube(g, run, 7);
    run = [];
  }
}

function foldedPath({ a, b, r, face }: Capsule, loop: number): Vec3[] {
  const axis = normalize(sub(b, a));
  const { u, w } = face === 'front' ? { u: [0, 1, 0] as const, w: [0, 0, 1] as const } : crossSection(axis);
  const centre = lerp3(a, b, 0.5);
  const halfLength = distance(a, b) / 2 + 0.3 * r;
  const halfDepth = 0.8 * r;
  const gap = 2.25 * loop; // between rows and between layers

  const points: Vec3[] = [];
  let way = 1; // along the axis and back
  const layers = Math.max(2, Math.floor((2 * halfDepth) / gap));
  for (let l = 0; l < layers; l++) {
    const deep = -halfDepth + gap * (l + 0.5);
    const narrow = Math.sqrt(Math.max(0, 1 - (deep / halfDepth) ** 2));
    const halfHeight = r * narrow;
    const rows = Math.max(1, Math.floor((2 * halfHeight) / gap));
    for (let q = 0; q < rows; q++) {
      const row = l % 2 === 0 ? q : rows - 1 - q; // each layer begins where the last one ended
      const high = -halfHeight + gap * (row + 0.5);
      const width =
        halfLength * narrow * Math.sqrt(Math.max(0.05, 1 - (high / Math.max(halfHeight, 1e-4)) ** 2));
      const count = Math.max(3, Math.round((2 * width) / (1.6 * loop)));
      for (let k = 0; k <= count; k++) {
        const x = way * (-width + (2 * width * k) / count);
        const du = 0.45 * loop * Math.sin((0.9 * x) / loop + 1.7 * l + 2.3 * q);
        const dw = 0.35 * loop * Math.cos((0.7 * x) / loop + 1.3 * q);
        points.push(add(add(centre, scale(axis, x)), add(scale(u, high + du), scale(w, deep + dw))));
      }
      way = -way;
    }
  }
  return points;
}

/** Between two rows, one more point beyond their ends. */
function roundTurns(points: readonly Vec3[], loop: number): Vec3[] {
  return points.flatMap((p, i) => {
    if (i < 2 || distance(p, points[i - 1]) <= 1.8 * loop) return [p];
    const on = normalize(sub(points[i - 1], points[i - 2]));
    return [add(lerp3(points[i - 1], p, 0.5), scale(on, 0.9 * loop)), p];
  });
}
