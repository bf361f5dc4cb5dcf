// target-pose.ts: where the muscles pull the body in this frame: to the pose of the gait, or, lying, to where it is
// already, changed by what hurts and what it struggles against.

import type { Vector3 } from 'three';
import { approach, clamp, flat } from '../../core/maths';
import { S } from '../../core/settings';
import { clamber } from '../motion/clamber';
import { euFallen, euWrithe } from '../motion/fall-reflexes';
import { legPhase } from '../motion/feet';
import type { Ragdoll } from '../ragdoll/ragdoll';
import { stiffMotion } from '../ragdoll/stiff-motion';
import { P } from '../skeleton/particles';
import { holdArmsOff } from './heavy-arms';
import type { Human } from './human';
import { bendKnee, centreShafts, draw, move } from './pull';
import { armsRoundTrunk } from './rolling-arms';
import { bodyForGait, keepFeetPlanted } from './size';
import { isLiveZombie, WATER_STATES } from './states';

export function buildTargets(h: Human, dt: number): void {
  h._fallArms = false;
  h._struggling = false;
  h._euK = null;
  if (h.loco.mode === 'hold') lie(h, dt);
  else follow(h, dt);
}

/** Takes over what the gait wants. */
export function takeGaitPose(h: Human): void {
  const { T } = h.rag;
  const { out } = h.loco;
  for (let o = 0; o < GAIT; o++) T[o] = out[o];
  centreShafts(T);
  h._yoxiScaleT(T);
  if (h.yoxiData && h.yoxiData.weight > 0.5) holdArmsOff(h, T, h.yoxiData.weight);
}

const GAIT = 24 * 3; // coordinates that the gait writes

// ---- upright, crawling, in a sequence, seated

function follow(h: Human, dt: number): void {
  const { loco, rag } = h;
  keepFeetPlanted(h);
  if (loco.mode === 'stand') standWhereLanded(h, dt);
  loco.update(dt, h.world);
  if (loco.mode === 'stand') footstep(h);
  const crawls = loco.mode === 'crawl' || loco.mode === 'scoot';
  h._spreadOn = crawls;
  if (crawls) keepOutOfWalls(h);
  if (loco.seqDone) endSequence(h);
  if (loco.mode === 'hold') {
    rag.T.set(rag.x);
    return;
  }
  takeGaitPose(h);
  if (loco.mode === 'seq' && loco.seqStage === 'roll') armsRoundTrunk(h);
  if (loco.mode === 'sit') h._clutchSitting();
  if (loco.mode === 'stand') h._legBuckle(dt, rag.T);
}

function endSequence(h: Human): void {
  const { loco } = h;
  if (loco.seqNext === 'crawl') loco.startCrawl(bodyForGait(h));
  else if (loco.seqNext === 'sit') {
    loco.blendFrom(loco.out, 0.3);
    loco.mode = 'sit';
  } else if (loco.seqNext === 'hold') loco.mode = 'hold';
  // The mind asks for a standing state when it is up.
}

const WALKS = { from: 0.5, to: 2.1 }; // m/s
const LANDED = { from: 0.39, to: 0.55 }; // share of a leg's cycle
const SETTLES = 9; // 1/s; a faster one would overshoot in who takes every second pose

/** A walker's foot comes down a little beside its target, and stays there instead of sliding up to it. */
function standWhereLanded({ def: { scale = 1 }, loco, rag: { x, T } }: Human, dt: number): void {
  const speed = flat(loco.vel.x, loco.vel.z);
  if (speed < WALKS.from || speed > WALKS.to) return;
  const share = approach(SETTLES, dt) / scale;
  for (let i = 0; i < 2; i++) {
    const { swing, pos } = loco.feet[i];
    const at = legPhase(loco.phase, i);
    if (swing || at < LANDED.from || at > LANDED.to) continue;
    const o = 3 * (P.ANK_L + i);
    pos.x += share * (x[o] - T[o]);
    pos.z += share * (x[o + 2] - T[o + 2]);
  }
}

const HEARD = 20; // m east plus north

function footstep(h: Human): void {
  const { stepEvent, feet, vel, crouchS } = h.loco;
  if (stepEvent < 0) return;
  const { pos } = feet[stepEvent];
  const { audio } = h.game;
  if (Math.abs(pos.x - audio.lis.x) + Math.abs(pos.z - audio.lis.z) > HEARD) return;
  const speed = flat(vel.x, vel.z);
  if (speed <= 0.25) return;
  const softly = 1 - 0.5 * Math.min(1, crouchS);
  audio.footstep(pos, speed > 2.6, Math.min(1, 0.45 + speed / 2.4) * softly);
}

const headAt = { x: 0, y: 0, z: 0 };
const HEAD_AHEAD = 0.62; // m

const FREE = { frames: 8, way: 0.05 }; // m

/** Whoever met nothing isn't asked again for some frames, or until his head is elsewhere. */
function keepOutOfWalls({ loco, world }: Human): void {
  const { root, heading } = loco;
  const toX = HEAD_AHEAD * Math.sin(heading);
  const toZ = HEAD_AHEAD * Math.cos(heading);
  const way = Math.abs(root.x + toX - loco._freeX) + Math.abs(root.z + toZ - loco._freeZ);
  if (loco._free-- > 0 && way < FREE.way) return;
  const step = root.y + 0.3;
  loco._free = world.pushCircle(root, 0.2, step) ? 0 : FREE.frames - 1;
  const x = root.x + toX;
  const z = root.z + toZ;
  loco._freeX = x;
  loco._freeZ = z;
  headAt.x = x;
  headAt.y = root.y;
  headAt.z = z;
  if (!world.pushCircle(headAt, 0.17, step)) return;
  loco._free = 0;
  root.x += headAt.x - x;
  root.z += headAt.z - z;
}

// ---- lying, swimming

function lie(h: Human, dt: number): void {
  h.rag.T.set(h.rag.x); // only motion between the joints is resisted
  const swims = WATER_STATES.has(h.state);
  const acts = h.state === 'fallen' && reacts(h, dt);
  if (swims) h.swimmer.pose(dt);
  else if (h.state === 'fallen' && !acts) suffer(h, dt);

  if (h.cuffed && h.alive && h._restraint !== 'strap') h._cuffHold();
  h._pugilistic();
  h._convulse();
  if (!swims && !acts) pullWithin(h);
}

/** What somebody awake does about the hands that hold them or the fall; false: nothing. */
function reacts(h: Human, dt: number): boolean {
  if (h.phys.conscious <= 0.5 || h.tazed > 0.35) return false;
  if (h.extractPull?.self) {
    clamber(h);
    return true;
  }
  const able = !h.cuffed && !h.cuffing && !isLiveZombie(h);
  if (h.grabbed) {
    if (!able || !S.body.v1008) return false;
    h._struggle(dt);
    return true;
  }
  if (S.body.euphoria) return able && euFallen(h, dt);
  if (h.stateT >= 0.95) return false;
  h._fallReaction();
  return true;
}

function suffer(h: Human, dt: number): void {
  const { rag, phys } = h;
  const curl = h.organs.curlK;
  if (phys.perceivedPain > 0.4 || curl > 0.05) {
    const f = 0.12 + 0.2 * curl;
    for (let s = 0; s < 2; s++) {
      draw(rag, P.KNEE_L + s, f * curl, P.CHEST);
      draw(rag, P.KNEE_L + s, f * (1 - curl), P.SPINE);
      bendKnee(rag, s, f);
      if (curl > 0.05) draw(rag, P.ANK_L + s, 0.12 * curl, P.HIP_L + s);
    }
  }
  for (let s = 0; s < 2; s++) putFootDown(rag, s);
  if (phys.sedation === 0) h._clutchOnGround();
  if (S.body.euphoria && !isLiveZombie(h)) euWrithe(h, dt);
}

const RAISED = 0.12; // m, of an ankle over its hip
const DOWN = 4; // m for each m above that

/** Nobody lies there with a foot in the air: the knee straightens away from the hip, and the leg sinks. */
function putFootDown({ x, T }: Ragdoll, s: number): void {
  const hip = 3 * (P.HIP_L + s);
  const knee = 3 * (P.KNEE_L + s);
  const pull = DOWN * (x[3 * (P.ANK_L + s) + 1] - x[hip + 1] - RAISED);
  if (pull <= 0) return;
  const dx = x[knee] - x[hip];
  const dz = x[knee + 2] - x[hip + 2];
  const away = pull / Math.max(0.1, flat(dx, dz));
  for (const i of FOOT) move(T, i + s, away * dx, -pull, away * dz);
}

const FOOT = [P.ANK_L, P.HEEL_L, P.TOE_L];

/**
 * Muscles pull one part of a lying body toward another, never all of it across the floor or round on it: without this,
 * somebody who holds a wound slides by 4 cm/s, and the burnt turn like the hands of a clock.
 */
function pullWithin({ rag, def }: Human): void {
  const { x, T, k, detached } = rag;
  let sum = 0;
  let cx = 0;
  let cz = 0;
  let dx = 0;
  let dz = 0;
  for (let i = 0, o = 0; i < k.length; i++, o += 3) {
    if (detached[i]) continue;
    const weight = def.MASS[i] * k[i];
    sum += weight;
    cx += weight * x[o];
    cz += weight * x[o + 2];
    dx += weight * (T[o] - x[o]);
    dz += weight * (T[o + 2] - x[o + 2]);
  }
  if (sum === 0) return;
  cx /= sum;
  cz /= sum;
  let turning = 0;
  let inertia = 0;
  for (let i = 0, o = 0; i < k.length; i++, o += 3) {
    if (detached[i]) continue;
    const weight = def.MASS[i] * k[i];
    const rx = x[o] - cx;
    const rz = x[o + 2] - cz;
    turning += weight * (rz * (T[o] - x[o]) - rx * (T[o + 2] - x[o + 2]));
    inertia += weight * (rx * rx + rz * rz);
  }
  const turn = inertia > 0 ? turning / inertia : 0;
  for (let o = 0; o < T.length; o += 3) {
    T[o] -= dx / sum + turn * (x[o + 2] - cz);
    T[o + 2] -= dz / sum - turn * (x[o] - cx);
  }
}

// ---- how fast the targets move

const FASTEST = 6; // m/s

export function targetVelocities(h: Human, dt: number, scratch: Vector3): void {
  const { loco, prevT, rag } = h;
  const { T, TV } = rag;
  if (loco.mode !== 'hold') {
    // A new state may jump to another pose: that is no speed.
    const fresh = h.stateT < 1.5 * dt;
    const rate = fresh ? 0 : 1 / Math.max(dt, 0.001);
    for (let o = 0; o < TV.length; o++) {
      TV[o] = clamp((T[o] - prevT[o]) * rate, -FASTEST, FASTEST);
      prevT[o] = T[o];
    }
    return;
  }
  if (h.state === 'dead' || h.state === 'unconscious') {
    // Muscles that fade would else keep a falling body upright: it would sink into a seat and stay there.
    stiffMotion(rag, TV);
  } else {
    // Relative to the whole body, so that a falling one doesn't sink as through syrup.
    const { x, y, z } = rag.comVel(scratch);
    for (let o = 0; o < TV.length; o += 3) {
      TV[o] = x;
      TV[o + 1] = y;
      TV[o + 2] = z;
    }
  }
  prevT.set(T);
}
