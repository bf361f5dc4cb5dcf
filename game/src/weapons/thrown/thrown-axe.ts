// thrown-axe.ts: an axe in flight. Where its edge arrives first it chops and sticks; anything else of it only strikes.

import { Quaternion, Vector3 } from 'three';
import { KIND } from '../../body/anatomy/structures';
import { armorBlade } from '../../body/armor/protection';
import type { Creature } from '../../body/creature/creature';
import { nearestBody } from '../../body/creature/picking';
import { type ShotTrace, traceShot } from '../../body/health/ballistics';
import type { Particle } from '../../body/shape/body-def';
import { chance, uniform } from '../../core/random';
import { S } from '../../core/settings';
import { BR } from '../../fx/paint/brushes';
import type { Game } from '../../game';
import { isHole } from './contacts';
import type { LiveThrowable } from './kinds';
import { AXE_EDGE } from './models/axe';
import { holdStill, rideBone, rideDoor } from './sticking';

const SLOW = 4; // m/s: it just falls
const MASS = 0.9; // kg
const AGAIN = 0.35; // s in which one blow counts once
/**
 * A cosine: -1 is straight in. Here the edge may stand up to about 78° off that, at INTO_WALL only
 * about 70°.
 */
const INTO_BODY = -0.2; // the edge's way against the surface's normal
const INTO_WALL = -0.35;

/**
 * These are shared by the whole step: sweep fills a0, a1, edge and next, and the functions after
 * it read them. n is scratch that several of them overwrite, so nothing in it outlasts a call.
 */
const a0 = new Vector3(); // the edge now
const a1 = new Vector3(); // and after this step
const edge = new Vector3(); // the way that it looks
const way = new Vector3();
const n = new Vector3();
const wall = new Vector3(); // normal of what the edge meets
const point = new Vector3();
const next = new Quaternion();
const turn = new Quaternion();

/** One step of the edge. True when that settled it. */
export function flyAxe(game: Game, g: LiveThrowable, dt: number): boolean {
  const speed = g.v.length();
  if (speed < SLOW) return false;
  sweep(g, dt);
  const length = way.subVectors(a1, a0).length();
  // Too short a way has no direction, and dividing by it would spoil all that follows.
  if (length < 1e-6) return false;
  way.divideScalar(length);

  const body = nearestBody(game.creatures, a0, way, length + 0.03);
  if (body) return meetBody(game, g, body.c, body.particle, body.t, speed);

  const t = game.world.segment(a0.x, a0.y, a0.z, a1.x, a1.y, a1.z, n);
  // Kept apart because meetDoor writes its own normal into n, while the test below and chopWall
  // still need the wall's.
  wall.copy(n);
  if (meetDoor(game, g, length, speed, t)) return true;
  if (t > 1 || edge.dot(wall) > INTO_WALL) return false;
  chopWall(game, g, point.copy(a0).lerp(a1, t).addScaledVector(wall, -0.015));
  return true;
}

/**
 * Turns the axe about its origin by one step's spin, then moves it by one step's flight. The
 * edge's curved path is taken as the straight line from a0 to a1. The mesh itself is not changed
 * here.
 */
function sweep(g: LiveThrowable, dt: number): void {
  const { quaternion } = g.mesh;
  a0.copy(AXE_EDGE).applyQuaternion(quaternion).add(g.p);
  next.copy(quaternion);
  const rate = g.w.length();
  // The spin is about a world axis, hence premultiply. Without the threshold a still axe would
  // divide by zero.
  if (rate > 0.001) next.premultiply(turn.setFromAxisAngle(n.copy(g.w).divideScalar(rate), rate * dt));
  a1.copy(AXE_EDGE).applyQuaternion(next).add(g.p).addScaledVector(g.v, dt);
  edge.set(0, 0, -1).applyQuaternion(next);
}

/** With its edge there. */
function stickAt(g: LiveThrowable, at: Vector3, how: Quaternion): void {
  g.mesh.quaternion.copy(how);
  // Solves for the origin: the turned edge offset plus g.p must give `at`.
  g.p.copy(at).sub(n.copy(AXE_EDGE).applyQuaternion(how));
  holdStill(g);
}

// ---- bodies

function meetBody(game: Game, g: LiveThrowable, c: Creature, i: Particle, t: number, speed: number): boolean {
  // Stands before the chop too: for 0.35 s after a blunt blow the same body can be neither struck
  // nor cut.
  if (g.bluntC === c && game.simTime - g.bluntT < AGAIN) return false;
  point.copy(a0).addScaledVector(way, t);
  // The normal is taken as the direction from the particle's centre out to the point of contact.
  n.fromArray(c.rag.x, 3 * i)
    .sub(point)
    .negate()
    .normalize();
  const out = n.clone();
  if (edge.dot(out) < INTO_BODY && chop(game, g, c, i, speed)) return true;

  g.bluntC = c;
  g.bluntT = game.simTime;
  if (!c.invuln) c._applyImpact(0.45 * speed, i);
  push(c, i, g.v, 0.25);
  const vn = g.v.dot(out);
  // Coming in at 10 m/s along the normal, it leaves at 4, halved to 2; the sideways part is halved
  // as well. An axe already moving away keeps its speed.
  if (vn < 0) g.v.addScaledVector(out, -1.4 * vn).multiplyScalar(0.5);
  g.w.multiplyScalar(0.4);
  game.audio.bat(g.p, true, speed > 14 && chance(0.4));
  game.lastTouched = c;
  return true;
}

function push({ rag }: Creature, i: Particle, v: Vector3, k: number): void {
  rag.impulse(i, k * v.x, k * v.y, k * v.z, 1 / S.sim.physicsHz);
  rag.wake();
}

/** False where it meets no skin, or armour holds. */
function chop(game: Game, g: LiveThrowable, c: Creature, i: Particle, speed: number): boolean {
  // Starts 6 cm back, so that skin which the edge has just reached still lies ahead of the trace.
  const o = a0.clone().addScaledVector(way, -0.06);
  const d = way.clone();
  // The depth of the cut grows with speed: 10 at 10 m/s, and 14 from about 15.7 m/s on.
  const res = traceShot(c, o.x, o.y, o.z, d.x, d.y, d.z, 0.5, Math.min(14, 3 + 0.7 * speed), 7);
  // Before the tests below, so that a blow which armour stops still shoves the body.
  push(c, i, g.v, 0.42);
  if (!res || c.invuln || armorBlade(c, res, o, d, false)) return false;

  const { fx } = c.applyBlade([{ res, o, d }], {
    axis: new Vector3(0, 1, 0).applyQuaternion(g.mesh.quaternion),
    halfLen: uniform(0.04, 0.052),
    gape: 0.004 + 0.0003 * speed,
    J: 0.35 * speed,
    dir: d,
    chop: 450,
  });
  if (g.mesh.blood) g.mesh.blood.uBlood.value = Math.min(1, g.mesh.blood.uBlood.value + 0.3);
  soundOfChop(game, g, res);
  game.lastTouched = c;
  game.onHumanHit(c, fx);
  game.blood.spray(fx.entry, d, 12, 0.6, 3, 0.6, 0.0015, 0.004, -1);

  // The edge rests as deep as the trace went, but at most 4 cm past the entry.
  const deep = Math.min(Math.max(0, res.stopT - res.t0), 0.04);
  stickAt(g, point.copy(fx.entry).addScaledVector(d, deep), g.mesh.quaternion.clone());
  // Only after stickAt, since the pose relative to the bone is taken from the mesh as it then
  // stands.
  rideBone(g, c, res.skin[0].bone);
  return true;
}

function soundOfChop({ audio }: Game, g: LiveThrowable, { hits }: ShotTrace): void {
  // The sound of bone is added only where the stab was played; the plain flesh sound stands alone.
  if (!audio.stab(g.p, { gain: 0.8, hard: true })) audio.flesh(false, true, g.p);
  else if (hits.some(({ s }) => s.kind === KIND.BONE || s.kind === KIND.SHELL))
    audio.bone(g.p, { big: true });
}

// ---- doors and walls

/** `tWall`: share of the way at which a wall stands. */
function meetDoor(game: Game, g: LiveThrowable, length: number, speed: number, tWall: number): boolean {
  const { doors } = game;
  const hit = doors?.raycast(a0, way, length);
  // hit.t is in metres, tWall a share: with a way of 0.3 m and a wall at 0.5, a door beyond 0.15 m
  // is hidden by the wall.
  if (!doors || !hit || hit.t > tWall * length) return false;
  const { door, cell, mat, t } = hit;
  if (door.sheet?.bodyKind !== 'wood' || mat !== 0) return false;
  n.copy(hit.wn);
  // Turned to face the axe, so that a door can be struck from either side.
  if (n.dot(way) > 0) n.negate();
  if (edge.dot(n) > INTO_WALL) return false;

  const inward = n.clone().negate();
  const at = a0.clone().addScaledVector(way, t);
  // About a third of the kinetic energy: at 10 m/s, 0.35 of 45 J, or 15.75 J.
  doors.bash(hit, at, way, 0.5 * MASS * speed ** 2 * 0.35);
  doors.impulse(door, at.x, at.y, at.z, g.v.x * MASS, g.v.y * MASS, g.v.z * MASS);
  game.audio.bat(at, false);
  game.audio.door('hitWood', at, 'wood', 1);
  // Asked after the bash, which may have broken this very cell. Then nothing is left to hold the
  // axe: it flies on slower, and flyAxe goes on to test the wall.
  if (isHole(door, cell)) {
    g.v.multiplyScalar(0.55);
    g.w.multiplyScalar(0.5);
    return false;
  }
  // In the pose at the end of the step, for which edge was tested, and 25 mm deep in the wood.
  stickAt(g, at.addScaledVector(inward, 0.025), next);
  rideDoor(g, door, cell);
  return true;
}

function chopWall({ audio, blood }: Game, g: LiveThrowable, at: Vector3): void {
  stickAt(g, at, next);
  // Nothing to ride on: follow leaves an axe with this mark where it is.
  g.stuck = { to: 'world' };
  audio.bat(at, false);
  audio.clank(0.6, at);
  const { surf } = blood;
  surf.paint(
    at.x,
    at.y,
    at.z,
    wall.x,
    wall.y,
    wall.z,
    BR.HOLE,
    0.03,
    0.004,
    edge.x,
    edge.y,
    edge.z,
    1,
    Math.random(),
  );
}
