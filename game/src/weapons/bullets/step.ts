// step.ts: the road of one bullet through everything it can meet. It is flown in straight stretches, each up to
// the next thing that takes something from it.
//
// The shot's own record is the only working memory: what a bullet sets off may fire another one before it returns.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { mayMeet } from '../../body/creature/picking';
import { type ShotTrace, traceShot } from '../../body/health/ballistics';
import { S } from '../../core/settings';
import { carAhead } from '../../world/first-hit';
import type { Weapon } from '../weapon';
import { strikeBody } from './body-hit';
import { hitPlayer, toPlayer } from './player-hit';
import { advance, energy, pass, passOrEnd, piercesArmour, RANGE, type ShotState, stop } from './shot-state';
import { dragonSurface, isLessLethal, pepperPuff } from './special-rounds';
import { enterWater, inWater, slowInWater } from './underwater';

const MOST_STRETCHES = 10; // in one step, however many thin things lie on the way
const WET_STEP = 0.25; // m: the drag of water is applied in short pieces
const FAR = 900; // m
const HELD_REACH = 0.05; // m: held things lie just behind the first skin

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
    stretch(w, st);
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

// ---- one stretch

/** What may lie before the first body, in the order in which it is asked, whatever lies nearer. */
const OBSTACLES: readonly Obstacle[] = [
  explosives,
  heldWeapons,
  waterCooler,
  craneGlass,
  mapObjects,
  vehicles,
  doorsAndGlass,
];

/** Looks `reach` m ahead, at most `limit`. True when it found something and dealt with the bullet. */
type Obstacle = (w: Weapon, st: ShotState, reach: number, limit: number) => boolean;

function stretch(w: Weapon, st: ShotState): void {
  const { game } = w;
  const { o, dir } = st;
  const ghost = throughWalls(st);
  const tWorld = ghost ? FAR : game.world.raycast(o.x, o.y, o.z, dir.x, dir.y, dir.z, FAR, wallNormal);
  const container = ghost ? null : game.world.rayDyn;
  const dry = game.water && !st.wet;
  const tWater = dry ? game.world.toWater(o, dir, Math.min(tWorld, st.left)) : NOTHING;
  const limit = Math.min(tWorld, st.left, tWater);
  const body = firstBody(w, st, limit, tWorld);
  const toBody = Math.min(limit, body?.trace.t0 ?? NOTHING);
  const tPlayer = toPlayer(game, st, toBody);
  const reach = Math.min(toBody, tPlayer);
  for (const meets of OBSTACLES) if (meets(w, st, reach, limit)) return;

  if (tPlayer < NOTHING) hitPlayer(w, st, tPlayer);
  else if (body) strikeBody(w, st, body.c, body.trace, tWorld);
  else if (tWater < NOTHING) enterWater(game, st, tWater);
  else if (tWorld > st.left) advance(st, st.left);
  else if (container) hitContainer(w, st, tWorld, container);
  else hitSurface(w, st, tWorld);
}

/** A debugging aid, for the player's bullets alone. */
const throughWalls = (st: ShotState) => S.debug.wallShot && !st.npc;

// ---- bodies

interface BodyAhead {
  c: Creature;
  trace: ShotTrace;
}

/** The body whose skin comes first, within `limit` m. The way out may lie beyond. */
function firstBody({ game }: Weapon, st: ShotState, limit: number, tWorld: number): BodyAhead | null {
  const { o, dir, W } = st;
  let first: BodyAhead | null = null;
  for (const c of game.creatures) {
    if (st.skip.has(c) || !mayMeet(c, o, dir, limit)) continue;
    const trace = traceShot(c, o.x, o.y, o.z, dir.x, dir.y, dir.z, tWorld, st.budget, W.boneCostCm);
    if (!trace || trace.t0 > limit || (first && trace.t0 >= first.trace.t0)) continue;
    first = { c, trace };
  }
  return first;
}

// ---- what may lie before the first body

function explosives({ game }: Weapon, st: ShotState, reach: number): boolean {
  const hit = game.grenades.rayC4(st.o, st.dir, reach);
  if (!hit) return false;
  const { t, glass, g } = hit;
  advance(st, t);
  game.grenades.shotC4(g);
  if (glass) {
    game.audio.impact('glass', st.o);
    pass(st, 0.08, 0.92);
  } else stop(st);
  return true;
}

function heldWeapons({ game }: Weapon, st: ShotState, reach: number, limit: number): boolean {
  const far = Math.min(limit, reach + HELD_REACH);
  const hit = game.armsRay?.(game, st.o, st.dir, far, st.skip, st.armSelf);
  if (!hit) return false;
  advance(st, hit.t);
  st.armSelf = hit.W;
  if (game.armsShot?.(hit, st.o, st.dir, st.W.bulletMass * st.speed)) pass(st, 0.06, 0.92);
  else stop(st);
  return true;
}

/** Holes it, and flies on as if nothing had been there. */
function waterCooler({ game }: Weapon, st: ShotState, reach: number): boolean {
  const hit = st.coolerHit ? null : game.cooler?.ray?.(st.o, st.dir, reach);
  if (!hit) return false;
  st.coolerHit = true;
  game.cooler?.shot?.(st.o, st.dir, hit);
  return false;
}

function craneGlass({ game }: Weapon, st: ShotState, reach: number): boolean {
  const hit = game.crane?.rayGlass?.(st.o, st.dir, reach);
  if (!hit) return false;
  const { t } = hit;
  game.crane?.glassHit?.(hit, energy(st), st.dir);
  pass(st, t + 0.01, 0.9);
  return true;
}

/** Things in the airliner or the maze. */
function mapObjects({ game }: Weapon, st: ShotState, reach: number): boolean {
  const place = game.plane ?? game.backrooms;
  const hit = throughWalls(st) ? null : place?.ray(st.o, st.dir, reach);
  if (!place || !hit) return false;
  advance(st, hit.t);
  const k = place.shot(hit, st.o, st.dir, energy(st));
  if (k > 0) passOrEnd(st, 0.02, k);
  else stop(st);
  return true;
}

function vehicles({ game }: Weapon, st: ShotState, reach: number): boolean {
  const hit = carAhead(game, st.o, st.dir, reach, st.skipCar, true, !throughWalls(st));
  if (!hit) return false;
  advance(st, hit.t);
  if (!hit.car.shot(hit, st.o, st.dir, false, energy(st), piercesArmour(st))) {
    stop(st); // a tyre, or armour that holds
    return true;
  }
  passOrEnd(st, 0.01, 0.85 * (hit.slow ?? 1));
  st.budget--;
  if (st.budget <= 0) st.alive = false;
  return true;
}

function doorsAndGlass({ game }: Weapon, st: ShotState, reach: number): boolean {
  const { doors } = game;
  const hit = throughWalls(st) ? null : doors?.raycast(st.o, st.dir, reach);
  if (!doors || !hit) return false;
  const through = hit.t1 - hit.t;
  advance(st, hit.t);
  // A slow, heavy round works by its momentum, and always goes on.
  const less = isLessLethal(st.round);
  const left = doors.shot(hit, st.o, st.dir, st.speed, st.W.bulletMass * (less ? 8 : 1));
  if (st.round === 'dragon') doors.dragon(hit, st.o, st.dir, st.speed);
  const k = less ? Math.max(left, 0.5) : left;
  if (k <= 0) {
    stop(st);
    return true;
  }
  passOrEnd(st, through + 0.005, k);
  st.budget *= k * k;
  return true;
}

// ---- the world

function hitContainer({ game }: Weapon, st: ShotState, t: number, box: object): void {
  const E = energy(st);
  advance(st, t);
  game.containers?.shot?.(box, st.o, st.dir, E);
  if (st.speed <= 600 || st.budget <= 20) {
    stop(st);
    return;
  }
  pass(st, 0.02, 0.7);
  st.budget *= 0.5;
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
