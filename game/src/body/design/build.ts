// build.ts: how weight and a woman's build change whatever lies on the body: its skin, clothes of armour, long hair.
// All in the rest pose at the standard height; bones and organs stay where they are.

import { BufferAttribute, type BufferGeometry } from 'three';
import { clamp01, smooth, smoothstep } from '../../core/maths';
import { TORSO_RINGS } from '../shape/human-mesh';
import { B } from '../skeleton/bones';
import { REST_FRAMES } from '../skeleton/frames';
import { P, restPoint } from '../skeleton/particles';
import { sharingBuffers } from './sharing';

export interface Build {
  weight: number; // 0 thin, 0.5 like everybody, 1 heavy
  sex: number; // 1: a woman's
}

/** The vertices of a thing that is worn, with up to four bones each. */
export interface Worn {
  pos: Float32Array;
  si: ArrayLike<number>;
  sw: ArrayLike<number>;
}

const NECK_CUT = 1.565; // m
const NECK_TOP = 1.605; // m, the end of the neck inside the head

/** How much of the push each bone's skin takes. */
const FAT = table({
  ...{ PELVIS: 1, SPINE: 1, CHEST: 1, NECK: 0.45 },
  ...{ UPARM1: 0.75, UPARM2: 0.75, FORE1: 0.45, FORE2: 0.45, HAND: 0.08 },
  ...{ THIGH1: 0.85, THIGH2: 0.85, SHIN1: 0.5, SHIN2: 0.5, FOOT: 0.08 },
});

/** The same for a woman's arms and legs, against a man's. */
const FEMALE = table({
  ...{ UPARM1: -0.1, UPARM2: -0.1, FORE1: -0.1, FORE2: -0.1, HAND: -0.06 },
  ...{ THIGH1: 0.05, SHIN1: -0.03, SHIN2: -0.03 },
});

function table(shares: Record<string, number>): Float32Array {
  const out = new Float32Array(Object.keys(B).length);
  for (const [name, bone] of Object.entries(B)) out[bone] = shares[name.replace(/_[LR]$/, '')] ?? 0;
  return out;
}

const TORSO = new Set<number>([B.PELVIS, B.SPINE, B.CHEST]);
const TRUNK = new Set<number>([...TORSO, B.NECK]);
const HIPS = new Set<number>([B.THIGH1_L, B.THIGH1_R]);

/** Share of its distance from the bone that the skin is pushed outward. */
function fatK(weight: number): number {
  const f = 2 * (weight - 0.5);
  return f > 0 ? 0.34 * f : 0.2 * f;
}

const NOTHING = 1e-4;

/** 1 at the centre, fading to both sides. */
export const bump = (y: number, centre: number, width: number) => Math.exp(-(((y - centre) / width) ** 2));

/** Adds to `d` the share g of the way from the bone's axis to p. */
function fromAxis(d: Float64Array, bone: number, x: number, y: number, z: number, g: number): number {
  const o = 16 * bone;
  const px = x - REST_FRAMES[o + 12];
  const py = y - REST_FRAMES[o + 13];
  const pz = z - REST_FRAMES[o + 14];
  const along = px * REST_FRAMES[o + 4] + py * REST_FRAMES[o + 5] + pz * REST_FRAMES[o + 6];
  d[0] += g * (px - along * REST_FRAMES[o + 4]);
  d[1] += g * (py - along * REST_FRAMES[o + 5]);
  d[2] += g * (pz - along * REST_FRAMES[o + 6]);
  return along;
}

const section = { rz: 0, cz: 0 };

/** The trunk's cross-section at the height y. */
function sectionAt(y: number): typeof section {
  const last = TORSO_RINGS.length - 1;
  let k = 1;
  while (k < last && TORSO_RINGS[k][0] > y) k++;
  const [above, below] = [TORSO_RINGS[k - 1], TORSO_RINGS[k]];
  const t = clamp01((above[0] - y) / (above[0] - below[0]));
  section.rz = above[2] + t * (below[2] - above[2]);
  section.cz = above[3] + t * (below[3] - above[3]);
  return section;
}

const moved = new Float64Array(3);

/**
 * Pushes everything outward or inward. `neckStub`: how many vertices from the first on belong to the body's own trunk,
 * whose neck goes on into the head: without it a step would run round the neck where a cut can part them.
 */
export function inflate({ pos, si, sw }: Worn, weight: number, neckStub = 0): void {
  const k = fatK(weight);
  if (Math.abs(k) < NOTHING) return;
  const belly = Math.max(0, 2 * (weight - 0.5));
  for (let v = 0; v < pos.length / 3; v++) {
    const x = pos[3 * v];
    const y = pos[3 * v + 1];
    const z = pos[3 * v + 2];
    moved.fill(0);
    for (let slot = 4 * v; slot < 4 * v + 4; slot++) {
      const w = sw[slot];
      const bone = si[slot];
      if (w === 0) continue;
      if (TORSO.has(bone)) {
        const { rz, cz } = sectionAt(y);
        const off = z - cz;
        pushTrunk(x, y, z, off, w * k);
        if (off > 0) {
          const hangs = w * belly * smoothstep(0.9, 1.02, y) * 0.045 * bump(y, 1.07, 0.11);
          moved[2] += hangs * Math.min(1, off / rz);
        }
      } else if (bone !== B.HEAD) {
        fromAxis(moved, bone, x, y, z, FAT[bone] * w * k);
      } else if (v < neckStub) {
        const fades = smooth((NECK_TOP - y) / (NECK_TOP - NECK_CUT));
        fromAxis(moved, B.NECK, x, y, z, FAT[B.NECK] * w * k * fades);
      }
    }
    for (let i = 0; i < 3; i++) pos[3 * v + i] += moved[i];
  }
}

const [SHOULDER_X, , SHOULDER_Z] = restPoint(P.SHO_L);
const [HIP_X, , HIP_Z] = restPoint(P.HIP_L);

/** How much the trunk's skin at the height y belongs to the thighs below it. */
const thighs = (y: number): number => smoothstep(1.14, 0.9, y);

/**
 * Away from the middle. At shoulders and hips the skin grows as that of the limb beside it does, or the trunk would
 * stand off like a padded coat.
 */
function pushTrunk(x: number, y: number, z: number, off: number, g: number): void {
  const side = Math.abs(x);
  const arm = smoothstep(0.1, 0.17, side) * smoothstep(1.28, 1.42, y);
  const leg = thighs(y);
  const outer = leg * smoothstep(0.03, 0.1, side);
  const across =
    (1 - arm - outer) * side +
    arm * FAT[B.UPARM1_L] * (side - SHOULDER_X) +
    outer * FAT[B.THIGH1_L] * (side - HIP_X);
  moved[0] += g * Math.sign(x) * across;
  moved[2] +=
    g *
    ((1 - arm - leg) * off + arm * FAT[B.UPARM1_L] * (z - SHOULDER_Z) + leg * FAT[B.THIGH1_L] * (z - HIP_Z));
}

/** A woman's trunk against a man's: [y, width, depth], from the neck down. */
const FEMALE_TRUNK = [
  [1.565, 1, 1],
  [1.5, 0.9, 0.93],
  [1.44, 0.92, 0.95],
  [1.38, 0.93, 0.96],
  [1.3, 0.95, 0.97],
  [1.2, 0.93, 0.95],
  [1.12, 0.86, 0.92], // the waist
  [1.05, 0.92, 0.96],
  [0.98, 1.06, 1.04],
  [0.93, 1.08, 1.06], // the hips
  [0.88, 1.05, 1.03],
  [0.8, 1, 1],
] as const;

const scaled = { wide: 1, deep: 1 };

function femaleTrunk(y: number): typeof scaled {
  let k = 1;
  while (k < FEMALE_TRUNK.length - 1 && FEMALE_TRUNK[k][0] > y) k++;
  const [above, below] = [FEMALE_TRUNK[k - 1], FEMALE_TRUNK[k]];
  const t = smooth((above[0] - y) / (above[0] - below[0]));
  scaled.wide = above[1] + t * (below[1] - above[1]);
  scaled.deep = above[2] + t * (below[2] - above[2]);
  return scaled;
}

const BREAST = { x: 0.088, y: 1.282, wide: 0.052, above: 0.066, below: 0.04, out: 0.042 }; // m

export function feminize({ pos, si, sw }: Worn): void {
  for (let v = 0; v < pos.length / 3; v++) {
    const x = pos[3 * v];
    const y = pos[3 * v + 1];
    const z = pos[3 * v + 2];
    let trunk = 0;
    moved.fill(0);
    for (let slot = 4 * v; slot < 4 * v + 4; slot++) {
      const w = sw[slot];
      const bone = si[slot];
      if (w === 0) continue;
      if (TRUNK.has(bone)) trunk += w;
      else if (FEMALE[bone] !== 0) {
        const fades = HIPS.has(bone) ? clamp01(1 + alongBone(bone, x, y, z) / 0.22) : 1;
        fromAxis(moved, bone, x, y, z, FEMALE[bone] * w * fades);
        if (HIPS.has(bone)) trunk += 0.4 * w; // wide hips run out into the thighs
      }
    }
    if (trunk > 0 && y > 0.8 && y < NECK_CUT) shapeTrunk(x, y, z, trunk);
    for (let i = 0; i < 3; i++) pos[3 * v + i] += moved[i];
  }
}

function alongBone(bone: number, x: number, y: number, z: number): number {
  const o = 16 * bone;
  return (
    (x - REST_FRAMES[o + 12]) * REST_FRAMES[o + 4] +
    (y - REST_FRAMES[o + 13]) * REST_FRAMES[o + 5] +
    (z - REST_FRAMES[o + 14]) * REST_FRAMES[o + 6]
  );
}

function shapeTrunk(x: number, y: number, z: number, w: number): void {
  const { wide, deep } = femaleTrunk(y);
  const { rz, cz } = sectionAt(y);
  const off = z - cz;
  moved[0] += w * x * (wide - 1);
  moved[2] += w * off * (deep - 1);
  if (off < 0) moved[2] -= w * 0.016 * bump(y, 0.95, 0.06) * Math.min(1, -off / rz);
  const front = clamp01((off / rz - 0.3) / 0.35);
  if (front === 0) return;
  const ex = (Math.abs(x) - BREAST.x) / BREAST.wide;
  const ey = y - BREAST.y;
  const high = ey / (ey > 0 ? BREAST.above : BREAST.below);
  const out = w * front * BREAST.out * Math.exp(-0.5 * (ex * ex + high * high));
  moved[1] -= 0.15 * out;
  moved[2] += out;
}

/** Cross-sections of such a person's trunk, [y, rx, rz, centre z], m: from one point at the side, in front and behind. */
export function trunkRings({ weight, sex }: Build): number[][] {
  const pos = Float32Array.from(
    TORSO_RINGS.flatMap(([y, rx, rz, cz]) => [rx, y, cz, 0, y, cz + rz, 0, y, cz - rz]),
  );
  const bones = Array.from({ length: 4 * (pos.length / 3) }, () => B.SPINE);
  const trunk = { pos, si: bones, sw: bones.map((_, slot) => (slot % 4 === 0 ? 1 : 0)) };
  inflate(trunk, weight);
  if (sex) feminize(trunk);
  return TORSO_RINGS.map(([y], i) => {
    const [side, , , , , front, , , back] = pos.subarray(9 * i, 9 * i + 9);
    return [y, side, (front - back) / 2, (front + back) / 2];
  });
}

const fits = new WeakMap<BufferGeometry, Map<string, BufferGeometry>>();

/** The same thing for a person of this build: itself where there is nothing to change. */
export function yoxiFit(geometry: BufferGeometry, weight: number, sex = 0): BufferGeometry {
  if (Math.abs(fatK(weight)) < NOTHING && !sex) return geometry;
  const known = fits.get(geometry) ?? new Map<string, BufferGeometry>();
  fits.set(geometry, known);
  const key = weight.toFixed(2) + (sex ? 'f' : '');
  const own = known.get(key) ?? fitted(geometry, weight, sex);
  known.set(key, own);
  return own;
}

function fitted(geometry: BufferGeometry, weight: number, sex: number): BufferGeometry {
  const own = sharingBuffers(geometry);
  const { position, skinIndex, skinWeight } = geometry.attributes;
  const worn = { pos: Float32Array.from(position.array), si: skinIndex.array, sw: skinWeight.array };
  inflate(worn, weight);
  if (sex) feminize(worn);
  own.setAttribute('position', new BufferAttribute(worn.pos, 3));
  own.computeBoundingSphere();
  return own;
}
