// probes.ts: a barbed probe in flight: it sticks in skin, wood and tyres, and bounces off the rest.

import { Line3, Matrix4, Vector3 } from 'three';
import { worldDirToBone, worldToBone } from '../../body/creature/bone-space';
import type { Creature } from '../../body/creature/creature';
import { mayMeet, rayCapsule } from '../../body/creature/picking';
import { WOUND } from '../../body/creature/wounds';
import { type SkinHit, traceSkin } from '../../body/health/ballistics';
import { isPerson } from '../../body/human/person';
import type { Capsule } from '../../body/shape/body-def';
import { P } from '../../body/skeleton/particles';
import { pull } from '../../core/gravity';
import { chance, uniform } from '../../core/random';
import type { Game } from '../../game';
import type { Mover } from '../../world/movers';
import { type Probe, type TaserShot, WIRE_L } from './cartridge';

const LONGEST = 0.5; // m in one piece of its way
const DRAG = 0.05; // 1/s
const IN_WATER = 6; // 1/s
const FLOOR = 0.7; // least upward part of its normal
const DEEP = 0.004; // m under the skin
const TROUSERS = 0.11; // m from a leg's bone to the cloth
const LEGS: readonly Capsule[] = [
  [P.HIP_L, P.KNEE_L, TROUSERS],
  [P.HIP_R, P.KNEE_R, TROUSERS],
  [P.KNEE_L, P.ANK_L, TROUSERS],
  [P.KNEE_R, P.ANK_R, TROUSERS],
];

const d = new Vector3();
const n = new Vector3();
const point = new Vector3();
const moved = new Vector3(); // velocity of a machine where it is struck
const inside = new Vector3();
const bone = new Line3();
const frame = new Matrix4();

export function probeStep(game: Game, shot: TaserShot, probe: Probe, dt: number): void {
  if (probe.state === 'stuck') ride(probe);
  else if (probe.state !== 'rest') {
    const pieces = probe.state === 'fly' ? Math.max(1, Math.ceil((probe.vel.length() * dt) / LONGEST)) : 1;
    for (let i = 0; i < pieces && isMoving(probe); i++) fly(game, shot, probe, dt / pieces);
  }
  const wire = shot.wires[shot.probes.indexOf(probe)];
  wire.len = Math.max(wire.len, Math.min(WIRE_L, probe.flown));
}

const isMoving = ({ state }: Probe) => state === 'fly' || state === 'fall';

function ride({ host, pos, dir }: Probe): void {
  if (host?.car) pos.copy(host.lp).applyMatrix4(host.car.mat);
  if (!host?.c) return;
  frame.fromArray(host.c.rag.frames, 16 * host.bone);
  pos.fromArray(host.lp).applyMatrix4(frame);
  dir.fromArray(host.ld).transformDirection(frame);
}

function fly(game: Game, shot: TaserShot, probe: Probe, h: number): void {
  const { pos, vel } = probe;
  vel.y -= pull() * h;
  vel.multiplyScalar(Math.exp(-DRAG * h));
  const speed = vel.length();
  if (speed < 0.0001) {
    probe.state = 'rest';
    return;
  }
  d.copy(vel).divideScalar(speed);
  let length = speed * h;
  if (probe.state === 'fly' && probe.flown + length > WIRE_L) {
    length = Math.max(0, WIRE_L - probe.flown); // the wire holds it back
    vel.multiplyScalar(0.08);
    probe.state = 'fall';
  }
  const { world } = game;
  const tWorld = world.rayInFlight(pos.x, pos.y, pos.z, d.x, d.y, d.z, length, n);
  const { machine } = world;
  const way = Math.min(length, tWorld);
  const tWater = toWater(game, pos, way);
  if (probe.state === 'fly' && strikes(game, shot, probe, Math.min(way, tWater))) return;
  if (tWater < way) {
    plunge(game, probe, tWater);
    return;
  }
  const hit = tWorld <= length;
  advance(probe, hit ? tWorld : length);
  if (hit && machine) {
    bounceOffMachine(game, probe, machine, tWorld === 0, h);
    probe.state = 'fall';
  } else if (hit) bounceOffWorld(probe);
  else if (isUnder(game, pos)) vel.multiplyScalar(Math.exp(-IN_WATER * h));
}

function advance(probe: Probe, t: number): void {
  probe.pos.addScaledVector(d, t);
  probe.flown += t;
}

/** Off a surface with the normal `n`. */
function bounce({ vel }: Probe, e: number): void {
  const vn = vel.dot(n);
  if (vn < 0) vel.addScaledVector(n, -(1 + e) * vn);
  vel.multiplyScalar(0.5);
}

function bounceOffWorld(probe: Probe): void {
  bounce(probe, 0.2);
  probe.pos.addScaledVector(n, 0.003);
  if (probe.state === 'fly') probe.state = 'fall';
  if (n.y <= FLOOR || probe.vel.length() >= 0.6) return;
  probe.state = 'rest';
  probe.vel.set(0, 0, 0);
  probe.dir.set(d.x, 0, d.z).normalize();
}

/**
 * It never rests there: it glances off, and slides down from a roof or a sail. `runOver`: the machine has come over it, and
 * it flies on before that for the h seconds, or it would stay there for good.
 */
function bounceOffMachine({ world }: Game, { pos, vel }: Probe, m: Mover, runOver: boolean, h: number): void {
  pos.addScaledVector(n, world.sphereInFlight(pos.x, pos.y, pos.z, 0.003, n));
  moved.crossVectors(m.angVel, moved.subVectors(pos, m.pos)).add(m.vel);
  const vn = vel.dot(n) - moved.dot(n);
  if (vn < 0) vel.addScaledVector(n, -1.1 * vn);
  if (runOver) pos.addScaledVector(vel, h);
}

// ---- water

const isUnder = ({ world }: Game, { x, y, z }: Vector3) => y < world.openWater(x, z);

/** Metres to the surface from above; Infinity where it isn't reached. */
function toWater(game: Game, pos: Vector3, length: number): number {
  const level = game.world.openWater(pos.x, pos.z);
  const meets = pos.y > level && pos.y + d.y * length < level;
  return meets ? (pos.y - level) / -d.y : Number.POSITIVE_INFINITY;
}

function plunge({ water }: Game, probe: Probe, t: number): void {
  advance(probe, t);
  water.ripple(probe.pos.x, probe.pos.z, 0.25);
  probe.vel.multiplyScalar(0.1);
  probe.state = 'fall';
}

// ---- what holds it, or throws it back

/** The nearest body, door or vehicle within `limit` m. True when that ended this piece of the way. */
function strikes(game: Game, shot: TaserShot, probe: Probe, limit: number): boolean {
  const body = firstSkin(game, shot.owner, probe, limit);
  const door = game.doors?.raycast(probe.pos, d, body?.hit.t ?? limit);
  const tDoor = door?.t ?? body?.hit.t ?? limit;
  const cars = game.cars.length > 0 ? game.rayVehicles?.(game.cars, probe.pos, d, tDoor) : null;
  if (cars) strikeCar(game, probe);
  else if (door) strikeDoor(game, probe);
  else if (body) stickInBody(game, probe, body.c, body.hit);
  else return false;
  return true;
}

function firstSkin(game: Game, owner: Creature | null, { pos }: Probe, limit: number) {
  let first: { c: Creature; hit: SkinHit } | null = null;
  for (const c of game.creatures) {
    if (c === owner || !mayMeet(c, pos, d, limit)) continue;
    const most: number = first?.hit.t ?? limit;
    const [hit] = traceSkin(c, pos.x, pos.y, pos.z, d.x, d.y, d.z, most);
    if (hit) first = { c, hit };
    else if (isPerson(c)) first = inTrousers(c, pos, most) ?? first;
  }
  return first;
}

/**
 * Aimed at the middle of a chest, the lower probe comes down between the legs: their cloth is wider than they are. It
 * catches there, and `d` is turned to the skin beneath.
 */
function inTrousers(c: Creature, pos: Vector3, most: number): { c: Creature; hit: SkinHit } | null {
  const { x } = c.rag;
  for (const leg of LEGS) {
    const t = rayCapsule(pos, d, x, leg);
    if (t === null || t > most) continue;
    const [a, b] = leg;
    bone.start.fromArray(x, 3 * a);
    bone.end.fromArray(x, 3 * b);
    bone.closestPointToPoint(point.copy(pos).addScaledVector(d, t), true, inside);
    const far = inside.sub(pos).length();
    inside.divideScalar(far);
    const [hit] = traceSkin(c, pos.x, pos.y, pos.z, inside.x, inside.y, inside.z, far);
    if (!hit) continue;
    d.copy(inside);
    return { c, hit };
  }
  return null;
}

function stickInBody(game: Game, probe: Probe, c: Creature, hit: SkinHit): void {
  advance(probe, hit.t);
  const { x, y, z } = probe.pos;
  const w = c.addWound(
    hit.bone,
    x,
    y,
    z,
    hit.nx,
    hit.ny,
    hit.nz,
    WOUND.ENTRY,
    0.0011,
    hit.rest && { rp: hit.rest },
  );
  c.phys.addBleed('tissue', 'a.skin', 0.002, false, w, 0.04);
  c.phys.pain = Math.min(3, c.phys.pain + 0.35);
  probe.pos.addScaledVector(d, DEEP);
  probe.host = {
    c,
    bone: hit.bone,
    lp: worldToBone(c, hit.bone, probe.pos.x, probe.pos.y, probe.pos.z, new Float32Array(3)),
    ld: worldDirToBone(c, hit.bone, d.x, d.y, d.z, new Float32Array(3)),
  };
  hold(probe);
  c.rag.wake();
  game.audio.taserHit(probe.pos);
  game.lastTouched = c;
}

function hold(probe: Probe): void {
  probe.state = 'stuck';
  probe.vel.set(0, 0, 0);
  probe.dir.copy(d);
}

function strikeDoor(game: Game, probe: Probe): void {
  const { doors } = game;
  const hit = doors?.raycast(probe.pos, d, LONGEST + 0.01);
  if (!doors || !hit) return;
  const { door, mat, t } = hit;
  n.copy(hit.wn);
  if (n.dot(d) > 0) n.negate();
  const glass = mat === doors.GLASS_MAT;
  if (!glass && door.kind !== 'steel') {
    advance(probe, t);
    hold(probe);
    return;
  }
  const square = Math.abs(d.dot(n));
  if (glass && square > 0.55 && chance(0.5 * square))
    doors.bash(hit, point.copy(probe.pos), d, uniform(90, 170));
  advance(probe, t);
  bounce(probe, 0.2);
  probe.pos.addScaledVector(n, 0.004);
  probe.state = 'fall';
}

function strikeCar(game: Game, probe: Probe): void {
  const hit = game.rayVehicles?.(game.cars, probe.pos, d, LONGEST + 0.01);
  if (!hit) return;
  const { car, part, wi, t } = hit;
  n.copy(hit.wn);
  advance(probe, t);
  if (part === 'wheel' && Math.abs(d.dot(n)) > 0.4) {
    const tyre = car.dmg.w[wi];
    if (tyre.flat === 0) tyre.leak = Math.max(tyre.leak, 0.35);
    probe.host = { car, lp: probe.pos.clone().applyMatrix4(car.inv) };
    hold(probe);
    game.audio.impact('tire', probe.pos);
    return;
  }
  bounce(probe, 0.25);
  probe.pos.addScaledVector(n, 0.003);
  probe.state = 'fall';
}
