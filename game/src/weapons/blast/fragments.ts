// fragments.ts: the fragments of an explosion, each followed like a bullet through cars, doors and bodies. They are fast
// and light: close by they pass a limb, at 12 m they no longer go under the skin.

import { Vector3 } from 'three';
import { armorCheck } from '../../body/armor/protection';
import type { Creature } from '../../body/creature/creature';
import { type ShotTrace, traceShot } from '../../body/health/ballistics';
import { chance } from '../../core/random';
import { shotMachine } from '../../fx/machine-hits';
import type { Game, Job } from '../../game';
import { carAhead } from '../../world/first-hit';
import type { Blast } from './explosion';
import { putOff } from './put-off';
import { rubberBalls } from './rubber-balls';
import { anyWay, findTargets, type Target } from './targets';

const FRAGS = 350;
export const FASTEST = 1400; // m/s
const BATCH = { bodies: 1, things: 3 }; // fragments in a row: the first ones take ten times as long as the others
const FRAG_CAP = 18; // hits on one body that are worked out: a charge against it would send hundreds

const REACH = 40; // m
const WOUNDS = 30; // m within which bodies and cars are looked for
const AT_ONCE = 4; // m to who is hit in the explosion's own frame, full or not: in the next one its air has thrown him away
const PITS = 25; // m
const MOST_PASSES = 3; // through doors and bodies
const BONE_COST = 4; // cm

const LEAST_BUDGET = 0.4; // cm: less doesn't break the skin
const SPENT = 0.3; // behind armour

const TRUNK = 0.3; // m round the core that stops what is no longer worked out
const BESIDE = 0.13; // m beyond a particle's own radius. All skin lies within 0.09 of that, also of who has fallen
const THICKEST = 0.3; // m from a particle to the skin before it

/** All that the fragments of one explosion share. */
export interface Burst {
  readonly k: number; // x penetration
  readonly mass: number; // kg
  readonly decay: number; // m in which the speed falls to 1 / e
  readonly bleed: number | undefined; // x
  targets: readonly Target[];
  sent: number; // fragments so far
}

/** Returns what is to be put off before all else: those that fly towards people some way off. */
export function burstFragments(game: Game, { centre, opts }: Blast): Job[] {
  const burst: Burst = {
    k: opts.fragK ?? 1,
    mass: opts.fragMass ?? 0.0003,
    decay: opts.fragDecay ?? 6.5,
    bleed: opts.fragBleed,
    targets: findTargets(game, centre, opts.fragCap ?? FRAG_CAP, opts.self),
    sent: 0,
  };
  const speed = opts.fragV ?? FASTEST;
  const past: Burst = { ...burst, targets: [] };
  const send = ({ d, misses }: Way) => fragment(game, misses ? past : burst, centre, d, speed);
  const inBatches = (ways: readonly Way[], batch: number) => {
    const jobs: Job[] = [];
    for (let n = 0; n < ways.length; n += batch) {
      jobs.push(() => {
        burst.targets = burst.targets.filter(({ c }) => game.creatures.includes(c)); // somebody may have left
        ways.slice(n, n + batch).forEach(send);
      });
    }
    return jobs;
  };
  const { bodies, things } = sortWays(burst, centre, opts.frags ?? FRAGS);
  let sent = 0;
  while (sent < bodies.length && bodies[sent].away < AT_ONCE) send(bodies[sent++]);
  putOff(game, inBatches(things, BATCH.things));
  if (opts.rubber) rubberBalls(game, burst.targets, centre, opts.rubber, opts.rubberV ?? 200);
  return inBatches(bodies.slice(sent), BATCH.bodies);
}

interface Way {
  readonly d: Vector3;
  readonly away: number; // m to the nearest body that it flies towards, with or without something between
  readonly misses: boolean; // that body and all others: it flies later, and meets nobody who has been thrown in its way
}

/**
 * The nearest bodies come first. Those far off the blast hardly moves, so their fragments still meet them some frames later.
 */
function sortWays(burst: Burst, centre: Readonly<Vector3>, count: number) {
  const bodies: Way[] = [];
  const things: Way[] = [];
  for (let n = 0; n < count; n++) {
    const way = lookAhead(burst, centre, anyWay(new Vector3()));
    (way.away < WOUNDS && !way.misses ? bodies : things).push(way);
  }
  bodies.sort((a, b) => a.away - b.away);
  return { bodies, things };
}

/** `away` is the same for all that fly to one body: else those that only graze it would come first. */
function lookAhead({ targets }: Burst, o: Readonly<Vector3>, d: Vector3): Way {
  let away = Number.POSITIVE_INFINITY;
  for (const { c, root, R } of targets) {
    const along = p.copy(root).sub(o).dot(d);
    if (along <= -R || along >= WOUNDS + R || p.lengthSq() - along * along >= R * R) continue;
    away = Math.min(away, p.length() - R);
    if (away >= AT_ONCE || nearestPart(c, o, d) < WOUNDS) return { d, away, misses: false };
  }
  return { d, away, misses: away < AT_ONCE };
}

// ---- one fragment

/** A body ahead of a fragment. Without a trace its trunk swallows the fragment. */
interface Ahead {
  body: Target;
  t: number; // m
  trace: ShotTrace | null;
  v: number; // m/s
  budget: number; // cm
}

/** Follows one fragment from o along the unit vector d. What it strikes may explode in turn. */
export function fragment(game: Game, burst: Burst, from: Readonly<Vector3>, d: Vector3, V: number): void {
  const o = from.clone();
  const normal = new Vector3();
  const me = ++burst.sent;
  let flown = 0;
  const goOn = (t: number) => {
    o.addScaledVector(d, t);
    flown += t;
  };
  for (let pass = 0; pass < MOST_PASSES; pass++) {
    const tWorld = game.world.rayInFlight(o.x, o.y, o.z, d.x, d.y, d.z, REACH, normal);
    const { machine } = game.world;
    const body = firstBody(burst, me, o, d, V, flown, tWorld);
    const limit = body?.t ?? Math.min(tWorld, WOUNDS);
    if (strikesCar(game, o, d, limit)) return;
    const speedAt = (t: number) => V * Math.exp(-(flown + t) / burst.decay);
    const behindDoor = throughDoor(game, burst, o, d, limit, speedAt);
    if (behindDoor > 0) {
      goOn(behindDoor);
      continue;
    }
    if (behindDoor === STOPPED) return;
    if (!body) {
      if (tWorld >= REACH || flown + tWorld >= PITS) return;
      if (machine) shotMachine(game, machine, at(o, d, tWorld), normal, d, true);
      else game.blood.fragImpact(at(o, d, tWorld), normal, d);
      return;
    }
    const out = body.trace ? wound(game, burst, body, body.trace, o, d, tWorld) : STOPPED;
    if (out === STOPPED) return;
    body.body.by = me;
    goOn(out);
  }
}

const p = new Vector3();

const STOPPED = -1;
const at = (o: Vector3, d: Vector3, t: number) => o.clone().addScaledVector(d, t);
const budgetAt = (v: number, k: number) => 16 * k * (v / FASTEST) ** 2;

function firstBody(
  { targets, k, decay }: Burst,
  me: number,
  o: Vector3,
  d: Vector3,
  V: number,
  flown: number,
  tWorld: number,
): Ahead | null {
  let first: Ahead | null = null;
  for (const body of targets) {
    if (body.by === me) continue;
    const { c, root, R } = body;
    const along = p.copy(root).sub(o).dot(d);
    if (along < -R || along > Math.min(tWorld, WOUNDS) + R) continue;
    if (p.lengthSq() - along * along > R * R) continue;
    const reach = first?.t ?? Math.min(tWorld, REACH);
    if (body.left <= 0) {
      const t = throughTrunk(c, o, d);
      if (t > 0 && t < reach) first = { body, t, trace: null, v: 0, budget: 0 };
      continue;
    }
    const v = V * Math.exp(-(flown + Math.max(0, along)) / decay);
    const budget = budgetAt(v, k);
    if (budget < LEAST_BUDGET || nearestPart(c, o, d) - THICKEST > reach) continue;
    const trace = traceShot(c, o.x, o.y, o.z, d.x, d.y, d.z, tWorld, budget, BONE_COST);
    if (trace && trace.t0 < reach) first = { body, t: trace.t0, trace, v, budget };
  }
  return first;
}

/** Metres to where the ray is nearest to the core; -1 where it passes by. */
function throughTrunk({ rag, def }: Creature, o: Vector3, d: Vector3): number {
  const along = p
    .fromArray(rag.x, 3 * def.CORE)
    .sub(o)
    .dot(d);
  return p.lengthSq() - along * along < TRUNK * TRUNK ? along : -1;
}

/** Metres to the first part of a body that it passes closely; Infinity without one. Far cheaper than to ask the skin. */
function nearestPart({ rag: { x }, def }: Creature, o: Readonly<Vector3>, d: Vector3): number {
  let nearest = Number.POSITIVE_INFINITY;
  for (let i = 0; i < 3 * def.NP; i += 3) {
    const ax = x[i] - o.x;
    const ay = x[i + 1] - o.y;
    const az = x[i + 2] - o.z;
    const along = ax * d.x + ay * d.y + az * d.z;
    if (along <= -THICKEST || along >= nearest) continue;
    const reach = def.RADIUS[i / 3] + BESIDE;
    if (ax * ax + ay * ay + az * az - along * along < reach * reach) nearest = along;
  }
  return nearest;
}

/** A car always stops it. Few of those that strike a wheel harm the tyre. */
function strikesCar(game: Game, o: Vector3, d: Vector3, limit: number): boolean {
  const hit = carAhead(game, o, d, limit, null, true);
  if (!hit) return false;
  if (hit.part !== 'wheel' || chance(0.3)) hit.car.shot(hit, at(o, d, hit.t), d, true);
  return true;
}

/** Metres to just behind a door that it has passed, 0 where there is none. */
function throughDoor(
  { doors }: Game,
  { mass }: Burst,
  o: Vector3,
  d: Vector3,
  limit: number,
  speedAt: (t: number) => number,
): number {
  const hit = doors?.raycast(o, d, limit);
  if (!doors || !hit) return 0;
  const { t, t1 } = hit;
  return doors.shot(hit, at(o, d, t), d, speedAt(t), mass, true) > 0 ? t1 + 0.01 : STOPPED;
}

/** Metres to just behind the body, where it comes out again. */
function wound(
  game: Game,
  { k, mass, bleed }: Burst,
  { body, v, budget }: Ahead,
  trace: ShotTrace,
  o: Vector3,
  d: Vector3,
  tWorld: number,
): number {
  const { c } = body;
  body.left--;
  if (c.invuln) return STOPPED;
  const armour = armorCheck(c, trace, o, d, v, mass, true, 1);
  if (armour) {
    if (armour.stopped) return STOPPED;
    v = armour.speed;
    budget = budgetAt(v, k);
    if (budget < SPENT) return STOPPED;
    trace = traceShot(c, o.x, o.y, o.z, d.x, d.y, d.z, tWorld, budget, BONE_COST) ?? trace;
  }
  const { fx } = c.applyShot(trace, o, d, v, {
    frag: true,
    mass,
    budget0: budget,
    bleedK: bleed,
    sevK: bleed,
  });
  game.blood.bulletWound(fx, d);
  game.onHumanHit(c, fx);
  return trace.exited ? trace.t1 + 0.01 : STOPPED;
}
