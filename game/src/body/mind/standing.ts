// standing.ts: a person on its feet: whether they still carry it, how fast it can go, who else may decide for it, and
// what fear makes of its state. What each state then does is in states.ts.

import { Vector3 } from 'three';
import { clamp01, flat, setXYZ } from '../../core/maths';
import { chance, uniform } from '../../core/random';
import { S } from '../../core/settings';
import { groundTo } from '../creature/points';
import { lameness } from '../human/capabilities';
import type { Human } from '../human/human';
import type { HumanState } from '../human/states';
import { LONG, P } from '../skeleton/particles';
import type { Brain } from './brain';
import { fightsOf, inTeamFight } from './fights';
import { possessStand } from './possession';
import { overlays, playState } from './states';

export function standing(b: Brain, dt: number): void {
  const { h } = b;
  const pos = h.loco.root;
  checkLegs(b, dt);
  sway(b, dt);
  if (losesBalance(b, dt)) return;
  const vmax = topSpeed(b);
  if (h.possessed) {
    possessStand(b, h.possessed, dt, vmax);
    return;
  }
  const dThreat = flat(pos.x - b.threat.x, pos.z - b.threat.z);
  if (drivenByOthers(b, dt, pos, vmax)) return;
  const aimed = answerAim(b, dt);
  lookForWall(b, pos);
  heedFear(b, dThreat);
  if (!playState(b, dt, pos, dThreat, vmax, aimed)) overlays(b, dt, pos);
}

// ---- legs

export function checkLegs(b: Brain, dt: number): void {
  const { h } = b;
  const { loco } = h;
  const { legSup } = h.caps;
  for (let s = 0; s < 2; s++) loco.limp[s] = lameness(legSup[s]);
  for (let s = 0; s < 2; s++) {
    if (!canHop(h, s)) continue;
    loco.hop = s;
    loco.limp[s] = 0;
  }
  b.hopT = loco.hop >= 0 && b._wished ? b.hopT + dt : Math.max(0, b.hopT - dt / 2);
}

/** On the other leg. A broken thigh or pelvis hurts too much, and a stump has no balance. */
function canHop({ caps, rag, phys }: Human, s: number): boolean {
  const { legSup } = caps;
  const whole =
    !rag.fractured[LONG.FEMUR_L + s] && !rag.severed[LONG.FEMUR_L + s] && !rag.severed[LONG.TIBIA_L + s];
  return legSup[s] < 0.15 && legSup[1 - s] > 0.55 && whole && phys.pelvisIntact;
}

function sway(b: Brain, dt: number): void {
  const { loco, phys } = b.h;
  if (b.blindT > 0) b.blindT -= dt;
  const pale = 3.2 * Math.max(0, 0.78 - phys.vf);
  const dazzled = b.blindT > 0 ? 0.7 : 0;
  loco.stagger = clamp01(
    pale + 1.6 * (1 - phys.conscious) + 1.2 * phys.concuss + 0.9 * phys.ataxia + dazzled,
  );
  loco.stagger = Math.max(loco.stagger, b.h._abDizzy ?? 0);
  if (b.rushT <= 0) return;
  b.rushT -= dt; // got up too fast
  const r = clamp01(b.rushT / 0.8);
  loco.stagger = Math.max(loco.stagger, 0.45 * r);
  loco.leanF += 0.14 * r;
}

// ---- balance

export const FALLING_FOR = 0.12; // s out of balance before the body gives in
export const WEIGHT = 0.42; // share that the legs must carry
export const THROWN = 1.25; // m/s of a push that nobody stands
export const STAGGERS = 2.6; // m/s that a few quick steps can still catch
const LYING = 1.25; // rad of the trunk that no step catches: he lies on something, such as a bonnet
const CAUGHT = 0.25; // s in balance that end a stagger
const LANDS = 0.5; // s in which the knees may give after a jump from a wall

/** True when the frame is spent on falling or on catching the fall. */
export function losesBalance(b: Brain, dt: number): boolean {
  const { h } = b;
  const { loco } = h;
  const size = h.def.scale ?? 1;
  const tilt = h.torsoTilt();
  const pelvisY = (h.pelvis.y - loco.root.y) / size;
  const off = h.balanceErr > S.body.balanceLimit * size;
  const job = h.medic ?? h.cop;
  const overFoe = !!h.fx && h.time - h.fx.lowAt < 0.1;
  const kneels = overFoe || (!!job && (!!job.at || (job.low ?? 0) > 0)); // or is just getting up
  const lands = h.time - h._landedT < LANDS;
  const deep = lands || b.lastCrouch > 0.66; // a crouch that the person chose

  const falls = h.support < WEIGHT || off || tilt > (deep ? 1.25 : 1) || pelvisY < (deep ? 0.26 : 0.5);
  b.fallAcc = falls && !kneels ? b.fallAcc + dt : Math.max(0, b.fallAcc - 2 * dt);
  if (loco.stepEvent >= 0 && chance(tripChance(b))) b.fallAcc = 1;

  const push = flat(loco.rPushX.v, loco.rPushZ.v);
  const reels = off || tilt > 1 || push > THROWN;
  const catchable = push < STAGGERS && pelvisY >= 0.42 && tilt < LYING;
  if (S.body.euphoria && !kneels && (reels || b.stagT > 0) && catchable) {
    if (canStep(h) && stagger(b, dt, reels, push)) return true;
  }
  if (!kneels && push > THROWN) b.fallAcc = 1;
  if (b.fallAcc <= FALLING_FOR) return false;
  fall(b);
  return true;
}

function fall(b: Brain): void {
  b.fallAcc = b.stagT = 0;
  b.h.setState('fallen');
}

/** At each footfall. */
function tripChance(b: Brain): number {
  const { loco } = b.h;
  let chance = 0.08 * Math.max(0, Math.max(loco.limp[0], loco.limp[1]) - 0.55) + 0.05 * loco.stagger;
  if (loco.hop >= 0) chance += 0.045;
  if (b.blind) chance += 0.012 + 0.03 * clamp01(flat(loco.vel.x, loco.vel.z) - 0.5);
  return b._brSide >= 0 ? 0.15 * chance : chance;
}

const canStep = ({ support, loco, caps, phys }: Human): boolean =>
  support >= WEIGHT && loco.hop < 0 && caps.legSup[0] > 0.55 && caps.legSup[1] > 0.55 && phys.conscious > 0.7;

const com = new Vector3();

/** Quick steps after the own balance. False once they have caught it. */
function stagger(b: Brain, dt: number, reels: boolean, push: number): boolean {
  const { h } = b;
  if (b.stagT <= 0) beginStagger(b, push);
  b.stagT -= dt;
  b.stagOK = reels || b.stagFail ? 0 : b.stagOK + dt;
  if (b.stagOK > CAUGHT) {
    b.stagT = 0;
    b.postStagT = 0.6;
    return false;
  }
  h.rag.comVel(com);
  if (b.stagT <= 0) {
    topple(h, push);
    fall(b);
  } else stepAfterBalance(b, push);
  return true;
}

function beginStagger(b: Brain, push: number): void {
  const { loco, caps } = b.h;
  const legs = Math.min(caps.legSup[0], caps.legSup[1]);
  const fails = 0.75 * clamp01((push - 1.3) / 1.3) + 0.5 * (1 - legs) + 0.3 * loco.stagger;
  b.stagFail = chance(fails);
  b.stagT = b.stagFail ? uniform(0.25, 0.45) : 0.5 + 0.6 * clamp01(legs * b.fitness - 0.4);
  b.stagOK = 0;
  b.stagFace = loco.heading;
}

/** Falls the way the body already moves; `com` is its velocity. */
function topple({ rag }: Human, push: number): void {
  const speed = flat(com.x, com.z);
  if (!speed) return;
  const J = (4 + 3 * Math.min(2, push)) / speed; // N s per m/s
  const step = 1 / S.sim.physicsHz;
  rag.impulse(P.CHEST, J * com.x, 0, J * com.z, step);
  rag.impulse(P.NECK, 0.5 * J * com.x, 0, 0.5 * J * com.z, step);
  rag.impulse(P.HEAD, 0.4 * J * com.x, 0, 0.4 * J * com.z, step);
}

function stepAfterBalance(b: Brain, push: number): void {
  const { h } = b;
  const { loco, rag } = h;
  const speed = Math.min(S.body.runSpeed, 1.3 + 3.5 * Math.min(1, h.balanceErr) + push);
  const dx = 2 * (rag.x[3 * P.CHEST] - loco.root.x) + 0.35 * com.x;
  const dz = 2 * (rag.x[3 * P.CHEST + 2] - loco.root.z) + 0.35 * com.z;
  const k = speed / (flat(dx, dz) || 1);
  setXYZ(h.want, dx * k, 0, dz * k);
  h.face = b.stagFace;
  h.faceLock = true; // steps backwards rather than turning
  loco.armMode[0] = loco.armMode[1] = 'balance';
  loco.stagger = Math.max(loco.stagger, 0.55);
  loco.panic = Math.max(loco.panic, 0.5);
  b.fallAcc = 0;
}

const SPENT = 0.12; // of the stamina: from there down one only walks, and gets it back

/** m/s */
function topSpeed(b: Brain): number {
  const { loco, phys } = b.h;
  const legs = loco.hop >= 0 ? 0.22 : 1 - 0.78 * Math.max(loco.limp[0], loco.limp[1]);
  const breath = b.stamina > 0.35 ? 1 : b.stamina > SPENT ? 0.55 : 0.32;
  const will = Math.min(1, phys.motor) * b.speedMul * (1 + 0.1 * phys.adrenaline);
  return S.body.runSpeed * legs * will * breath * (loco.stagger > 0.5 ? 0.55 : 1);
}

// ---- who else decides

function drivenByOthers(b: Brain, dt: number, pos: Vector3, vmax: number): boolean {
  const { h } = b;
  if (h.medic) {
    h.medic.drive(h, dt);
    return true;
  }
  if (b.blind && h.state !== 'burning' && h.state !== 'slump') {
    b._blind(dt, pos, vmax);
    return true;
  }
  const fights = fightsOf(h);
  const fighting = fights.fighting;
  if (h.cop && fighting && b.blindT <= 0.25 && h.cop.drive(h, b, dt, vmax)) return true;
  if (b.zThreat && !(h.team && fighting) && fights.zombieFight?.(h, b, dt, vmax)) return true;
  return inTeamFight(h) && !!fights.fightTick?.(h, b, dt, vmax);
}

// ---- a gun points at it

/** Whether somebody aims at it; who can, gives up. */
function answerAim(b: Brain, dt: number): boolean {
  const { h } = b;
  if (b.pokedT > 0) b.pokedT -= dt;
  const aimedAt = b._aimed(10) || b.pokedT > 0;
  if (aimedAt && h.loco.hop < 0 && b._canSurrender(h.state)) {
    b.lowSurr = h.state === 'cower';
    h.setState('surrender');
    b.notAimedT = 0;
  }
  if (h.state !== 'surrender') b.lowSurr = false;
  if (b.startleT > 0) b.startleT -= dt;
  return aimedAt;
}

const NOTICES = 1.22; // rad from where it looks

export function aimed(b: Brain, dMax: number): boolean {
  const { player } = b.h.game;
  if (player.aimTarget !== b.h || !player.ads || player.vehicle) return false;
  if (!b.seesPlayer || b.playerAng > NOTICES || toPlayer(b.h) >= dMax) return false;
  b.knowsThreat = true;
  b.threat.copy(player.position);
  return true;
}

function toPlayer(h: Human): number {
  const { x, z } = h.game.player.position;
  return groundTo(h, x, z);
}

export function canSurrender(b: Brain, st: HumanState): boolean {
  const { h, fear } = b;
  if (h.time - h.lastHitT < 6 || h.phys.conscious < 0.7 || h.burning > 1) return false;
  switch (st) {
    case 'cower':
      return fear < 1.45;
    case 'calm':
    case 'alert':
    case 'hide':
    case 'recover':
    case 'tochair':
      return fear < 1.05;
    case 'flee':
      return fear < 1.3 && toPlayer(h) < 6;
    default:
      return false;
  }
}

// ---- too weak to stand

const WALL = 4; // m, how far it goes for one

/** Once for each time it is on its feet. */
function lookForWall(b: Brain, pos: Vector3): void {
  const { h } = b;
  const { state, world } = h;
  if (b.slumpTried || h.duty || !isSpent(b)) return;
  if (state === 'slump' || state === 'surrender' || state === 'burning') return;
  b.slumpTried = true;
  const { x, y, z } = pos;
  const d = world.nearestWall(x, y + 1, z, WALL, y + 1, b.slumpP, b.slumpN, y + 0.5);
  if (d < WALL && world.lastTop > y + 1) h.setState('slump');
}

function isSpent({ h, hopT }: Brain): boolean {
  const { phys, loco } = h;
  const { stagger } = loco;
  return (
    phys.vf < 0.68 ||
    (phys.perceivedPain > 1.3 && stagger > 0.3) ||
    hopT > 7 ||
    (stagger > 0.6 && phys.conscious < 0.8)
  );
}

// ---- fear

const FLEE = 0.5;
const NEAR = 30; // m at which a threat makes people run
const REST = 14; // m at which they dare to stop

/** Later rules override earlier ones. */
function heedFear(b: Brain, dThreat: number): void {
  const { h, fear } = b;
  const st = h.state;
  const onDuty = !!h.duty && st === 'tochair';
  const unwatched = !b.seesThreat || dThreat > REST;
  let next: HumanState | null = null;

  const runs = st === 'calm' || st === 'alert' || (st === 'recover' && !unwatched) || st === 'tochair';
  if (runs && fear > FLEE && dThreat < NEAR && !onDuty) next = 'flee';
  if (st === 'tochair' && fear > 0.2 && !onDuty) {
    next = 'alert';
    b.alertT = 0.5;
  }
  if (st === 'hide' && fear > 0.45 && b.seesThreat && dThreat < 12 && h.stateT > 1.5) next = 'flee';
  if (calmsDown(b, st)) {
    next = 'calm';
    b.wary = uniform(25, 45);
    b.hasDest = false;
    b.idle = uniform(2, 5);
  }
  if (st === 'flee' && b.stamina < SPENT + 0.01 && unwatched && b.dangerT <= 0) next = 'recover';

  if (next === 'flee') b.repath = 0;
  if (next) h.setState(next);
}

function calmsDown({ calmT, dangerT }: Brain, st: HumanState): boolean {
  if (dangerT > 0) return false;
  if (st === 'hide') return calmT > 6;
  return (st === 'flee' || st === 'alert' || st === 'recover') && calmT > 3;
}
