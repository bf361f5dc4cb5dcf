// trunk-face.ts: the face of a trunk that was cut across: the thin wall of the body around what it holds, and the
// spine at the back.

import { Color } from 'three';
import { clamp01, smoothstep } from '../../core/maths';
import { uniform } from '../../core/random';
import type { SkinBone } from './body-def';
import type { MeshBuilder } from './mesh-builder';
import { REGION } from './regions';
import { add, cross, dot, lerp3, scale, sub, type Vec3 } from './vectors';

export interface TrunkFace {
  seg: number; // vertices of the edge, the mesh's first
  bone: SkinBone;
  out: Vec3; // unit, away from the body's half
  back: Vec3; // unit, in the face's plane
  chest: boolean; // lungs, not gut
}

const GUT = new Color(0xb56a5e);
const LUNG = new Color(0xa65f62);
const ROWS = 18; // of what the wall encloses
const LOOP = 0.03; // m, a loop of gut and the next
const VERTEBRA = 0.02; // m, radius
const SPINE_AT = 0.52; // of the way from the middle to the back

/** The outline that the face fills. */
interface Section {
  edge: readonly Vec3[];
  centre: Vec3;
  side: Vec3; // unit, in the face's plane like `back`
  depth: number; // m from the centre to the back
}

/** Fills the edge. Returns the colours of what is no bare flesh, by vertex. */
export function addTrunkFace(mesh: MeshBuilder, face: TrunkFace): Map<number, Color> {
  const { seg, out, back } = face;
  const edge = Array.from({ length: seg }, (_, i) => mesh.pv(i));
  const centre = scale(edge.reduce(add), 1 / seg);
  const depth = Math.max(...edge.map((p) => dot(sub(p, centre), back)));
  const section = { edge, centre, side: cross(out, back), depth };
  const tints = new Map<number, Color>();

  const rows = addWall(mesh, face, section);
  for (let k = 0; k < ROWS; k++) {
    rows.push(mesh.nv);
    const t = 0.16 + (0.84 * k) / ROWS;
    for (const p of edge) addHeld(mesh, face, section, lerp3(p, centre, t), tints);
  }
  const tip = addHeld(mesh, face, section, centre, tints);
  const upward = dot(cross(sub(edge[1], edge[0]), sub(centre, edge[0])), out) > 0;
  fill(mesh, rows, seg, tip, upward);
  addVertebra(mesh, add(centre, scale(back, SPINE_AT * depth)), face, section.side);
  return tints;
}

/** Rows of vertices around the wall, from the skin inwards. Returns the first of each. */
function addWall(mesh: MeshBuilder, { seg, bone, out }: TrunkFace, { edge, centre }: Section): number[] {
  const rows: number[] = [];
  const row = (t: number, region: number | null, height: () => number) => {
    rows.push(mesh.nv);
    for (let i = 0; i < seg; i++) {
      const p = add(lerp3(edge[i], centre, t), scale(out, height()));
      mesh.vert(p, [[bone, 1]], region ?? mesh.region[i]);
    }
  };
  row(0, null, () => 0);
  row(-0.012, null, () => uniform(0.001, 0.006)); // the skin curls up
  row(0.012, REGION.FAT, () => uniform(0, 0.003));
  row(0.055, REGION.FAT, () => uniform(0, 0.004));
  row(0.065, REGION.FLESH, () => uniform(0.001, 0.006));
  row(0.14, REGION.FLESH, () => uniform(0.002, 0.009));
  return rows;
}

/** A vertex of what the wall holds, over the point p of the cut: gut or lungs, at the back the spine's muscles. */
function addHeld(
  mesh: MeshBuilder,
  { bone, out, back, chest }: TrunkFace,
  { centre, side, depth }: Section,
  p: Vec3,
  tints: Map<number, Color>,
): number {
  const x = dot(sub(p, centre), side);
  const y = dot(sub(p, centre), back);
  const spinal = smoothstep(0.35, 0.5, y / depth - 2 * Math.abs(x));
  const { height, shade } = chest ? lungs(x, y) : gut(x, y);
  const place = add(p, scale(out, height * (1 - spinal)));
  if (spinal > 0.5) return mesh.vert(place, [[bone, 1]], REGION.FLESH);
  const v = mesh.vert(place, [[bone, 1]], REGION.MARROW);
  tints.set(v, (chest ? LUNG : GUT).clone().multiplyScalar(shade));
  return v;
}

interface Held {
  height: number; // m above the cut
  shade: number; // 0..1, darker in the folds
}

/** Loops that wind across the belly, each as round as a tube. */
function gut(x: number, y: number): Held {
  const winding = 0.9 * Math.sin(38 * x + 1) + 0.5 * Math.sin(71 * x + 40 * y);
  const across = (y / LOOP + winding) % 1;
  const round = Math.sqrt(Math.max(0, 1 - (2 * Math.abs(across) - 1) ** 2));
  return { height: 0.02 * round - 0.008, shade: 0.3 + 0.7 * round };
}

/** One to either side, and the dark cleft between them. */
function lungs(x: number, y: number): Held {
  const lobe = smoothstep(0.012, 0.035, Math.abs(x + 0.3 * y));
  return { height: 0.014 * lobe - 0.012, shade: clamp01(0.25 + 0.7 * lobe) };
}

function addVertebra(mesh: MeshBuilder, at: Vec3, { bone, out, back }: TrunkFace, side: Vec3): void {
  const seg = 14;
  const rows: number[] = [];
  const row = (r: number, height: number, region: number) => {
    rows.push(mesh.nv);
    for (let i = 0; i < seg; i++) {
      const angle = (2 * Math.PI * i) / seg;
      const p = add(add(at, scale(side, 1.25 * r * Math.cos(angle))), scale(back, r * Math.sin(angle)));
      mesh.vert(add(p, scale(out, height + uniform(0, 0.003))), [[bone, 1]], region);
    }
  };
  row(1.05 * VERTEBRA, -0.012, REGION.BONE);
  row(VERTEBRA, 0.012, REGION.BONE);
  row(0.8 * VERTEBRA, 0.015, REGION.BONE);
  row(0.7 * VERTEBRA, 0.011, REGION.MARROW);
  const tip = mesh.vert(add(at, scale(out, 0.012)), [[bone, 1]], REGION.MARROW);
  fill(mesh, rows, seg, tip, dot(cross(side, back), out) > 0);
}

/** Closes rows of seg vertices from the outside to the tip; `upward`: they run with their inner side on the left. */
function fill(mesh: MeshBuilder, rows: readonly number[], seg: number, tip: number, upward: boolean): void {
  for (let k = 1; k < rows.length; k++) mesh.band(rows[k - 1], rows[k], seg, upward);
  const last = rows.at(-1)!;
  for (let i = 0; i < seg; i++) {
    const [a, b] = [last + i, last + ((i + 1) % seg)];
    if (upward) mesh.index.push(a, b, tip);
    else mesh.index.push(a, tip, b);
  }
}
