// overlays.ts: injury reflexes on top of what a standing person does: a hand on the wall, a hand on the wound.

import { Vector3 } from 'three';
import { clamp01, flat } from '../../core/maths';
import { WOUND, type Wound } from '../creature/wounds';
import type { Human } from '../human/human';
import type { HumanState } from '../human/states';
import type { SkinBone } from '../shape/body-def';
import { B } from '../skeleton/bones';
import { P } from '../skeleton/particles';
import type { Brain } from './brain';

const HANDS_BUSY: ReadonlySet<HumanState> = new Set(['surrender', 'cower', 'burning']);

const ARM = 0.35; // 0..1, strength that it takes to lean or press
const HAND = 0.15;

const canUse = ({ caps }: Human, s: number): boolean => caps.arm[s] >= ARM && caps.hand[s] >= HAND;

// ---- a hand on a wall or a table

const NEAR = 1.3; // m
const FAR = 5; // m that somebody who hops goes for a wall
const HIGH = 1.25; // m: on lower things the palm lies on top
const KEEPS_OFF = 0.5; // m between body and wall
const WALKS = 0.2; // m/s of the wish
const SLOW = 1.1; // m/s, for who leans on a wall

const UP = new Vector3(0, 1, 0);
const wall = new Vector3();
const normal = new Vector3();
const tangent = new Vector3();
const palm = new Vector3();
const shoulder = new Vector3();
const elbow = new Vector3();
const wrist = new Vector3();

export function brace(b: Brain, pos: Vector3, force: boolean): void {
  const { h } = b;
  const { loco, want, world } = h;
  const held = b._brSide;
  b._brSide = -1;
  if (HANDS_BUSY.has(h.state) || !(force || isUnsteady(b))) return;
  const ground = pos.y; // never the floor plane: this also happens on platforms
  const at = ground + 1.15;
  const d = world.nearestWall(pos.x, at, pos.z, NEAR, ground + 0.7, wall, normal, ground + 0.9);
  if (d >= NEAR) {
    const wish = flat(want.x, want.z);
    if (loco.hop < 0 || !wish) return;
    if (world.nearestWall(pos.x, at, pos.z, FAR, ground + 1, wall, normal, ground + 0.9) >= FAR) return;
    want.multiplyScalar(0.5).addScaledVector(normal, -0.5 * wish);
    return;
  }
  const top = world.lastTop - ground;
  const onLeft = normal.z * Math.sin(loco.heading) - normal.x * Math.cos(loco.heading) > 0;
  const s = onLeft ? 0 : 1;
  if (!canUse(h, s)) return;
  const wish = flat(want.x, want.z);
  const low = top < HIGH;
  const goesOn = wish > WALKS && h.state !== 'slump'; // who slumps walks to the wall, not along it
  placePalm(alongWall(h), ground, top, wish > WALKS ? 0.18 : 0.05);
  if (!reaches(h, s, held === s)) {
    if (goesOn) want.multiplyScalar(0.7).addScaledVector(normal, -0.4 * wish);
    return;
  }
  loco.armMode[s] = 'brace';
  loco.armTarget[s].copy(palm);
  loco.armNormal[s].copy(low ? UP : normal);
  loco.braceTan[s].copy(tangent);
  h.bracing = b._brSide = s;
  leanOnIt(h, s, low);
  if (goesOn) followWall(h, d);
}

/** The swaying of a hasty get-up is no weakness. */
function isUnsteady({ h, rushT }: Brain): boolean {
  const { limp, hop, stagger } = h.loco;
  const haste = rushT > 0 ? 0.45 * clamp01(rushT / 0.8) : 0;
  return limp[0] > 0.3 || limp[1] > 0.3 || hop >= 0 || stagger - haste > 0.35 || h.state === 'slump';
}

/** Writes and returns the direction along the wall in which the person faces. */
function alongWall({ loco }: Human): Vector3 {
  tangent.set(Math.sin(loco.heading), 0, Math.cos(loco.heading));
  return tangent.addScaledVector(normal, -tangent.dot(normal)).normalize();
}

function placePalm(along: Vector3, ground: number, top: number, ahead: number): void {
  palm.copy(wall).addScaledVector(along, ahead);
  if (top < HIGH) palm.addScaledVector(normal, -0.12).setY(ground + top);
  else palm.setY(ground + Math.min(1.2, top - 0.12));
}

/** A hand that already leans there stays a little longer. */
function reaches({ rag }: Human, s: number, held: boolean): boolean {
  shoulder.fromArray(rag.x, 3 * (P.SHO_L + s));
  elbow.fromArray(rag.x, 3 * (P.ELB_L + s));
  wrist.fromArray(rag.x, 3 * (P.WRI_L + s));
  const arm = shoulder.distanceTo(elbow) + elbow.distanceTo(wrist);
  return palm.distanceTo(shoulder) <= arm * (held ? 1.08 : 0.97);
}

function leanOnIt({ loco }: Human, s: number, low: boolean): void {
  const weak = Math.max(loco.limp[0], loco.limp[1], loco.stagger);
  const lean = (0.06 + 0.1 * clamp01(weak - 0.3)) * (low ? 0.6 : 1);
  loco.leanS += s === 0 ? lean : -lean;
  if (low) loco.leanF += 0.1;
}

function followWall({ want }: Human, d: number): void {
  want.addScaledVector(normal, -Math.min(0, want.dot(normal)) - 1.2 * (d - KEEPS_OFF));
  want.clampLength(0, SLOW);
}

// ---- a hand on a wound

/** Where a standing person can press: not below the knees, and not on the lower arms. */
const WITHIN_REACH: ReadonlySet<SkinBone> = new Set([
  ...[B.PELVIS, B.SPINE, B.CHEST, B.NECK, B.HEAD, B.UPARM1_L, B.UPARM1_R],
  ...[B.THIGH1_L, B.THIGH1_R, B.THIGH2_L, B.THIGH2_R],
]);
const FRESH = 4; // s
const REACH = 0.62; // m from the shoulder

const wound = new Vector3();

export function clutch(b: Brain): void {
  const { h } = b;
  if (HANDS_BUSY.has(h.state)) return;
  const w = worstInReach(h);
  if (!w) return;
  h.woundWorld(w, wound);
  h.woundNormal(w, normal);
  const s = freeHand(h, w);
  if (s < 0) return;
  const { loco } = h;
  loco.armMode[s] = 'clutch';
  loco.armTarget[s].copy(wound);
  loco.armNormal[s].copy(normal);
  loco.leanF += 0.08;
}

function worstInReach({ wounds, time }: Human): Wound | null {
  let worst: Wound | null = null;
  let most = 0.25; // ml/s
  for (let n = 0; n < wounds.length; n++) {
    const w = wounds[n];
    if (w.detached || w.mouth || w.kind === WOUND.MOUTH || !WITHIN_REACH.has(w.bone)) continue;
    const score = w.rate + (time - w.t < FRESH ? 0.4 : 0);
    if (score <= most) continue;
    most = score;
    worst = w;
  }
  return worst;
}

/** The nearer hand that can press the wound, -1 none. */
function freeHand(h: Human, w: Wound): number {
  const region = h.def.regionOf(w.bone);
  let hand = -1;
  let nearest = REACH;
  for (let s = 0; s < 2; s++) {
    if (h.bracing === s || !canUse(h, s) || region === (s === 0 ? 'armL' : 'armR')) continue;
    const d = shoulder.fromArray(h.rag.x, 3 * (P.SHO_L + s)).distanceTo(wound);
    if (d >= nearest || !h.clutchReach(s, wound, normal)) continue;
    nearest = d;
    hand = s;
  }
  return hand;
}
