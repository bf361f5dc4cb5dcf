// landing.ts: the thud of a body that lands, and the skin it leaves on the road.

import { Vector3 } from 'three';
import { FRACTION } from '../../core/maths';
import { S } from '../../core/settings';
import type { BodyDef, Particle } from '../shape/body-def';
import type { Creature } from './creature';
import { heightOver } from './impacts';

// ---- scrapes

/** Skin lost by sliding, per particle, for life. */
export interface ScrapeState {
  acc: Float32Array; // wear since the last scrape
  n: Uint8Array; // scrapes made
}

const SLIDES = 2; // m/s below which skin holds
const WORN = 0.7; // wear that makes a scrape
const MOST_SHALLOW = 3;
const MOST_DEEP = 5; // with the shallow ones before them
const DEEP = 8; // m/s

const SLOTS = 16;
const drift = new Float64Array(4 * SLOTS); // per piece: mass-weighted step x, y, z in kg m, then kg
const slotOf = (piece: number) => 4 * Math.min(piece, SLOTS - 1);

/** Once per physics step of h seconds. */
export function scrape(c: Creature, h: number): void {
  const { rag, def } = c;
  if (rag.speed2 < SLIDES * SLIDES || c.invuln || c.inWater || h <= 0 || !touches(c)) return;
  const upright = !rag.detached[def.ROOT] && heightOver(c, def.ROOT) > 0.4 * def.height;
  if (upright) return;

  sumDrift(c);
  for (let i = 0; i < def.NP; i++) if (rag.contact[i] && !rag.attached[i]) wear(c, i, h);
}

function touches({ rag: { contact, attached } }: Creature): boolean {
  for (let i = 0; i < contact.length; i++) if (contact[i] && !attached[i]) return true;
  return false;
}

function sumDrift({ rag: { x, px, detached, attached }, def: { MASS } }: Creature): void {
  drift.fill(0);
  for (let i = 0, o = 0; i < MASS.length; i++, o += 3) {
    if (attached[i]) continue;
    const s = slotOf(detached[i]);
    drift[s] += MASS[i] * (x[o] - px[o]);
    drift[s + 1] += MASS[i] * (x[o + 1] - px[o + 1]);
    drift[s + 2] += MASS[i] * (x[o + 2] - px[o + 2]);
    drift[s + 3] += MASS[i];
  }
}

/**
 * Wears the skin of a touching particle by the speed of its whole piece along the ground: friction stops the particle
 * itself at once, even while the body slides at the speed of a car.
 */
function wear(c: Creature, i: Particle, h: number): void {
  const { contactN: n, detached } = c.rag;
  const o = 3 * i;
  const s = slotOf(detached[i]);
  const rate = S.sim.physicsHz / drift[s + 3];
  const into = (drift[s] * n[o] + drift[s + 1] * n[o + 1] + drift[s + 2] * n[o + 2]) * rate;
  const x = drift[s] * rate - into * n[o];
  const y = drift[s + 1] * rate - into * n[o + 1];
  const z = drift[s + 2] * rate - into * n[o + 2];
  const v = Math.sqrt(x * x + y * y + z * z);
  if (v < SLIDES) return;

  c._scr ??= { acc: new Float32Array(c.def.NP), n: new Uint8Array(c.def.NP) };
  const state = c._scr;
  state.acc[i] += (v - 1.5) * h * (1 + v / 10);
  if (state.acc[i] < WORN) return;
  state.acc[i] = 0;
  const deep = state.n[i] >= MOST_SHALLOW && v > DEEP;
  if (state.n[i] >= (deep ? MOST_DEEP : MOST_SHALLOW)) return;
  state.n[i]++;
  graze(c, i, new Vector3(x / v, y / v, z / v), v, deep);
}

function graze(c: Creature, i: Particle, along: Vector3, v: number, deep: boolean): void {
  const { rag, def, phys } = c;
  const n = new Vector3().fromArray(rag.contactN, 3 * i);
  const q = new Vector3().fromArray(rag.x, 3 * i).addScaledVector(n, -def.RADIUS[i]);
  const bone = c.nearestBone(q.x, q.y, q.z);
  const halfLen = Math.min(0.08, 0.03 + 0.004 * v);
  const w = c.gash(bone, q.x, q.y, q.z, -n.x, -n.y, -n.z, along, halfLen, deep ? 0.012 : 0.004);
  phys.addBleed('tissue', 'a.abrasion', (deep ? 1.2 : 0.25) + 0.04 * v, false, w, deep ? 0.5 : 0.3);
  phys.pain = Math.min(3, phys.pain + (deep ? 0.5 : 0.15));
  c.structVer++;
}

// ---- landings

/** Watches one body, or one piece of it, for landings. */
export interface LandTracker {
  y: number; // m, last height; NaN while unknown
  pk: number; // m/s, fastest way down
  hit: boolean; // something held it up since then
  armed: boolean;
  cd: number; // s
  last: number; // m/s, last landing
  lastT: number; // s
  yLow: number; // m, since the last landing
  still: number; // s
}

export const newTracker = (): LandTracker => ({
  y: Number.NaN,
  pk: FRACTION,
  hit: false,
  armed: true,
  cd: FRACTION,
  last: FRACTION,
  lastT: -9,
  yLow: FRACTION,
  still: FRACTION,
});

const FLOOR = 0.65; // height of a contact's normal from which it carries

// What trackers watch: written by `gather`.
const centre = new Vector3();
let mass = 0; // kg
let grounded = false;

/**
 * Once per frame: a landing is heard. Speeds are measured over the time that physics has moved on: in slow motion most
 * frames hold no step of it, and the others seem to fall many times too fast.
 */
export function fallSound(c: Creature): void {
  const dt = c._fallT;
  if (dt === 0) return;
  c._fallT = 0;
  const { rag } = c;
  if (rag.steady && !c._fs && !rag.anyCut) return; // as most are
  const { def, game, time } = c;
  const safe = !rag.anyCut && (rag.steady || rag.hardlyMoves || staysUp(c)); // on its feet, or lying still
  if (safe || rag.sleeping || rag.wet || rag.held || c.inWater || time < 0.5) {
    if (c._fs) forget(c._fs);
    if (rag.anyCut) c._fsP.forEach(forget);
    return;
  }
  const size = def.height / 1.75;
  const { trunk, all, total } = weights(def);

  gather(c, 0, trunk);
  if (mass > 0) {
    c._fs ??= newTracker();
    const v = landTick(c._fs, centre.y, grounded, dt, time, 1.6);
    centre.y -= 0.1;
    if (v) game.audio.bodyFall(centre, v, size);
  }
  if (!rag.anyCut) return;
  for (let ci = 0; ci < def.CUTS.length; ci++) {
    if (!rag.severed[ci]) continue;
    gather(c, ci + 1, all);
    if (mass === 0) continue; // smaller pieces have taken all of it
    c._fsP[ci] ??= newTracker();
    const v = landTick(c._fsP[ci], centre.y, grounded, dt, time, 1.4);
    if (v) game.audio.bodyFall(centre, 0.7 * v, size * (0.55 + 0.45 * Math.cbrt(mass / total)));
  }
}

const SINKS = 0.5; // m/s

/** Its hips don't sink, and the last landing is over. */
function staysUp({ rag: { x, px }, def, _fs: f }: Creature): boolean {
  const o = 3 * def.ROOT + 1;
  return (x[o] - px[o]) * S.sim.physicsHz > -SINKS && (!f || (f.armed && f.pk === 0 && f.cd <= 0));
}

function forget(f: LandTracker): void {
  f.y = Number.NaN;
  f.pk = 0;
}

interface Weights {
  trunk: Uint8Array; // its heavy particles
  all: Uint8Array;
  total: number; // kg
}

const known = new WeakMap<BodyDef, Weights>();

function weights(def: BodyDef): Weights {
  let w = known.get(def);
  if (!w) {
    const all = Uint8Array.from(def.MASS.keys());
    const heavy = Math.max(...def.MASS) / 4;
    w = {
      trunk: all.filter((i) => def.MASS[i] >= heavy),
      all,
      total: def.MASS.reduce((sum, m) => sum + m, 0),
    };
    known.set(def, w);
  }
  return w;
}

/** The mass centre of those particles that belong to a piece, and whether one of them rests on something. */
function gather({ rag, def: { MASS } }: Creature, piece: number, particles: Uint8Array): void {
  const { x, detached, contact, contactN } = rag;
  let cx = 0;
  let cy = 0;
  let cz = 0;
  let sum = 0;
  grounded = false;
  for (let k = 0; k < particles.length; k++) {
    const i = particles[k];
    if (detached[i] !== piece) continue;
    const o = 3 * i;
    const m = MASS[i];
    sum += m;
    cx += m * x[o];
    cy += m * x[o + 1];
    cz += m * x[o + 2];
    if (contact[i] === 2 && contactN[o + 1] >= FLOOR) grounded = true;
  }
  mass = sum;
  if (sum > 0) centre.set(cx / sum, cy / sum, cz / sum);
}

/**
 * One frame of a tracker; y the height in m. Returns the speed of a landing of at least vMin, else 0. After one it
 * listens again once the body has risen 25 cm or lain still, so that a bounce is not a second fall.
 */
export function landTick(
  f: LandTracker,
  y: number,
  gnd: boolean,
  dt: number,
  time: number,
  vMin: number,
): number {
  f.cd -= dt;
  const before = f.y;
  f.y = y;
  if (Number.isNaN(before)) return 0;
  const vy = (y - before) / dt;
  if (!f.armed) {
    f.yLow = Math.min(f.yLow, y);
    f.still = Math.abs(vy) < 0.3 ? f.still + dt : 0;
    if (y - f.yLow > 0.25 || f.still > 1.2) {
      f.armed = true;
      f.last = 0;
    }
  }
  if (vy < -1.3) {
    // What strikes the ground end first has often left it again by the time its middle stops.
    f.hit = gnd || (f.hit && -vy <= f.pk);
    f.pk = Math.max(f.pk, -vy);
    return 0;
  }
  if (f.pk === 0 || vy < -0.35 * f.pk) return 0;

  const v = f.pk;
  f.pk = 0;
  const landed = gnd || f.hit;
  const bounce = (!f.armed && v < 0.6 * f.last + 1.2) || (time - f.lastT < 1.5 && v < 0.6 * f.last);
  if (!landed || f.cd > 0 || v < vMin || bounce) return 0;
  f.armed = false;
  f.yLow = y;
  f.still = 0;
  f.cd = 0.45;
  f.last = v;
  f.lastT = time;
  return v;
}
