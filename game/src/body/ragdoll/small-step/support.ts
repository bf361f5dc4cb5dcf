// support.ts: muscles are forces inside the body. They hold its pose, but what they would push the whole of it with has to
// come from something it touches: a foot carries more than a hand, and none more than the weakest muscle up to the pelvis.
// So nobody stands on legs without strength, and no hand on a table lifts a body.

import { S } from '../../../core/settings';
import type { BodyDef, Particle } from '../../shape/body-def';
import { weight } from '../integrate';
import { prepare } from '../prepare';
import type { Ragdoll } from '../ragdoll';
import { addSpins, clearSpin, solveSpin, turn } from '../spin';
import { findCentre, parts } from './velocities';

/** How force travels through a body of one definition. */
export interface Carriage {
  parent: Int16Array; // the next particle on the way to the root, -1 for the root
  order: Int16Array; // every parent before its children
  role: Float32Array; // body weights that a particle can carry
  mass: number; // kg
}

const FOOT = 1.2;
const HAND = 0.35;
const OTHER = 0.8; // knees, elbows, trunk

const known = new WeakMap<BodyDef, Carriage>();

function prep2(def: BodyDef): Carriage {
  let carriage = known.get(def);
  if (!carriage) {
    carriage = build(def);
    known.set(def, carriage);
  }
  return carriage;
}

/** Follows the unbroken skeleton outwards from the root. */
function build(def: BodyDef): Carriage {
  const { NP, NC, C_A, C_B, C_GROUP, ROOT, LONG_BONES, MASS } = def;
  const { rigid } = prepare(def);
  const beside: Particle[][] = Array.from({ length: NP }, () => []);
  for (let c = 0; c < NC; c++) {
    if (!rigid[c] || C_GROUP[c] < 0) continue;
    beside[C_A[c]].push(C_B[c]);
    beside[C_B[c]].push(C_A[c]);
  }
  const parents = new Map<Particle, Particle>([[ROOT, -1]]);
  const reach = (i: Particle, from: Particle) => {
    if (!parents.has(i)) parents.set(i, from);
  };
  for (const i of parents.keys()) for (const next of beside[i]) reach(next, i); // grows as it goes
  for (const { mid, prox } of LONG_BONES) reach(mid, prox);
  for (let i = 0; i < NP; i++) reach(i, ROOT);

  const role = new Float32Array(NP).fill(OTHER);
  for (const i of def.FEET.flat()) role[i] = FOOT;
  for (const i of def.HANDS.flat()) role[i] = HAND;
  return {
    parent: Int16Array.from({ length: NP }, (_, i) => parents.get(i) ?? -1),
    order: Int16Array.from(parents.keys()),
    role,
    mass: MASS.reduce((sum, m) => sum + m, 0),
  };
}

const chain = new Float32Array(256); // of the body at work: the weakest muscle from each particle to the root

function measureChains({ k, detached }: Ragdoll, { order, parent }: Carriage): void {
  for (let n = 0; n < order.length; n++) {
    const i = order[n];
    const from = parent[i];
    chain[i] = detached[i] ? 0 : from < 0 ? k[i] : Math.min(k[i], chain[from]);
  }
}

// ---- what carries the body

const MEMORY = 4; // steps for which a foot that has left the ground still counts: people run

/** Of the step at hand: the mean normal of all that carries, and how many body weights it can carry. */
const ground = { x: 0.5, y: 0.5, z: 0.5, holds: 0.5 };

/** Once per step. `_cAge` and the contacts of the last step are known. */
export function findSupport(r: Ragdoll): void {
  const { detached, touchP, contactN, _prevC, _cAge } = r;
  const carriage = prep2(r.def);
  measureChains(r, carriage);
  const { role } = carriage;
  let x = 0;
  let y = 0;
  let z = 0;
  let holds = 0;
  for (let i = 0, o = 0; i < role.length; i++, o += 3) {
    const w = role[i] * chain[i];
    if (detached[i] || _cAge[i] > MEMORY || w <= 0.01) continue;
    const pressed = _prevC[i] === 2 && !touchP[i]; // else something below it is as good as a floor
    x += pressed ? w * contactN[o] : 0;
    y += pressed ? w * contactN[o + 1] : w;
    z += pressed ? w * contactN[o + 2] : 0;
    holds += w;
  }
  const length = Math.sqrt(x * x + y * y + z * z);
  ground.holds = length > 1e-6 ? holds : 0;
  ground.x = x / length;
  ground.y = y / length;
  ground.z = z / length;
}

// ---- muscles

/**
 * Writes what muscles and support do to each particle, m/s2, into A. `gate`: only what the ground gives back moves the
 * body as a whole; `none`: nothing does. False when no muscle acts.
 */
export function muscles(r: Ragdoll, v: Float64Array, A: Float64Array, gate: boolean, none: boolean): boolean {
  const { x, T, TV, k, gc, detached } = r;
  const { MASS } = r.def;
  const { kp, kd } = S.body;
  const { count, list } = parts;
  const up = weight();
  let fx = 0;
  let fy = 0;
  let fz = 0;
  let helped = 0;
  let any = false;
  for (let n = 0; n < count; n++) {
    const i = list[n];
    const o = 3 * i;
    const s = detached[i] ? 0 : k[i];
    const g = detached[i] ? 0 : gc[i];
    let ax = 0;
    let ay = 0;
    let az = 0;
    if (s > 0 || g > 0) {
      any = true;
      helped = Math.max(helped, g);
      const p = kp * s;
      const d = kd * Math.sqrt(s);
      ax = p * (T[o] - x[o]) + d * (TV[o] - v[o]);
      ay = p * (T[o + 1] - x[o + 1]) + d * (TV[o + 1] - v[o + 1]) + up * g;
      az = p * (T[o + 2] - x[o + 2]) + d * (TV[o + 2] - v[o + 2]);
      fx += MASS[i] * ax;
      fy += MASS[i] * ay;
      fz += MASS[i] * az;
    }
    A[o] = ax;
    A[o + 1] = ay;
    A[o + 2] = az;
  }
  if (!any || !(gate || none)) return any;
  asked[0] = fx;
  asked[1] = fy;
  asked[2] = fz;
  asked[3] = 1;
  if (none || !takeWhatIsGiven(r, helped)) dropRest(r, A);
  return true;
}

/**
 * Nobody gives what is left in `asked`: the body loses it as a whole, and keeps what holds its pose. Each part bears as much of
 * the loss as it has strength: else the trunk would push itself up against legs that hang from it.
 */
function dropRest({ x, k, gc, detached, def }: Ragdoll, A: Float64Array): void {
  const { count, list } = parts;
  let all = 0;
  for (let n = 0; n < count; n++) {
    const i = list[n];
    const strength = detached[i] ? 0 : Math.max(k[i], gc[i]);
    bears[n] = strength;
    mass[n] = strength * def.MASS[i];
    all += mass[n];
    for (let o = 3 * i, end = o + 3; o < end; o++) pulled[o] = strength > 0 ? A[o] / strength : 0;
  }
  findCentre(x, mass, centre);
  clearSpin();
  addSpins(x, pulled, parts, mass, centre);
  const lost = solveSpin() ? asked[3] : 0;
  const lx = asked[0] / all;
  const ly = asked[1] / all;
  const lz = asked[2] / all;
  const bx = turn[0] * lost;
  const by = turn[1] * lost;
  const bz = turn[2] * lost;
  for (let n = 0; n < count; n++) {
    const o = 3 * list[n];
    const share = bears[n];
    const rx = x[o] - centre[0];
    const ry = x[o + 1] - centre[1];
    const rz = x[o + 2] - centre[2];
    A[o] -= share * (lx + by * rz - bz * ry);
    A[o + 1] -= share * (ly + bz * rx - bx * rz);
    A[o + 2] -= share * (lz + bx * ry - by * rx);
  }
}

const bears = new Float64Array(256); // strength of each part, 0..1
const mass = new Float64Array(256); // kg, times that
const pulled = new Float64Array(3 * 256); // m/s2, of what bears it
const centre = new Float64Array(3);

/** The force, N, with which the muscles ask to move the body as a whole, and the share of their torque: what is left of it. */
const asked = new Float64Array(4);

const GRIP = 1.2; // x the static friction: who runs away must not slip

const SINKS = -0.1; // m/s of the pose, from which a body goes down with it before it goes on

/**
 * The ground pushes and never pulls, as hard as the legs can bear; sideways, friction limits it, for which at least the
 * weight presses: who comes up over a step is higher than his pose for a moment, and still has to get on. True when that
 * is all.
 */
function takeWhatIsGiven({ def, TV }: Ragdoll, helped: number): boolean {
  const { x, y, z, holds } = ground;
  if (holds === 0) return false;
  const rests = prep2(def).mass * weight(); // N
  const most = rests * Math.min(holds, 1.25 * helped + 0.35);
  const wanted = asked[0] * x + asked[1] * y + asked[2] * z;
  const given = Math.min(most, Math.max(0, wanted));
  const ux = asked[0] - x * wanted;
  const uy = asked[1] - y * wanted;
  const uz = asked[2] - z * wanted;
  const aside = Math.sqrt(ux * ux + uy * uy + uz * uz);
  const presses = TV[3 * def.ROOT + 1] < SINKS ? given : Math.max(given, rests);
  const grip = presses * S.body.muStatic * GRIP;
  if (given === wanted && aside <= grip) return true;
  const share = aside > grip ? grip / aside : 1;
  asked[0] -= x * given + ux * share;
  asked[1] -= y * given + uy * share;
  asked[2] -= z * given + uz * share;
  asked[3] = wanted > 1 ? 1 - given / wanted : 0;
  return false;
}
