// marks.ts: what a creature's skin has been through: stains, burns, soot and the blood of its wounds, kept in rest
// coordinates, where they stay on their spot of skin, and written into the texture that the shaders read.

import { Vector3 } from 'three';
import { worldToRest } from '../creature/bone-space';
import type { Creature } from '../creature/creature';
import { WOUND, type Wound } from '../creature/wounds';
import { restNearestBone } from '../health/rest-places';
import type { BodyDef, SkinBone } from '../shape/body-def';
import { xformDir, xformDirInv } from '../skeleton/transform';
import { MAX_BONES } from './glsl';
import { DRESSING, MAX_PARTS, MAX_SPLATS, MAX_WOUNDS, PART0, packKind, SPLAT0, WAXIS0 } from './mark-texture';
import { limbCode } from './one-skin';

export const STAIN = {
  BLOOD: 0,
  BURN: 1,
  SOOT: 2,
  URINE: 3,
  FAECES: 4,
  VOMIT: 5,
  BLOODY_VOMIT: 6,
} as const;

export type StainType = (typeof STAIN)[keyof typeof STAIN];

/** A soft ball in the rest pose: the skin inside it is stained. */
export interface Splat {
  p: Float32Array; // m
  r: number; // m
  limb: number; // that it stays on, see one-skin.ts
  i: number; // 0..1, intensity
  type: StainType;
  born: number; // s of creature time; of blood, when it last was fresh
  seed: number;
  part?: number; // nearest particle, once it gets wet
}

const UPLOAD_EVERY = 0.1; // s
const DRYING = 150; // s until blood is 63 % dry
const MOST_SPREAD = 0.22; // m
const MOST_SOOT = 1.2;

export class SurfaceMarks {
  readonly splats: Splat[] = [];
  readonly heat: Float32Array; // of each particle 0..1: from 0.3 second degree, from 0.6 third
  readonly soot: Float32Array; // 0..1.2
  readonly cons: Float32Array; // 0..1, burnt through; at 1 only bone is left
  /** The texture has to be written again. Set it after changing what a wound shows. */
  dirty = true;
  /** The wounds in the texture, in the order of their slots. */
  slots: readonly Wound[] = [];
  private wait = 0; // s until the next upload may be
  private cloud = 0; // blood washed off that the water has not been given yet
  private readonly woundPart = new WeakMap<Wound, number>();

  constructor(readonly c: Creature) {
    const { NP, NB, REST, RADIUS } = c.def;
    this.heat = new Float32Array(NP);
    this.soot = new Float32Array(NP);
    this.cons = new Float32Array(NP);
    const { data, u } = c.mats;
    for (let k = 0; k < Math.min(MAX_PARTS, NP); k++) {
      put(data, PART0 + 2 * k, REST[3 * k], REST[3 * k + 1], REST[3 * k + 2], RADIUS[k]);
    }
    u.uNP.value = Math.min(MAX_PARTS, NP);
    for (let b = 0; b < Math.min(MAX_BONES, NB); b++) u.uLimb.value[b] = limbCode(c.def, b);
  }

  /** Takes a world point to rest coordinates, as `bone` carries it. */
  toRest(bone: SkinBone, wx: number, wy: number, wz: number, out: Float32Array): Float32Array {
    return worldToRest(this.c, bone, wx, wy, wz, out);
  }

  /** Stains the skin around a world point, which the nearest bone carries. r in m, `amount` 0..1. */
  stainWorld(
    bone: SkinBone,
    x: number,
    y: number,
    z: number,
    r: number,
    amount: number,
    type: StainType = STAIN.BLOOD,
  ): void {
    this.stainRest(this.toRest(bone, x, y, z, new Float32Array(3)), r, amount, type, bone);
  }

  /** The same around a point in rest coordinates, which the marks keep. */
  stainRest(
    p: Float32Array,
    r: number,
    amount: number,
    type: StainType = STAIN.BLOOD,
    bone: SkinBone = restNearestBone(this.c.def, new Vector3().fromArray(p)),
  ): void {
    this.dirty = true;
    const limb = limbCode(this.c.def, bone);
    const near = this.splats.find(
      (s) => s.type === type && s.limb === limb && distance(s.p, p) < 0.45 * (s.r + r),
    );
    if (near) {
      spread(near, p, r, amount, this.c.time);
      return;
    }
    const splat = { p, r, limb, i: Math.min(1, amount), type, born: this.c.time, seed: Math.random() };
    if (this.splats.length < MAX_SPLATS) this.splats.push(splat);
    else this.splats[faintest(this.splats)] = splat;
  }

  /** Burns the skin around particle i. */
  addHeat(i: number, dose: number): void {
    if (dose <= 0) return;
    this.heat[i] = Math.min(1, this.heat[i] + dose);
    this.dirty = true;
  }

  addSoot(i: number, amount: number): void {
    this.soot[i] = Math.min(MOST_SOOT, this.soot[i] + amount);
    this.dirty = true;
  }

  /** Water takes off what it reaches. `sub`: each particle's share under water; `stir` 0..1: how it moves. */
  wash(dt: number, sub: ArrayLike<number>, stir: number): void {
    const k = (dt / 40) * (1 + 3 * stir);
    this.cloud += this.washSplats(k, sub) + this.washWounds(k, sub);
    const { water } = this.c.game;
    if (!water || this.cloud <= 0.0015) return;
    const { x } = this.c.rag;
    const o = 3 * this.c.def.ROOT;
    const aside = () => 0.4 * Math.random() - 0.2;
    water.blood(x[o] + aside(), x[o + 1], x[o + 2] + aside(), Math.min(20, 4000 * this.cloud));
    this.cloud = 0;
  }

  private washSplats(k: number, sub: ArrayLike<number>): number {
    let blood = 0;
    for (let n = this.splats.length - 1; n >= 0; n--) {
      const s = this.splats[n];
      if (s.type === STAIN.BURN) continue;
      s.part ??= nearestParticle(this.c, s.p);
      const wet = sub[s.part];
      if (wet <= 0.2) continue;
      const loss = s.i * (1 - Math.exp(-k * wet * (s.type === STAIN.SOOT ? 0.4 : 1)));
      s.i -= loss;
      if (s.type === STAIN.BLOOD) blood += loss * s.r * s.r;
      if (s.i < 0.03) this.splats.splice(n, 1);
      this.dirty = true;
    }
    return blood;
  }

  private washWounds(k: number, sub: ArrayLike<number>): number {
    let blood = 0;
    for (const w of this.c.wounds) {
      if (w.detached || sub[this.particleAt(w)] <= 0.3) continue;
      const washed = w.washed ?? 0;
      const step = (w.lost - washed) * (1 - Math.exp(-1.5 * k));
      w.washed = washed + step;
      if (step <= 0.05) continue;
      blood += 2e-5 * step;
      this.dirty = true;
    }
    return blood;
  }

  private particleAt(w: Wound): number {
    let part = this.woundPart.get(w);
    if (part === undefined) {
      part = nearestParticle(this.c, w.rp);
      this.woundPart.set(w, part);
    }
    return part;
  }

  /** Once a frame, after physics. */
  update(dt: number): void {
    const { c } = this;
    this.wait -= dt;
    c.mats.u.uSkinT.value = c.time;
    for (const w of c.wounds) {
      if (bleedDown(w, dt)) this.dirty = true;
      turnRun(c, w, dt);
    }
    // A wound's blood dries and turns all the time
    if (this.wait > 0 || !(this.dirty || c.wounds.length > 0)) return;
    this.wait = UPLOAD_EVERY;
    this.dirty = false;
    this.upload();
  }

  private upload(): void {
    const { c } = this;
    const { data, tex, u } = c.mats;
    this.slots = mostImportant(c.wounds);
    for (let i = 0; i < this.slots.length; i++) writeWound(c, i, this.slots[i]);
    u.uNW.value = this.slots.length;
    c.cavView?.refresh();
    for (let j = 0; j < this.splats.length; j++) writeSplat(data, j, this.splats[j], c.time);
    u.uNS.value = this.splats.length;
    u.uNP.value = this.writeParts(data);
    tex.needsUpdate = true;
  }

  /** Returns how many particles the shaders have to look at: none while no skin is burnt or sooty. */
  private writeParts(data: Float32Array): number {
    const { heat, soot, cons } = this;
    const { fuel } = this.c;
    const count = Math.min(MAX_PARTS, heat.length);
    let any = false;
    for (let k = 0; k < count; k++) {
      const aflame = fuel[k] > 0 ? 1 : 0;
      put(data, PART0 + 2 * k + 1, heat[k], soot[k], cons[k], aflame);
      any ||= heat[k] + soot[k] + cons[k] + aflame > 0;
    }
    return any ? count : 0;
  }
}

// ---- stains

function spread(s: Splat, p: Float32Array, r: number, amount: number, time: number): void {
  const share = (0.5 * r * r) / (s.r * s.r + r * r);
  for (let k = 0; k < 3; k++) s.p[k] += share * (p[k] - s.p[k]);
  s.r = Math.min(MOST_SPREAD, Math.sqrt(s.r * s.r + 0.6 * r * r));
  s.i = Math.min(1, s.i + amount);
  if (s.type === STAIN.BLOOD) s.born = time;
}

function faintest(splats: readonly Splat[]): number {
  let best = 0;
  for (let j = 1; j < splats.length; j++) {
    if (splats[j].i * splats[j].r < splats[best].i * splats[best].r) best = j;
  }
  return best;
}

const distance = (a: Float32Array, b: Float32Array) => Math.hypot(a[0] - b[0], a[1] - b[1], a[2] - b[2]);

function nearestParticle({ def: { NP, REST } }: Creature, p: Float32Array): number {
  let best = 0;
  let least = Number.POSITIVE_INFINITY;
  for (let i = 0; i < NP; i++) {
    const d = Math.hypot(REST[3 * i] - p[0], REST[3 * i + 1] - p[1], REST[3 * i + 2] - p[2]);
    if (d >= least) continue;
    least = d;
    best = i;
  }
  return best;
}

// ---- the blood of wounds

/** ml on the skin, not yet washed off. */
const onSkin = (w: Wound) => Math.max(0, w.lost - (w.washed ?? 0));

const runLength = (blood: number, flow: number) =>
  Math.min(0.5, 0.0045 * blood + (blood > 1 ? 0.02 : 0) + 0.05 * flow);

/** The outflow settles and the run of blood creeps on. True when the run has changed. */
function bleedDown(w: Wound, dt: number): boolean {
  const before = w.flow ?? 0;
  const outflow = w.detached ? 0 : 1 - Math.exp(-Math.max(0, w.rate) / 1.2);
  const flow = before + (outflow - before) * Math.min(1, 2 * dt);
  w.flow = flow;

  const run = w.runL ?? 0;
  const target = runLength(onSkin(w), flow);
  w.runL = Math.min(target, run + dt * (0.012 + 0.07 * flow));
  return w.runL !== run;
}

const down = new Float32Array(3);

/** Blood runs down; what has run already turns slowly to a new down when the body falls over. */
function turnRun({ rag, def }: Creature, w: Wound, dt: number): void {
  const o = 16 * w.bone;
  xformDirInv(rag.frames, o, 0, -1, 0, down, 0);
  xformDir(def.REST_FRAMES, o, down[0], down[1], down[2], down, 0);
  const share = w.drip ? 1 - Math.exp(-0.2 * dt) : 1;
  w.drip ??= new Float32Array(3);
  const { drip } = w;
  for (let k = 0; k < 3; k++) drip[k] += share * (down[k] - drip[k]);
  const length = Math.hypot(drip[0], drip[1], drip[2]) || 1;
  for (let k = 0; k < 3; k++) drip[k] /= length;
}

const keepScore = (w: Wound) =>
  (w.kind >= WOUND.DEFECT || w.kind === WOUND.STUMP || w.dressed || w.tq ? 10 : 0) +
  w.size +
  0.01 * Math.sqrt(w.lost);

function mostImportant(wounds: readonly Wound[]): readonly Wound[] {
  if (wounds.length <= MAX_WOUNDS) return wounds;
  return wounds.toSorted((a, b) => keepScore(b) - keepScore(a)).slice(0, MAX_WOUNDS);
}

// ---- the texture

function put(data: Float32Array, texel: number, x: number, y: number, z: number, w: number): void {
  const o = 4 * texel;
  data[o] = x;
  data[o + 1] = y;
  data[o + 2] = z;
  data[o + 3] = w;
}

const dryness = (since: number) => 1 - Math.exp(-Math.max(0, since) / DRYING);

function restNormal({ REST_FRAMES }: BodyDef, { bone, ln }: Wound): Float32Array {
  const n = new Float32Array(3);
  xformDir(REST_FRAMES, 16 * bone, ln[0], ln[1], ln[2], n, 0);
  const length = Math.hypot(n[0], n[1], n[2]) || 1;
  return n.map((v) => v / length);
}

const NO_RUN = new Float32Array([0, -1, 0]);

function writeWound({ mats: { data }, def, time }: Creature, i: number, w: Wound): void {
  w.rn ??= restNormal(def, w);
  const normal = w.rn;
  const { rp, drip = NO_RUN } = w;
  const axis = w.kind === WOUND.SLIT ? w.axis : undefined; // a slit may have torn open to a hole
  const halfSlit = axis ? (w.slitL ?? 0) : 0;
  const dressing = w.dressed ? DRESSING[w.dressed] : DRESSING.none;
  const blood = onSkin(w);
  const flow = w.flow ?? 0;
  const stain = Math.max(0.6 * halfSlit, Math.min(0.2, 0.012 + 0.011 * Math.sqrt(blood)));
  const wetness = flow > 0.03 && !w.dressed ? -Math.min(1, flow) : dryness(time - w.lastBleed);

  put(data, 3 * i, rp[0], rp[1], rp[2], axis ? -halfSlit : w.hole);
  put(
    data,
    3 * i + 1,
    drip[0],
    drip[1],
    drip[2],
    packKind(w.kind, dressing, w.soak ?? 0, limbCode(def, w.bone)),
  );
  put(data, 3 * i + 2, stain, w.runL ?? runLength(blood, 0), w.seed, wetness);
  if (axis) put(data, WAXIS0 + i, axis[0], axis[1], axis[2], w.hole);
  else put(data, WAXIS0 + i, normal[0], normal[1], normal[2], 0);
}

function writeSplat(
  data: Float32Array,
  j: number,
  { p, r, limb, i, type, born, seed }: Splat,
  time: number,
): void {
  put(data, SPLAT0 + 2 * j, p[0], p[1], p[2], r + 10 * limb);
  put(data, SPLAT0 + 2 * j + 1, i, type, type === STAIN.BLOOD ? dryness(time - born) : 0, seed);
}
