// outflow.ts: the blood that leaves a body. Its physiology says how much; here it becomes drops, seeps to the floor or
// clouds the water, and is booked on the wound, from which the stains on the skin grow.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { headOf } from '../../body/creature/points';
import { WOUND, type Wound } from '../../body/creature/wounds';
import { DROP } from '../../body/health/fluids';
import { pull } from '../../core/gravity';
import { clamp, FRACTION, setXYZ, toRow } from '../../core/maths';
import { S } from '../../core/settings';
import type { BloodFX } from './blood-fx';
import { rnd } from './chances';
import { fresh } from './drops';

const LEAST_RATE = 0.005; // ml/s
const REST_MAP = 93; // mmHg, mean arterial pressure at rest

const at = new Vector3(); // the wound in hand
const out = new Vector3(); // its outward normal

/**
 * What a wound keeps from frame to frame lies in one row: as fields of its record, each new value would be put on the
 * heap.
 */
const SPILL = {
  gathered: 0, // ml since somebody looked where the wound is
  clouds: 1, // it was under water then
  drops: 2, // ml on their way out as drops
  seeps: 3, // ml on their way to the floor
  phase: 4, // of its jet's wandering
  puffed: 5, // in this heartbeat
  jet: 6, // time, place and direction of its last spurt
} as const;
const SPILLS = SPILL.jet + 7;

function newSpill(): Float64Array {
  const spill = new Float64Array(SPILLS).fill(Number.NEGATIVE_INFINITY, SPILL.jet);
  spill[SPILL.phase] = 100 * rnd();
  return spill;
}

const TURNS = 4; // frames in which all wounds that only ooze have bled, by their bodies' ids

export function emit(fx: BloodFX, c: Creature, dt: number): void {
  const { wounds } = c;
  const isTurn = (fx.frame + c.id) % TURNS === 0;
  if (!isTurn && (wounds.length === 0 || !fx.gushing.has(c))) return;
  const slow = DRIP / (TURNS * dt); // ml/s: less than a drop in a turn. Two would fall on one spot, also from a runner
  let gushes = false;
  for (let i = 0; i < wounds.length; i++) {
    const w = wounds[i];
    const spurts = w.rate > SPURTS && w.arterial && !w.detached;
    const oozes = w.rate < slow && !spurts;
    if (!oozes) gushes = true;
    if (w.rate <= LEAST_RATE || (oozes && !isTurn)) continue;
    const ml = bleed(c, w, oozes ? TURNS * dt : dt);
    if (!S.fx.blood) continue;
    w.spill ??= newSpill();
    const { spill } = w;
    spill[SPILL.gathered] += ml;
    if (spurts) {
      if (leaves(fx, c, w, spill)) spurt(fx, c, w, spill, dt);
    } else if (spill[SPILL.gathered] + spill[SPILL.drops] >= DRIP || spill[SPILL.clouds] > 0) {
      // Before there is enough for a drop nobody needs to know where the wound is
      if (leaves(fx, c, w, spill)) drip(fx, c, w, spill);
    }
  }
  if (!isTurn) return;
  if (gushes) fx.gushing.add(c);
  else fx.gushing.delete(c);
  if (!c.organs) coughAlone(fx, c, TURNS * dt); // people cough by their organs' reactions
}

/** Takes what a wound has gathered to the water, the floor or the drops. False under water. */
function leaves(fx: BloodFX, c: Creature, w: Wound, spill: Float64Array): boolean {
  const ml = spill[SPILL.gathered];
  spill[SPILL.gathered] = 0;
  c.woundWorld(w, at);
  const clouds = fx.water !== null && isUnderWater(fx);
  spill[SPILL.clouds] = clouds ? 1 : 0;
  if (clouds) {
    fx.water?.blood(at.x, at.y, at.z, ml);
    return false;
  }
  c.woundNormal(w, out);
  const low = isLow(fx);
  spill[SPILL.drops] += low ? (1 - SEEPS) * ml : ml;
  if (low) seep(fx, spill, SEEPS * ml);
  return true;
}

// Each by itself: within `leaves` the engine would not inline the question, and put its numbers on the heap

const isUnderWater = ({ world }: BloodFX) => world.waterDepth(at.x, at.y, at.z) > 0;

const isLow = ({ world }: BloodFX) => at.y - world.groundAt(at.x, at.z, at.y) < LOW;

/** Books what comes out in dt, and returns it in ml. */
function bleed(c: Creature, w: Wound, dt: number): number {
  let ml = w.rate * dt;
  if (w.detached) {
    // A severed piece bleeds no faster than the clock, and only what it holds
    const left = w.budget ?? 0;
    ml = Math.min(ml, left);
    w.budget = left - ml;
    if (w.budget <= 0) w.rate = 0;
  } else ml *= S.sim.physiologyScale;
  c.addLost(w, ml);
  return ml;
}

const LOW = 0.35; // m over the ground: most of the blood goes through the clothes into a pool
const SEEPS = 0.7; // share
const PORTION = 0.4; // ml

function seep(fx: BloodFX, spill: Float64Array, ml: number): void {
  spill[SPILL.seeps] += ml;
  if (spill[SPILL.seeps] <= PORTION) return;
  const ground = fx.world.groundAt(at.x, at.z, at.y);
  fx._feedPool(at.x + 0.06 * out.x, ground, at.z + 0.06 * out.z, spill[SPILL.seeps]);
  spill[SPILL.seeps] = 0;
}

// ---- drops

const portion = new Float64Array(1); // ml in each drop that `takeDrops` has last given out

/** Takes the waiting blood out as drops of `each` ml; as `most` larger ones where that would be too many. */
function takeDrops(spill: Float64Array, each: number, most: number): number {
  const waiting = spill[SPILL.drops];
  const count = Math.min(most, Math.floor(waiting / each));
  if (count === 0) return 0; // most of the time
  portion[0] = waiting / each >= most + 1 ? waiting / most : each;
  spill[SPILL.drops] = Math.max(0, waiting - count * portion[0]);
  return count;
}

const DRIP = 0.22; // ml
const MOST_DRIPS = 6; // a frame

function drip(fx: BloodFX, c: Creature, w: Wound, spill: Float64Array): void {
  const count = takeDrops(spill, DRIP, MOST_DRIPS);
  if (count === 0) return;
  const { x: nx, y: ny, z: nz } = out;
  // Down the skin, as far as the blood has run: a wound that faces down drips at once
  const steep = Math.sqrt(Math.max(0, 1 - ny * ny)); // length of (nx ny, ny ny - 1, nz ny)
  const ran = w.runL ?? 0;
  const down = ran > 0.01 && steep > 0.2 ? (ran * (0.45 + 0.55 * rnd()) * (1 - Math.max(0, -ny))) / steep : 0;
  const x = at.x + down * nx * ny + OFF_SKIN * nx;
  const y = at.y + down * (ny * ny - 1) + OFF_SKIN * ny;
  const z = at.z + down * nz * ny + OFF_SKIN * nz;
  for (let i = 0; i < count; i++) {
    const v = 0.05 + 0.12 * rnd();
    fresh.x = x;
    fresh.y = y;
    fresh.z = z;
    fresh.vx = nx * v + 0.05 * (rnd() - 0.5);
    fresh.vy = ny * v - 0.05;
    fresh.vz = nz * v + 0.05 * (rnd() - 0.5);
    fresh.size = 0.0025 + 0.0025 * rnd();
    fresh.vol = portion[0];
    fx.drops.launch(DROP.BLOOD, c.id + 1);
  }
}

const OFF_SKIN = 0.012; // m

// ---- an open artery: a stream of many drops a second, which beats with the heart

const SPURTS = 1; // ml/s
const MOST_SPURTS = 14; // drops a frame
const UNSEEN = 2; // x as heavy, and half as many, where nobody looks: what lies there later is as red

function spurt(fx: BloodFX, c: Creature, w: Wound, spill: Float64Array, dt: number): void {
  const heavier = c.unseen ? UNSEEN : 1;
  const count = takeDrops(spill, heavier * clamp(w.rate / 480, 0.02, 0.3), MOST_SPURTS);
  if (count === 0) return;
  const { map, beatPulse } = c.phys;
  // The jet's speed grows with the root of the pressure: it swings by a fifth between the beats
  const speed = (0.4 + 2.6 * Math.sqrt(Math.max(0, map / REST_MAP))) * (0.8 + 0.28 * beatPulse);
  sway(fx.time, spill[SPILL.phase]);
  follow(spill, fx.time, dt);
  puff(fx, c, spill, speed, beatPulse);
  for (let i = 0; i < count; i++) {
    const fringe = rnd() < 0.35;
    const astray = fringe ? speed * (0.15 + 0.35 * rnd()) : 0.05 + 0.1 * rnd() * rnd();
    const v = fringe ? speed * (0.55 + 0.45 * rnd()) : speed;
    const size = Math.cbrt(heavier) * (fringe ? 0.0012 + 0.0016 * rnd() : 0.002 + 0.002 * rnd());
    stream.v = v;
    stream.astray = astray;
    stream.rise = 0.15;
    stream.lead = (dt * i) / count; // as if they had left one after the other during the frame
    fresh.size = size;
    fresh.vol = portion[0];
    jet(fx, c);
  }
}

const drift = new Vector3(); // m/s, of the wound
const turn = new Vector3(); // 1/s, of its jet

/** How the wound has moved since the last frame. */
function follow(spill: Float64Array, time: number, dt: number): void {
  const { jet } = SPILL;
  if (time - spill[jet] < 1.5 * dt) {
    const hz = 1 / dt;
    setXYZ(drift, hz * (at.x - spill[jet + 1]), hz * (at.y - spill[jet + 2]), hz * (at.z - spill[jet + 3]));
    setXYZ(turn, hz * (out.x - spill[jet + 4]), hz * (out.y - spill[jet + 5]), hz * (out.z - spill[jet + 6]));
  } else {
    drift.set(0, 0, 0); // it begins anew
    turn.set(0, 0, 0);
  }
  spill[jet] = time;
  toRow(at, spill, jet + 1);
  toRow(out, spill, jet + 4);
}

/** The jet wanders a little. */
function sway(t: number, phase: number): void {
  out.x += 0.13 * Math.sin(6.3 * t + phase);
  out.y += 0.1 * Math.sin(4.1 * t + 1.7 * phase);
  out.z += 0.13 * Math.cos(5.2 * t + 0.6 * phase);
  out.normalize();
}

/** Each heartbeat begins with a little mist. */
function puff(fx: BloodFX, c: Creature, spill: Float64Array, speed: number, beat: number): void {
  if (beat < 0.5) spill[SPILL.puffed] = 0;
  if (beat <= 0.85 || spill[SPILL.puffed] > 0) return;
  spill[SPILL.puffed] = 1;
  const count = 5 + Math.floor(6 * rnd());
  for (let i = 0; i < count; i++) {
    stream.v = speed * (0.3 + 0.6 * rnd());
    stream.astray = 0.55 * stream.v;
    stream.rise = 0.1;
    stream.lead = 0;
    fresh.size = 0.0008 + 0.0012 * rnd();
    fresh.vol = 0.15 * portion[0];
    jet(fx, c);
  }
}

/** How the drop at hand leaves the wound; its size and volume are in `fresh`. */
const stream = {
  v: FRACTION, // m/s, along `out`
  astray: FRACTION, // m/s: up to half of it off that on each axis
  rise: FRACTION, // m/s, upwards
  lead: FRACTION, // s under way
};

/**
 * One drop that is under way already: it left where the wound was then, to where that pointed, and has fallen since.
 * Otherwise the blood of a runner, and more so of somebody who turns, would lie in a heap for every frame.
 */
function jet(fx: BloodFX, c: Creature): void {
  const { v, astray, rise, lead } = stream;
  const vx = (out.x - turn.x * lead) * v + (rnd() - 0.5) * astray;
  const vy = (out.y - turn.y * lead) * v + (rnd() - 0.5) * astray + rise;
  const vz = (out.z - turn.z * lead) * v + (rnd() - 0.5) * astray;
  const fallen = pull() * lead; // m/s
  fresh.x = at.x + OFF_SKIN * out.x + (vx - drift.x) * lead;
  fresh.y = at.y + OFF_SKIN * out.y + (vy - drift.y - 0.5 * fallen) * lead;
  fresh.z = at.z + OFF_SKIN * out.z + (vz - drift.z) * lead;
  fresh.vx = vx;
  fresh.vy = vy - fallen;
  fresh.vz = vz;
  fx.drops.launch(DROP.ARTERIAL, c.id + 1);
}

// ---- the mouth

/** Animals bring up blood from their airways now and then. */
function coughAlone(fx: BloodFX, c: Creature, dt: number): void {
  const { airBleed, conscious } = c.phys;
  if (airBleed <= 0.02 || conscious <= 0.4) return;
  let wait = (fx.coughs.get(c) ?? 1 + 3 * rnd()) - dt;
  if (wait <= 0) {
    wait = (2.5 + 5 * rnd()) * Math.min(3, 0.15 / airBleed + 0.4);
    fx.coughBlood(c);
  }
  fx.coughs.set(c, wait);
}

/** A mouthful. Some of it may fall back on whoever coughs. */
export function coughBlood(fx: BloodFX, c: Creature): void {
  const { def, rag, marks } = c;
  if (!S.fx.blood || rag.severed[def.CUT_NECK]) return;
  at.fromArray(rag.x, 3 * def.MOUTH);
  headOf(c, out).sub(at).negate();
  out.y -= 0.03;
  out.normalize();
  at.y -= 0.045;
  fx.spray(at, out, 16, 0.8, 2.6, 0.35, 0.001, 0.004, 0.25, DROP.ARTERIAL);
  marks.stainWorld(def.HEAD_BONE, at.x, at.y - 0.01, at.z, 0.025, 0.5);
  fx.mouthRun(c, 2.5);
}

/** Blood that the mouth cannot hold runs down from below the lips. */
export function mouthRun(c: Creature, ml: number): void {
  const { def, rag } = c;
  if (!S.fx.blood || def.kind !== 'human' || rag.severed[def.CUT_NECK]) return;
  c.addLost(c.wounds.find((w) => w.mouth) ?? mouthWound(c), ml);
  c.marks.dirty = true;
}

function mouthWound(c: Creature): Wound {
  const { HEAD_BONE, MOUTH } = c.def;
  const { frames, x } = c.rag;
  const o = 16 * HEAD_BONE; // its second axis points up, its third forwards
  const below = (k: number) => x[3 * MOUTH + k] - 0.04 * frames[o + 4 + k] - 0.01 * frames[o + 8 + k];
  const [nx, ny, nz] = [frames[o + 8], frames[o + 9], frames[o + 10]];
  return c.addWound(HEAD_BONE, below(0), below(1), below(2), nx, ny, nz, WOUND.MOUTH, 0, { mouth: true });
}
