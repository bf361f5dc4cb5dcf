// boxing.ts: punches, thrown by the ragdoll's own arms. One lands only if the fist touches the body while the arm is out.

import { Vector3 } from 'three';
import type { Creature } from '../body/creature/creature';
import type { Human } from '../body/human/human';
import { isPlayer } from '../body/human/person';
import type { Particle } from '../body/shape/body-def';
import { P } from '../body/skeleton/particles';
import { smooth, wrapPi } from '../core/maths';
import { chance, either, uniform } from '../core/random';
import { pushPart } from '../weapons/melee/push';
import { knifeContact } from './blades';
import type { Fighter, Foe, PunchKind } from './fighter';
import { punchesPlayer } from './player-blows';
import { dishearten, isLow, partOf, partsOf } from './targets';

interface Punch {
  readonly dur: number; // s
  readonly v: number; // m/s of the blow
  readonly push: number; // N s
}

const PUNCH: Readonly<Record<PunchKind, Punch>> = {
  jab: { dur: 0.3, v: 3, push: 24 },
  cross: { dur: 0.42, v: 4.4, push: 40 },
  stab: { dur: 0.4, v: 0, push: 0 }, // the knife decides
};

const BODY_PARTS = [P.HEAD, P.NECK, P.CHEST, P.SPINE, P.PELVIS, P.SHO_L, P.SHO_R];
const ARM_PARTS = [P.ELB_L, P.ELB_R, P.WRI_L, P.WRI_R, P.HAND_L, P.HAND_R];

/** For whoever looks how fights go. */
export const STATS = { punches: 0, hits: 0, blocked: 0, dodges: 0 };

/** `part`: of the foe, where it goes; drawn when it is not given. Without a foe it goes to `F.air`. */
export function throwPunch(
  h: Human,
  F: Fighter,
  s: 0 | 1,
  foe: Foe | null,
  wanted: PunchKind,
  part: Particle = -1,
): void {
  // Arm 1, the right, holds the knife; a stab asked of arm 0 becomes a jab.
  const kind = wanted === 'stab' && s === 0 ? 'jab' : wanted;
  // From 0 up the blow runs, in seconds; -1 means the arm is idle.
  F.pt[s] = 0;
  F.pk[s] = kind;
  F.hit[s] = false;
  if (foe) F.aim[s] = part >= 0 ? part : partOf(foe, drawTarget(kind));
  STATS.punches++;
  const { brain } = h;
  brain.stamina = Math.max(0, brain.stamina - (kind === 'cross' ? 0.035 : 0.022));
  if (foe) incoming(foe, h);
}

/**
 * A stab goes to the neck in 15 % of cases, the chest in 45 % and the spine in 40 %; a punch to
 * the head in 55 %, the chest in 33 % and the spine in 12 %.
 */
function drawTarget(kind: PunchKind): Particle {
  const r = Math.random();
  if (kind === 'stab') return r < 0.15 ? P.NECK : r < 0.6 ? P.CHEST : P.SPINE;
  return r < 0.55 ? P.HEAD : r < 0.88 ? P.CHEST : P.SPINE;
}

/** Who sees a blow coming may lean back, step aside or raise the guard. */
export function incoming(v: Foe, by: Creature): void {
  if (isPlayer(v)) return;
  const { fx: F, loco, brain } = v;
  if (!F || F.out || v.def.kind !== 'human' || !loco || loco.mode !== 'stand') return;
  if (F.act === 'dodge' || F.act === 'in') return;
  const [i, j] = [3 * v.def.ROOT, 3 * by.def.ROOT];
  const to = Math.atan2(by.rag.x[j] - v.rag.x[i], by.rag.x[j + 2] - v.rag.x[i + 2]);
  // More than 1.2 rad, about 69 degrees, off his heading he doesn't see it coming.
  if (Math.abs(wrapPi(to - loco.heading)) > 1.2) return;
  const fresh = 0.5 + 0.5 * Math.min(1, 2 * (brain?.stamina ?? 1));
  // One draw decides between both: with a skill of 0.5 and at least half his stamina, 16 % dodge,
  // a further 21 % raise the guard and the rest do nothing.
  const dodges = 0.32 * F.skill * fresh;
  const r = Math.random();
  if (r < dodges) {
    STATS.dodges++;
    F.act = 'dodge';
    F.actT = 0.28;
    F.dodgeDir = chance(0.4) ? 0 : either(1, -1);
  } else if (r < dodges + 0.42 * F.skill * fresh) F.guardT = 0.55;
}

const aim = new Vector3();
const way = new Vector3();

const DOWNWARD = 1.6; // x the time of a blow at who lies there: the way is longer

/** Once a frame: both arms out and back, and what they meet. */
export function tickPunches(h: Human, F: Fighter, dt: number, foe: Foe | null): void {
  const { loco, rag } = h;
  for (const s of [0, 1] as const) {
    if (F.pt[s] < 0) {
      loco.punch[s] = 0;
      continue;
    }
    F.pt[s] += dt;
    const kind = PUNCH[F.pk[s]];
    // The share of the blow that is over. A jab takes 0.3 s, or 0.48 s at somebody low.
    const u = F.pt[s] / (foe && isLow(foe) ? DOWNWARD * kind.dur : kind.dur);
    if (u >= 1 || !(foe || F.air)) {
      F.pt[s] = -1;
      loco.punch[s] = 0;
      continue;
    }
    // Out during the first 40 %, held until 55 %, then back. For a jab that is 0.12 s out and
    // 0.045 s held.
    loco.punch[s] = u < 0.4 ? smooth(u / 0.4) : u < 0.55 ? 1 : 1 - smooth((u - 0.55) / 0.45);
    if (!foe) {
      if (F.air) loco.armTarget[s].copy(F.air);
      loco.leanF += 0.06 * loco.punch[s];
      continue;
    }
    // Read anew in each frame, so the fist follows a foe who moves.
    aim.fromArray(foe.rag.x, 3 * F.aim[s]);
    way
      .fromArray(rag.x, 3 * (P.SHO_L + s))
      .sub(aim)
      .negate()
      .normalize();
    loco.armTarget[s].copy(aim).addScaledVector(way, 0.08); // through the surface, not up to it
    // The body goes less into jabs and blows of the leading arm than into a stab or a blow of the
    // other arm.
    loco.leanF += (F.pk[s] !== 'stab' && (s === F.lead || F.pk[s] === 'jab') ? 0.04 : 0.1) * loco.punch[s];
    // The window for a hit is wider than the time at full stretch, so a fist can land on its way
    // out or early on its way back. A lost hand or wrist hits nothing, and a blow that has landed
    // isn't tested again.
    if (F.hit[s] || u < 0.28 || u > 0.62 || rag.detached[P.HAND_L + s] || rag.detached[P.WRI_L + s]) continue;
    // True also when something stopped the knife, so that one stab isn't tried again in the next
    // frame.
    if (F.pk[s] === 'stab') F.hit[s] = knifeContact(h, foe, F.aim[s]);
    else contact(h, F, s, foe, kind);
  }
}

const fist = new Vector3();
const REACH = 0.085; // m from a body's surface
const CATCHES = 0.02; // m that arms meet a fist earlier

/**
 * The fist is the middle between wrist and hand. Nearest surface within REACH wins; if there is
 * none, the blow stays open and the next frame tries again.
 */
function contact(h: Human, F: Fighter, s: 0 | 1, foe: Foe, kind: Punch): void {
  const { x } = h.rag;
  fist
    .fromArray(x, 3 * (P.WRI_L + s))
    .add(aim.fromArray(x, 3 * (P.HAND_L + s)))
    .multiplyScalar(0.5);
  if (isPlayer(foe)) {
    F.hit[s] = punchesPlayer(h, foe, fist, kind.v);
    if (F.hit[s]) STATS.hits++;
    return;
  }
  const human = foe.def.kind === 'human';
  let part: Particle = -1;
  let best = REACH;
  // `sooner` shortens the distance, which favours the part in the comparison.
  const meet = (i: Particle, sooner: number): void => {
    if (foe.rag.detached[i]) return;
    const d = aim.fromArray(foe.rag.x, 3 * i).distanceTo(fist) - foe.def.RADIUS[i] - sooner;
    if (d >= best) return;
    best = d;
    part = i;
  };
  for (const i of partsOf(foe, BODY_PARTS)) meet(i, 0);
  // What the fist would strike if no arm were there. With the head at 0.05 m and a wrist at 0.06
  // m, the wrist counts as 0.04 m and catches the blow.
  const bare = part;
  if (human) for (const i of ARM_PARTS) meet(i, CATCHES);
  if (part < 0) return;
  F.hit[s] = true;
  land(h, F, s, foe, kind, part, part !== bare);
}

/**
 * What a raised guard covers.
 */
const HIGH: ReadonlySet<Particle> = new Set([P.HEAD, P.CHEST, P.NECK]);

function land(
  h: Human,
  F: Fighter,
  s: 0 | 1,
  foe: Creature,
  kind: Punch,
  struck: Particle,
  caught: boolean,
): void {
  const { game, brain, caps, phys, rag } = h;
  const D = foe.fx;
  let part = struck;
  let blocked = caught;
  // A guard stops a high blow by chance even where the fist met no arm: 60 % at a skill of 0.5.
  // The blow then lands on a wrist drawn at random.
  if (!blocked && D && D.guardT > 0 && HIGH.has(part) && chance(0.35 + 0.5 * D.skill)) {
    blocked = true;
    part = either(P.WRI_L, P.WRI_R);
  }
  const strong =
    caps.arm[s] * Math.min(1, phys.motor) * (0.6 + 0.4 * Math.min(1, 2 * brain.stamina)) * F.power;
  // At full strength a cross lands with 3.5 to 5.1 m/s and a jab with 2.4 to 3.45; a block leaves
  // 30 % of it, but 55 % of the push.
  const v = kind.v * strong * uniform(0.8, 1.15) * (blocked ? 0.3 : 1);
  const push = kind.push * strong * (blocked ? 0.55 : 1);
  if (blocked) STATS.blocked++;
  else STATS.hits++;

  aim.fromArray(foe.rag.x, 3 * part);
  way
    .fromArray(rag.x, 3 * (P.SHO_L + s))
    .sub(aim)
    .negate();
  // Flattened, so that the push goes mostly sideways even if the target lies well above or below
  // the shoulder.
  way.y *= 0.4;
  pushPart(foe, part, way.normalize(), push);
  // Weaker blows push and frighten, but do the body no harm through this call.
  if (v > 1.2) foe._applyImpact(v, part);
  foe.lastHitT = foe.time;
  foe.flinch = Math.max(foe.flinch, blocked ? 0.15 : 0.45);
  game.audio.punch(aim, Math.min(1, v / 8) * (blocked ? 0.6 : 1));
  game.onHumanHit?.(foe);
  if (foe.brain) foe.brain.fear = Math.min(1.3, (foe.brain.fear ?? 0) + (blocked ? 0.02 : 0.08));
  if (D) react(foe, D, h, v, blocked, part === P.HEAD);
}

/**
 * Takes heart and may turn the struck fighter on whoever hit him. An unblocked blow above 3.8 m/s
 * also stuns him for 0.4 s, unless he is dodging; at full strength a cross can do that, a jab
 * can't.
 */
function react(v: Creature, D: Fighter, by: Human, speed: number, blocked: boolean, head: boolean): void {
  dishearten(v, blocked ? 0.015 : 0.03 + 0.018 * speed + (head ? 0.04 : 0));
  D.lastAtk = by;
  D.lastAtkT = v.time;
  if (D.foe !== by && !D.out && chance(0.55)) D.foe = by;
  if (blocked || speed <= 3.8 || D.act === 'dodge') return;
  D.act = 'out';
  D.actT = 0.4;
  // Breaks off his own blows with both arms.
  D.pt[0] = D.pt[1] = -1;
}

export const isPunching = ({ pt }: Fighter): boolean => pt[0] >= 0 || pt[1] >= 0;
