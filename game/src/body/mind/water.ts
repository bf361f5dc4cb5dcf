// water.ts: a mind in the water: how able it still is, where it heads for, and what it does: swim, rest at the edge and climb
// out, or drown by the steps that people drown by.

import { clamp, clamp01, setXYZ, wrapPi } from '../../core/maths';
import { physicsTime } from '../../core/physics-time';
import { chance, uniform } from '../../core/random';
import type { Pool } from '../../world/course';
import { isPerson } from '../human/person';
import type { HumanState } from '../human/states';
import { P } from '../skeleton/particles';
import type { Brain } from './brain';
import { busExit } from './bus';
import { WATER } from './tables';
import { chooseExit, nearestSide, toHold } from './water-exits';

const HOLD_STATE = 0.6; // s: the mouth bobs at the surface, the state must not
const NEARLY = 4; // m to an edge or ladder, as far as the last strokes of the tired carry them
const HIT_DIVES = 0.45; // s after a hit

export function water(b: Brain, dt: number): void {
  const { h } = b;
  const { swimmer, rag } = h;
  const px = rag.x[3 * P.PELVIS];
  const pz = rag.x[3 * P.PELVIS + 2];
  const pool = h.world.nearestPool(px, pz);
  swimmer.ability = ability(b);
  swimmer.stamina = b.stamina;
  swimmer.footing = (b.canStand() ? STANDS : CRAWLS) * (h.def.scale ?? 1);
  fear(b, dt);
  tire(b, dt);
  const sinks = sinking(b, dt);

  const { x, z } = chooseExit(b, dt, pool, px, pz);
  setXYZ(swimmer.goal, x, 0, z);
  const bus = busExit(b, dt, swimmer.goal);
  const input = h.possessed;
  const steers = !!input && input.mag > 0.1;
  if (steers) setXYZ(swimmer.goal, px + 5 * input.mx, 0, pz + 5 * input.mz);
  swimmer.hasGoal = true;
  swimmer.urgency = 1 + (b.knowsThreat ? 1.2 : 0.4) * clamp01(b.fear);
  const hurries = input ? input.sprint : b.knowsThreat && b.fear > 0.45;
  const sprint = hurries && b.skill > 0.3 && b.stamina > 0.1 ? 1 : 0;
  swimmer.sprint += (sprint - swimmer.sprint) * Math.min(1, 2.5 * dt);

  if (h.state === 'climb') {
    waterGaze(b, dt, px, pz);
    return;
  }
  swimmer.ladder = h.state === 'cling' ? b._ladder : null;
  const upright = bus === 'wait' || (bus !== null && b._busDirect); // no door is wide enough for a swimmer
  const wanted = wantedState(b, sinks, bus ? Number.POSITIVE_INFINITY : toHold(b, pool), upright);
  const unsettled = h.state === 'fallen' || h.state === 'unconscious' || !WATER.has(h.state);
  if (wanted !== h.state && (h.stateT > HOLD_STATE || unsettled)) h.setState(wanted);
  face(b, dt, pool, px, pz);
  waterGaze(b, dt, px, pz);
}

/** m of water in which somebody of 1.75 m puts the feet down, and in which it crawls when they don't carry it. */
const STANDS = 1.15;
const CRAWLS = 0.5;

// ---- what is left of the strength

function ability({ h, skill, stamina, fear, knowsThreat }: Brain): number {
  const { caps, phys } = h;
  const limbs = 0.3 * (caps.arm[0] + caps.arm[1]) + 0.2 * (caps.legMot[0] + caps.legMot[1]);
  // Fright lifts the tired for a while, but never far above what is left.
  const adrenaline = knowsThreat ? 0.6 * clamp01(1.2 * (fear - 0.3)) : 0;
  const fresh = 0.2 + 0.8 * Math.max(stamina, Math.min(adrenaline, 3 * stamina));
  const pain = 1 - Math.min(0.5, 0.12 * phys.perceivedPain);
  return skill * Math.min(1, phys.motor) * Math.min(1, limbs) * fresh * pain * (phys.broke ? 0.5 : 1);
}

function fear(b: Brain, dt: number): void {
  const { phys, state } = b.h;
  const gasps = phys.apneaT > 1.5 ? 0.6 : 0;
  b.fear = Math.max(b.fear, 0.9 * (1 - b.skill) + gasps, state === 'idr' ? 1 : 0);
  if (b._aimed(35)) b.fear = Math.min(1.4, Math.max(b.fear, 0.75) + 0.4 * dt);
}

function tire(b: Brain, dt: number): void {
  const { swimmer, state } = b.h;
  let drain = -0.035; // 1/s: holding on is the only rest
  if (state !== 'cling') {
    const work = 0.028 * swimmer.effort * (1.2 - 0.5 * b.skill) * (1 + 0.25 * swimmer.sprint);
    drain = 0.004 + work + (state === 'idr' ? 0.012 : 0);
  }
  b.stamina = clamp01(b.stamina - drain * physicsTime(dt));
  b.breath = Math.min(1, b.breath + 0.3 * dt);
}

/** Whether the head is under for good. A stroke or a wave over the face doesn't count. */
function sinking(b: Brain, dt: number): boolean {
  const { rag, world, phys, state } = b.h;
  const o = 3 * P.FACE;
  const deep = world.waterDepth(rag.x[o], rag.x[o + 1], rag.x[o + 2]);
  const fights = state === 'under' || state === 'thrash';
  const under = deep > (fights ? 0.02 : 0.1); // who has gone under comes up for air, not just near it
  phys.hold = under && phys.conscious > 0.4;
  b._dunkT = under ? b._dunkT + dt : 0;
  const swims = state === 'swim' || state === 'tread';
  return under && (!swims || b._dunkT > 0.7 || deep > 0.45);
}

// ---- what it does. `hold`: m to an edge or ladder; `upright`: in a bus, at its door

function wantedState(b: Brain, sinks: boolean, hold: number, upright: boolean): HumanState {
  const { h } = b;
  const { phys, caps, swimmer } = h;
  const able = swimmer.ability;
  if (sinks && phys.conscious > 0.35) return phys.broke && phys.laryngo <= 0 ? 'thrash' : 'under';
  if (h.state === 'cling') return able < 0.06 ? 'idr' : clinging(b);
  if (hold < 0.5 && able > 0.08 && Math.max(caps.arm[0], caps.arm[1]) > 0.3) return 'cling';
  if (h.time - h.lastHitT < HIT_DIVES && able > 0.15) return 'under';
  if (upright && able > 0.18) return 'tread';
  if (able > (hold < NEARLY || (b.knowsThreat && b.fear > 0.4) ? 0.22 : 0.3)) {
    return h.possessed && h.possessed.mag <= 0.1 ? 'tread' : 'swim';
  }
  return able > 0.18 && phys.apneaT < 1 ? 'tread' : 'idr';
}

/** Rests, then climbs out. Fright shortens the rest. */
function clinging(b: Brain): HumanState {
  const { h, stamina } = b;
  const { swimmer, possessed: input, stateT } = h;
  const arms = h.caps.arm[0] + h.caps.arm[1];
  const scared = b.knowsThreat && b.fear > 0.5;
  const rested = stateT > (scared ? 0.7 : 2.5) && stamina > (scared ? 0.25 : 0.45);
  if (rested && swimmer.ability > 0.25 && arms > 1.2 && !isLadderTaken(b)) return 'climb';
  if (!input || stateT <= 0.4) return 'cling';
  const push = input.mag > 0.1 ? input.mx * swimmer.climbDir.x + input.mz * swimmer.climbDir.z : 0;
  const can = stamina > 0.08 && swimmer.ability > 0.15 && arms > 0.9;
  if (can && (input.jumpJust || push > 0.5)) return 'climb';
  return push < -0.5 ? 'swim' : 'cling';
}

/** Two on one ladder push each other off. */
function isLadderTaken({ h, _ladder }: Brain): boolean {
  if (!_ladder) return false;
  const { creatures } = h.game;
  for (let n = 0; n < creatures.length; n++) {
    const o = creatures[n];
    if (o !== h && o.state === 'climb' && isPerson(o) && o.swimmer.ladder === _ladder) return true;
  }
  return false;
}

// ---- where the body turns

function face(b: Brain, dt: number, pool: Pool, px: number, pz: number): void {
  const { h } = b;
  const { swimmer, possessed: input, state } = h;
  const { goal } = swimmer;
  const toGoal = Math.atan2(goal.x - px, goal.z - pz);
  let to = toGoal;
  let rate = 1.5; // rad/s
  if (state === 'cling' || state === 'climb') to = takeHold(b, pool);
  else if (state === 'swim') rate = input && input.mag > 0.1 ? 2.4 : 1.5;
  else if (state === 'tread' && input) {
    to = input.face;
    rate = 1.6;
  } else if (state === 'tread') {
    b._tickFaceOff(dt);
    to = (b.knowsThreat ? Math.atan2(b.threat.x - px, b.threat.z - pz) : toGoal) + b.faceOff;
    rate = 0.8;
  } else {
    to = drift(b, dt);
    rate = state === 'thrash' ? 2.2 : 1.1;
  }
  swimmer.heading += clamp(wrapPi(to - swimmer.heading), -rate * dt, rate * dt);
}

/** Sets the hands on the edge, 20 cm to either side; a ladder places them itself. Returns the heading, rad. */
function takeHold({ h, _ladder }: Brain, pool: Pool): number {
  const { swimmer, rag } = h;
  const { climbDir: d, hands } = swimmer;
  if (swimmer.ladder && _ladder) setXYZ(d, _ladder.dx, 0, _ladder.dz);
  else {
    const x = rag.x[3 * P.CHEST];
    const z = rag.x[3 * P.CHEST + 2];
    nearestSide(pool, x, z, d);
    const wallX = d.x === 0 ? x : (d.x < 0 ? pool.x0 : pool.x1) + ON_EDGE * d.x;
    const wallZ = d.z === 0 ? z : (d.z < 0 ? pool.z0 : pool.z1) + ON_EDGE * d.z;
    setXYZ(hands[0], wallX + APART * d.z, pool.lip, wallZ - APART * d.x);
    setXYZ(hands[1], wallX - APART * d.z, pool.lip, wallZ + APART * d.x);
    swimmer.holds = true;
  }
  return Math.atan2(d.x, d.z);
}

const ON_EDGE = 0.08; // m
const APART = 0.2; // m

/** Who drowns has no say in where it turns. rad */
function drift(b: Brain, dt: number): number {
  b._wHeadT -= dt;
  if (Number.isNaN(b._wHead)) b._wHead = b.h.swimmer.heading;
  if (b._wHeadT <= 0) {
    b._wHeadT = uniform(0.6, 2.2);
    b._wHead += uniform(-1.2, 1.2);
  }
  return b._wHead;
}

// ---- where the head turns

const NECK = 1.25; // rad

function waterGaze(b: Brain, dt: number, px: number, pz: number): void {
  b._wLookT -= dt;
  if (b._wLookT > 0) return;
  const { swimmer, state } = b.h;
  const { knowsThreat, threat } = b;
  const scared = knowsThreat ? clamp01(b.fear) : 0;
  const toward = (x: number, z: number) =>
    clamp(wrapPi(Math.atan2(x - px, z - pz) - swimmer.heading), -NECK, NECK);
  const r = Math.random();
  switch (state) {
    case 'idr':
    case 'thrash':
    case 'under':
      b._wLookT = uniform(0.25, 0.85);
      swimmer.lookT = uniform(-0.8, 0.8); // sees nothing any more
      break;
    case 'tread':
      b._wLookT = uniform(0.5, 2.3) * (1.4 - 0.8 * scared);
      if (knowsThreat && r < 0.55) swimmer.lookT = toward(threat.x, threat.z) + uniform(-0.125, 0.125);
      else swimmer.lookT = r < 0.75 ? toward(swimmer.goal.x, swimmer.goal.z) : uniform(-1.1, 1.1);
      break;
    case 'swim': {
      const back = knowsThreat && r < 0.25 + 0.25 * scared;
      b._wLookT = back ? uniform(0.35, 0.65) : uniform(0.6, 2.1);
      swimmer.lookT = back ? (chance(0.5) ? 1.2 : -1.2) : uniform(-0.15, 0.15);
      break;
    }
    default:
      b._wLookT = uniform(0.8, 2.8);
      swimmer.lookT = knowsThreat && r < 0.3 ? toward(threat.x, threat.z) : uniform(-0.2, 0.2);
  }
}
