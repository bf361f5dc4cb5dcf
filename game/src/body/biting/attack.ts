// attack.ts: somebody pounces on a body, hangs on to it, and bites until it is satisfied, too late, or pushed off.

import { Vector3 } from 'three';
import { FRACTION } from '../../core/maths';
import { chance, uniform } from '../../core/random';
import { S } from '../../core/settings';
import type { Creature } from '../creature/creature';
import { chestOf, headOf, rootOf } from '../creature/points';
import type { Particle } from '../shape/body-def';
import { biteAt, clawAt } from './bites';
import { kick } from './kick';

/** What kind of attacker it is. */
export interface AttackParams {
  readonly state: string; // of the attacker meanwhile
  readonly dmg: number; // x the wounds
  readonly every: readonly [least: number, more: number]; // s between bites
  readonly chunkP: number; // chance that a bite tears flesh out
  readonly chunks: number; // most of those
  readonly claw: boolean;
  readonly lunge: number; // m/s
  readonly knock: number; // m/s that the victim gets
  readonly maxHold: number; // s
  readonly freeK: number; // chance/s that a strong victim gets free
  readonly deadHold: number; // s that it goes on after the victim has died
  onBite?(v: Creature, by: Creature): void;
  release?(v: Creature): boolean; // it has had enough of that one
}

/** Seconds of world time. A class, as `NpcWeapon` is, and for the same reason. */
export class AttackState {
  victim: Creature | null = null;
  holdT = FRACTION; // since the pounce
  biteT = FRACTION; // until the next bite
  deadT = FRACTION; // that the victim has been dead
  chunks = 0; // torn out
  clawT = 0.6; // until the next scratch
  shakeT = FRACTION; // of shaking the head after a bite
  cd = FRACTION; // until the next pounce
  restT = FRACTION; // that an animal still stands over whom it has let go of
}

const u = new Vector3();
const at = new Vector3();
const p = new Vector3();

const trunk = ({ def }: Creature): readonly Particle[] => [def.CHEST, def.HEAD, def.CORE];

/** For its voice. */
export const sizeOf = ({ def }: Creature): 's' | 'm' | 'l' =>
  def.kind === 'human' ? 'm' : def.kind.endsWith('_s') ? 's' : 'l';

const LEAP = 0.8; // s in which it may still be on its way

export function lungeAt(c: Creature, v: Creature, st: AttackState, O: AttackParams): void {
  const { game } = c;
  rootOf(c, at);
  rootOf(v, p);
  u.subVectors(p, at).setY(0);
  const l = u.length() || 1;
  u.divideScalar(l);
  const k = O.lunge * (1 + 0.6 * Math.min(1, Math.max(0, l - 0.9) / 1.1));
  for (const i of trunk(c)) kick(c, i, u.x * k, 1.1, u.z * k);
  const heavy = (v.def.mass ?? 70) > 1.6 * (c.def.mass ?? 70);
  if (!heavy || chance(0.55)) {
    for (const i of trunk(v)) kick(v, i, u.x * O.knock, 0.3, u.z * O.knock);
    if (v.state !== 'dead') v.setState('fallen');
  }
  v.lastHitT = v.time;
  game.audio.vocal(c.zombie ? 'snarl' : 'growl', at, sizeOf(c));
  game.audio.thud(sizeOf(c) === 'l' ? 9 : 5, 5, p);
  v.brain?.onHit(at.clone(), false, c);
  v.phys.scare(1);
  c.rag.wake();
  v.rag.wake();
  v.grabbedBy = c;
  Object.assign(st, {
    victim: v,
    holdT: 0,
    biteT: uniform(0.2, 0.4),
    deadT: 0,
    chunks: 0,
    clawT: 0.4,
    shakeT: 0,
  });
  c.setState(O.state);
}

/** How a hold goes on: `free` when the victim has pushed the attacker off, `gone` when that one has let go. */
export type Hold = 'hold' | 'free' | 'gone';

/** Once a frame. At the end of a hold the attacker lies there, but for an animal that has let go by itself. */
export function biteTick(c: Creature, dt: number, st: AttackState, O: AttackParams): Hold {
  const v = st.victim;
  st.holdT += dt;
  if (v?.phys.dead) st.deadT += dt;
  if (
    !v ||
    !c.game.creatures.includes(v) ||
    st.deadT > O.deadHold ||
    st.holdT > O.maxHold ||
    O.release?.(v)
  ) {
    turnAway(c, st);
    return 'gone';
  }
  const part = nearestPart(c, v);
  const far = headOf(c, at).distanceTo(p.fromArray(v.rag.x, 3 * part));
  const leaps = st.holdT < LEAP;
  if (!leaps && pushesFree(v, O, dt)) {
    rootOf(c, u).sub(rootOf(v, at)).setY(0.3);
    u.normalize().multiplyScalar(2.5);
    for (const i of [c.def.CHEST, c.def.HEAD]) kick(c, i, u.x, u.y, u.z);
    letGo(c, st, 2.2);
    return 'free';
  }
  if (far > (leaps ? 2.6 : 1.1)) {
    turnAway(c, st);
    return 'gone';
  }
  v.grabbedBy = c; // another may just have let go of it
  hang(c, v, part, st, dt, leaps);
  bite(c, v, part, far, st, O, dt);
  return 'hold';
}

/** Not what rides on a bone, nor what is cut off. */
function nearestPart(c: Creature, { rag, def }: Creature): Particle {
  headOf(c, at);
  let nearest = def.ROOT;
  let best = Number.POSITIVE_INFINITY;
  for (let i = 0; i < def.NP; i++) {
    if (rag.attached[i] || rag.detached[i]) continue;
    const d = p.fromArray(rag.x, 3 * i).distanceToSquared(at);
    if (d >= best) continue;
    best = d;
    nearest = i;
  }
  return nearest;
}

function pushesFree({ phys, brain }: Creature, { freeK }: AttackParams, dt: number): boolean {
  if (phys.dead) return false;
  const strength = Math.min(1, phys.conscious) * Math.min(1, brain?.stamina ?? 0.7) * phys.vf;
  return chance(dt * freeK * strength ** 2);
}

export function letGo(c: Creature, st: AttackState, wait: number): void {
  release(c, st, wait);
  c.setState('fallen');
}

const RESTS = 1.2; // s

function turnAway(c: Creature, st: AttackState): void {
  if (c.def.kind === 'human') {
    letGo(c, st, 1.5);
    return;
  }
  release(c, st, 1.5); // it has stood all the time
  st.restT = RESTS;
  c.setState(c.zombie ? 'zwalk' : 'hunt');
}

function release(c: Creature, st: AttackState, wait: number): void {
  if (st.victim?.grabbedBy === c) st.victim.grabbedBy = null;
  st.victim = null;
  st.cd = wait;
}

const MOUTH = 0.25; // m of the head over the wound: so the face looks at it

/** Head and chest on the victim, one hand holds its chest, the other rakes. */
function hang(c: Creature, v: Creature, part: Particle, st: AttackState, dt: number, leaps: boolean): void {
  const { def } = c;
  p.fromArray(v.rag.x, 3 * part);
  let shake = 0;
  if (st.shakeT > 0) {
    st.shakeT -= dt;
    shake = 0.09 * Math.sin(26 * st.holdT);
  }
  headOf(c, u).sub(chestOf(c, at));
  u.set(u.z, 0, -u.x).normalize().multiplyScalar(shake);
  const y = p.y;
  pull(
    c,
    def.HEAD,
    at
      .copy(p)
      .add(u)
      .setY(y + MOUTH),
    leaps ? 5 : 2.6,
    30 * dt,
  );
  if (def.MOUTH !== def.HEAD)
    pull(
      c,
      def.MOUTH,
      at
        .copy(p)
        .add(u)
        .setY(y + 0.04),
      leaps ? 5 : 2.6,
      60 * dt,
    );
  pull(c, def.CHEST, at.copy(p).setY(y + 0.22), leaps ? 4 : 1.5, 8 * dt);
  const points = clawPoints(c);
  for (let k = 0; k < points.length; k++) {
    if (c.rag.detached[points[k]]) continue;
    chestOf(v, at);
    if (k === 1) at.y += 0.25 * Math.max(0, Math.sin(5.5 * st.holdT));
    pull(c, points[k], at, 1.8, 8 * dt);
  }
}

const speed = new Vector3();

function pull(c: Creature, i: Particle, to: Vector3, most: number, k: number): void {
  const { x, px } = c.rag;
  const o = 3 * i;
  speed.set(to.x - x[o], to.y - x[o + 1], to.z - x[o + 2]);
  if (speed.lengthSq() < 1e-8) return;
  speed.multiplyScalar(6).clampLength(0, most);
  const hz = S.sim.physicsHz;
  speed.x -= (x[o] - px[o]) * hz;
  speed.y -= (x[o + 1] - px[o + 1]) * hz;
  speed.z -= (x[o + 2] - px[o + 2]) * hz;
  speed.multiplyScalar(Math.min(1, k));
  kick(c, i, speed.x, speed.y, speed.z);
}

const claws = new WeakMap<Creature['def'], readonly Particle[]>();

/** Hands, or the front paws. */
function clawPoints({ def }: Creature): readonly Particle[] {
  const known = claws.get(def);
  if (known) return known;
  const hands = def.HANDS.map(([, hand]) => hand);
  const points = hands.length > 0 ? hands : def.FEET.slice(0, 2).map(([paw]) => paw);
  claws.set(def, points);
  return points;
}

function bite(
  c: Creature,
  v: Creature,
  part: Particle,
  far: number,
  st: AttackState,
  O: AttackParams,
  dt: number,
): void {
  st.biteT -= dt;
  if (st.biteT <= 0 && far < v.def.RADIUS[part] + MOUTH + 0.05) {
    st.biteT = O.every[0] + uniform(0, O.every[1]);
    st.shakeT = 0.35;
    biteAt(c, v, part, st, O);
  }
  st.clawT -= dt;
  if (!O.claw || st.clawT > 0) return;
  st.clawT = uniform(0.7, 1.3);
  clawAt(c, v, clawPoints(c), O);
}

/** Pinned by somebody who still bites. */
export function heldDown(c: Creature): boolean {
  const { grabbedBy: by, game } = c;
  if (!by || by.phys.dead || !game.creatures.includes(by)) return false;
  const hold = by.state === 'zbite' ? by.zombie : by.state === 'maul' ? by.hunt : null;
  return hold?.victim === c;
}
