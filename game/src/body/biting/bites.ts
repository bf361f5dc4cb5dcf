// bites.ts: what teeth and nails leave in a body.

import { Vector3 } from 'three';
import { chance, uniform } from '../../core/random';
import type { Creature } from '../creature/creature';
import { chestOf, headOf, rootOf } from '../creature/points';
import type { Wound } from '../creature/wounds';
import type { SkinHit } from '../health/ballistics';
import { traceSkin } from '../health/skin-crossings';
import type { Particle } from '../shape/body-def';
import type { AttackParams, AttackState } from './attack';
import { kick } from './kick';

const UP = new Vector3(0, 1, 0);
const u = new Vector3(); // out of the victim, toward the attacker
const at = new Vector3();
const axis = new Vector3();
const side = new Vector3();

/** Writes `u` and, on the skin over part p, `at`. */
function facing(v: Creature, p: Particle, c: Creature, from: Particle): void {
  at.fromArray(v.rag.x, 3 * p);
  u.fromArray(c.rag.x, 3 * from).sub(at);
  if (u.lengthSq() < 1e-8) u.copy(UP);
  u.normalize();
  at.addScaledVector(u, v.def.RADIUS[p]);
}

/** Opens the skin over part p: chest and belly are flatter than their particles, and fingers end before theirs. */
function cut(v: Creature, p: Particle, halfLen: number, gape: number): Wound {
  const bone = v.nearestBone(at.x, at.y, at.z);
  const skin = skinBefore(v, v.rag.x, 3 * p) ?? skinBefore(v, v.rag.frames, 16 * bone + 12); // its joint
  const { x, y, z } = skin ? outside.addScaledVector(inward, skin.t) : at;
  const w = v.gash(skin?.bone ?? bone, x, y, z, u.x, u.y, u.z, axis, halfLen, gape);
  if (skin?.rest) w.rp = skin.rest;
  return w;
}

const OUTSIDE = 0.2; // m from which the skin is looked for
const outside = new Vector3();
const inward = new Vector3();

/** On the way from outside through `at` to a point within the body, the skin nearest to `at`. */
function skinBefore(v: Creature, points: Float32Array, o: number): SkinHit | null {
  const { x, y, z } = outside.copy(at).addScaledVector(u, OUTSIDE);
  inward.fromArray(points, o).sub(outside).normalize();
  let skin: SkinHit | null = null;
  for (const hit of traceSkin(v, x, y, z, inward.x, inward.y, inward.z, 2 * OUTSIDE)) {
    const nearer = !skin || Math.abs(hit.t - OUTSIDE) < Math.abs(skin.t - OUTSIDE);
    if (hit.entry && nearer && !v._onPiece(hit.bone)) skin = hit;
  }
  return skin;
}

export function biteAt(c: Creature, v: Creature, p: Particle, st: AttackState | null, O: AttackParams): void {
  if (v.invuln) return;
  const k = O.dmg;
  facing(v, p, c, c.def.HEAD);
  axis.set(uniform(-1, 1), uniform(-1, 1), uniform(-1, 1)).cross(u).normalize();
  const w = cut(v, p, uniform(0.03, 0.05) * k, uniform(0.01, 0.018) * k);
  const { phys } = v;
  phys.addBleed('tissue', 'a.bite', uniform(2.5, 5.5) * k, false, w, 0.35);
  if (p === v.def.NECK || p === v.def.HEAD_LIMIT?.neck) {
    if (chance(Math.min(0.95, 0.75 * k))) phys.addBleed('vein', 'a.bite', uniform(7, 14) * k, false, w, 0.3);
    if (chance(Math.min(0.8, 0.35 * k * k))) {
      phys.addBleed('artery', 'a.bite', uniform(12, 20), false, w, 0.6).carotid = true;
      w.arterial = true;
    }
  }
  // A head torn open would kill the brain, and who dies that way never rises.
  const tears = st && w.bone !== v.def.HEAD_BONE && st.chunks < O.chunks && chance(O.chunkP);
  if (tears) {
    st.chunks++;
    v.addCavity(w, false, uniform(0.022, 0.038) * Math.sqrt(k));
  }
  phys.pain = Math.min(3, phys.pain + 1.1 * k);
  phys.scare(1);
  v.lastHitT = v.time;
  v.flinch = Math.max(0.5, v.flinch);
  v.marks.dirty = true;
  kick(c, c.def.HEAD, 2.2 * u.x, 2.2 * u.y + 0.9, 2.2 * u.z);
  kick(v, p, 1.4 * k * u.x, 1.4 * k * u.y, 1.4 * k * u.z);
  const { game } = v;
  game.blood.spray(at, u, Math.round(18 * Math.min(1.5, k)), 0.55, 2.8, 0.75, 0.0015, 0.005, -1);
  smear(c);
  game.audio.bite(at, c.def.kind.endsWith('_l'));
  game.onHumanHit(v);
  v.brain?.onHit(rootOf(c, new Vector3()), false, c);
  O.onBite?.(v, c);
}

/** Mouth, chin and chest grow bloodier bite by bite. */
function smear(c: Creature): void {
  const { def, marks } = c;
  const r = 0.8 * def.RADIUS[def.HEAD];
  headOf(c, side);
  marks.stainWorld(def.HEAD_BONE, side.x - r * u.x, side.y - 0.05, side.z - r * u.z, 0.05, 0.5);
  if (!chance(0.5)) return;
  chestOf(c, side);
  const [x, y, z] = [side.x - 0.1 * u.x, side.y + 0.12, side.z - 0.1 * u.z];
  marks.stainWorld(def.CHEST_BONE, x, y, z, 0.07, 0.3);
}

const REACH = 0.3; // m that a hand is from what it scratches

export function clawAt(c: Creature, v: Creature, claws: readonly Particle[], O: AttackParams): void {
  if (v.invuln || claws.length === 0) return;
  const parts = [v.def.CHEST, v.def.CORE, ...v.def.HANDS.map(([wrist]) => wrist)];
  const p = parts[Math.floor(Math.random() * parts.length)];
  if (v.rag.detached[p]) return;
  const hand = chance(0.5) ? claws[0] : claws[claws.length - 1];
  if (c.rag.detached[hand]) return;
  facing(v, p, c, hand);
  if (side.fromArray(c.rag.x, 3 * hand).distanceTo(at) > REACH) return;
  const k = O.dmg;
  axis.crossVectors(UP, u).cross(u).normalize();
  side
    .set(u.z, 0, -u.x)
    .normalize()
    .multiplyScalar(0.022 * Math.sqrt(k));
  const strips = chance(0.5) ? 2 : 3;
  at.sub(side);
  for (let n = 0; n < strips; n++, at.add(side)) {
    const w = cut(v, p, uniform(0.03, 0.05) * k, 0.0025 * k);
    v.phys.addBleed('tissue', 'a.claw', uniform(0.25, 0.6) * k, false, w, 0.4);
  }
  v.phys.pain = Math.min(3, v.phys.pain + 0.3 * k);
  v.marks.dirty = true;
  O.onBite?.(v, c);
}
