// blades.ts: what a knife and a bat do in somebody's hands.

import { Vector3 } from 'three';
import { KIND } from '../body/anatomy/structures';
import { armorBlade } from '../body/armor/protection';
import type { Creature } from '../body/creature/creature';
import { rootOf } from '../body/creature/points';
import { traceShot } from '../body/health/ballistics';
import { armed } from '../body/human/armed';
import type { Human } from '../body/human/human';
import { isPlayer } from '../body/human/person';
import type { Particle } from '../body/shape/body-def';
import { P } from '../body/skeleton/particles';
import { chance, uniform } from '../core/random';
import { ASTATS, type NpcWeapon } from '../weapons/carried/record';
import { pushPart } from '../weapons/melee/push';
import type { Foe } from './fighter';
import { clubsPlayer, stabsPlayer } from './player-blows';
import { dishearten, partsOf } from './targets';

const KNIFE_PARTS = [
  ...[P.HEAD, P.NECK, P.CHEST, P.SPINE, P.PELVIS, P.SHO_L, P.SHO_R],
  ...[P.ELB_L, P.ELB_R, P.WRI_L, P.WRI_R],
];
const BAT_PARTS = [...KNIFE_PARTS, P.HUM_L, P.HUM_R, P.FA_L, P.FA_R];

const v = new Vector3();

interface Met {
  i: Particle;
  d: number; // m to its surface
}

/**
 * The distance runs to the part's surface, so it is negative for a point inside. Only what is
 * nearer than `within` counts, and detached parts are passed over; null when nothing is that near.
 */
function nearestPart(foe: Creature, parts: readonly Particle[], p: Vector3, within: number): Met | null {
  let met: Met | null = null;
  for (const i of partsOf(foe, parts)) {
    if (foe.rag.detached[i]) continue;
    const d = v.fromArray(foe.rag.x, 3 * i).distanceTo(p) - foe.def.RADIUS[i];
    if (d < (met?.d ?? within)) met = { i, d };
  }
  return met;
}

// ---- the knife

const DEEP = 13; // cm of soft tissue
const STOPS = 999; // cm that bone costs: all
const FAR = 0.6; // m of the way that counts
const BEHIND = 2.5; // m: the trace must find its way out of the body

/**
 * Scratch vectors, overwritten by the next stab.
 */
const tip = new Vector3();
const hand = new Vector3();
const d = new Vector3();
const axis = new Vector3();
const spray = new Vector3();

/**
 * The tip lies 0.16 m along the weapon's own -z. Without a mesh `out` comes back as it was.
 */
function knifeTip({ wpn }: Human, out: Vector3): Vector3 {
  if (!wpn?.mesh) return out;
  return out.set(0, 0, -0.16).applyQuaternion(wpn.mesh.quaternion).add(wpn.mesh.position);
}

/** True when the stab is spent: it hit, or was stopped. `aim`: of the foe. */
export function knifeContact(h: Human, foe: Foe, aim: Particle): boolean {
  if (h.wpn?.kind !== 'knife' || !armed(h)) return false;
  const { game, rag } = h;
  knifeTip(h, tip);
  if (isPlayer(foe)) return stabsPlayer(h, foe, tip);
  const met = nearestPart(foe, KNIFE_PARTS, tip, 0.05);
  if (!met) return false;
  hand
    .fromArray(rag.x, 3 * P.WRI_R)
    .add(v.fromArray(rag.x, 3 * P.HAND_R))
    .multiplyScalar(0.5);
  // An arm in the way takes the stab: on a human the blade then goes for the elbow or wrist it met
  // instead of `aim`.
  const arm = met.i === P.ELB_L || met.i === P.ELB_R || met.i === P.WRI_L || met.i === P.WRI_R;
  const to = foe.def.kind === 'human' && arm ? met.i : aim;
  d.fromArray(foe.rag.x, 3 * to)
    .sub(hand)
    .normalize();
  // The trace starts 0.25 m behind the tip, so that a tip already inside the body still finds its
  // way in. FAR counts from there: an entry up to 0.35 m beyond the tip is a hit.
  const o = tip.clone().addScaledVector(d, -0.25);
  const res = traceShot(foe, o.x, o.y, o.z, d.x, d.y, d.z, FAR + BEHIND, DEEP, STOPS);
  if (!res || res.t0 > FAR) {
    game.audio.flesh(true, false, tip);
    return true;
  }
  // The stab is spent here too, but leaves no wound, and it rings like metal.
  if (foe.invuln || armorBlade(foe, res, o, d, true)) {
    game.audio.impact('metal', tip);
    return true;
  }
  const tilt = uniform(-0.25, 0.25);
  // A level vector square to the stab, as long as `tilt`, gets a height of 1: the axis leans at
  // most about 14 degrees from upright. For a stab straight down the level part is zero and the
  // axis is upright.
  axis.set(-d.z, 0, d.x).normalize().multiplyScalar(tilt).setY(1).normalize();
  // A copy, because the next stab writes over `d`.
  const dir = d.clone();
  const halfLen = uniform(0.011, 0.014);
  const { fx } = foe.applyBlade([{ res, o, d: dir }], {
    axis,
    halfLen,
    gape: 0.0022,
    J: 4.5,
    dir,
    stab: true,
  });
  const bone = !res.exited && res.hits.some(({ s }) => s.kind === KIND.BONE || s.kind === KIND.SHELL);
  game.audio.flesh(true, bone, tip);
  // Out along the entry normal, bent back against the stab.
  spray.copy(fx.entryN).multiplyScalar(0.6).addScaledVector(d, -0.4).normalize();
  game.blood.spray(fx.entry, spray, 6, 0.6, 2, 0.5, 0.0012, 0.004, -1);
  ASTATS.stabHits++;
  game.onHumanHit(foe, fx);
  foe.brain?.onHit(hand, false, h);
  dishearten(foe, 0.12);
  return true;
}

// ---- the bat

const SWING = 0.85; // s
const SWEET = 0.62; // m from the knob
/**
 * With a swing of 0.85 s, from about 0.28 s to 0.56 s.
 */
const STRIKES = [0.33, 0.66] as const; // of the swing
const ALONG = [0.35, 0.5, 0.65, 0.8]; // m from the knob

const now = new Vector3();
const push = new Vector3();

const alongBat = ({ mesh }: NpcWeapon, m: number, out: Vector3): Vector3 =>
  mesh ? out.set(0, m, 0).applyQuaternion(mesh.quaternion).add(mesh.position) : out;

/** `down`: at somebody who lies there. */
export function startSwing({ wpn: W, brain, loco }: Human, down = false): void {
  if (!W) return;
  loco.swingDown = down;
  W.swing = 0;
  W.hitDone = false;
  // The first tick measures the bat's speed from here; an old place would give a false one.
  alongBat(W, SWEET, W.prevTip);
  ASTATS.swings++;
  brain.stamina = Math.max(0, brain.stamina - 0.05);
}

/** Once a frame. True while the bat is swung. */
export function tickSwing(h: Human, dt: number, foe: Foe | null): boolean {
  const { wpn: W, loco, game } = h;
  // Below 0 no swing is on; loco.swing follows, for the body's pose.
  if (!W || W.swing < 0) {
    loco.swing = -1;
    return false;
  }
  const before = W.swing;
  W.swing += dt / SWING;
  if (W.swing >= 1) {
    W.swing = loco.swing = -1;
    return false;
  }
  alongBat(W, SWEET, now);
  // Once a swing, in the frame that passes 0.3, just before the bat can hit.
  if (before < 0.3 && W.swing >= 0.3) game.audio.swing('bat', now);
  loco.swing = W.swing;
  // The velocity of the sweet spot in m/s, which both kinds of contact use as the direction of the
  // push. The lower bound on dt keeps a frame of no length from dividing by zero.
  push.subVectors(now, W.prevTip).divideScalar(Math.max(0.001, dt));
  W.prevTip.copy(now);
  // One swing hits once at most, and only within STRIKES.
  if (!foe || W.hitDone || W.swing < STRIKES[0] || W.swing > STRIKES[1]) return true;
  if (!isPlayer(foe)) batContact(h, W, foe);
  else if (clubsPlayer(h, foe, now, push)) bounce(W);
  return true;
}

/**
 * Ends the contact and skips ahead in the swing: a hit at 0.4 jumps to 0.62 and saves about 0.19
 * s. A later hit is never set back.
 */
function bounce(W: NpcWeapon): void {
  W.hitDone = true;
  W.swing = Math.max(W.swing, 0.62);
}

function batContact(h: Human, W: NpcWeapon, foe: Creature): void {
  let met: Met | null = null;
  let along = 0;
  for (const m of ALONG) {
    // Each point along the bat must beat the distance of the best so far, so the nearest contact
    // wins, whichever point made it. The first has to come within 0.1 m.
    const there = nearestPart(foe, BAT_PARTS, alongBat(W, m, now), met?.d ?? 0.1);
    if (!there) continue;
    met = there;
    along = m;
  }
  if (!met) return;
  bounce(W);
  ASTATS.batHits++;
  const { caps, phys, brain, game, fx: F, loco } = h;
  // 0.6 when exhausted, 1 from a stamina of 0.5 upwards.
  const tired = 0.6 + 0.4 * Math.min(1, 2 * brain.stamina);
  const str = caps.arm[1] * Math.min(1, phys.motor) * tired * (F?.power ?? 1);
  // The farther out on the bat, the harder: a factor of 0.76 at 0.35 m and 1.03 at 0.8 m.
  const speed = uniform(8.5, 12) * str * (0.55 + 0.6 * along);
  // The search left `now` at the last point it tried, so it is set anew to the one that hit.
  alongBat(W, along, now);
  // A bat that hardly moves gives no direction, so the push goes from the striker towards the foe.
  if (push.length() < 0.5) rootOf(foe, push).sub(loco.root).setY(0);
  pushPart(foe, met.i, push.setY(0).normalize(), 100 * str);
  foe._applyImpact(speed, met.i);
  foe.lastHitT = foe.time;
  foe.flinch = Math.max(foe.flinch, 0.6);
  game.audio.bat(now, true, speed > 10.5 && chance(0.5));
  game.onHumanHit(foe);
  // The blow is reported as coming from the striker's place, 1.4 m up; `now` is free for that once
  // the sound has been played.
  foe.brain?.onHit(now.copy(loco.root).setY(1.4), false, h);
  dishearten(foe, 0.1 + 0.015 * speed);
}
