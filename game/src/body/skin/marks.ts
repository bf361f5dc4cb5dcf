// marks.ts: what a creature's skin has been through: stains, burns, soot and the blood of its wounds, kept in rest
// coordinates, where they stay on their spot of skin, and written into the texture that the shaders read.

import { Vector3 } from 'three';
import { FRACTION } from '../../core/maths';
import { worldToRest } from '../creature/bone-space';
import type { Creature } from '../creature/creature';
import type { Wound } from '../creature/wounds';
import { restNearestBone, restNearestParticle } from '../health/rest-places';
import type { Particle, SkinBone } from '../shape/body-def';
import { MAX_SPLATS } from './mark-texture';
import { showMarks } from './marked';
import { limbCode } from './one-skin';
import { bleedDown, dryness, turnRun } from './running-blood';
import { MAX_BONES } from './shaders/glsl';
import { mostImportant, writeBurns, writeParticles, writeSplat, writeWound } from './write-marks';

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

const UPLOAD_EVERY = 0.1; // s, while blood flows or something has happened
const QUIET_EVERY = 0.2; // s: else it only dries, and turns as the body has turned
const RUNS_EVERY = 0.05; // s: blood creeps slowly, and the texture takes no more
const TURNS_EVERY = 0.2; // s: it takes seconds to turn
const DRIES_EVERY = 1; // s: a stain's own texels, unless something has happened to one
const UNSEEN = 0.5; // s, both of who is out of sight
const MOST_SPREAD = 0.22; // m
const MOST_SOOT = 1.2;

export class SurfaceMarks {
  readonly splats: Splat[] = [];
  readonly heat: Float32Array; // of each particle 0..1: from 0.3 second degree, from 0.6 third
  readonly soot: Float32Array; // 0..1.2
  readonly cons: Float32Array; // 0..1, burnt through; at 1 only bone is left
  /** The wounds in the texture, in the order of their slots. */
  slots: readonly Wound[] = [];
  bare = true; // nothing has ever been on the skin
  private changed = false;
  private stainsT = Number.NEGATIVE_INFINITY; // s of creature time, when its stains were written
  private wait = FRACTION; // s until the next upload may be
  private since = FRACTION; // s for which its blood has not run on,
  private sinceTurn = FRACTION; // nor turned to where down is now
  private cloud = 0; // blood washed off that the water has not been given yet
  private readonly woundPart = new WeakMap<Wound, number>();

  constructor(readonly c: Creature) {
    const { NP, NB } = c.def;
    this.heat = new Float32Array(NP);
    this.soot = new Float32Array(NP);
    this.cons = new Float32Array(NP);
    const { data, u } = c.mats;
    writeParticles(data, c.def);
    for (let b = 0; b < Math.min(MAX_BONES, NB); b++) u.uLimb.value[b] = limbCode(c.def, b);
  }

  /** The texture has to be written again. Set it after changing what a wound shows. */
  get dirty(): boolean {
    return this.changed;
  }

  set dirty(yes: boolean) {
    // At once: a hole may change the skin's material before the next upload, and would have it compiled twice.
    if (yes && !this.changed) showMarks(this.c.mats.normal);
    this.changed = yes;
    this.bare = false;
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
    this.stainsT = Number.NEGATIVE_INFINITY;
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
    if (this.cloud <= 0.0015) return;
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
      s.part ??= this.particleNear(s.p);
      const wet = sub[s.part];
      if (wet <= 0.2) continue;
      const loss = s.i * (1 - Math.exp(-k * wet * (s.type === STAIN.SOOT ? 0.4 : 1)));
      s.i -= loss;
      if (s.type === STAIN.BLOOD) blood += loss * s.r * s.r;
      if (s.i < 0.03) this.splats.splice(n, 1);
      this.dirty = true;
      this.stainsT = Number.NEGATIVE_INFINITY;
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

  private particleAt(w: Wound): Particle {
    let part = this.woundPart.get(w);
    if (part === undefined) {
      part = this.particleNear(w.rp);
      this.woundPart.set(w, part);
    }
    return part;
  }

  private particleNear(p: Float32Array): Particle {
    return restNearestParticle(this.c.def, new Vector3().fromArray(p));
  }

  /** Once a frame, after physics, unless the skin is bare. */
  update(dt: number): void {
    const { c } = this;
    const { wounds, unseen } = c;
    this.wait -= dt;
    this.since += dt;
    c.mats.u.uSkinT.value = c.time;
    if (unseen && this.since < UNSEEN) return;
    if (this.since >= RUNS_EVERY) {
      this.sinceTurn += this.since;
      const turns = this.sinceTurn >= TURNS_EVERY;
      for (let i = 0; i < wounds.length; i++) {
        if (bleedDown(wounds[i], this.since)) this.dirty = true;
        if (turns || !wounds[i].drip) turnRun(c, wounds[i], this.sinceTurn);
      }
      this.since = 0;
      if (turns) this.sinceTurn = 0;
    }
    const quiet = QUIET_EVERY - UPLOAD_EVERY;
    if (this.dirty ? this.wait > 0 : wounds.length === 0 || this.wait > -quiet) return;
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
    if (c.time - this.stainsT >= DRIES_EVERY) this.writeStains();
    u.uNP.value = writeBurns(data, this, c.fuel);
    tex.needsUpdate = true;
  }

  private writeStains(): void {
    const { c, splats } = this;
    const { data, u } = c.mats;
    this.stainsT = c.time;
    for (let j = 0; j < splats.length; j++) {
      const s = splats[j];
      writeSplat(data, j, s, s.type === STAIN.BLOOD ? dryness(c.time - s.born) : 0);
    }
    u.uNS.value = splats.length;
  }
}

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

const distance = (a: Float32Array, b: Float32Array) =>
  Math.sqrt((a[0] - b[0]) ** 2 + (a[1] - b[1]) ** 2 + (a[2] - b[2]) ** 2);
