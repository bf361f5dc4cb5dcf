// update.ts: an animal's frame: first what happens inside the body, then what the mind wants, then the motion that comes
// of both; physics follows.

import { Vector3 } from 'three';
import { clamp, clamp01, FRACTION, flat } from '../../core/maths';
import { S } from '../../core/settings';
import { hearPose } from '../ragdoll/pace';
import { zombieTick } from '../zombie/infection';
import type { Animal } from './animal';
import { leavesOut } from './at-ease';
import { fold, isFalling } from './fall';
import { followLoins, moveRoot } from './root-motion';
import { swims } from './states';

export function update(a: Animal, dt: number): void {
  if (leavesOut(a, dt)) return;
  const owed = a._owed;
  a._owed = FRACTION;
  live(a, dt + owed);
}

function live(a: Animal, dt: number): void {
  const { brain, loco, phys, rag } = a;
  a._moved = false;
  a.time += dt;
  a.stateT += dt;
  phys.update(dt);
  a._tazeTick(dt);
  zombieTick(a, dt);
  a.tickPneumo(dt);
  a._caps();
  a.waterTick(dt);
  a.flinch = Math.max(0, a.flinch - dt);
  // The dead, the drowning and the possessed can't be left as they are.
  if (!S.debug.freezeAI || phys.dead || a.inWater || swims(a) || a.possessed) brain.update(dt);
  swim(a, dt);
  if (a.pinned) a.want.set(0, 0, 0); // but a push still moves the root
  loco.weak = clamp01(2.4 * (0.86 - phys.vf) + 1 - phys.conscious);
  loco.exertion = clamp01(brain.breath + 0.3 * phys.adrenaline);
  if (loco.mode === 'stand') moveRoot(a, dt);
  setTargets(a, dt);
  rag.sanitizeTargets();
  targetVelocities(a, dt);
  a._muscles(dt);
  rag.steady = isSteady(a);
  hearPose(rag, dt);
}

const WALK = 1.5; // m/s: faster paws slide in long steps
const RECOVERS = 1; // s after a blow, or after a change of mind
const LEVEL = 0.05; // m: on stairs its head would jerk

/** Sound legs carry it at a walk over level ground, in peace. */
function isSteady({ state, stateT, loco, support, flinch, time, lastHitT }: Animal): boolean {
  if (state !== 'calm' || loco.mode !== 'stand' || support < 0.9 || flinch > 0) return false;
  if (Math.min(stateT, time - lastHitT) < RECOVERS || flat(loco.vel.x, loco.vel.z) > WALK) return false;
  const { feet } = loco;
  for (let i = 1; i < feet.length; i++) if (Math.abs(feet[i].ground - feet[0].ground) > LEVEL) return false;
  return true;
}

export function post(a: Animal, dt: number): void {
  a.postCommon(dt);
  if (a.loco.mode === 'stand') a.rag.tumbleHit = false; // its paws come down on the ground, at any speed
  followLoins(a);
}

function swim(a: Animal, dt: number): void {
  const { swimmer, phys, world } = a;
  const inIt = swims(a);
  if (inIt) swimmer.thrust(dt, world.pool.water);
  else if (swimmer.style !== 'tread') swimmer.rest(); // taken out of the water without a change of mind
  phys.exertion = inIt ? swimmer.effort : 0.2 * a.brain.breath;
}

// ---- where the muscles pull to

const JOINTS = 24; // particles that the gait places; the others ride on their bones

function setTargets(a: Animal, dt: number): void {
  const { def, loco, rag, world } = a;
  const { T, x, detached } = rag;
  if (loco.mode === 'hold') {
    T.set(x); // only motion between the joints is resisted
    if (swims(a)) a.swimmer.pose(dt);
    else if (isFalling(a)) fold(a);
  } else {
    loco.update(dt, world);
    const { out } = loco;
    for (let o = 0; o < 3 * JOINTS; o++) T[o] = out[o];
    const { LONG_BONES } = def;
    for (let n = 0; n < LONG_BONES.length; n++) {
      const { prox, mid, dist } = LONG_BONES[n];
      for (let k = 0; k < 3; k++) T[3 * mid + k] = (T[3 * prox + k] + T[3 * dist + k]) / 2;
    }
  }
  if (!a.cutMask) return;
  for (let i = 0; i < detached.length; i++) {
    if (detached[i]) for (let o = 3 * i; o < 3 * i + 3; o++) T[o] = x[o];
  }
}

const FASTEST = 12; // m/s, of a part against the body
const body = new Vector3();

function targetVelocities(a: Animal, dt: number): void {
  const { loco, prevT, rag } = a;
  const { T, TV } = rag;
  if (loco.mode === 'hold') {
    rag.comVel(body);
    for (let o = 0; o < TV.length; o += 3) body.toArray(TV, o);
    a._slowV.set(TV);
    prevT.set(T);
    return;
  }
  const rate = 1 / Math.max(dt, 0.001);
  const { x, z } = loco.vel;
  for (let o = 0; o < TV.length; o += 3) {
    aim(a, o, x + clamp((T[o] - prevT[o]) * rate - x, -FASTEST, FASTEST), dt);
    aim(a, o + 1, clamp((T[o + 1] - prevT[o + 1]) * rate, -FASTEST, FASTEST), dt);
    aim(a, o + 2, z + clamp((T[o + 2] - prevT[o + 2]) * rate - z, -FASTEST, FASTEST), dt);
  }
}

const FORESIGHT = 0.6; // share of the way that muscles lag behind a target which gathers speed
const MOST = 0.3; // m
const FELT = 1 / 60; // s that a jolt is felt at least: in a shorter frame there may be no step of physics

/**
 * Physics keeps a target where it is for a whole frame: with the place at the frame's end, a galloping body would be drawn
 * 14 cm ahead of its legs. And a paw that comes down lags by its braking over the muscles' stiffness: aimed at the
 * ground alone, it slid for 10 cm.
 */
function aim({ prevT, rag, _slowV }: Animal, o: number, v: number, dt: number): void {
  const { T, TV } = rag;
  const felt = Math.max(dt, FELT);
  const gain = (v - _slowV[o]) / felt; // m/s2
  _slowV[o] += gain * dt;
  prevT[o] = T[o];
  TV[o] = v;
  T[o] += clamp((FORESIGHT * gain) / S.body.kp, -MOST, MOST) - (v * (dt + 1 / S.sim.physicsHz)) / 2;
}
