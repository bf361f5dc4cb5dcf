// contacts.ts: what a thrown thing strikes: bodies, cars, doors, machines, walls and floors. Each function tells whether it
// has dealt with the rest of the step.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { traceSkin } from '../../body/health/ballistics';
import type { Particle } from '../../body/shape/body-def';
import { physicsTime } from '../../core/physics-time';
import { S } from '../../core/settings';
import type { Panel } from '../../doors/records';
import type { Game } from '../../game';
import type { ContainerBody } from '../../rigs/containers/body';
import { carAhead } from '../../world/first-hit';
import type { Mover } from '../../world/movers';
import { KINDS, type LiveThrowable } from './kinds';
import { stickToBody, stickToBox, stickToCar, stickToDoor, stickToMachine } from './sticking';

const NEAR = 2; // m from a body's root
const FAST = 0.015; // m in one step
const OFF = 0.002; // m off a surface
const HEARD = 1.5; // m/s
const FLOOR = 0.7; // least upward part of its normal
const RIDES = 1; // m/s: what slides no faster on top of something that moves is taken along

const n = new Vector3();
const d = new Vector3();
const moved = new Vector3(); // m/s of what it strikes, as it goes in this frame

let pace = 1;

/** Physics covers only the first part of a long frame, what is thrown all of it: to that, the world is slower. */
export function takePace(dt: number): void {
  pace = physicsTime(dt) / dt;
}

// ---- bodies

export function strikeBody(game: Game, g: LiveThrowable, to: Vector3): boolean {
  for (const c of game.creatures) {
    if (squaredGap(c.rag.x, 3 * c.def.ROOT, to) > NEAR * NEAR) continue;
    if (g.kind !== 'axe' && fliesInto(game, g, c, to)) return true; // an axe has its own blade for that
    const i = touched(c, to, g.r);
    if (i < 0) continue;
    lieAgainst(game, g, c, i, to);
    return true;
  }
  return false;
}

function lieAgainst(game: Game, g: LiveThrowable, c: Creature, i: Particle, to: Vector3): void {
  n.copy(to)
    .sub(d.fromArray(c.rag.x, 3 * i))
    .normalize();
  if (KINDS[g.kind].sticks && stickToBody(game, g, c)) return;
  bounceOff(game, g, c, i);
  g.p.fromArray(c.rag.x, 3 * i).addScaledVector(n, c.def.RADIUS[i] + g.r);
}

/** What goes 10 cm in a step would pass a particle, and between them anyway: it is the skin that it strikes. */
function fliesInto(game: Game, g: LiveThrowable, c: Creature, to: Vector3): boolean {
  const { p } = g;
  const length = wayTo(g, to);
  const near = length > FAST ? c.pick(p, d, length + g.r) : null;
  if (!near) return false;
  const [skin] = traceSkin(c, p.x, p.y, p.z, d.x, d.y, d.z, length + g.r);
  if (!skin?.entry) return false; // it begins inside: out of somebody's own hand
  if (KINDS[g.kind].sticks && stickToBody(game, g, c)) return true;
  p.addScaledVector(d, Math.max(0, skin.t - g.r));
  n.set(skin.nx, skin.ny, skin.nz);
  bounceOff(game, g, c, near.particle);
  return true;
}

/** The first particle within reach of a ball of radius r at p; -1 for none. */
function touched({ rag: { x }, def: { NP, RADIUS } }: Creature, p: Vector3, r: number): Particle {
  for (let i = 0; i < NP; i++) {
    const reach = RADIUS[i] + r;
    const far = squaredGap(x, 3 * i, p);
    if (far < reach * reach && far >= 1e-8) return i;
  }
  return -1;
}

function squaredGap(x: Float32Array, o: number, p: Vector3): number {
  const dx = x[o] - p.x;
  const dy = x[o + 1] - p.y;
  const dz = x[o + 2] - p.z;
  return dx * dx + dy * dy + dz * dz;
}

function bounceOff(game: Game, g: LiveThrowable, c: Creature, i: Particle): void {
  const vn = g.v.dot(n);
  if (vn < 0) {
    g.v.addScaledVector(n, -1.35 * vn).multiplyScalar(0.7);
    const J = vn * 0.4 * (g.kind === 'rock' ? 1.3 : 0.4);
    c.rag.impulse(i, n.x * J, n.y * J, n.z * J, 1 / S.sim.physicsHz);
    c.rag.wake();
  }
  if (g.kind === 'rock' && vn < -4) stone(game, g, c, i, -vn);
  if (g.kind === 'molotov' && -vn > g.hit) {
    g.hit = -vn;
    g.hitC = c;
    g.hitI = i;
    g.hitN.copy(n);
  }
}

function stone(game: Game, g: LiveThrowable, c: Creature, i: Particle, v: number): void {
  if (c.invuln) return;
  c._applyImpact(0.6 * v, i);
  c.brain?.onHit(game.camera.position, false);
  if (!game.audio.baseball(g.p, true)) game.audio.punch(g.p, Math.min(1, v / 14));
  game.lastTouched = c;
}

// ---- cars and doors

/** Writes the way ahead to `d`; 0 where it stands still. */
function wayTo(g: LiveThrowable, to: Vector3): number {
  const length = d.subVectors(to, g.p).length();
  if (length < 1e-6) return 0;
  d.divideScalar(length);
  return length;
}

const CLEAR_OF_CAR = 3.5; // m

export function strikeCar(game: Game, g: LiveThrowable, to: Vector3): boolean {
  if (g.skipCar && g.p.distanceTo(g.skipCar.pos) > CLEAR_OF_CAR) g.skipCar = null;
  const length = game.cars.length > 0 ? wayTo(g, to) : 0;
  if (length === 0) return false;
  const hit = carAhead(game, g.p, d, length + g.r, g.skipCar);
  if (!hit) return false;
  const { t } = hit;
  n.copy(hit.wn);
  if (g.kind === 'chip') {
    g.p.addScaledVector(d, t);
    stickToCar(game, g, n, hit);
    return true;
  }
  const left = (length - Math.max(0, t - g.r)) / g.v.length(); // s of this step
  touch(g, t);
  moved.copy(hit.moves).multiplyScalar(pace);
  const speed = rebound(game, g, 0.3, 8);
  const breaks = g.kind === 'molotov' && speed > HEARD; // there, where its fire finds what it struck
  if (!breaks) g.p.addScaledVector(moved, left); // what lies on a roof keeps up with it
  return true;
}

/** Up to the surface with the normal `n`. */
function touch(g: LiveThrowable, t: number): void {
  g.p.addScaledVector(d, Math.max(0, t - g.r)).addScaledVector(n, OFF);
}

/** Off a surface that itself goes at `moved`. `lost`: share of the speed along it. Returns how hard it struck, m/s. */
function rebound(game: Game, g: LiveThrowable, lost: number, loud: number, hard = false): number {
  g.v.sub(moved);
  const vn = g.v.dot(n);
  if (vn < 0) {
    if (-vn > HEARD) {
      if (hard) game.audio.impact('hard', g.p);
      else game.audio.clank(Math.min(1, -vn / loud), g.p);
    }
    strain(g, -vn);
    g.v
      .addScaledVector(n, -vn)
      .multiplyScalar(1 - lost)
      .addScaledVector(n, -0.3 * vn);
  }
  g.v.add(moved);
  return Math.max(0, -vn);
}

/** A bottle may break of it, of the hardest blow in a frame. */
function strain(g: LiveThrowable, speed: number): void {
  if (g.kind !== 'molotov' || speed <= g.hit) return;
  g.hit = speed;
  g.hitN.copy(n);
  g.hitC = null; // whoever it brushed before is not the one on whom it breaks
}

const GLASS_BREAKS = 3; // m/s
const GLASS_BLOW = 8; // x the energy: it is small and hard

export function strikeDoor(game: Game, g: LiveThrowable, to: Vector3): boolean {
  const { doors } = game;
  const length = doors ? wayTo(g, to) : 0;
  const hit = length > 0 ? doors?.raycast(g.p, d, length + g.r) : null;
  if (!doors || !hit) return false;
  const { door, cell, mat, t } = hit;
  const { sticks, mass } = KINDS[g.kind];
  n.copy(hit.wn);
  if (n.dot(d) > 0) n.negate();
  if (sticks) {
    g.p.addScaledVector(d, t);
    stickToDoor(game, g, n, door, cell);
    return true;
  }
  touch(g, t);
  const speed = g.v.length();
  if (mat === doors.GLASS_MAT && speed > GLASS_BREAKS) {
    doors.bash(hit, g.p, d, 0.5 * mass * speed ** 2 * GLASS_BLOW);
    if (isHole(door, cell)) {
      g.v.multiplyScalar(0.8);
      return true;
    }
  }
  doors.pointVel(door, g.p, moved);
  const J = -rebound(game, g, 0.3, 8, g.kind === 'rock') * mass;
  if (J < 0) doors.impulse(door, g.p.x, g.p.y, g.p.z, n.x * J, n.y * J, n.z * J);
  return true;
}

export const isHole = ({ sheet }: Panel, cell: number) => Boolean(sheet && cell >= 0 && !sheet.alive[cell]);

// ---- walls, floors, containers and machines

/** Flies on to `to`, or up to what lies before it. True when it has stuck there. */
export function strikeWorld(game: Game, g: LiveThrowable, to: Vector3): boolean {
  const { p } = g;
  const { world } = game;
  const t = world.segmentInFlight(p.x, p.y, p.z, to.x, to.y, to.z, n);
  const { segDyn: box, machine } = world;
  takeSpeed(machine ?? box?.mover, p);
  const runOver = t === 0 && machine !== null; // `restOnWorld` puts it before the machine
  if (t > 1 || (runOver && g.v.dot(n) >= moved.dot(n))) p.copy(to);
  if (t > 1 || runOver) return false;
  p.lerp(to, t);
  if (KINDS[g.kind].sticks && g.v.dot(n) < moved.dot(n) && hold(game, g, box, machine)) return true;
  p.addScaledVector(n, OFF);
  land(game, g, box ?? machine);
  return false;
}

/**
 * Pushes it out of whatever it overlaps; on a floor it rolls. True when it has stuck there. `last`: the frame ends here.
 * Machines have made their way in it at once: what flies ahead of one, and faster, is out of it only then.
 */
export function restOnWorld(game: Game, g: LiveThrowable, dt: number, last: boolean): boolean {
  const { p, v } = g;
  const { world } = game;
  const depth = world.sphereInFlight(p.x, p.y, p.z, g.r, n);
  if (depth <= 0) return false;
  const { sphDyn: box, machine } = world;
  const host = machine ?? box?.mover;
  takeSpeed(host, p);
  const vn = v.dot(n) - moved.dot(n);
  if (machine && vn >= 0 && !last) return false;
  p.addScaledVector(n, depth);
  if (KINDS[g.kind].sticks && vn < -0.3) {
    p.addScaledVector(n, -g.r);
    if (hold(game, g, box, machine)) return true;
    p.addScaledVector(n, g.r);
  }
  // Whether a step ends before the surface or behind it is up to chance: it bounces there as in `strikeWorld`.
  if (vn < -HEARD) land(game, g, box ?? machine);
  else if (vn < 0) v.addScaledVector(n, -vn);
  if (n.y <= FLOOR) return false;
  g.ground = true;
  const slow = Math.hypot(v.x - moved.x, v.z - moved.z) < RIDES;
  const lost = slow && host && !host.still ? 1 : 1 - Math.exp(-1.6 * dt);
  v.x -= lost * (v.x - moved.x);
  v.z -= lost * (v.z - moved.z);
  roll(g);
  return false;
}

/** The world stands still, but containers and machines may move. */
function takeSpeed(m: Mover | undefined, p: Vector3): void {
  moved.set(0, 0, 0);
  if (m) moved.crossVectors(m.angVel, moved.subVectors(p, m.pos)).add(m.vel).multiplyScalar(pace);
}

function hold(game: Game, g: LiveThrowable, box: ContainerBody | null, machine: Mover | null): boolean {
  if (machine) return stickToMachine(game, g, n, machine);
  stickToBox(game, g, n, box);
  return true;
}

function land(game: Game, g: LiveThrowable, steel: object | null): void {
  if (rebound(game, g, 0.25, steel ? 5 : 8, g.kind === 'rock' && !steel) > 0) roll(g);
}

function roll({ v, w, r }: LiveThrowable): void {
  w.subVectors(v, moved);
  w.crossVectors(n, w).divideScalar(r);
}
