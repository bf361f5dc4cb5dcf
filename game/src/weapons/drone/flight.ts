// flight.ts: one frame of flight: what the sticks ask for, how the drone follows, what it touches on its way, what it does
// with its load, and what its camera sees.

import { Euler, Vector3 } from 'three';
import { G, pull } from '../../core/gravity';
import type { Input } from '../../core/input';
import { approach, clamp, FRACTION } from '../../core/maths';
import { S } from '../../core/settings';
import { openWater } from '../../world/queries';
import { dropBomb, foresee } from './bombs';
import { feelAir, rideAlong } from './cabin';
import { type DroneHit, leaveBodies, probe } from './contacts';
import { crash } from './crash';
import type { DroneTool } from './drone';
import type { Pad } from './gamepad';
import { MAG, RECALL_HOLD, RELOAD_BOMB, RELOAD_MAG } from './kinds';
import { impact } from './replay';
import { shoot } from './rifle';
import { runInto, watchTraffic } from './run-into';

const FOLLOWS = 0.3; // s in which it reaches the speed that it is asked for
const VSPEED = 6; // m/s up and down
const SIDEWAYS = 0.7; // x the speed ahead
const STEP = 0.1; // m at most between two contacts
const TOUCH = 2.2; // m/s at which the warhead's body goes off without its wires
const FELT = 2; // m/s at which somebody is pushed
const HEARD = 2.5; // m/s
const BOUNCE = 1.3; // x the speed into the surface: 0.3 of it comes back
const LOWEST = -30; // m
const BATTERY = 180; // s
const LINK = 350; // m at which the picture is at its worst
const LENS = 0.07; // m ahead of its middle
const LATE = 0.001; // s left of a pause that count as none: six frames of a sixtieth must make a tenth

const wish = new Vector3();
const heading = new Vector3();
const right = new Vector3();
const rel = new Vector3();
const next = new Vector3();
const normal = new Vector3();
const surface = new Vector3();
const euler = new Euler(0, 0, 0, 'YXZ');

/** What the player asks for, -1..1 each, and the tilt of the camera, rad. */
export interface Sticks {
  fwd: number;
  side: number;
  up: number;
  tilt: number;
}

const sticks: Sticks = { fwd: FRACTION, side: FRACTION, up: FRACTION, tilt: FRACTION };

export function fly(d: DroneTool, dt: number, input: Input, pad: Readonly<Pad>): void {
  d.t += dt;
  lookAround(d, dt, input, pad);
  readSticks(d, dt, input, pad);
  feelAir(d);
  speedUp(d, dt);
  yieldToBodies(d);
  if (!survivesTraffic(d) || !move(d, dt) || !holdLink(d) || !useLoad(d, input, pad, dt)) return;
  reload(d, dt, input, pad);
  if (awaitRecall(d, dt, input, pad)) show(d, dt);
}

/** The first picture, right out of the hand. */
export function takeOff(d: DroneTool): void {
  Object.assign(sticks, { fwd: 0, side: 0, up: 0, tilt: d.look });
  aim(d);
  watchTraffic(d.game);
  show(d, 0);
}

/** Once the cars have moved and are placed for the picture. */
export function followCabin(d: DroneTool): void {
  if (d.state === 'fly' && d.cabin) placeLens(d, rideAlong(d, d.cabin));
}

// ---- the sticks

function lookAround(d: DroneTool, dt: number, { mouse }: Input, pad: Readonly<Pad>): void {
  const { sensitivity } = S.player;
  d.yaw -= mouse.dx * sensitivity + pad.rx * 2.4 * dt;
  if (d.kind === 'bomber') d.look += (d.gimbal - d.look) * approach(3, dt);
  else d.look = clamp(d.look - mouse.dy * sensitivity - pad.ry * 1.8 * dt, -1.45, 1.2);
}

/** A key wins over the stick of its axis. */
function readSticks(d: DroneTool, dt: number, input: Input, pad: Readonly<Pad>): void {
  const keys = (more: string, less: string) => Number(input.down(more)) - Number(input.down(less));
  d.crouched &&= input.down('KeyC');
  sticks.fwd = keys('KeyW', 'KeyS') || -pad.ly || d.autoFwd;
  sticks.side = keys('KeyD', 'KeyA') || pad.lx;
  sticks.up = keys('Space', d.crouched ? '' : 'KeyC') || pad.rt - pad.lt;
  const bomber = d.kind === 'bomber';
  const nod = d.touchPad && !bomber ? -0.42 * d.touchPad.fwd : 0;
  d.touchPitch += (nod - d.touchPitch) * approach(5, dt);
  sticks.tilt = bomber ? d.look : clamp(d.look + d.touchPitch, -1.5, 1.3);
}

// ---- the flight

/** It leans into its way, but its lean is only seen: it flies where it is asked to, and hovers when it is let go. */
function speedUp(d: DroneTool, dt: number): void {
  const { vel, air, K } = d;
  aim(d);
  const ahead = d.kind === 'bomber' || d.touchPad ? heading : d.lookDir;
  wish.copy(air).addScaledVector(ahead, sticks.fwd * K.speed);
  wish.addScaledVector(right, sticks.side * SIDEWAYS * K.speed);
  wish.y += sticks.up * VSPEED;
  wish.sub(vel).multiplyScalar(Math.min(1, dt / FOLLOWS));
  vel.add(wish);
  vel.y -= 0.6 * (pull() - G) * dt; // in other gravity it drifts up or down
  lean(d, dt, wish.dot(heading) / Math.max(dt, 0.001), wish.dot(right) / Math.max(dt, 0.001));
}

function aim({ yaw, lookDir }: DroneTool): void {
  const [sin, cos] = [Math.sin(yaw), Math.cos(yaw)];
  const level = Math.cos(sticks.tilt);
  lookDir.set(-sin * level, Math.sin(sticks.tilt), -cos * level);
  heading.set(-sin, 0, -cos);
  right.set(cos, 0, -sin);
}

/** Its acceleration ahead and to the right, m/s2. */
function lean(d: DroneTool, dt: number, ahead: number, aside: number): void {
  const { K, yaw } = d;
  const { x, z } = rel.subVectors(d.vel, d.air);
  const speed = rel.length();
  const k = approach(6, dt);
  const pitch = clamp(-ahead / 25 - (Math.hypot(x, z) / K.speed) * 0.35, -0.7, 0.5);
  const roll = clamp(aside / 25 + 0.15 * sticks.side, -0.5, 0.5);
  d.pitch += (pitch - d.pitch) * k;
  d.roll += (roll - d.roll) * k;
  d.quat.setFromEuler(euler.set(d.pitch, yaw, -d.roll));
  const throttle = Math.min(1, 0.32 + (speed / K.speed) * 0.5 + Math.max(0, sticks.up) * 0.2);
  d.thr += (throttle - d.thr) * Math.min(1, 6 * dt);
}

/** Through no wall. In a driving car nobody moves onto it. */
function yieldToBodies({ game, pos, cabin }: DroneTool): void {
  next.copy(pos);
  if (cabin || !leaveBodies(game, next)) return;
  if (game.world.segmentInFlight(pos.x, pos.y, pos.z, next.x, next.y, next.z, normal) > 1) pos.copy(next);
}

/** False when a vehicle or a machine that drove into it, or pressed it against a wall, has ended the flight. */
function survivesTraffic(d: DroneTool): boolean {
  const { game, pos, K } = d;
  const hit = runInto(d, next);
  if (!hit) return true;
  const free = game.world.segmentDyn(pos.x, pos.y, pos.z, next.x, next.y, next.z, normal) > 1;
  if (free) {
    pos.copy(next);
    return survives(d, hit);
  }
  if (K.wire) impact(d, hit.p);
  else crash(d, hit.p);
  return false;
}

/** In short steps, each of which looks where it leads. False when the flight ended on the way. */
function move(d: DroneTool, dt: number): boolean {
  const { game, pos, vel, air } = d;
  const steps = Math.max(1, Math.ceil((rel.subVectors(vel, air).length() * dt) / STEP));
  const h = dt / steps;
  for (let i = 0; i < steps; i++) {
    next.copy(pos).addScaledVector(rel.subVectors(vel, air), h);
    if (fallsIntoWater(d)) return false;
    const hit = probe(game, d, pos, next, d.lookDir);
    if (!hit) pos.copy(next);
    else if (!survives(d, hit)) return false;
  }
  return true;
}

function fallsIntoWater(d: DroneTool): boolean {
  const { game, pos, vel, K } = d;
  const level = openWater(game.world, next.x, next.z);
  if (pos.y < level || next.y >= level + 0.08) return false;
  game.water.splash(next.x, next.z, 30, 3, 0.4);
  next.y = level - 0.06;
  if (K.wire) impact(d, next);
  else if (vel.length() > K.crashV) crash(d, next);
  else d.lose(next);
  return true;
}

/** Whether it flies on after it has touched something. */
function survives(d: DroneTool, hit: DroneHit): boolean {
  const { K, vel } = d;
  const around = hit.moves ? surface.copy(hit.moves).multiplyScalar(d.worldRate) : d.air;
  const tender = d.t > d.inCarT;
  const blow = blowOf(d, hit);
  if (K.wire) {
    if (hit.solid || (tender && (hit.wire || blow.length() > TOUCH))) {
      impact(d, hit.p);
      return false;
    }
  } else {
    const into = -blow.dot(hit.n);
    if (hit.c && into > FELT) push(d, hit, into);
    if (tender && into > K.crashV) {
      d.air.copy(around);
      crash(d, hit.p);
      return false;
    }
    if (into > HEARD) {
      d.glitch = Math.max(d.glitch, Math.min(1.3, 0.5 + into / K.crashV));
      d.game.audio.impact('metal', hit.p);
      d.game.audio.thud(into, 5, hit.p);
    }
  }
  const into = rel.subVectors(vel, around).dot(hit.n);
  if (into < 0) rel.addScaledVector(hit.n, -BOUNCE * into);
  vel.copy(rel).multiplyScalar(0.7).add(around);
  return true;
}

/** The speed between the two, each by its own clock: in slow motion a train strikes as hard as ever. */
function blowOf({ vel, air, worldRate }: DroneTool, { moves }: DroneHit): Vector3 {
  rel.subVectors(vel, air);
  return moves && worldRate > 0 ? rel.sub(moves).addScaledVector(air, 1 / worldRate) : rel;
}

function push({ game, vel, K }: DroneTool, { c, i }: DroneHit, into: number): void {
  if (!c) return;
  const mass = 0.25 * K.fs ** 2; // kg
  if (!c.invuln) c._applyImpact(into * 0.3 * K.fs, i);
  c.rag.impulse(i, vel.x * mass, vel.y * mass, vel.z * mass, 1 / S.sim.physicsHz);
  game.lastTouched = c;
}

// ---- the link

/** False where it breaks: out of the world, with a flat battery, or where a map has no signal. */
function holdLink(d: DroneTool): boolean {
  const { pos, game } = d;
  if (pos.y < LOWEST || d.t > BATTERY) {
    if (d.K.wire) impact(d, pos);
    else d.lose(pos);
    return false;
  }
  if (game.plane?.outside?.(pos)) {
    game.audio.impact('metal', pos);
    d.lose(pos, false); // the wind has taken it
    return false;
  }
  const signal = game.backrooms?.droneSignal?.(pos) ?? 1;
  if (signal <= 0) {
    d.lose(pos, pos.y > 0);
    return false;
  }
  if (signal < 0.5) d.glitch = Math.max(d.glitch, 2 * (0.5 - signal));
  return true;
}

// ---- the load

/** False when it went off. */
function useLoad(d: DroneTool, input: Input, pad: Readonly<Pad>, dt: number): boolean {
  const pressed = input.mouseJustPressed(0);
  if (d.kind === 'kamikaze' && (pressed || input.mouseJustPressed(2) || pad.a)) {
    impact(d, d.pos);
    return false;
  }
  if (d.kind === 'bomber' && (pressed || pad.a) && d.bomb && d.reloadT <= 0) dropBomb(d);
  if (d.kind === 'rifle') {
    d.fireCd -= dt;
    const held = input.mouseDown(0) || pad.ah;
    if (!held) d.safety = false;
    if (held && !d.safety && d.ammo > 0 && d.reloadT <= 0 && d.fireCd < LATE) shoot(d);
    else if (pressed && d.ammo <= 0) d.game.audio.click(0.5);
  }
  return true;
}

function reload(d: DroneTool, dt: number, input: Input, pad: Readonly<Pad>): void {
  const { audio } = d.game;
  if (d.reloadT > 0) {
    d.reloadT = Math.max(0, d.reloadT - dt);
    if (d.reloadT > 0) return;
    if (d.kind === 'bomber') {
      d.bomb = true;
      d.showBomb(true);
    } else d.ammo = MAG;
    audio.click(0.5);
    return;
  }
  if (!input.justPressed('KeyR') && !pad.x) return;
  if (d.kind === 'bomber' && !d.bomb) d.reloadT = RELOAD_BOMB;
  else if (d.kind === 'rifle' && d.ammo < MAG) d.reloadT = RELOAD_MAG;
  else return;
  audio.click(0.35);
}

/** False when it has come back. */
function awaitRecall(d: DroneTool, dt: number, input: Input, pad: Readonly<Pad>): boolean {
  if (!d.K.recall) return true;
  d.recallT = input.down('KeyF') || pad.b ? d.recallT + dt : 0;
  if (d.recallT < RECALL_HOLD) return true;
  d.recall();
  return false;
}

// ---- what is seen

function show(d: DroneTool, dt: number): void {
  const { game, pos, fpv, mesh } = d;
  mesh.position.copy(pos);
  mesh.quaternion.copy(d.quat);
  fpv.quaternion.setFromEuler(euler.set(sticks.tilt, d.yaw, -d.roll * (d.touchPad ? 1 : 0.5)));
  fpv.aspect = game.camera.aspect;
  fpv.updateProjectionMatrix();
  placeLens(d, pos);
  d.flashT = Math.max(0, d.flashT - dt);
  d.rig.animate(sticks.tilt, d.flashT > 0);
  d.sig = Math.max(0, 1 - pos.distanceTo(game.camera.position) / LINK);
  d.glitch = Math.max(0, d.glitch - dt);
  const foreseen = d.kind === 'bomber' && foresee(d, dt);
  d.display.fly(d, sticks, foreseen);
}

function placeLens({ fpv, lookDir }: DroneTool, middle: Vector3): void {
  fpv.position.copy(middle).addScaledVector(lookDir, LENS);
  fpv.updateMatrixWorld();
}
