// shots.ts: a traced bullet or fragment becomes damage: holes in the skin, torn flesh, what lay on its path, a push.

import { Vector3 } from 'three';
import { uniform } from '../../core/random';
import { S } from '../../core/settings';
import { KIND, type Kind } from '../anatomy/structures';
import type { ShotTrace, SkinHit, StructHit } from '../health/ballistics';
import { newBallisticsFrame, posedSkin } from '../health/posed-skin';
import type { Region, SkinBone } from '../shape/body-def';
import { worldToBone } from './bone-space';
import type { Creature } from './creature';
import { WOUND, type Wound } from './wounds';

/** What one hit hands to the blood effects and to the body's reaction. World space. */
export interface ShotFx {
  entry: Vector3;
  entryN: Vector3; // outward
  exit: Vector3 | null;
  head: boolean; // something in the head was damaged
  frag: boolean;
  blade?: boolean;
  piece?: boolean; // only what is cut off was hit: nobody feels it
  by?: Creature; // who fired, but the player
}

/** A bullet's path through the body, for the x-ray. Its ends ride on their bones. */
export interface ShotChannel {
  b0: SkinBone;
  p0: Float32Array;
  b1: SkinBone;
  p1: Float32Array;
  frag: boolean;
  info: {
    src?: string; // gun
    ammo?: string;
    speed: number; // m/s at entry
    E: number; // J at entry
    exited: boolean;
    hits: { id: string; kind: Kind }[]; // each structure once, in the order met
    t: number; // s
  };
  restL?: number; // m, kept by the x-ray
}

/** The pellets of one shotgun shot share it, so that their holes can grow into one. */
export interface ShotGroup {
  hits?: Map<Creature, Wound[]>; // entry wounds
  cav?: Map<Creature, Wound>; // the hole they have torn
}

export interface ShotOptions {
  frag?: boolean; // of an explosion
  mass?: number; // kg
  budget0?: number; // cm of soft tissue that it could pass at entry
  group?: ShotGroup | null;
  push?: number; // 1
  src?: string; // gun
  ammo?: string;
  by?: Creature; // who fired, but the player
  holeK?: number; // 1; size of the holes
  bleedK?: number; // 1; bleeding of the skin wounds
  sevK?: number; // 1; damage inside
}

const RIFLE_ENERGY = 1200; // J above which an exit is torn open
const TEARING_ENERGY = 900; // J below which a single bullet never adds to what parts a limb
const SPLINTERS = 1.7; // bone fragments leave with the bullet
const MOST_CHANNELS = 41;

/** What the first ray at a body would have to do before all else. */
export function prepareForRays(c: Creature): void {
  posedSkin(c);
  newBallisticsFrame(); // the body moves on before that ray comes
}

export function applyShot(
  c: Creature,
  res: ShotTrace,
  o: Vector3,
  d: Vector3,
  speed: number,
  opts: ShotOptions,
): { fx: ShotFx; vOut: number } {
  const { frag = false, mass = S.weapon.bulletMass, budget0 = S.weapon.penetrationCm, push = 1 } = opts;
  const { skin } = res;
  const piece = hitsPiece(c, skin);
  const entry = skin[0];
  const last = skin[skin.length - 1];
  const exit = res.exited && !last.entry ? last : null;
  const energy = 0.5 * mass * speed ** 2;
  const left = res.budgetLeft / Math.max(1, budget0);
  const boneHit = res.hits.some(({ s }) => s.kind === KIND.BONE);
  if (!piece) c.lastHitT = c.time;
  c._crackT = c.time; // the shot's own sound carries the breaking bone

  const wIn = skinWound(c, entry, false, o, d, opts);
  const wOut = exit && skinWound(c, exit, true, o, d, opts);
  betweenParts(c, res, o, d, opts);
  if (!frag && (opts.group || energy > TEARING_ENERGY)) {
    const deposit = energy * Math.max(0.15, 1 - left ** 2) * (boneHit ? 1.6 : 1);
    c._limbHit(wIn, deposit, d, res.exited);
  }

  const fx: ShotFx = {
    entry: pointAt(o, d, entry.t),
    entryN: new Vector3(entry.nx, entry.ny, entry.nz),
    exit: exit && pointAt(o, d, exit.t),
    head: false,
    frag,
    piece,
    by: opts.by,
  };
  addChannel(c, res, exit, o, d, speed, energy, opts);
  const sevK = (frag ? 0.7 : 1) * (opts.sevK ?? 1);
  const nearExit = (t: number) => exit !== null && t - res.t0 > exit.t - t;
  c._structHits(
    ownParts(c, res.hits),
    (t) => (wOut && nearExit(t) ? wOut : wIn),
    sevK,
    frag,
    false,
    fx,
    new Set(),
  );
  if (wOut && !frag && energy > RIFLE_ENERGY) tearExit(c, wOut, energy * (1 - left ** 2), boneHit);
  if (opts.group && !frag) tearCluster(c, wIn, opts.group);
  c.structVer++;

  const vOut = res.exited ? speed * Math.sqrt(left) : 0;
  const J = mass * (speed - vOut) * S.weapon.impactScale * push;
  pushBone(c, entry.bone, d, J);
  if (!piece) {
    if (push > 1) pushRoot(c, d, 0.35 * J);
    c.flinch = Math.max(c.flinch, (frag ? 0.15 : 0.3) + uniform(0, 0.15));
    c.flinchRegion = regionHit(c, entry.bone);
    c.onShot(entry, fx, d, J, c.flinchRegion);
    c.phys.scare(frag ? 0.5 : 0.7);
  }
  c.game.lastTouched = c;

  const bone = boneHit || res.hits.some(({ s }) => s.kind === KIND.SHELL);
  c.game.audio.bodyHit(fx.entry, {
    E: energy,
    frag,
    bone,
    skull: bone && fx.head,
    exit: fx.exit,
    cavity: !!wOut && !frag && energy > RIFLE_ENERGY,
    armor: c._armorPenT === c.time,
  });
  c.rag.wake();
  return { fx, vOut };
}

/** Whether all of it that was hit is cut off. */
export const hitsPiece = (c: Creature, skin: readonly SkinHit[]): boolean =>
  c.cutMask !== 0 && skin.every(({ bone }) => c._onPiece(bone));

/** What is still part of the body: the rest can't be hurt any more. */
export const ownParts = (c: Creature, hits: StructHit[]): StructHit[] =>
  c.cutMask === 0 ? hits : hits.filter(({ s }) => !c._onPiece(s.bone));

const pointAt = (o: Vector3, d: Vector3, t: number) => new Vector3().copy(o).addScaledVector(d, t);

/** A hole in the skin, with the bleeding of skin and muscle that comes with it. */
function skinWound(
  c: Creature,
  h: SkinHit,
  isExit: boolean,
  o: Vector3,
  d: Vector3,
  { frag = false, holeK = 1, bleedK = 1 }: ShotOptions,
): Wound {
  const kind = frag ? WOUND.FRAGMENT : isExit ? WOUND.EXIT : WOUND.ENTRY;
  // Elastic skin closes round a 9 mm bullet to about 3.5 mm; where it leaves, the skin tears.
  let hole = frag ? uniform(0.002, 0.005) : isExit ? uniform(0.005, 0.012) : uniform(0.0033, 0.0041);
  if (!frag) hole *= isExit ? holeK : Math.sqrt(holeK);
  const x = o.x + d.x * h.t;
  const y = o.y + d.y * h.t;
  const z = o.z + d.z * h.t;
  const w = c.addWound(h.bone, x, y, z, h.nx, h.ny, h.nz, kind, hole, h.rest && { rp: h.rest });
  if (w.detached) return w; // bleeds by itself
  const rate = (isExit ? 0.9 : 0.45) * (frag ? 0.6 : 1) * bleedK;
  c.phys.addBleed('tissue', 'a.muscle', rate, false, w, frag ? 0.12 : isExit ? 0.3 : 0.2);
  return w;
}

/** Where it left one part of the body and entered the next, such as an arm and then the chest. */
function betweenParts(c: Creature, res: ShotTrace, o: Vector3, d: Vector3, opts: ShotOptions): void {
  for (let i = 1; i < res.skin.length - 1; i++) {
    const h = res.skin[i];
    if (h.t > res.stopT) return;
    skinWound(c, h, !h.entry, o, d, opts);
  }
}

function tearExit(c: Creature, w: Wound, deposit: number, boneHit: boolean): void {
  const head = w.bone === c.def.HEAD_BONE;
  const rad = (0.01 + 0.000012 * deposit) * (boneHit ? SPLINTERS : 1);
  c.addCavity(w, head, Math.min(0.065, head ? Math.max(0.035, rad) : rad));
}

const centre = new Vector3();
const point = new Vector3();

/** Four pellets close together tear one hole, which later ones widen. */
function tearCluster(c: Creature, wIn: Wound, group: ShotGroup): void {
  group.hits ??= new Map();
  const all = group.hits.get(c) ?? [];
  group.hits.set(c, all);
  all.push(wIn);
  point.fromArray(wIn.rp);
  const near = all.filter((w) => point.distanceTo(centre.fromArray(w.rp)) <= 0.07);
  if (near.length < 4) return;

  centre.set(0, 0, 0);
  for (const w of near) centre.addScaledVector(point.fromArray(w.rp), 1 / near.length);
  const fromCentre = (w: Wound) => centre.distanceTo(point.fromArray(w.rp));
  const middle = near.reduce((best, w) => (fromCentre(w) < fromCentre(best) ? w : best));
  const spread = Math.max(...near.map(fromCentre));
  group.cav ??= new Map();
  const torn = group.cav.get(c);
  const target = torn && fromCentre(torn) <= 0.15 ? torn : middle;
  group.cav.set(c, target);
  const rad = Math.min(0.07, 0.016 + 0.8 * spread + 0.003 * near.length);
  c.addCavity(target, target.bone === c.def.HEAD_BONE, rad);
}

function addChannel(
  c: Creature,
  res: ShotTrace,
  exit: SkinHit | null,
  o: Vector3,
  d: Vector3,
  speed: number,
  E: number,
  { frag = false, src, ammo }: ShotOptions,
): void {
  const entry = res.skin[0];
  const local = (bone: SkinBone, t: number) =>
    worldToBone(c, bone, o.x + d.x * t, o.y + d.y * t, o.z + d.z * t, new Float32Array(3));
  const b1 = exit?.bone ?? res.hits.at(-1)?.s.bone ?? entry.bone;
  const passed = new Map(res.hits.map(({ s }) => [s.id, { id: s.id, kind: s.kind }]));
  if (c.channels.length >= MOST_CHANNELS) c.channels.shift();
  c.channels.push({
    b0: entry.bone,
    p0: local(entry.bone, entry.t),
    b1,
    p1: local(b1, exit?.t ?? res.stopT),
    frag,
    info: {
      src: frag ? 'frag' : src,
      ammo,
      speed,
      E,
      exited: res.exited,
      hits: [...passed.values()],
      t: c.time,
    },
  });
}

/** Shares a push of J N s among the particles that carry a skin bone. */
export function pushBone(c: Creature, bone: SkinBone, dir: Vector3, J: number): void {
  const particles = c.def.BONE_PARTICLES[bone];
  const j = J / particles.length;
  for (const i of particles) c.rag.impulse(i, dir.x * j, dir.y * j, dir.z * j, 1 / S.sim.physicsHz);
}

/** A blast of shot drives the whole body back, where a push on the hit part alone would fold it. */
function pushRoot(c: Creature, d: Vector3, j: number): void {
  c.rag.impulse(c.def.ROOT, d.x * j, d.y * j * 0.3, d.z * j, 1 / S.sim.physicsHz);
}

/** The region that reacts to a hit: pelvis and waist are the belly. */
export function regionHit(c: Creature, bone: SkinBone): Region | 'abdomen' {
  const region = c.def.regionOf(bone);
  return region === 'torso' && bone < 2 ? 'abdomen' : region;
}
