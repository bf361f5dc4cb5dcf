// buddy-aid.ts: fighters fetch a comrade who bleeds on the ground, drag him behind cover and dress his wounds.

import { Vector3 } from 'three';
import { chestOf, groundBetween, headOf, rootOf } from '../body/creature/points';
import { regionHit } from '../body/creature/shots';
import { WOUND } from '../body/creature/wound-kind';
import type { Wound } from '../body/creature/wounds';
import { armed } from '../body/human/armed';
import type { Human } from '../body/human/human';
import { isPerson, isPlayer } from '../body/human/person';
import { isLiveZombie, offFeet } from '../body/human/states';
import type { Brain } from '../body/mind/brain';
import { findCover, losBlocked } from '../body/mind/cover';
import { P } from '../body/skeleton/particles';
import { clamp01, flat } from '../core/maths';
import { chance, uniform } from '../core/random';
import { S } from '../core/settings';
import type { Game } from '../game';
import { isGun } from '../weapons/carried/gun-table';
import { lowReady } from '../weapons/carried/holding';
import type { Fighter, Foe } from './fighter';
import { fights, foeAt, foeCount, foeEye, isEnemy, nearestEnemy, watches } from './foes';
import { bothArms, dropBlows, lookAt, onGuard, stand, turnTo } from './goals';

const AID_R = 15; // m
const LONGEST = 70; // s

/**
 * One wound being seen to; it is done when `t` reaches `dur`.
 */
interface Treatment {
  readonly wound: Wound;
  readonly strap: boolean;
  readonly dur: number; // s
  t: number;
}

/**
 * Belongs to the rescuer, as his `F.aid`, while the casualty points back to him with `_aidBy`.
 * `lastT` is the sign of life: others trust the claim and the pull only while it is fresh.
 */
export interface Aid {
  readonly v: Human;
  ph: 'go' | 'drag' | 'treat';
  t: number; // s of this stage
  lastT: number; // rescuer's time when it last went on
  thT: number; // s until it next looks for threats
  cov: { x: number; z: number } | null;
  pull: boolean;
  readonly gp: Vector3; // where the casualty's chest is pulled
  act: Treatment | null;
  stuck: number; // s since it last looked whether it gets anywhere
  readonly from: Vector3; // where it was then
}

/** Once a frame. True while it is busy with that. */
export function aidTick(h: Human, b: Brain, F: Fighter, dt: number, vmax: number): boolean {
  F.aidCD -= dt;
  // If something else kept the rescuer busy for over a second, the old rescue is void. With no
  // wait set, he may begin a new one in this same call.
  if (F.aid && h.time - F.aid.lastT > 1) endAid(h, F, 0);
  const aid = F.aid ?? begin(h, F);
  if (!aid) return false;
  aid.lastT = h.time;
  aid.t += dt;
  // Either of them may end the rescue and clear F.aid, so no stage may run after a true.
  if (isOver(h, F, aid) || interrupted(h, F, aid, dt)) return false;
  dropBlows(h);
  onGuard(h, b);
  PHASES[aid.ph](h, b, F, aid, dt, vmax);
  return true;
}

// ---- whom

function begin(h: Human, F: Fighter): Aid | null {
  if (!S.combat.buddyAid || F.aidCD > 0) return null;
  // Set before the search, so that a vain one isn't repeated in every frame.
  F.aidCD = uniform(0.5, 1.1);
  const v = pickPatient(h, F);
  if (!v || threatOn(h, F)) return null;
  // With a skill and a morale of 0.5 he dares in 75 % of tries. For the casualty he last went to
  // he needs no such luck, so a rescue that was broken off is taken up again.
  const dares = 0.55 + 0.4 * F.skill + 0.3 * (F.morale - 0.5);
  if (v !== F.aidLast && !chance(dares)) return null;
  F.aid = {
    ...{ v, ph: 'go', t: 0, lastT: h.time, thT: 0.25, cov: null, pull: false, gp: new Vector3() },
    ...{ act: null, stuck: 0, from: h.loco.root.clone() },
  };
  F.aidLast = v;
  v._aidBy = h;
  return F.aid;
}

function pickPatient(h: Human, F: Fighter): Human | null {
  let nearest: Human | null = null;
  let best = AID_R;
  for (const c of h.game.creatures) {
    if (c === h || c.team !== h.team || !isPerson(c) || !needsAid(c) || isHelped(c, h)) continue;
    // The last one counts as 5 m nearer: at 12 m he beats another at 8 m, and he is still found at
    // almost 20 m.
    const d = groundBetween(h, c) - (c === F.aidLast ? 5 : 0);
    if (d >= best) continue;
    best = d;
    nearest = c;
  }
  return nearest;
}

/** By another than h. */
function isHelped(v: Human, h: Human): boolean {
  // A claim left over in `_aidBy` doesn't block others: the rescuer must still have this casualty
  // and have gone on within the last 0.5 s of his own clock.
  const by = v._aidBy;
  const aid = by && by !== h ? by.fx?.aid : null;
  return !!aid && aid.v === v && by !== null && by !== undefined && by.time - aid.lastT < 0.5;
}

/**
 * He must be down or barely conscious, and have a wound worth the work; whoever has a `medic` is
 * left alone.
 */
function needsAid(v: Human): boolean {
  if (v.phys.dead || isLiveZombie(v) || v.medic) return false;
  return (offFeet(v) || v.phys.conscious < 0.5) && v.wounds.some((w) => needsCare(v, w));
}

const isOpen = (w: Wound): boolean => !w.detached && !w.dressed && !w.tq && !w.mouth;

/**
 * A stump needs care even if it hardly bleeds.
 */
function needsCare(v: Human, w: Wound): boolean {
  return isOpen(w) && (outflow(v, w) > 0.03 || w.kind === WOUND.STUMP || w.rate > 0.02);
}

/**
 * Sums the outer injuries of this wound, less what clot and dressing hold back: a bleed of 0.2,
 * half clotted and undressed, counts 0.1.
 */
function outflow({ phys }: Human, w: Wound): number {
  let sum = 0;
  for (const { wound, internal, bleed, clot, dress } of phys.injuries) {
    if (wound === w && !internal) sum += bleed * (1 - clot) * (1 - dress);
  }
  return sum;
}

// ---- when not

function threatOn(h: Human, F: Fighter): Foe | null {
  // Whoever was hit just now is under threat without any test of distance or view: from the last
  // attacker if he is known and still fights, else from the nearest enemy.
  if (h.time - h.lastHitT < 0.6) {
    const by = h.time - F.lastAtkT < 1 ? F.lastAtk : null;
    const enemy = by && fights(by) ? by : nearestEnemy(h);
    if (enemy) return enemy;
  }
  const { game } = h;
  for (let i = 0; i < foeCount(game); i++) {
    const o = foeAt(game, i);
    // Before a rescue F.aid is null, so starting one takes a calmer scene than going on with it.
    if (threatens(o, h, F.aid !== null)) return o;
  }
  return null;
}

/** Who is on his way lets nobody stop him who is farther than a few steps off: else no rescue in a gunfight ends. */
function threatens(o: Foe, h: Human, onWay: boolean): boolean {
  if (o === h || !isEnemy(h, o) || !fights(o)) return false;
  const d = groundBetween(h, o);
  if (onWay) return d < 6 && watches(o, h);
  // Farther off than 6 m, before he sets out, only somebody with a gun who has picked him as his
  // foe holds him back.
  const aims = !isPlayer(o) && o.fx?.foe === h && armed(o) && isGun(o.wpn?.kind ?? '');
  return d < 28 && (d < 6 || aims) && watches(o, h);
}

function interrupted(h: Human, F: Fighter, aid: Aid, dt: number): boolean {
  aid.thT -= dt;
  if (aid.thT > 0) return false;
  // Threats are looked for four times a second, not in every frame.
  aid.thT = 0.25;
  const threat = threatOn(h, F);
  if (!threat) return false;
  F.foe = threat;
  F.scanT = 0.8;
  F.act = 'circle';
  // He can strike back within 0.4 s. F.aidLast stays, so he may return to the same casualty after
  // the wait.
  F.cd = Math.min(0.4, F.cd);
  endAid(h, F, uniform(2, 4));
  return true;
}

function isOver(h: Human, F: Fighter, { v, t }: Aid): boolean {
  // A casualty may have left the game; nothing about him is asked then.
  const gone = !h.game.creatures.includes(v);
  const needs = !gone && needsAid(v);
  // `t` starts again with the drag and once more with the grip, so the limit is not one for the
  // whole rescue.
  if (S.combat.buddyAid && needs && t <= LONGEST) return false;
  // He no longer needs help and lives. Only if something was dressed or strapped does he get the
  // benefits of care.
  if (!gone && !needs && !v.phys.dead) {
    F.aidLast = null;
    if (v.wounds.some((w) => w.dressed || w.tq)) patchedUp(v);
  }
  endAid(h, F, 6);
  return true;
}

function endAid(h: Human, F: Fighter, wait: number): void {
  // Gives up the claim only if it is still his own; another rescuer may have taken over.
  if (F.aid?.v._aidBy === h) F.aid.v._aidBy = null;
  F.aid = null;
  F.aidCD = wait;
}

/** He may fight on. */
function patchedUp(v: Human): void {
  // The drugs are given once per casualty, however often he is patched up.
  if (!v._buddyMeds) {
    v._buddyMeds = true;
    v.phys.giveAnalgesic();
    v.phys.giveTXA();
  }
  const { fx, brain } = v;
  if (fx) {
    fx.out = null;
    fx.outT = 0;
    fx.morale = Math.max(fx.morale, 0.85 * fx.morale0);
  }
  brain.fear = Math.min(brain.fear, 0.25);
  if ('attempts' in brain) brain.attempts = 0;
  if (v.state === 'crawl') v.setState('fallen'); // which decides whether he can stand
}

// ---- the stages

const chest = new Vector3();
const at = new Vector3();
const eye = new Vector3();
const u = new Vector3();

function carryGun(h: Human, toward: Vector3 | null): boolean {
  if (lowReady(h, toward)) return true;
  bothArms(h, 'swing');
  return false;
}

type Phase = (h: Human, b: Brain, F: Fighter, aid: Aid, dt: number, vmax: number) => void;

const PHASES: Record<Aid['ph'], Phase> = {
  go(h, b, _F, aid, _dt, vmax) {
    const { loco } = h;
    chestOf(aid.v, chest);
    loco.crouch = Math.max(0.25, loco.crouch);
    carryGun(h, chest);
    // Until he is within 0.9 m of the chest he runs there; then the next stage is chosen.
    if (flat(chest.x - loco.root.x, chest.z - loco.root.z) > 0.9) {
      b._steer(at.copy(chest).setY(0), vmax, 0.8);
      return;
    }
    // Treats on the spot unless there is cover worth the way.
    aid.ph = 'treat';
    aid.cov = coverFor(h, b, aid.v);
    if (!aid.cov) return;
    aid.ph = 'drag';
    aid.t = aid.stuck = 0;
    aid.pull = false;
    aid.from.copy(loco.root);
  },
  drag,
  treat,
};

/** Where an enemy doesn't see him, if one does here. */
function coverFor(h: Human, b: Brain, v: Human): Aid['cov'] {
  const enemy = nearestEnemy(h);
  if (!enemy) return null;
  foeEye(enemy, eye);
  chestOf(v, chest);
  // The enemy can't see him where he lies, so moving him gains nothing.
  if (losBlocked(h.game, eye.x, eye.y, eye.z, chest.x, chest.y, chest.z)) return null;
  const cov = findCover(h, eye, { maxR: 10, free: (x, z) => !b._inCar(x, z) });
  // A place within 0.8 m is too near to be worth a drag.
  return cov && flat(cov.x - chest.x, cov.z - chest.z) > 0.8 ? { x: cov.x, z: cov.z } : null;
}

const TAKES_HOLD = 0.25; // s
const DONE = 0.6; // m from the cover

function drag(h: Human, b: Brain, _F: Fighter, aid: Aid, dt: number, vmax: number): void {
  const { loco, want } = h;
  const { root } = loco;
  const { v, cov } = aid;
  if (!cov) {
    startTreating(aid);
    return;
  }
  chestOf(v, chest);
  u.set(cov.x - chest.x, 0, cov.z - chest.z);
  const left = u.length();
  // A chest exactly at the cover has a distance of 0; dividing by 1 then leaves a zero vector
  // instead of NaN.
  u.divideScalar(left || 1);
  v._aidHold = v.time;
  // The rescuer's place is on the side towards the cover, 0.6 m from the chest, so that he goes
  // backwards and pulls.
  at.copy(chest).addScaledVector(u, 0.6).setY(0);
  if (!aid.pull && flat(at.x - root.x, at.z - root.z) > 0.35) {
    b._steer(at, Math.min(vmax, 3), 0.25);
    loco.crouch = Math.max(0.3, loco.crouch);
    carryGun(h, chest);
    return;
  }
  if (!aid.pull) {
    aid.pull = true;
    // From here `t` counts the time since he took hold; TAKES_HOLD and the limit of 14 s are
    // measured by it.
    aid.t = 0;
  }
  turnTo(h, chest);
  loco.crouch = Math.max(0.42, loco.crouch);
  loco.leanF -= 0.08;
  const { heading } = loco;
  // In front of him and 0.55 m above his root. It moves with him, and applyDrags pulls the chest
  // towards it.
  aid.gp.set(root.x + 0.45 * Math.sin(heading), root.y + 0.55, root.z + 0.45 * Math.cos(heading));
  clutch(h, chest, 0.05);
  const enemy = nearestEnemy(h);
  if (enemy) lookAt(h, headOf(enemy, eye));
  stand(h);
  if (aid.t < TAKES_HOLD) return;
  // At the cover, too long under way or stuck: whatever ends the drag, he treats the casualty
  // where he now lies.
  if (left < DONE || aid.t > 14 || isStuck(h, aid, dt)) {
    startTreating(aid);
    return;
  }
  if (b._obstacle(root.x, root.z, u.x, u.z, 0.5) < 0.5) {
    startTreating(aid);
    return;
  }
  // 1.7 m/s from a stamina of 0.3 upwards, falling to 0.68 m/s at none.
  want.copy(u).multiplyScalar(1.7 * Math.min(1, 2 * b.stamina + 0.4));
  b.stamina = Math.max(0, b.stamina - 0.02 * dt);
}

function startTreating(aid: Aid): void {
  aid.ph = 'treat';
  aid.pull = false;
}

/**
 * Looks once every 2 s whether he got at least 0.25 m farther since the last look.
 */
function isStuck({ loco: { root } }: Human, aid: Aid, dt: number): boolean {
  aid.stuck += dt;
  if (aid.stuck < 2) return false;
  aid.stuck = 0;
  const moved = flat(root.x - aid.from.x, root.z - aid.from.z);
  aid.from.copy(root);
  return moved < 0.25;
}

const DOWNWARD = new Vector3(0, 1, 0);

/** With both hands, or with the left while the right holds a gun. */
function clutch(h: Human, p: Vector3, above: number): void {
  const { loco } = h;
  const enemy = nearestEnemy(h);
  // Overwrites `eye`, so `p` must not be that vector.
  const gun = lowReady(h, enemy && rootOf(enemy, eye));
  for (const s of gun ? ([0] as const) : ([0, 1] as const)) {
    loco.armMode[s] = 'clutch';
    loco.armTarget[s].copy(p);
    loco.armTarget[s].y += s === 0 ? above : above - 0.02;
    loco.armNormal[s].copy(DOWNWARD);
  }
}

const wound = new Vector3();

function treat(h: Human, b: Brain, F: Fighter, aid: Aid, dt: number, vmax: number): void {
  const { loco } = h;
  const { root } = loco;
  const { v } = aid;
  v._aidHold = v.time;
  // Fills `at` and `chest`, which the lines below rely on.
  kneelingPlace(h, v);
  if (flat(at.x - root.x, at.z - root.z) > 0.65) {
    carryGun(h, chest);
    b._steer(at, Math.min(vmax, 3), 0.2);
    loco.crouch = Math.max(0.3, loco.crouch);
    return;
  }
  stand(h);
  // Chooses anew when the last one is finished or the wound was closed by somebody else meanwhile.
  if (!aid.act || !isOpen(aid.act.wound)) aid.act = nextTreatment(v);
  const { act } = aid;
  // Nothing is left to dress, so the casualty is released as cared for.
  if (!act) {
    F.aidLast = null;
    patchedUp(v);
    endAid(h, F, 6);
    return;
  }
  wound.copy(v.woundWorld(act.wound, wound));
  turnTo(h, wound);
  // How far down he must go: 0 for a wound 1.05 m or more above his root, 0.5 at 0.75 m, and 1
  // from 0.45 m down.
  const k = clamp01((1.05 - (wound.y - root.y)) / 0.6);
  loco.crouch = Math.max(k, loco.crouch);
  loco.leanF += 0.08 + 0.17 * k;
  clutch(h, wound, 0.03);
  // He looks up for about a quarter of the time, some 1.2 s in every 4.8 s; the id shifts the
  // rhythm, so that rescuers don't all do it together.
  const enemy = Math.sin(1.3 * h.time + h.id) > 0.7 ? nearestEnemy(h) : null;
  lookAt(h, enemy ? headOf(enemy, eye) : wound);
  // Counts only while he is in place; if he has to step closer again, the time already spent is
  // kept.
  act.t += dt;
  if (act.t < act.dur) return;
  if (act.strap) h.game.firstAid.tourniquet(v, act.wound);
  else h.game.firstAid.dress(v, act.wound);
  aid.act = null;
}

/** Beside the chest, away from the nearest enemy. Writes `at` and `chest`. */
function kneelingPlace(h: Human, v: Human): void {
  chestOf(v, chest);
  u.subVectors(headOf(v, at), rootOf(v, eye)).setY(0).normalize();
  // The level line from root to head, turned by 90 degrees: it points to one side of the body.
  u.set(-u.z, 0, u.x);
  const enemy = nearestEnemy(h);
  // Without an enemy the vector runs from the rescuer to the chest, so the turn below picks the
  // side on which he already is.
  const other = enemy ? rootOf(enemy, eye).sub(chest) : eye.subVectors(chest, h.loco.root);
  if (u.dot(other) > 0) u.negate();
  at.copy(chest).addScaledVector(u, 0.55).setY(0);
}

const LIMBS: ReadonlySet<string> = new Set(['armL', 'armR', 'legL', 'legR']);

/** An artery of a limb first, then what bleeds most. */
function nextTreatment(v: Human): Treatment | null {
  // The filter makes a new array, so the sort leaves the order of v.wounds alone.
  const open = v.wounds.filter((w) => needsCare(v, w)).sort((a, b) => outflow(v, b) - outflow(v, a));
  // The worst-bleeding wound with an undressed artery in an arm or leg; elsewhere a strap is not
  // considered and the wound is dressed.
  const strapped = open.find((w) => {
    const arterial = v.phys.injuries.some((i) => i.wound === w && i.type === 'artery' && i.dress < 1);
    return arterial && LIMBS.has(regionHit(v, w.bone));
  });
  if (strapped) return { wound: strapped, strap: true, dur: 2.5, t: 0 };
  return open[0] ? { wound: open[0], strap: false, dur: 1.8, t: 0 } : null;
}

// ---- the pull, once per physics substep

export function applyDrags({ creatures, drag: tool }: Game): void {
  for (const c of creatures) {
    const aid = c.fx?.aid;
    // Runs apart from aidTick and reads only what that left in the Aid, so the grip must be set
    // and have held for 0.25 s.
    if (aid?.ph !== 'drag' || !aid.pull || aid.t < TAKES_HOLD) continue;
    const { v, gp } = aid;
    const stands = isPerson(c) && c.loco.mode === 'stand';
    // No pull by a rescuer who has fallen or hasn't gone on for 0.15 s, nor against the drag tool
    // when that holds the same casualty.
    if (!stands || c.time - aid.lastT > 0.15 || tool?.grab?.h === v) continue;
    // Woken first, since a body at rest would not follow the grip.
    v.rag.wake();
    v.rag.setGrab(P.CHEST, gp.x, gp.y, gp.z);
  }
}
