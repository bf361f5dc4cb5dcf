// wet-bodies.ts: blood on clothes and skin is carried to what the body touches. Every particle of a body is more or
// less wet: from wounds near it and from pools it lies in. Wet parts smear, drip and throw off drops; prints.ts has
// the marks of hands and feet.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { DROP } from '../../body/health/fluids';
import { clamp01, FRACTION, setXYZ, toRow } from '../../core/maths';
import { S } from '../../core/settings';
import type { World } from '../../world/world';
import { BR } from '../paint/brushes';
import type { BloodFX } from './blood-fx';
import { anyWay, rnd } from './chances';
import { fresh } from './drops';
import { ANY_FACE, mark, UP } from './mark';
import { moverSmear } from './on-movers';
import { type BloodPool, SPOT } from './pools';
import { CLEAN, leavePrints, soakSoles } from './prints';

/** Of one body, by particle. */
export class BodyWetness {
  readonly wet: Float32Array; // 0..1
  readonly lx: Float32Array; // last point of its smear on floor or wall, m
  readonly has: Uint8Array; // 1 while that smear goes on
  readonly stain: Float32Array; // s that it has rested wet on a surface
  readonly soak: Float32Array; // s that it has lain in a pool since its underside was last stained
  readonly seed: Float32Array; // of its smear's streaks
  readonly sl: Float32Array; // m smeared so far
  readonly splashT: Float32Array; // s left in which touching a pool splashes ...
  readonly splashV: Float32Array; // ... at this speed, m/s
  readonly mh: Int16Array; // index + 1 of the mover that it smears, 0: none
  readonly ml: Float32Array; // last point of that smear, in the mover's coordinates
  readonly hands: Float32Array; // how wet each hand was when its skin was last stained
  readonly foot: Float32Array; // how bloody each sole is, 0..1
  readonly near: BloodPool[] = []; // under the body
  dry = false; // everywhere, as far as was seen since its clothes last soaked
  touched = 0; // frame in which it last left or took up any blood

  constructor({ def: { NP, HANDS, FEET } }: Creature) {
    this.wet = new Float32Array(NP);
    this.lx = new Float32Array(3 * NP);
    this.has = new Uint8Array(NP);
    this.stain = new Float32Array(NP);
    this.soak = new Float32Array(NP);
    this.seed = new Float32Array(NP).map(rnd);
    this.sl = new Float32Array(NP);
    this.splashT = new Float32Array(NP);
    this.splashV = new Float32Array(NP);
    this.mh = new Int16Array(NP);
    this.ml = new Float32Array(3 * NP);
    this.hands = new Float32Array(HANDS.length);
    this.foot = new Float32Array(FEET.length);
  }
}

const MOST_STROKES = 8; // of a body, for each frame since it was last looked at
const MOST_THROWS = 2;
const TRACE = 0.04; // wetness from which a part leaves marks

/** What a part touches. As arguments the engine would allocate these numbers a thousand times a frame. */
const touch = {
  dt: FRACTION, // s since it was last looked at
  pressure: FRACTION, // 0..1
  ground: FRACTION, // m, under the part
};

// Frames between two looks, by each body's id
const SOAKS_EVERY = 6; // clothes take seconds to soak
const POOLS_EVERY = 4;
const TOUCHES_EVERY = { near: 2, afar: 4 };

/** One frame of what a body takes up and passes on. */
export function bodyContact(fx: BloodFX, c: Creature, dt: number): void {
  const b = fx._bodies.get(c) ?? fx._body(c);
  const turn = fx.frame + c.id;
  if (turn % SOAKS_EVERY === 0) {
    if (c.wounds.length > 0) {
      b.dry = false;
      bleedOnClothes(c, b, SOAKS_EVERY * dt);
    }
    if (!b.dry && most(b.wet) >= TRACE) stainHands(c, b);
  }
  if (c.rag.sleeping) return; // nor does it dry
  if (turn % POOLS_EVERY === 0) findPools(fx, c, b);
  if (b.dry && b.near.length === 0) return; // as nearly everybody in peace
  const every = c.distant ? TOUCHES_EVERY.afar : TOUCHES_EVERY.near;
  if (turn % every === 0) lookAround(fx, c, b, every, dt);
  leavePrints(fx, c, b);
}

/** All that has touched something in the last `frames` of dt s each. */
function lookAround(fx: BloodFX, c: Creature, b: BodyWetness, frames: number, dt: number): void {
  const { near } = b;
  b.dry = near.length === 0 && most(b.wet) < TRACE && most(b.foot) <= CLEAN;
  if (b.dry) return;
  if (b.touched < fx.frame - TOUCHES_EVERY.afar) {
    b.has.fill(0); // it begins anew
    b.mh.fill(0);
  }
  b.touched = fx.frame;
  touch.dt = frames * dt;
  strokes = frames * MOST_STROKES;
  throws = frames * MOST_THROWS;
  const { attached } = c.rag;
  for (let i = 0; i < c.def.NP; i++) {
    if (attached[i] || i === c.def.MOUTH) continue;
    if (b.wet[i] >= TRACE || near.length > 0) touchAround(fx, c, b, i);
    else b.has[i] = b.mh[i] = 0;
  }
  soakSoles(c, b);
  dryBody(b.wet, touch.dt);
}

function most(values: Float32Array): number {
  let max = 0;
  for (let i = 0; i < values.length; i++) if (values[i] > max) max = values[i];
  return max;
}

const SOAKS_AWAY = 90; // s: into the clothes

function dryBody(wet: Float32Array, dt: number): void {
  const keep = Math.exp(-dt / SOAKS_AWAY);
  for (let i = 0; i < wet.length; i++) wet[i] *= keep;
}

function addWet(b: BodyWetness, i: number, amount: number): void {
  b.wet[i] = Math.min(1, b.wet[i] + amount);
}

// ---- from its own wounds

const wound = new Vector3();

function bleedOnClothes(c: Creature, b: BodyWetness, dt: number): void {
  const { rag, def } = c;
  for (const w of c.wounds) {
    if (w.rate < 0.02) continue;
    c.woundWorld(w, wound);
    for (let i = 0; i < def.NP; i++) {
      if (rag.attached[i]) continue;
      const dx = rag.x[3 * i] - wound.x;
      const dy = rag.x[3 * i + 1] - wound.y;
      const dz = rag.x[3 * i + 2] - wound.z;
      const aside = dx * dx + dz * dz;
      const d = Math.sqrt(aside + dy * dy);
      const reach = def.RADIUS[i] + 0.14;
      if (d < reach) addWet(b, i, dt * (0.1 + 0.14 * w.rate) * (1 - d / reach));
      else if (dy < 0 && dy > -0.5 && aside < (def.RADIUS[i] + 0.12) ** 2) {
        addWet(b, i, dt * (0.04 + 0.06 * w.rate)); // it runs down the clothes
      }
    }
  }
}

function stainHands(c: Creature, b: BodyWetness): void {
  for (let s = 0; s < c.def.HANDS.length; s++) {
    const wrist = c.def.HANDS[s][0];
    const hand = c.def.HANDS[s][1];
    const wet = Math.max(b.wet[wrist], b.wet[hand]);
    if (wet <= b.hands[s] + 0.15) continue;
    b.hands[s] = wet;
    stainSkin(c, hand, 0, 0.07, 0.8 * wet);
  }
}

/** Around the point `below` m under a particle. */
function stainSkin(c: Creature, i: number, below: number, r: number, amount: number): void {
  const { x } = c.rag;
  const y = x[3 * i + 1] - below;
  c.marks.stainWorld(c.nearestBone(x[3 * i], y, x[3 * i + 2]), x[3 * i], y, x[3 * i + 2], r, amount);
}

// ---- what it touches

const AROUND = 0.3; // m that a body may move until it looks again

/** Once a body: to ask all pools for every particle would cost more than its physics. */
function findPools({ pools, _spots }: BloodFX, { rag: { x } }: Creature, { near }: BodyWetness): void {
  if (near.length > 0) near.length = 0;
  if (pools.length === 0) return;
  let x0 = x[0];
  let x1 = x0;
  let z0 = x[2];
  let z1 = z0;
  for (let k = 3; k < x.length; k += 3) {
    if (x[k] < x0) x0 = x[k];
    if (x[k] > x1) x1 = x[k];
    if (x[k + 2] < z0) z0 = x[k + 2];
    if (x[k + 2] > z1) z1 = x[k + 2];
  }
  const spots = _spots.of(pools);
  for (let i = 0, k = 0; i < pools.length; i++, k += SPOT) {
    if (spots[k + 3] < DOT) continue;
    const r = INSIDE * spots[k + 3] + AROUND;
    if (spots[k] + r <= x0 || spots[k] - r >= x1) continue;
    if (spots[k + 2] + r <= z0 || spots[k + 2] - r >= z1) continue;
    if (pools[i].vol > 0) near.push(pools[i]);
  }
}

const INSIDE = 0.8; // share of a pool's radius that wets
const DOT = 0.02; // m: smaller pools are spots. A wet sole leaves some, and would never dry on them
const LEVEL = 0.05; // m: what differs more in height lies on another floor

let strokes = 0; // left to the body at hand
let throws = 0;

const centre = new Vector3();
const normal = new Vector3();

/** Particle i of the body: what it throws off, and what it leaves on floor, wall or mover. */
function touchAround(fx: BloodFX, c: Creature, b: BodyWetness, i: number): void {
  const { x, px, mvHit, contact, contactN } = c.rag;
  const { world } = fx;
  const { dt } = touch;
  const k = 3 * i;
  const r = c.def.RADIUS[i];
  if (b.wet[i] > 0.3 && throws > 0) castOff(fx, c, b, i);
  if (b.splashT[i] > 0) b.splashT[i] -= dt;
  if (mvHit?.[i]) {
    moverSmear(fx, c, b, i);
    b.has[i] = 0;
    return;
  }
  b.mh[i] = 0;
  setXYZ(centre, x[k], x[k + 1], x[k + 2]);
  if (centre.y < world.pool.water + 0.03 && world.inHole(centre.x, centre.z)) {
    b.has[i] = 0;
    b.wet[i] *= Math.exp(-dt / RINSED);
    return;
  }

  const falls = (px[k + 1] - x[k + 1]) * S.sim.physicsHz;
  if (contact[i] === FREE && b.has[i] === 0 && falls <= PLUNGES) return;
  findGround(world);
  const { ground } = touch;
  const gap = centre.y - r - ground;
  const drags = b.has[i] === 1 && Math.abs(b.lx[k + 1] - ground) < LEVEL;
  if (gap < (drags ? BOUNCE : TOUCH)) {
    for (let n = 0; n < b.near.length; n++) {
      const pool = b.near[n];
      if (Math.abs(pool.y - ground) > LEVEL) continue;
      if ((pool.x - centre.x) ** 2 + (pool.z - centre.z) ** 2 >= (INSIDE * pool.r) ** 2) continue;
      lieInPool(fx, c, b, i, pool);
      break;
    }
    centre.y = ground;
    touch.pressure = clamp01(1 - gap / TOUCH);
    rub(fx, c, b, i, centre, UP);
    return;
  }
  if (contact[i] === 2) {
    setXYZ(normal, contactN[k], contactN[k + 1], contactN[k + 2]);
    touch.pressure = 1;
    if (Math.abs(normal.y) > 0.5) b.has[i] = 0;
    else rub(fx, c, b, i, centre.addScaledVector(normal, -r), normal);
    return;
  }
  b.has[i] = 0;
  if (falls > PLUNGES && gap < Math.max(0.2, falls * dt)) {
    b.splashT[i] = Math.max(0.08, 1.5 * dt); // also where few frames are drawn, it lasts to the next look
    b.splashV[i] = falls;
  }
}

/** By itself: within `touchAround` the engine would not inline the question, and put its numbers on the heap. */
function findGround(world: World): void {
  touch.ground = world.groundAt(centre.x, centre.z, centre.y);
}

const RINSED = 12; // s, in water
const FREE = 0; // in `contact`: nothing within 2 cm
const PLUNGES = 1.2; // m/s, into a pool that it then splashes
const TOUCH = 0.018; // m over the floor that still touch it
const BOUNCE = 0.05; // m: the small jumps of a dragged body don't break its trail

const fling = new Vector3();

const SWUNG = 3.2; // m/s

/**
 * A very wet part that is swung throws a few drops. Against the pelvis: the chest of a runner moves as fast as an arm that
 * strikes, and would leave a heap of drops every 30 cm.
 */
function castOff(fx: BloodFX, c: Creature, b: BodyWetness, i: number): void {
  const { x, px } = c.rag;
  const k = 3 * i;
  const root = 3 * c.def.ROOT;
  let swing = 0;
  for (let a = 0; a < 3; a++) swing += (x[k + a] - px[k + a] - x[root + a] + px[root + a]) ** 2;
  if (Math.sqrt(swing) * S.sim.physicsHz <= SWUNG || rnd() >= 12 * touch.dt * b.wet[i]) return;
  const hz = S.sim.physicsHz;
  setXYZ(fling, hz * (x[k] - px[k]), hz * (x[k + 1] - px[k + 1]), hz * (x[k + 2] - px[k + 2]));
  const speed = fling.length();
  const out = c.def.RADIUS[i] / Math.max(speed, 0.1);
  for (let n = 0; n < 3; n++) {
    const j = 0.9 + 0.35 * rnd();
    fresh.x = x[k] + out * fling.x;
    fresh.y = x[k + 1] + out * fling.y;
    fresh.z = x[k + 2] + out * fling.z;
    fresh.vx = fling.x * j + 0.4 * (rnd() - 0.5);
    fresh.vy = fling.y * j + 0.3;
    fresh.vz = fling.z * j + 0.4 * (rnd() - 0.5);
    fresh.size = 0.002 + 0.002 * rnd();
    fresh.vol = 0.06;
    fx.drops.launch(DROP.BLOOD, c.id + 1);
  }
  b.wet[i] = Math.max(0, b.wet[i] - 0.05);
  throws--;
}

function lieInPool(fx: BloodFX, c: Creature, b: BodyWetness, i: number, pool: BloodPool): void {
  const { dt, ground } = touch;
  const r = c.def.RADIUS[i];
  addWet(b, i, 3 * dt);
  pool.vol = Math.max(0, pool.vol - 0.15 * dt);
  b.soak[i] += dt;
  if (b.soak[i] > 0.4) {
    b.soak[i] = 0;
    stainSkin(c, i, 0.75 * r, 1.25 * r, 0.35);
  }
  if (b.splashT[i] <= 0 || pool.vol <= 20) return;
  b.splashT[i] = 0;
  const v = Math.min(4, b.splashV[i]);
  const drops = Math.round(6 + 60 * v * r);
  for (let n = 0; n < drops; n++) {
    const a = anyWay();
    const out = 0.55 * v * (0.6 + rnd());
    const up = out * (0.4 + 0.5 * rnd());
    const cos = Math.cos(a);
    const sin = Math.sin(a);
    const size = 0.0015 + 0.003 * rnd();
    const x = centre.x + r * cos;
    const z = centre.z + r * sin;
    fx.spawn(x, ground + 0.01, z, out * cos, up, out * sin, size, 0.08, DROP.BLOOD, c.id + 1);
  }
}

// ---- smears

const last = new Vector3();
const way = new Vector3();

const JUMP = 1.2; // m since the last look: no smear across it ...
const FASTEST = 36; // m/s ... unless a body may have slid so far
const SHORTEST = 0.035; // m of a stroke

/** Particle i touches a surface at p. */
function rub(fx: BloodFX, c: Creature, b: BodyWetness, i: number, p: Vector3, n: Readonly<Vector3>): void {
  const k = 3 * i;
  if (!b.has[i]) {
    b.has[i] = 1;
    b.seed[i] = rnd();
    b.sl[i] = 0;
    toRow(p, b.lx, k);
    return;
  }
  setXYZ(last, b.lx[k], b.lx[k + 1], b.lx[k + 2]);
  const far = way.copy(p).sub(last).length();
  if (far > Math.max(JUMP, FASTEST * touch.dt)) {
    toRow(p, b.lx, k);
    return;
  }
  if (far < 0.04 && b.wet[i] > 0.25) seep(fx, c, b, i, p, n);
  const wet = b.wet[i];
  if (far < SHORTEST || wet < TRACE || strokes === 0) return;
  // Each stroke fades at its ends, where its neighbours fade in: with one seed they read as one smear
  const { pressure } = touch;
  const wide = c.def.RADIUS[i] * (0.5 + 0.3 * wet) * (0.65 + 0.35 * pressure);
  const keep = Math.exp(-far / 0.9);
  const overlap = Math.min(0.03, wide / 2, far / 2);
  const long = far / 2 + overlap + 0.001;
  last.add(p).multiplyScalar(0.5);
  const amount = 0.03 + 0.3 * wet;
  mark(
    fx.surf,
    ANY_FACE,
    BR.SMEAR,
    last,
    n,
    way,
    long,
    wide,
    amount,
    b.seed[i],
    b.sl[i],
    keep,
    pressure,
    overlap,
  );
  b.sl[i] += far;
  b.wet[i] *= keep;
  toRow(p, b.lx, k);
  strokes--;
}

const SEEPS_EVERY = 1.2; // s

/** A wet part that rests lets blood out. */
function seep(fx: BloodFX, c: Creature, b: BodyWetness, i: number, p: Vector3, n: Readonly<Vector3>): void {
  const r = c.def.RADIUS[i];
  b.stain[i] += touch.dt;
  if (b.stain[i] <= SEEPS_EVERY) return;
  b.stain[i] = 0;
  const wet = b.wet[i];
  if (n === UP) fx._feedPool(p.x, p.y, p.z, 0.5 * wet);
  else {
    const amount = 0.12 + 0.2 * wet;
    mark(fx.surf, ANY_FACE, BR.SMEAR, p, n, UP, 0.48 * r, 0.8 * r, amount, b.seed[i], 9 * rnd(), 1, 1);
    last.set(p.x, p.y - 0.3 * r, p.z);
    fx._wallFeed(last, 0.35 * wet, n);
    last.fromArray(b.lx, 3 * i);
  }
  b.wet[i] = Math.max(0, wet - 0.04);
}
