// flight.ts: the way of everything thrown, on world time: it falls, strikes, rolls and comes to rest, until its fuse has
// burnt down.

import { Quaternion, Vector3 } from 'three';
import { pull } from '../../core/gravity';
import type { Game } from '../../game';
import { restOnWorld, strikeBody, strikeCar, strikeDoor, strikeWorld, takePace } from './contacts';
import { burnRag } from './fire-bottle';
import { float } from './floating';
import type { GrenadeTool } from './grenade-tool';
import { KINDS, type LiveThrowable } from './kinds';
import { follow } from './sticking';
import { flyAxe } from './thrown-axe';

const BREAKS = 2.5; // m/s that a bottle doesn't survive
const DROPPED = 7.5; // from somebody's hand to the floor it does

const STILL = 0.05; // m2/s2
const FORGOTTEN = 60; // s that a rock, an axe or a dud lies about
const FORGOTTEN_STUCK = 120;

const DRAG = 0.05; // 1/s
const STEPS = 2; // in a frame

const all: LiveThrowable[] = []; // of this frame: what bursts takes others with it, and throws new ones

export function stepThrown(tool: GrenadeTool, dt: number): void {
  takePace(dt);
  all.length = 0;
  for (const g of tool.live) all.push(g);
  for (let g = all.pop(); g; g = all.pop()) {
    if (!tool.live.includes(g)) continue;
    blink(g, dt);
    if (g.stuck) stayStuck(tool, g, dt);
    else fly(tool, g, dt);
  }
  warn(tool, dt);
}

/** A charge flashes twice a second, a chip while a link runs through it. */
function blink(g: LiveThrowable, dt: number): void {
  const { led } = g.mesh;
  if (!led) return;
  g.blinkT += dt;
  const u = g.blinkT % 1;
  led.visible =
    g.kind === 'c4' ? u < 0.07 || (u > 0.18 && u < 0.25) : Boolean(g.link) && g.blinkT % 0.8 < 0.12;
}

function stayStuck(tool: GrenadeTool, g: LiveThrowable, dt: number): void {
  g.stuckT += dt;
  g.fuse -= dt;
  if (g.fuse <= 0) tool._detonate(g);
  else if (g.stuckT > FORGOTTEN_STUCK && g.kind !== 'c4' && !g.link) tool._remove(g);
  else if (!follow(tool.game, g)) {
    g.stuck = null;
    g.v.set(0, 0, 0);
  }
}

function fly(tool: GrenadeTool, g: LiveThrowable, dt: number): void {
  g.fuse -= dt;
  if (g.fuse <= 0) {
    tool._detonate(g);
    return;
  }
  g.ground = false;
  const breaksAt = g.inert ? DROPPED : BREAKS;
  for (let n = 1; n <= STEPS && !g.stuck && g.hit <= breaksAt; n++)
    move(tool.game, g, dt / STEPS, n === STEPS);
  if (g.stuck) return;
  if (g.kind === 'molotov' && g.hit > breaksAt) {
    tool._shatter(g);
    return;
  }
  g.hit = 0;
  g.hitC = null;
  if (isForgotten(g, dt)) tool._remove(g);
  else {
    turn(g, dt);
    burnRag(tool.game, g, dt);
  }
}

function isForgotten(g: LiveThrowable, dt: number): boolean {
  if (g.kind !== 'rock' && g.kind !== 'axe' && g.kind !== 'gl40') return false;
  g.idle = g.v.lengthSq() < STILL ? g.idle + dt : 0;
  return g.idle > FORGOTTEN;
}

const to = new Vector3();

/** The first thing on the straight way ahead decides; a bounce off the world still gets pushed out of it. */
function move(game: Game, g: LiveThrowable, dt: number, last: boolean): void {
  g.v.y -= pull() * dt;
  g.v.multiplyScalar(Math.exp(-DRAG * dt));
  float(game, g, dt);
  if (g.kind === 'axe' && flyAxe(game, g, dt)) return;
  to.copy(g.p).addScaledVector(g.v, dt);
  if (strikeBody(game, g, to) || strikeCar(game, g, to) || strikeDoor(game, g, to)) return;
  if (!strikeWorld(game, g, to)) restOnWorld(game, g, dt, last);
}

// ---- how it lies and turns

const Y = new Vector3(0, 1, 0);
const up = new Vector3();
const lie = new Vector3();
const axis = new Vector3();
const rotation = new Quaternion();

function turn(g: LiveThrowable, dt: number): void {
  const rate = g.w.length();
  if (g.ground) lieDown(g, dt);
  if (rate <= 0.001) return;
  const now = g.w.length();
  if (now > 0) turnModel(g, axis.copy(g.w).divideScalar(now), now * dt);
}

/** On its side, where it can only roll about its long axis, or on its face, where it lies still. */
function lieDown(g: LiveThrowable, dt: number): void {
  const { lies } = KINDS[g.kind];
  if (lies === 'ball') return;
  up.copy(Y).applyQuaternion(g.mesh.quaternion);
  if (lies === 'flat') {
    lie.copy(Y);
    g.w.multiplyScalar(Math.exp(-10 * dt));
  } else {
    lie.set(up.x, 0, up.z);
    if (lie.length() < 0.01) lie.set(-g.v.z, 0, g.v.x);
    if (lie.length() < 0.0001) lie.set(1, 0, 0);
    lie.normalize();
    g.w.copy(lie).multiplyScalar(axis.copy(g.w).dot(lie));
    g.v.addScaledVector(lie, -g.v.dot(lie) * (1 - Math.exp(-6 * dt)));
  }
  const angle = up.angleTo(lie);
  axis.crossVectors(up, lie);
  if (axis.lengthSq() < 1e-12) axis.set(1, 0, 0);
  turnModel(g, axis.normalize(), angle * Math.min(1, 14 * dt));
}

function turnModel({ mesh }: LiveThrowable, about: Vector3, angle: number): void {
  mesh.quaternion.premultiply(rotation.setFromAxisAngle(about, angle)).normalize();
}

// ---- who is near a grenade

const WARNED_EVERY = 0.3; // s
const SEEN = 30; // m2/s2: one that still flies fast is not noticed
const DANGER = 9; // m

function warn(tool: GrenadeTool, dt: number): void {
  tool._dangerT -= dt;
  if (tool._dangerT > 0) return;
  tool._dangerT = WARNED_EVERY;
  for (const g of tool.live) {
    if (g.kind !== 'frag' || g.inert || g.v.lengthSq() > SEEN) continue;
    for (const { brain } of tool.game.creatures) brain?.onDanger(g.p, DANGER, g.fuse);
  }
}
