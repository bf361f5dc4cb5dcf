// spine.ts: the backbone with its vertebrae and discs, and the cord in it.

import { add, cross, dot, normalize, scale, sub, type Vec3 } from '../../shape/vectors';
import { COLORS } from '../structures';
import { type Accumulator, linear, type Tissue } from './accumulator';
import { type Chain, chainAt, chainBones, distance, ringTube, type Sample } from './chains';

const VERTEBRA = 1.3; // radii, with its disc
const BODY_END = 0.78; // of that; the rest is disc
const RINGS = [0, 0.08, 0.2, 0.4, 0.6, 0.72, BODY_END, 0.84, 0.93];

const vertebrae = ({ nodes, segs }: Chain, j: number): number =>
  Math.max(1, Math.round(distance(nodes[j], nodes[j + 1]) / (VERTEBRA * segs[j].r)));

export function spineColumn(g: Accumulator, chain: Chain): void {
  const { segs } = chain;
  const bone = linear(COLORS.bone);
  const disc = linear(COLORS.cartilage);
  const samples: Sample[] = [];
  const sample = (j: number, t: number, r: number, color: Vec3) =>
    samples.push({
      p: chainAt(chain, j, t),
      r,
      tissue: { color, struct: segs[j].index, ...chainBones(chain, j, t) },
    });
  for (const [j, { r }] of segs.entries()) {
    const count = vertebrae(chain, j);
    for (let k = 0; k < count; k++) {
      for (const u of RINGS) {
        if (u === 0 && k === 0 && j > 0) continue; // the segment above ended there
        const inDisc = u > BODY_END;
        sample(j, (k + u) / count, r * (inDisc ? 0.86 : waist(u)), inDisc ? disc : bone);
      }
    }
  }
  const last = segs.length - 1;
  sample(last, 1, 0.95 * segs[last].r, bone);
  ringTube(g, samples, 10);
  for (let j = 0; j < segs.length; j++) {
    const count = vertebrae(chain, j);
    for (let k = 0; k < count; k++) addProcesses(g, chain, j, (k + 0.39) / count, bone);
  }
}

/** A vertebral body is slender in the middle, with lips at both ends. */
function waist(u: number): number {
  const lip = u < 0.05 || u > 0.7 ? 0.04 : 0;
  return 1 - 0.1 * Math.sin((Math.PI * u) / BODY_END) + lip;
}

/** One process backwards and down, one to each side. */
function addProcesses(g: Accumulator, chain: Chain, j: number, t: number, color: Vec3): void {
  const { r, index } = chain.segs[j];
  const p = chainAt(chain, j, t);
  const along = normalize(
    sub(chainAt(chain, j, Math.min(1, t + 0.02)), chainAt(chain, j, Math.max(0, t - 0.02))),
  );
  const upright = Math.abs(along[1]) > 0.6; // persons stand, animals don't
  const behind: Vec3 = upright ? [0, 0, -1] : [0, 1, 0];
  const tailwards: Vec3 = upright ? [0, -1, 0] : [0, 0, -1];
  const back = normalize(sub(behind, scale(along, dot(behind, along))));
  const aside = normalize(cross(along, back));
  const tissue: Tissue = { color, struct: index, ...chainBones(chain, j, t) };
  const spike = (from: Vec3, to: Vec3, r0: number, r1: number) =>
    ringTube(
      g,
      [
        { p: from, r: r0 * r, tissue },
        { p: to, r: r1 * r, tissue },
      ],
      5,
    );

  const root = add(p, scale(back, 0.8 * r));
  spike(root, add(root, add(scale(back, 1.5 * r), scale(tailwards, 0.55 * r))), 0.32, 0.2);
  for (const side of [1, -1]) {
    const foot = add(p, add(scale(back, 0.75 * r), scale(aside, 0.35 * r * side)));
    spike(foot, add(foot, add(scale(aside, 1.25 * r * side), scale(back, 0.2 * r))), 0.26, 0.16);
  }
}

/** Every part of it keeps its own structure: a hit shows at its level. */
export function cordTube(g: Accumulator, chain: Chain): void {
  const steps = 6; // a segment
  const samples = chain.segs.flatMap(({ r, color = COLORS.cord, index }, j) =>
    Array.from({ length: steps + 1 }, (_, k): Sample => {
      const t = k / steps;
      const tissue = { color: linear(color), struct: index, ...chainBones(chain, j, t) };
      return { p: chainAt(chain, j, t), r, tissue };
    }).slice(j > 0 ? 1 : 0),
  );
  ringTube(g, samples, 8);
}
