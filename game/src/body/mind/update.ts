// update.ts: a mind's frame. What overrides all behaviour comes first: death, restraints, scripts, a hit. Then the
// person judges the threat, and one behaviour sets the goals of the body.

import { flat } from '../../core/maths';
import { uniform } from '../../core/random';
import { S } from '../../core/settings';
import { groundBetween, rootOf } from '../creature/points';
import { armed } from '../human/armed';
import { clearGoals } from '../human/goals';
import type { Human } from '../human/human';
import { type HumanState, isLiveZombie } from '../human/states';
import { driveHuman } from '../zombie/drive-human';
import { nearestZombie } from '../zombie/prey';
import type { Brain } from './brain';
import { everybodyDances } from './dance';
import { fightsOf } from './fights';
import { possessDown } from './possession';
import { FALLING_FOR, STAGGERS, THROWN, WEIGHT } from './standing';
import { PIN_FREE } from './tables';
import { heedRopes } from './tied';
import { cryInFlames } from './voice';
import { wade } from './wading';

export function update(b: Brain, dt: number): void {
  const { h } = b;
  b.lastCrouch = Math.max(h.loco.crouch, h.loco.crouchS);
  b._wished = h.want.x !== 0 || h.want.z !== 0;
  clearGoals(h);
  b._screamTick();
  if (h.zombie && !h.zombie.dead) {
    driveHuman(b, h.zombie, dt);
    return;
  }
  if (senseless(b)) return;
  b._irritTick(dt);
  if (runsAlongside(h) || wakesUp(h) || takenOver(b, dt) || sedated(b)) return;

  watchForTurned(b, dt);
  judgeThreat(b, dt);
  b._tickFear(dt);
  b._tickStamina(dt);
  if (b.dangerT > 0) b.dangerT -= dt;

  if (leavesFloodingBus(b, dt) || holdsBreath(b) || swims(b, dt) || reels(b, dt) || heldInPlace(b, dt))
    return;
  catchFire(b);
  leaveSeat(b);
  if (kneelsFree(b.h)) return;
  if (h.possessed && possessDown(b, h.possessed)) return;
  behave(b, dt);
  heedRopes(b);
}

/** Somebody whose handcuffs are gone: it gets up from its knees, once it is down on both. */
function kneelsFree(h: Human): boolean {
  if (h.state !== 'cuffkneel') return false;
  if (h.loco.mode === 'sit') h.setState('getup');
  return true;
}

type Handler = (b: Brain, dt: number) => void;

/** Everybody else is on its feet. */
const OFF_THE_FEET: Partial<Record<HumanState, Handler>> = {
  fallen: (b, dt) => b._fallen(dt),
  getup: (b, dt) => b._getup(dt),
  crawl: (b, dt) => b._crawl(dt),
  roll: (b, dt) => b._roll(dt),
  sitwall: (b, dt) => b._sitwall(dt),
  sitchair: (b, dt) => b._sitchair(dt),
};

function behave(b: Brain, dt: number): void {
  const handler = OFF_THE_FEET[b.h.state];
  if (handler) handler(b, dt);
  else b._standing(dt);
}

// ---- consciousness

const FAINTS = 0.3;
const WAKES = 0.55;

function senseless({ h }: Brain): boolean {
  if (h.phys.dead) h.setState('dead');
  else if (h.phys.conscious < FAINTS) h.setState('unconscious');
  else return false;
  return true;
}

function wakesUp(h: Human): boolean {
  if (h.state !== 'unconscious') return false;
  if (h.phys.conscious > WAKES) h.setState('fallen');
  return true;
}

function sedated(b: Brain): boolean {
  const { h } = b;
  if (h.phys.sedation <= 0 || h.medic || h.inWater) return false;
  b.fear = 0;
  b.knowsThreat = false;
  if (!LIES_OR_SITS.has(h.state)) h.setState('fallen');
  return true;
}

const LIES_OR_SITS: ReadonlySet<HumanState> = new Set(['fallen', 'sitwall', 'slump', 'sitchair']);

// ---- others who move this person

/** Holds on to a moving vehicle and runs beside it. */
function runsAlongside(h: Human): boolean {
  const { grip, loco } = h;
  if (!grip?.run || !grip.mover) return false;
  h.want.set(grip.mover.vel.x, 0, grip.mover.vel.z);
  loco.panic = 1;
  loco.leanF = 0.25;
  loco.stagger = 0.6;
  loco.armMode[0] = loco.armMode[1] = 'balance';
  return true;
}

function takenOver(b: Brain, dt: number): boolean {
  const { h } = b;
  if (h.puppet) {
    b._puppet(dt);
    return true;
  }
  if (h.cuffed || h.cuffing) {
    b._cuffed(dt);
    return true;
  }
  // Nobody writes scripts for falls and get-ups, and who is led by the player follows none.
  if (h.state !== 'fallen' && h.state !== 'getup' && !h.possessed) {
    if (S.debug.eDance && everybodyDances(b, dt)) return true;
    if (h.script?.(b, dt)) return true;
  }
  return !!h.couple && !!h.game.funfx?.coupleTick(h);
}

/** A body that is pinned without a mind stands while it is left alone, and stays down for good. */
export function puppet(b: Brain, dt: number): void {
  const { h } = b;
  b.fear = 0;
  b.knowsThreat = false;
  b.attempts = 0;
  if (!stands(h)) {
    h.setState('fallen');
    return;
  }
  b.fallAcc = puppetFalls(h) ? b.fallAcc + dt : Math.max(0, b.fallAcc - 2 * dt);
  if (b.fallAcc <= FALLING_FOR) return;
  b.fallAcc = 0;
  h.setState('fallen');
}

function puppetFalls(h: Human): boolean {
  const size = h.def.scale ?? 1;
  return (
    h.support < WEIGHT ||
    h.balanceErr > size * S.body.balanceLimit ||
    h.torsoTilt() > 1 ||
    h.pelvis.y - h.loco.root.y < 0.5 * size ||
    pushOf(h) > THROWN
  );
}

const stands = ({ loco, state }: Human): boolean =>
  loco.mode === 'stand' && state !== 'fallen' && state !== 'getup' && state !== 'dead';

/** m/s at which hits push the body. */
const pushOf = ({ loco }: Human): number => flat(loco.rPushX.v, loco.rPushZ.v);

// ---- the threat

function watchForTurned(b: Brain, dt: number): void {
  b._zT -= dt;
  if (b._zT > 0) return;
  b._zT = 0.4;
  const { h } = b;
  const found = nearestZombie(h, armed(h) ? 25 : 12);
  if (found && !b.zThreat) b._scream('terror', 0.6, 4);
  b.zThreat = found;
  if (!found) return;
  b.knowsThreat = true;
  b.habit = 0;
  b.fear = Math.min(1.4, Math.max(b.fear, 0.55 + (0.6 * (12 - groundBetween(h, found))) / 12));
}

const KNOWS_STILL = 1.5; // s after losing sight of the player

function judgeThreat(b: Brain, dt: number): void {
  const { h } = b;
  if (b.zThreat && isLiveZombie(b.zThreat)) {
    rootOf(b.zThreat, b.threat).setY(1.5);
  } else if (h.fx && fightsOf(h).fleeThreat?.(h, b.threat)) b.knowsThreat = true;
  else if (b.knowsThreat && b.threatBy) {
    if (!b.threatBy.phys.dead && b.seesThreat) rootOf(b.threatBy, b.threat).setY(1.5);
  } else if (b.knowsThreat) {
    b._lostT = b.seesPlayer ? 0 : b._lostT + dt;
    if (b._lostT < KNOWS_STILL) b.threat.copy(h.game.player.position);
  }
}

// ---- water

/** Riders of a bus that runs full get up one after another. */
function leavesFloodingBus(b: Brain, dt: number): boolean {
  const { h } = b;
  const car = h.ride?.car;
  if (!car?.spec.bus || car.sub <= 0.08 || h.phys.conscious <= 0.45 || h.state !== 'sitchair') return false;
  b.fear = Math.max(b.fear, 0.8);
  if (b._busWetT < 0) b._busWetT = uniform(0.4, 2.6);
  b._busWetT -= dt;
  if (b._busWetT < 0) h.setState('flee');
  return true;
}

/** In a cabin that holds water; the vehicle lets people out. */
function holdsBreath(b: Brain): boolean {
  const { h } = b;
  const car = h.ride?.car ?? h.inCab;
  if (!car?.cabWet) return false;
  const o = 3 * h.def.MOUTH;
  const depth = h.world.waterDepth(h.rag.x[o], h.rag.x[o + 1], h.rag.x[o + 2]);
  h.phys.hold = depth > 0.03 && h.phys.conscious > 0.4;
  b.fear = Math.max(b.fear, 0.7);
  return true;
}

function swims(b: Brain, dt: number): boolean {
  const { h } = b;
  if (!h.inWater && h.state !== 'climb') return wade(b, dt);
  b._water(dt);
  return true;
}

// ---- a hit

const FLEES_AFTER: ReadonlySet<HumanState> = new Set(['calm', 'alert', 'surrender', 'hide', 'recover']);

/** For about half a second a hit person stumbles away and folds over the wound. */
function reels(b: Brain, dt: number): boolean {
  if (b.shockT <= 0) return false;
  const { h } = b;
  b.shockT -= dt;
  const standing = stands(h);
  const push = standing ? pushOf(h) : 0;
  if (push > (S.body.euphoria ? STAGGERS : THROWN)) {
    b.shockT = b._shockAge = 0;
    h.setState('fallen');
    return true;
  }
  // A harder push is for the quick steps of somebody who loses balance.
  if (standing && push <= THROWN && !h.pinned && !h.burning) {
    stumble(b, dt);
    if (b.shockT > 0) return true;
  }
  b.shockT = b._shockAge = 0;
  if (b.shockFlee && FLEES_AFTER.has(h.state)) h.setState('flee');
  b.shockFlee = false;
  return false;
}

function stumble(b: Brain, dt: number): void {
  const { h } = b;
  const { loco } = h;
  b._shockAge += dt;
  const p = Math.max(0, 1 - b._shockAge / 0.35);
  const legGives = h._legGive[0] > 0.2 || h._legGive[1] > 0.2;
  h.want.copy(b.shockDir).multiplyScalar(0.9 * p * (legGives ? 0.3 : 1));
  loco.crouch = 0.05 + 0.07 * p;
  loco.leanF = 0.16 * Math.min(1, b._shockAge / 0.18);
  loco.stagger = 0.25;
  loco.armMode[0] = loco.armMode[1] = 'flinch';
  b._clutch();
  loco.look.set(b.threat.x, 0.6, b.threat.z);
  loco.lookActive = true;
}

// ---- what holds the body, and fire

function heldInPlace(b: Brain, dt: number): boolean {
  const { h } = b;
  if (!h.pinned) return false;
  if (h.state === 'crawl' || (h.grabbed && !PIN_FREE.has(h.state))) h.setState('fallen');
  if (PIN_FREE.has(h.state)) return false;
  b._pinned(dt);
  return true;
}

const LIES: ReadonlySet<HumanState> = new Set(['fallen', 'crawl', 'sitwall']);

function catchFire(b: Brain): void {
  const { h } = b;
  if (!cryInFlames(b) || h.possessed) return; // the player decides where it runs
  if (LIES.has(h.state)) {
    const climbs = h.extractPull?.self; // out of the burning wreck, first of all
    if (h.stateT > 0.6 && h.loco.mode !== 'seq' && !climbs) h.setState('roll');
  } else if (h.state !== 'roll' && h.state !== 'getup' && h.state !== 'burning' && h.loco.mode === 'stand') {
    h.setState('burning');
    b.burnRunT = b.rollTried = 0;
  }
}

/** Gives a chair free that it has got up from. */
function leaveSeat(b: Brain): void {
  const { seat, h } = b;
  if (!seat || h.state === 'tochair' || h.state === 'sitchair') return;
  if (h.state === 'getup' && h.loco.seqKind === 'chairup') return;
  if (seat.by === h) seat.by = null;
  b.seat = null;
}
