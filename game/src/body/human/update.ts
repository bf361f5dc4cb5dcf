// update.ts: a person's frame: first what happens inside the body, then what the mind wants, then the motion that
// comes of both; physics follows.

import { Vector3 } from 'three';
import { clamp01, flat } from '../../core/maths';
import { S } from '../../core/settings';
import { armorTick } from '../armor/armor';
import { burnOff } from '../design/burn-off';
import { euTrack } from '../motion/fall-reflexes';
import type { ArmMode, Locomotion } from '../motion/locomotion';
import { hearPose, wasHandled } from '../ragdoll/pace';
import { zombieTick } from '../zombie/infection';
import { liesStill, liveAtEase, waits } from './at-ease';
import { freeArms } from './caught-arms';
import { climbOut } from './climb-out';
import { shapeHands } from './hands';
import type { Human } from './human';
import { findFooting } from './lost-footing';
import { followPelvis, moveRoot } from './root-motion';
import { type HumanState, isLiveZombie, WATER_STATES } from './states';
import { buildTargets, targetVelocities } from './target-pose';

const scratch = new Vector3();

export function update(h: Human, dt: number): void {
  liveAtEase(h, dt, live);
}

function live(h: Human, dt: number): void {
  h.time += dt;
  h.stateT += dt;
  h._since += dt;
  if (waits(h, dt))
    h.loco.lowReady = h.loco.carrying; // a wish that lasts for one frame
  else {
    const since = h._since;
    h._since = 0;
    liveWithin(h, since);
  }
  if (!liesStill(h)) move(h, dt);
}

/** What happens inside the body, and what the mind wants. */
function liveWithin(h: Human, dt: number): void {
  h.phys.update(dt);
  h._tazeTick(dt);
  zombieTick(h, dt);
  if (h.armor) armorTick(h, dt);
  h.tickPneumo(dt);
  h._caps();
  h.waterTick(dt);
  h.flinch = Math.max(0, h.flinch - dt);
  if (S.body.euphoria && h.alive && !isLiveZombie(h)) euTrack(h, dt);
  else h._euLimp = 0;
  think(h, dt);
  if (!isLiveZombie(h)) h.organs.update(dt);
  tazeOverrides(h);
  swim(h, dt);
  if (h.state === 'climb') climbOut(h);
  tire(h, dt);
}

function move(h: Human, dt: number): void {
  if (h.rag.frozen) return; // its vehicle moves it as one piece, targets and all
  if (h.pinned) h.want.set(0, 0, 0); // but a push still moves the root
  moveRoot(h, dt);
  buildTargets(h, dt);
  h._tazeTonic();
  if (h.cutMask) releasePieces(h);
  h.rag.sanitizeTargets();
  targetVelocities(h, dt, scratch);
  findFooting(h, dt);
  h._muscles(dt);
  h.rag.steady = isSteady(h);
  h.rag.squeezes = changesSeat(h.loco);
  freeArms(h, dt);
  hearPose(h.rag, dt);
}

/** It sits down or gets up, or has just done so. A limp body does neither, and its blend stands still. */
function changesSeat({ mode, seqKind, _blendT }: Locomotion): boolean {
  if (mode === 'hold' || (seqKind !== 'chair' && seqKind !== 'chairup')) return false;
  return mode === 'seq' || _blendT < 1;
}

const GOES_ABOUT: ReadonlySet<HumanState> = new Set([
  ...(['calm', 'alert', 'tochair', 'hide', 'cower', 'recover'] as const),
]);
const WALK = 2.1; // m/s: a runner's feet slide in long steps, which may be where nobody sees it
const QUIET_ARMS: ReadonlySet<ArmMode> = new Set(['swing', 'aim', 'tuck', 'flinch', 'balance', 'surrender']);
const RECOVERS = 1; // s after a blow, or after a change of mind
const SEATED = 3; // s until who sits down has come to rest
const ROOM = 1.3; // m from a seat; one in a row lies past tight knees

/** It sits, or sound legs carry it at a walk, and nothing shakes it. */
function isSteady(h: Human): boolean {
  const { state, stateT, loco, flinch, time, lastHitT } = h;
  if (flinch > 0 || Math.min(stateT, time - lastHitT) < RECOVERS) return false;
  if (wasHandled(h.rag) || h.medic || h.cop || h.couple) return false; // their hands must be where they are wanted
  if (loco.mode === 'sit') return state === 'sitchair' && stateT > SEATED && !h.ride && !h.occupant;
  const goes = GOES_ABOUT.has(state) || (state === 'flee' && h.unseen);
  return loco.mode === 'stand' && goes && walksWell(h) && !isAtSeat(h);
}

function walksWell({ support, unseen, _legGive, loco: { armMode, vel } }: Human): boolean {
  if (support < 0.9 || _legGive[0] + _legGive[1] > 0) return false;
  return (unseen || flat(vel.x, vel.z) < WALK) && QUIET_ARMS.has(armMode[0]) && QUIET_ARMS.has(armMode[1]);
}

function isAtSeat({ state, brain: { seat }, pelvis }: Human): boolean {
  return state === 'tochair' && !!seat && (!!seat.via || flat(seat.x - pelvis.x, seat.z - pelvis.z) < ROOM);
}

const HANDS = 4; // frames until hands are looked at again: a fist takes longer to close

export function post(h: Human, dt: number): void {
  const slack = h.state === 'dead' || h.state === 'unconscious';
  for (let s = 0; s < 2; s++) {
    const { x, y, z } = h.loco.palm[s];
    h.rag.palm[3 * s] = slack ? 0 : x;
    h.rag.palm[3 * s + 1] = slack ? 0 : y;
    h.rag.palm[3 * s + 2] = slack ? 0 : z;
  }
  h.postCommon(dt);
  if (h.loco.mode === 'stand') h.rag.tumbleHit = false; // feet come down on the ground, at any speed
  if ((h._shapes + h.id) % HANDS === 0) shapeHands(h);
  if (h.yoxiHair || h.yoxiMask) burnOff(h);
  followPelvis(h, dt);
}

function think(h: Human, dt: number): void {
  const frozen = S.debug.freezeAI;
  // The dead, the drowning and the possessed can't be left as they are.
  if (!frozen || !h.alive || h.inWater || WATER_STATES.has(h.state) || h.possessed) h.brain.update(dt);
  if (frozen) return;
  if (h.couple) h.game.funfx?.coupleHold(h);
  if (h.glareT > 0) h._glare(dt);
}

const LOCKS_LEGS = 0.02;
const THROWS_DOWN = 0.35;

function tazeOverrides(h: Human): void {
  const k = h.tazed;
  if (k > LOCKS_LEGS) h.want.set(0, 0, 0);
  if (!h.alive) return;
  const shocked = k > LOCKS_LEGS || (h.tz?.hold ?? 0) > 0;
  if (shocked && (h.state === 'getup' || h.state === 'crawl')) h.setState('fallen');
  const down = h.state === 'fallen' || h.state === 'unconscious' || WATER_STATES.has(h.state);
  if (k > THROWS_DOWN && !down && !h.ride) h.setState('fallen');
}

function swim(h: Human, dt: number): void {
  const { swimmer, phys } = h;
  const swims = WATER_STATES.has(h.state);
  if (swims) swimmer.thrust(dt, h.world.pool.water);
  else if (swimmer.style !== 'tread') swimmer.rest(); // taken out of the water without a change of mind
  phys.exertion = swims ? swimmer.effort : 0.6 * h.exert;
}

/** How hard the body works and how weak it is, for breath and posture. */
function tire(h: Human, dt: number): void {
  const { brain, loco, phys } = h;
  const speed = flat(loco.vel.x, loco.vel.z);
  const rate = speed > 2 ? 0.25 : 0.06; // 1/s
  h.exert += (Math.min(1, speed / 4.5) - h.exert) * Math.min(1, dt * rate);
  const { vf } = phys;
  loco.weak = clamp01(2.4 * (0.86 - vf) + 0.07 * phys.perceivedPain + 1.3 * (1 - phys.conscious));
  const lungs = phys.lungL + phys.lungR < 1.6 ? 0.35 : 0;
  loco.exertion = clamp01(
    0.8 * h.exert + 0.35 * phys.adrenaline + 1.6 * (1 - vf) + lungs + 0.6 * brain.breath,
  );
}

/** What is cut off obeys no muscle. */
function releasePieces({ rag }: Human): void {
  const { x, T, detached } = rag;
  for (let i = 0; i < detached.length; i++) {
    if (!detached[i]) continue;
    for (let k = 3 * i; k < 3 * i + 3; k++) T[k] = x[k];
  }
}
