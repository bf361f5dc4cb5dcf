// muscles.ts: how hard each muscle pulls and how much of the weight is carried: here the mind and every injury meet
// the physics. Strengths move to what is computed here and never jump: a jump makes the body twitch.

import { bearable } from '../../core/gravity';
import { FRACTION } from '../../core/maths';
import { uniform } from '../../core/random';
import { S } from '../../core/settings';
import type { MotionMode } from '../motion/locomotion';
import { POSES } from '../motion/poses';
import { topple } from '../ragdoll/topple';
import type { Particle } from '../shape/body-def';
import { LONG, NP, P } from '../skeleton/particles';
import { ARM_PTS, BOTH_LEGS, LEG_PTS, LIMB_SIDE, TRUNK_PTS } from './groups';
import type { Human } from './human';
import { WATER_STATES } from './states';

const SELDOM = 0.06; // s

/**
 * The muscles of somebody who stands or walks in peace stay as they are, and are looked at sixteen times a second: blood
 * runs out slowly. Whoever is hit, held, shocked or has changed his mind is no longer steady.
 */
export function muscles(h: Human, dt: number): void {
  const settled = h.rag.steady && h.flinch === 0 && h.stateT > 1 && !h.grabbed && !h.tz;
  h._muscleT += dt;
  if (settled && h._muscleT < SELDOM) return;
  setMuscles(h, settled ? h._muscleT : dt);
  h._muscleT = FRACTION;
}

/** The look that is being taken. Passed on from function to function, each of these numbers would be garbage. */
const now = {
  dt: FRACTION, // s since the last one
  flinch: FRACTION, // 0..1, what a fresh hit takes away
  base: FRACTION, // strength that this kind of motion needs
};

function setMuscles(h: Human, dt: number): void {
  now.dt = dt;
  const { kT, gT } = h;
  const slack = h.state === 'dead' || h.state === 'unconscious' || h.phys.conscious < 0.2;
  for (let i = 0; i < NP; i++) kT[i] = gT[i] = 0; // `fill` costs five times as much for so few
  if (slack) hangLimp(h);
  else if (WATER_STATES.has(h.state)) swim(h);
  else act(h);
  h._clutchArm = -1;
  contractByCurrent(h);
  if (h.cutMask) dropPieces(h);
  ease(h, slack);
}

/** Raises working muscles to at least k; those behind a broken bone stay at 0. */
function atLeast(kT: Float32Array, parts: readonly Particle[], k: number): void {
  for (let n = 0; n < parts.length; n++) {
    const i = parts[n];
    if (kT[i] > 0 && kT[i] < k) kT[i] = k;
  }
}

// ---- without consciousness

function hangLimp(h: Human): void {
  const { kT, phys } = h;
  h.support = 0;
  const jerks = h._conv > 0 && !phys.dead ? 0.3 * h._conv : 0;
  if (jerks === 0 && h._pug === 0) return;
  for (let s = 0; s < 2; s++) {
    for (const i of ARM_PTS[s]) kT[i] = jerks || HEAT_PULLS * h._drawn[s];
    kT[P.ANK_L + s] = jerks || HEAT_PULLS * h._drawn[2 + s];
    kT[P.KNEE_L + s] = jerks;
  }
  if (jerks) kT[P.HEAD] = kT[P.FACE] = jerks;
}

const HEAT_PULLS = 0.05; // strength

// ---- in water, which carries the weight

function swim(h: Human): void {
  const { caps, kT, state } = h;
  h.support = 0;
  const base = state === 'cling' ? 0.45 : state === 'thrash' ? 0.6 : 0.55;
  for (let n = 0; n < TRUNK_PTS.length; n++) kT[TRUNK_PTS[n]] = base * caps.trunk;
  for (let s = 0; s < 2; s++) setLimbs(h, s, base, 1, base, 1);
}

/** Strengths of one side; a broken bone cuts off everything beyond it. */
function setLimbs(h: Human, s: number, legK: number, legF: number, armK: number, armF: number): void {
  const { caps, kT } = h;
  const { fractured } = h.rag;
  const thigh = !fractured[LONG.FEMUR_L + s];
  const shin = thigh && !fractured[LONG.TIBIA_L + s];
  const upperArm = !fractured[LONG.HUMERUS_L + s];
  const forearm = upperArm && !fractured[LONG.FOREARM_L + s];
  const foot = shin ? legK * caps.foot[s] * legF : 0;
  const hand = forearm ? armK * caps.hand[s] * armF : 0;
  kT[P.KNEE_L + s] = thigh ? legK * caps.legMot[s] * legF : 0;
  kT[P.ANK_L + s] = kT[P.HEEL_L + s] = kT[P.TOE_L + s] = foot;
  kT[P.ELB_L + s] = upperArm ? armK * caps.arm[s] * armF : 0;
  kT[P.WRI_L + s] = kT[P.HAND_L + s] = hand;
}

// ---- on land

function act(h: Human): void {
  const { kT, _legGive } = h;
  now.flinch = S.body.hitFlinch * Math.min(1, h.flinch / 0.3);
  now.base = baseStrength(h);
  for (let n = 0; n < TRUNK_PTS.length; n++) kT[TRUNK_PTS[n]] = now.base * h.caps.trunk;
  for (let s = 0; s < 2; s++) {
    if (_legGive[s] > 0) _legGive[s] = Math.max(0, _legGive[s] - now.dt * h._legRate[s]);
    useLimbs(h, s);
  }
  if (h._fallArms) fallStiff(h);
  if (h.loco.mode === 'hold' && h.state === 'fallen') curlUp(h);
  if (h._euK) catchFall(h);
  if (h._euLimp > 0) for (let i = 0; i < NP; i++) kT[i] *= 1 - h._euLimp;
  if (h._struggling) limbsAtLeast(h, 0.45, 0.5);
  if (h.cuffing && h.loco.mode === 'hold') giveIn(h);

  carry(h);
  for (let i = 0; i < NP; i++) h.gT[i] = kT[i] > 0.04 ? h.support : 0;
  if (h.loco.mode === 'crawl') for (let n = 0; n < BOTH_LEGS.length; n++) h.gT[BOTH_LEGS[n]] = 0;
}

const UPRIGHT_SEATS: ReadonlySet<Float32Array | null> = new Set([
  ...[POSES.sitChair, POSES.sitCar, POSES.sitCarB, POSES.sitMoto, POSES.sitMotoR, POSES.rideMoto],
]);

function baseStrength({ loco }: Human): number {
  switch (loco.mode) {
    case 'stand':
      return 1 - 0.3 * now.flinch;
    case 'crawl':
    case 'scoot':
      return 0.55;
    case 'seq':
      return loco.seqKind === 'getup' ? 0.8 : loco.seqKind === 'fireroll' ? 0.7 : 0.6;
    case 'sit':
      return UPRIGHT_SEATS.has(loco.sitPose) ? 0.6 : 0.42;
    default:
      return 0.1; // tone
  }
}

const LEGS = ['legL', 'legR'] as const;
const ARMS = ['armL', 'armR'] as const;

function useLimbs(h: Human, s: number): void {
  const { caps, kT, flinchRegion } = h;
  const { severed } = h.rag;
  const { base, flinch: fl } = now;
  const leg = (flinchRegion === LEGS[s] ? 1 - fl : 1) * (1 - 0.6 * h._legGive[s]);
  const arm = flinchRegion === ARMS[s] ? 1 - fl : 1;
  const clutches = h.loco.mode === 'hold' && h._clutchArm === s;
  setLimbs(h, s, base, leg, h._fallArms ? 0.55 : clutches ? 0.35 : base, arm);
  // The shaft particle of a whole bone rides on it. On a stump it is the end that hip or shoulder move.
  if (severed[LONG.FEMUR_L + s]) kT[P.FEM_L + s] = base * caps.legMot[s];
  if (severed[LONG.TIBIA_L + s]) kT[P.TIB_L + s] = base * caps.legMot[s];
  if (severed[LONG.HUMERUS_L + s]) kT[P.HUM_L + s] = base * 0.5;
  if (severed[LONG.FOREARM_L + s]) kT[P.FA_L + s] = base * caps.arm[s];
}

/** The legs stay firm for a moment, so that the body topples like a stick instead of folding on the spot. */
function fallStiff({ caps, kT, stateT }: Human): void {
  kT[P.HEAD] = kT[P.FACE] = kT[P.NECK] = 0.45 * caps.trunk;
  const firm = Math.max(0.06, 0.4 * (1 - stateT / 0.45));
  for (let s = 0; s < 2; s++) {
    const leg = LEG_PTS[s];
    for (let n = 0; n < leg.length; n++) if (kT[leg[n]] > 0) kT[leg[n]] = firm * caps.legMot[s];
  }
}

/** Also draws up a broken leg: the hip can. */
function curlUp({ caps, kT, organs, phys }: Human): void {
  const curl = organs.curlK;
  if (phys.perceivedPain <= 0.4 && curl <= 0.05) return;
  const k = 0.12 + 0.16 * curl;
  for (let s = 0; s < 2; s++) {
    const knee = P.KNEE_L + s;
    const ankle = P.ANK_L + s;
    kT[knee] = Math.max(kT[knee], k * caps.legMot[s]);
    if (curl > 0.05) kT[ankle] = Math.max(kT[ankle], 0.7 * k * caps.legMot[s]);
  }
}

function catchFall(h: Human): void {
  const { caps, kT, _euK: least } = h;
  if (!least) return;
  atLeast(kT, TRUNK_PTS, least.trunk * caps.trunk);
  atLeast(kT, HEAD_AND_NECK, least.neck * caps.trunk);
  limbsAtLeast(h, least.leg, least.arm);
}

const HEAD_AND_NECK = [P.HEAD, P.FACE, P.NECK];

/** The hands that bend his arms back are stronger. */
function giveIn({ kT }: Human): void {
  for (const arm of ARM_PTS) for (const i of arm) kT[i] *= 0.1;
}

function limbsAtLeast({ caps, kT }: Human, leg: number, arm: number): void {
  for (let s = 0; s < 2; s++) {
    atLeast(kT, LEG_PTS[s], leg * caps.legMot[s]);
    atLeast(kT, ARM_PTS[s], arm * caps.arm[s]);
  }
}

// ---- the weight

/** Sets `support`. */
function carry(h: Human): void {
  const { caps, loco } = h;
  const arms = (caps.arm[0] + caps.arm[1]) / 2;
  switch (loco.mode as MotionMode) {
    case 'stand':
      stand(h);
      break;
    case 'crawl':
      h.support = 0.45 * Math.min(1, 2 * arms);
      break;
    case 'scoot':
      h.support = 0.38 * Math.min(1, arms + 0.3);
      break;
    case 'sit':
      h.support = UPRIGHT_SEATS.has(loco.sitPose) ? 0.4 : 0.3;
      break;
    case 'seq':
      h.support = inSequence(h, arms);
      break;
    case 'hold':
      h.support = h.extractPull?.self ? CLIMBS : 0;
  }
  h.support *= bearable();
}

const CLIMBS = 0.7; // on what it climbs over
const LIFTED = 0.22; // m that the pelvis is above its standing height

function stand(h: Human): void {
  const { caps, loco, _legGive } = h;
  const left = caps.legSup[0];
  const right = caps.legSup[1];
  let sup = (left + right) / 2;
  if (loco.hop >= 0) sup = 0.97 * caps.legSup[1 - loco.hop];
  else {
    sup *= 1 - 0.45 * Math.max(_legGive[0], _legGive[1]);
    if (Math.min(left, right) < 0.15) sup = Math.min(sup, 0.3);
  }
  if (h.bracing >= 0) sup += 0.3 * caps.arm[h.bracing] * (loco.bracePlanted[h.bracing] ? 1 : 0.4);
  sup = Math.min(1, 1.08 * sup) * (1 - 0.2 * now.flinch);

  const lift = (h.rag.x[3 * P.PELVIS + 1] - loco.root.y) / (h.def.scale ?? 1) - loco.pelvisH;
  const jumps = h._dropV > 0; // and its root falls ahead of it
  h.air = (lift > LIFTED && !jumps) || h.grabbed ? h.air + now.dt : 0;
  h.support = h.air > 0.15 ? 0 : sup; // the legs reach nothing
}

function inSequence({ caps, loco }: Human, arms: number): number {
  const left = caps.legSup[0];
  const right = caps.legSup[1];
  const legs = 0.6 * Math.max(left, right) + 0.4 * Math.min(left, right);
  switch (loco.seqKind) {
    case 'slump':
      return 0.45 * legs;
    case 'chair':
      return 0.55 * legs;
    case 'chairup':
      return 0.95 * legs;
    case 'roll':
    case 'fireroll':
      return 0.3 * arms;
  }
  switch (loco.seqStage) {
    case 'roll':
    case 'pushUp':
    case 'allFours':
      return 0.95 * 0.9 * arms;
    case 'kneel':
      return 0.95 * (0.4 * arms + 0.5 * legs);
    default:
      return 0.95 * legs;
  }
}

// ---- whatever the state

/** Current drives the muscles directly, those of a corpse too. */
function contractByCurrent(h: Human): void {
  const { kT, gT, tz } = h;
  const k = h.tazed;
  if (k > 0.02) {
    const least = 0.12 + 0.7 * Math.min(1, k);
    for (let i = 0; i < NP; i++) kT[i] = Math.max(kT[i], least);
    if (k <= 0.35) return;
    gT.fill(0);
    h.support = 0;
  } else if (tz && tz.hold > 0 && h.state === 'fallen') {
    const since = (tz.hold0 || 3) - tz.hold;
    for (let i = 0; i < NP; i++) kT[i] = since < 0.6 ? Math.min(kT[i], 0.03) : Math.max(kT[i], 0.22);
    gT.fill(0);
  }
}

function dropPieces({ kT, gT, rag }: Human): void {
  for (let i = 0; i < NP; i++) if (rag.detached[i]) kT[i] = gT[i] = 0;
}

const INSTANT: ReadonlySet<string> = new Set(['brainstem', 'decapitation', 'transection']);

function ease(h: Human, slack: boolean): void {
  const { dt } = now;
  const { kT, gT, phys, _limpK } = h;
  const { k, gc } = h.rag;
  if (slack && !h._limpWas) {
    // One knee gives way first, and the body falls to that side instead of sinking onto both.
    const a = uniform(-0.5, 0.5);
    _limpK[0] = 1 + a;
    _limpK[1] = 1 - a;
    topple(h.rag, a);
  }
  h._limpWas = h.rag.limp = slack;

  const instant = slack && (phys.brainHit || INSTANT.has(phys.deathCause));
  const tau = !slack ? 0.12 : S.body.v1008 ? S.body.limpFade : 0.35; // s
  const uneven = slack && S.body.v1008;
  const up = 1 - Math.exp(-dt / 0.08);
  const down = instant ? 1 : 1 - Math.exp(-dt / tau);
  const left = instant || !uneven ? down : 1 - Math.exp(-dt / (tau * _limpK[0]));
  const right = instant || !uneven ? down : 1 - Math.exp(-dt / (tau * _limpK[1]));
  const weight = instant ? 1 : 1 - Math.exp(-dt / 0.1);
  for (let i = 0; i < NP; i++) {
    const side = LIMB_SIDE[i];
    const fade = side < 0 ? down : side === 0 ? left : right;
    k[i] += (kT[i] - k[i]) * (kT[i] > k[i] ? up : fade);
    if (kT[i] === 0 && k[i] < 0.004) k[i] = 0;
    gc[i] += (gT[i] - gc[i]) * weight;
  }
}
