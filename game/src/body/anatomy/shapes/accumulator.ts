// accumulator.ts: the growing mesh to which every builder of anatomy adds its vertices and triangles.

import { Color } from 'three';
import type { SkinBone } from '../../shape/body-def';
import type { Vec3 } from '../../shape/vectors';
import { KIND, type Kind } from '../structures';

/** What the views show and hide together. */
export const GROUP = { BONE: 0, ORGAN: 1, VESSEL: 2, NERVE: 3 } as const;

/** What a vertex belongs to, and its colour. */
export interface Tissue {
  color: Vec3; // linear
  struct: number; // index in the list of structures
  bone: SkinBone;
  bone2?: SkinBone; // moves it too, by the share w2
  w2?: number; // 0..1
}

export class Accumulator {
  group: number = GROUP.BONE; // of what is added next
  readonly positions: number[] = []; // 3 a vertex, rest pose, m
  readonly normals: number[] = []; // 3 a vertex, outward
  readonly tissues: Tissue[] = [];
  readonly groups: number[] = [];
  readonly bonds: number[] = []; // pairs of vertices of two meshes that stay together
  readonly idx: number[] = []; // either winding: the finished geometry turns them by their normals

  get nv(): number {
    return this.tissues.length;
  }

  /** Returns the vertex's number. */
  v(p: Vec3, n: Vec3, tissue: Tissue): number {
    this.positions.push(p[0], p[1], p[2]);
    this.normals.push(n[0], n[1], n[2]);
    this.groups.push(this.group);
    return this.tissues.push(tissue) - 1;
  }
}

export function groupOf(kind: Kind): number {
  if (kind === KIND.BONE || kind === KIND.SHELL) return GROUP.BONE;
  if (kind === KIND.ORGAN) return GROUP.ORGAN;
  return kind === KIND.ARTERY || kind === KIND.VEIN ? GROUP.VESSEL : GROUP.NERVE;
}

/** Linear colour of an sRGB number. */
export function linear(hex: number): Vec3 {
  const { r, g, b } = new Color(hex);
  return [r, g, b];
}
