// write-marks.ts: writes a creature's marks into their texture, as mark-texture.ts lays it out.

import { S } from '../../core/settings';
import type { Creature } from '../creature/creature';
import { WOUND, type WoundKind } from '../creature/wound-kind';
import type { Wound } from '../creature/wounds';
import { particleAtRest, restLength } from '../health/rest-places';
import type { BodyDef, Particle } from '../shape/body-def';
import { xformDir } from '../skeleton/transform';
import { DRESSING, MAX_PARTS, MAX_WOUNDS, PART0, packKind, SPLAT0, WAXIS0 } from './mark-texture';
import type { Splat, SurfaceMarks } from './marks';
import { limbCode } from './one-skin';
import { dryness, onSkin, runLength } from './running-blood';

/** Those that there is room for. */
export function mostImportant(wounds: readonly Wound[]): readonly Wound[] {
  if (wounds.length <= MAX_WOUNDS) return wounds;
  return wounds.toSorted((a, b) => keepScore(b) - keepScore(a)).slice(0, MAX_WOUNDS);
}

/** Whatever would be missed most: holes, stumps and dressings, then the large and the bloody. */
const keepScore = (w: Wound) =>
  (w.kind >= WOUND.DEFECT || w.kind === WOUND.STUMP || w.dressed || w.tq ? 10 : 0) +
  w.size +
  0.01 * Math.sqrt(w.lost);

const NO_RUN = new Float32Array([0, -1, 0]);

const SHUT = 0.012; // m, radius of what is left of a hole that nobody may see into

/** Fills slot i. */
export function writeWound({ mats: { data }, def, time }: Creature, i: number, w: Wound): void {
  const normal = restNormal(def, w);
  const { rp, drip = NO_RUN } = w;
  const shut = w.kind >= WOUND.DEFECT && !S.fx.cavity;
  const shown = shut ? beforeItTore(w) : w.kind;
  const hole = shut ? Math.min(SHUT, w.hole) : w.hole;
  const axis = shown === WOUND.SLIT ? w.axis : undefined; // a slit may have torn open to a hole
  const halfSlit = axis ? (w.slitL ?? 0) : 0;
  const dressing = w.dressed ? DRESSING[w.dressed] : DRESSING.none;
  const blood = onSkin(w);
  const flow = w.flow ?? 0;
  const stain = Math.max(0.6 * halfSlit, Math.min(0.2, 0.012 + 0.011 * Math.sqrt(blood)));
  const dryOrFlow = flow > 0.03 && !w.dressed ? -Math.min(1, flow) : dryness(time - w.lastBleed);
  const kind = packKind(shown, dressing, w.soak ?? 0, limbCode(def, w.bone));

  put(data, 3 * i, rp[0], rp[1], rp[2], axis ? -halfSlit : hole);
  put(data, 3 * i + 1, drip[0], drip[1], drip[2], kind);
  put(data, 3 * i + 2, stain, w.runL ?? runLength(blood, 0), w.seed, dryOrFlow);
  if (axis) put(data, WAXIS0 + i, axis[0], axis[1], axis[2], hole);
  else put(data, WAXIS0 + i, normal[0], normal[1], normal[2], 0);
}

const beforeItTore = ({ axis, exit }: Wound): WoundKind =>
  axis ? WOUND.SLIT : exit ? WOUND.EXIT : WOUND.FRAGMENT;

/** Where a wound's skin faces in the rest pose, a unit vector. */
export function restNormal({ REST_FRAMES }: BodyDef, w: Wound): Float32Array {
  if (w.rn) return w.rn;
  const { bone, ln } = w;
  const n = new Float32Array(3);
  xformDir(REST_FRAMES, 16 * bone, ln[0], ln[1], ln[2], n, 0);
  const length = Math.sqrt(n[0] * n[0] + n[1] * n[1] + n[2] * n[2]) || 1;
  for (let k = 0; k < 3; k++) n[k] /= length;
  w.rn = n;
  return n;
}

export function writeSplat(data: Float32Array, j: number, s: Splat, dry: number): void {
  put(data, SPLAT0 + 2 * j, s.p[0], s.p[1], s.p[2], s.r + 10 * s.limb);
  put(data, SPLAT0 + 2 * j + 1, s.i, s.type, dry, s.seed);
}

/** A joint's heat reaches the skin on both sides of it, as far out as it can. */
const outermostLimb = (def: BodyDef, k: Particle) =>
  Math.max(0, ...def.BONE_PARTICLES.map((own, bone) => (own.includes(k) ? limbCode(def, bone) : 0)));

/** Where the particles lie at rest, once for a body. */
export function writeParticles(data: Float32Array, def: BodyDef): void {
  const count = Math.min(MAX_PARTS, def.NP);
  for (let k = 0; k < count; k++) {
    const { x, y, z } = particleAtRest(def, k);
    put(data, PART0 + 2 * k, x, y, z, restLength(def, def.RADIUS[k]) + 10 * outermostLimb(def, k));
  }
}

/** Returns how many particles the shaders have to look at: none while no skin is burnt or sooty. */
export function writeBurns(
  data: Float32Array,
  { heat, soot, cons }: SurfaceMarks,
  fuel: ArrayLike<number>,
): number {
  const count = Math.min(MAX_PARTS, heat.length);
  let any = false;
  for (let k = 0; k < count; k++) {
    const aflame = fuel[k] > 0 ? 1 : 0;
    put(data, PART0 + 2 * k + 1, heat[k], soot[k], cons[k], aflame);
    any ||= heat[k] + soot[k] + cons[k] + aflame > 0;
  }
  return any ? count : 0;
}

function put(data: Float32Array, texel: number, x: number, y: number, z: number, w: number): void {
  const o = 4 * texel;
  data[o] = x;
  data[o + 1] = y;
  data[o + 2] = z;
  data[o + 3] = w;
}
