// step.ts: the road of one bullet through everything it can meet. It is flown in straight stretches, each up to
// the next thing that takes something from it.
//
// The shot's own record is the only working memory: what a bullet sets off may fire another one before it returns.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { mayMeet } from '../../body/creature/picking';
import { type ShotTrace, traceShot } from '../../body/health/ballistics';
import { S } from '../../core/settings';
import { shotMachine } from '../../fx/machine-hits';
import type { Game } from '../../game';
import type { ContainerBody } from '../../rigs/containers/body';
import type { Mover } from '../../world/movers';
import type { Weapon } from '../weapon';
import { strikeBody } from './body-hit';
import { meetNearest } from './obstacles';
import { hitPlayer, toPlayer } from './player-hit';
import { advance, energy, pass, RANGE, type ShotState, stop, throughWalls } from './shot-state';
import { dragonSurface, isLessLethal, pepperPuff } from './special-rounds';
import { enterWater, inWater, slowInWater } from './underwater';

const MOST_STRETCHES = 10; // in one step, however many thin things lie on the way
const WET_STEP = 0.25; // m: the drag of water is applied in short pieces
const FAR = 900; // m

const NOTHING = Number.POSITIVE_INFINITY;

const wallNormal = new Vector3();

export function stepShot(w: Weapon, st: ShotState, len: number): ShotState {
  const { game } = w;
  const { o, W } = st;
  const { x, y, z } = o;
  let dry = 0; // m above the water
  if (!st.wet && inWater(game, o)) st.wet = true;
  st.left = st.wet ? Math.min(len, WET_STEP) : len;
  for (let n = 0; n < MOST_STRETCHES && st.alive && st.left > 0; n++) {
    const wet = st.wet;
    const { x: fromX, y: fromY, z: fromZ } = o;
    stretch(w, st);
    holeBottle(game, fromX, fromY, fromZ, o);
    if (st.wet && !wet) dry = distance(o, x, y, z);
  }
  const way = distance(o, x, y, z);
  const range = W.maxRange || RANGE;
  if (st.wet) slowInWater(game, st, way - dry);
  if (!st.alive && !st.npc && S.debug.bulletFx !== 'none' && st.flown + way < range) {
    game.funfx?.bulletFx(o, wallNormal, st.dir, W.pellets || 1);
  }
  st.flown += way;
  if (st.flown > range) st.alive = false;
  return st;
}

const distance = (p: Vector3, x: number, y: number, z: number) => Math.hypot(p.x - x, p.y - y, p.z - z);

const from = new Vector3();
const way = new Vector3();

/** The water cooler's thin bottle takes nothing from a bullet: it has a hole wherever the way just flown crosses it. */
function holeBottle({ cooler }: Game, x: number, y: number, z: number, to: Vector3): void {
  if (!cooler) return;
  const flown = way.subVectors(to, from.set(x, y, z)).length();
  const hit = flown > 0 ? cooler.ray(from, way.divideScalar(flown), flown) : null;
  if (hit) cooler.shot(from, way, hit);
}

// ---- one stretch

function stretch(w: Weapon, st: ShotState): void {
  const { game } = w;
  const { world } = game;
  const { o, dir } = st;
  const ghost = throughWalls(st);
  const tWorld = ghost ? FAR : world.rayInFlight(o.x, o.y, o.z, dir.x, dir.y, dir.z, FAR, wallNormal);
  const container = ghost ? null : world.rayDyn;
  const machine = ghost ? null : world.machine;
  const dry = game.water && !st.wet;
  const tWater = dry ? world.toWater(o, dir, Math.min(tWorld, st.left)) : NOTHING;
  const limit = Math.min(tWorld, st.left, tWater);
  const body = firstBody(w, st, limit, tWorld);
  const toBody = Math.min(limit, body?.trace.t0 ?? NOTHING);
  const tPlayer = toPlayer(game, st, toBody);
  if (meetNearest(w, st, Math.min(toBody, tPlayer), limit)) return;

  if (tPlayer < NOTHING) hitPlayer(w, st, tPlayer);
  else if (body) strikeBody(w, st, body.c, body.trace, tWorld);
  else if (tWater < NOTHING) enterWater(game, st, tWater);
  else if (tWorld > st.left) advance(st, st.left);
  else if (container) hitContainer(w, st, tWorld, container);
  else if (machine) hitMachine(w, st, tWorld, machine);
  else hitSurface(w, st, tWorld);
}

// ---- bodies

interface BodyAhead {
  c: Creature;
  trace: ShotTrace;
}

/** The body whose skin comes first, within `limit` m. The way out may lie beyond. */
function firstBody({ game }: Weapon, st: ShotState, limit: number, tWorld: number): BodyAhead | null {
  const { o, dir, W } = st;
  let first: BodyAhead | null = null;
  const { creatures } = game;
  for (let n = 0; n < creatures.length; n++) {
    const c = creatures[n];
    if (!mayMeet(c, o, dir, limit) || st.skip.has(c)) continue;
    const trace = traceShot(c, o.x, o.y, o.z, dir.x, dir.y, dir.z, tWorld, st.budget, W.boneCostCm);
    if (!trace || trace.t0 > limit || (first && trace.t0 >= first.trace.t0)) continue;
    first = { c, trace };
  }
  return first;
}

// ---- the world

function hitContainer({ game }: Weapon, st: ShotState, t: number, box: ContainerBody): void {
  const E = energy(st);
  advance(st, t);
  game.containers?.shot(box, st.o, st.dir, E);
  if (st.speed <= 600 || st.budget <= 20) {
    stop(st);
    return;
  }
  pass(st, 0.02, 0.7);
  st.budget *= 0.5;
}

/** No bullet gets through a train's car or the ball. */
function hitMachine({ game }: Weapon, st: ShotState, t: number, m: Mover): void {
  const { o, dir, round } = st;
  stop(st, t);
  if (round === 'pepper') pepperPuff(game, o, wallNormal);
  else if (round === 'bean') game.audio.impact('metal', o);
  else shotMachine(game, m, o, wallNormal, dir);
  if (round === 'dragon') dragonSurface(game, o, wallNormal, dir, m);
}

const FLOOR = 0.7; // least upward part of its normal

function hitSurface({ game }: Weapon, st: ShotState, t: number): void {
  const { o, dir, round } = st;
  stop(st, t);
  if (isLessLethal(round)) {
    if (round === 'pepper') pepperPuff(game, o, wallNormal);
    return;
  }
  game.blood.bulletImpact(o, wallNormal, dir);
  if (wallNormal.y > FLOOR) game.fuel?.shot(o.x, o.y, o.z);
  const place = game.plane ?? game.backrooms;
  place?.wallShot(o, wallNormal, dir, energy(st));
  game.audio.impact('hard', o);
  if (round === 'dragon') dragonSurface(game, o, wallNormal, dir);
}
