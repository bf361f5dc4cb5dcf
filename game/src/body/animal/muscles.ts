// muscles.ts: how hard each muscle of an animal pulls and how much of its weight the legs carry. Strengths move to what
// is computed here and never jump: a jump makes the body twitch.

import { bearable } from '../../core/gravity';
import { S } from '../../core/settings';
import type { Particle } from '../shape/body-def';
import type { Animal } from './animal';
import { fallingStrength, isFalling } from './fall';
import { LEG_LONG, Q } from './quadruped/particles';
import { swims } from './states';

const TRUNK: readonly Particle[] = [
  ...[Q.PELVIS, Q.HIP_L, Q.HIP_R, Q.LUMBAR, Q.CHEST, Q.SHO_L, Q.SHO_R],
  ...[Q.NECK, Q.HEAD, Q.SNOUT, Q.CROWN, Q.TAIL],
];

/** Each leg: elbow or knee, wrist or hock, paw, and the middles of the upper and the lower long bone. */
const LEG_PTS: readonly (readonly Particle[])[] = [
  [Q.ELB_L, Q.WRI_L, Q.FPAW_L, Q.HUM_L, Q.RAD_L],
  [Q.ELB_R, Q.WRI_R, Q.FPAW_R, Q.HUM_R, Q.RAD_R],
  [Q.KNEE_L, Q.HOCK_L, Q.HPAW_L, Q.FEM_L, Q.TIB_L],
  [Q.KNEE_R, Q.HOCK_R, Q.HPAW_R, Q.FEM_R, Q.TIB_R],
];

const SELDOM = 4; // pairs of frames: at ease it lives in every second one

/** Those of an animal that stands or walks in peace stay as they are, and are looked at seldom. */
export function muscles(a: Animal, dt: number): void {
  const settled = a.rag.steady && a.flinch === 0 && a.stateT > 1 && !a.grabbed && !a.tz;
  if (!settled) setMuscles(a, dt);
  else if ((a._frame >> 1) % SELDOM === a.id % SELDOM) setMuscles(a, SELDOM * dt);
}

function setMuscles(a: Animal, dt: number): void {
  const { gT, kT, phys, state } = a;
  for (let i = 0; i < kT.length; i++) kT[i] = gT[i] = 0;
  const limp = state === 'dead' || state === 'unconscious' || phys.conscious < 0.2;
  if (limp) a.support = 0;
  else act(a);
  contractByCurrent(a);
  if (a.cutMask) for (let i = 0; i < kT.length; i++) if (a.rag.detached[i]) kT[i] = gT[i] = 0;
  ease(a, dt, limp);
}

function act(a: Animal): void {
  const { caps, gT, kT, loco } = a;
  const { severed } = a.rag;
  const flinch = S.body.hitFlinch * Math.min(1, a.flinch / 0.3);
  const base = baseStrength(a, flinch);
  for (let n = 0; n < TRUNK.length; n++) kT[TRUNK[n]] = base * caps.trunk;
  for (let leg = 0; leg < 4; leg++) {
    const k = loco.drag[leg] ? 0 : base * caps.leg[leg];
    const pts = LEG_PTS[leg];
    for (let n = 0; n < 3; n++) kT[pts[n]] = k;
    // The shaft particle of a whole bone rides on it. On a stump it is the end that the joint moves.
    for (let n = 0; n < 2; n++) kT[pts[3 + n]] = severed[LEG_LONG[leg][n]] ? k : 0;
  }
  a.support = carried(a, flinch) * bearable();
  for (let i = 0; i < kT.length; i++) gT[i] = kT[i] > 0.04 ? a.support : 0;
  if (a.state === 'fallen' && !a.grabbed && !isFalling(a)) restLegs(a);
}

const HEAVY = -3; // share of its weight that is carried: it falls as if it weighed four times as much

/**
 * Who lies awake holds its legs where they came to lie, even weakly: else they would sink for half a minute. What nothing
 * holds, below a broken bone, drops at once: by its weight alone it would creep, since joints damp all motion.
 */
function restLegs({ gT, kT, rag }: Animal): void {
  for (const leg of LEG_PTS) {
    for (const i of leg) gT[i] = kT[i] > 0.005 ? 1 : rag.contact[i] ? 0 : HEAVY;
  }
}

function baseStrength(a: Animal, flinch: number): number {
  if (swims(a)) return 0.55;
  const { mode } = a.loco;
  if (mode === 'hold') return isFalling(a) ? fallingStrength(a) : 0.1; // tone
  return mode === 'stand' ? 1 - 0.3 * flinch : 0.85;
}

const LIFTED = 0.25; // x the height, that the loins are over their place when the body is off the ground

function carried(a: Animal, flinch: number): number {
  const { caps, def, grabbed, loco, rag } = a;
  const { carry, drag, mode } = loco;
  if (swims(a) || mode === 'hold') return 0;
  let legs = 0;
  let sum = 0;
  let pulling = 0;
  let drags = false;
  for (let leg = 0; leg < 4; leg++) {
    if (drag[leg]) drags = true;
    else pulling += caps.leg[leg];
    if (carry[leg] >= 0.5) continue;
    legs++;
    sum += caps.leg[leg];
  }
  if (mode === 'seq') return 0.9 * Math.min(1, sum / 4 + 0.2);
  const loins = 3 * def.ROOT + 1;
  const place = Math.max(loco.out[loins], loco.root.y + def.REST[loins]); // on stairs the one, in a gallop the other
  if (grabbed || rag.x[loins] - place > LIFTED * loco.Z.H) return 0;
  const share = drags ? 0.35 * Math.min(1, 0.5 * pulling) : legs >= 3 ? sum / legs : 0.15;
  return share * (1 - 0.2 * flinch);
}

/** Current drives the muscles directly, those of a corpse too. */
function contractByCurrent(a: Animal): void {
  const { def, gT, kT, time } = a;
  const { T } = a.rag;
  const q = a.tazed;
  if (q <= 0.02) return;
  const least = 0.12 + 0.7 * Math.min(1, q);
  const shake = 0.003 * Math.min(1, 1.5 * q) * (def.height / 1.75); // m
  for (let i = 0; i < kT.length; i++) {
    kT[i] = Math.max(kT[i], least);
    const p = 119.4 * time + 1.93 * i; // 19 Hz
    T[3 * i] += shake * Math.sin(p);
    T[3 * i + 1] += shake * Math.sin(1.13 * p + 1.1);
    T[3 * i + 2] += shake * Math.sin(0.91 * p + 2.3);
  }
  if (q <= 0.35) return;
  gT.fill(0);
  a.support = 0;
}

function ease(a: Animal, dt: number, limp: boolean): void {
  const { gT, kT, phys } = a;
  const { k, gc } = a.rag;
  const instant =
    limp && (phys.brainHit || phys.deathCause === 'brainstem' || phys.deathCause === 'decapitation');
  const up = 1 - Math.exp(-dt / 0.08);
  const down = instant ? 1 : 1 - Math.exp(-dt / (limp ? 0.35 : 0.12));
  const weight = instant ? 1 : 1 - Math.exp(-dt / 0.1);
  if (limp && !instant && a._falls !== 0) giveWay(a, dt);
  const yields = !limp && isFalling(a);
  for (let i = 0; i < k.length; i++) {
    k[i] += (kT[i] - k[i]) * (kT[i] > k[i] ? up : down);
    if (kT[i] === 0 && k[i] < 0.004) k[i] = 0;
    if (yields) k[i] = Math.min(k[i], kT[i]);
    gc[i] += (gT[i] - gc[i]) * weight;
  }
}

const SOONER = 0.12; // s

/** The legs on the side to which it falls let go first. */
function giveWay({ _falls, rag }: Animal, dt: number): void {
  const keep = Math.exp(-dt / SOONER);
  for (let leg = _falls > 0 ? 0 : 1; leg < 4; leg += 2) for (const i of LEG_PTS[leg]) rag.k[i] *= keep;
}
