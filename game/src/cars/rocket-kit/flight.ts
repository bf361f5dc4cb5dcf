// flight.ts: how a car with thrusters moves through the air. The kit has its whole substep: no tyres, springs or engine.

import { Vector3 } from 'three';
import { G, pull } from '../../core/gravity';
import { clamp, wrapPi } from '../../core/maths';
import { uniform } from '../../core/random';
import { openWater } from '../../world/queries';
import type { World } from '../../world/world';
import type { Car } from '../car';
import type { Rocket } from './rocket';

const HOVERS = 3.5; // m
const LIFT = 3.2 * G; // the most that the nozzles in the floor can do, whatever the gravity
const KICK = 8.6 * G; // of a hop,
const KICK_TIME = 0.14; // s
const PUSH = 28; // m/s2, ahead
const ROLL_A = 28; // rad/s2
const ROLL_W = 9; // rad/s
const LONGEST_ROLL = 1.7; // s after which it ends anyhow
const THRUST = 9; // m/s2, while it hovers
const TURN = 1.7; // rad/s
const CUSHION = { below: 1.1, from: -4, to: -3 }; // m, m/s
const SPRING = 22; // 1/s2, of its attitude; with this damper it overshoots a little
const DAMPER = 6; // 1/s
const UNDER = 0.35; // m over its base, from where it looks for the ground
const SOFT = 0.5; // s after a landing in which the springs do no harm
const CAPSIZED = 0.6; // rad, as which nobody lands on wheels

const v = new Vector3();
const a = new Vector3(); // m/s2
const normal = new Vector3();

/** What the attitude is held at; `rolls`: its roll is the hop's. */
const aim = { pitch: 0, roll: 0, rolls: false };

/** m over ground or water. The cabin's own floor is neither. */
export function altitude(car: Car, world: World): number {
  const { x, y, z } = car.pos;
  return y - Math.max(groundBelow(car, world), openWater(world, x, z));
}

export function groundBelow(car: Car, world: World): number {
  const { x, y, z } = car.pos;
  car._noFloor = true;
  const ground = world.groundAt(x, z, y + UNDER);
  car._noFloor = false;
  return ground;
}

export function fly(kit: Rocket, h: number, world: World): void {
  const { car, jets } = kit;
  const power = kit.hasPower;
  if (!power && leans(car, car.spec.tilt)) {
    rollOn(kit);
    return;
  }
  const alt = altitude(car, world);
  car.vel(v);
  a.set(0, -pull(), 0);
  aim.pitch = aim.roll = 0;
  aim.rolls = false;
  jets.bottom = jets.rear = jets.front = jets.side = 0;
  kit.t += h;
  if (power) thrust(kit, h, alt);
  turn(kit, h, power);
  v.addScaledVector(a, h);
  car.pos.addScaledVector(v, h);
  if (v.y > 0) meetCeiling(kit, alt, world);
  car.vy = v.y;
  car.setVel(v.x, v.z);
  car.yawRate = kit.yawV;
  car.spinV = 0;
  if (alt + v.y * h <= 0.02 && v.y <= 0.5 && kit.t > 0.05) land(kit, power);
}

function thrust(kit: Rocket, h: number, alt: number): void {
  if (kit.mode === 'hop') hop(kit, h);
  else if (kit.mode === 'hover') hover(kit, h, alt);
  else if (alt < CUSHION.below && v.y < CUSHION.from) lift(kit, pull() + (CUSHION.to - v.y) * 5);
}

function lift({ jets }: Rocket, wanted: number): void {
  const f = clamp(wanted, 0, LIFT);
  a.y += f;
  jets.bottom = f / LIFT;
}

function pushAhead({ heading }: Car, f: number): void {
  a.x += Math.sin(heading) * f;
  a.z += Math.cos(heading) * f;
}

// ---- a hop

function hop(kit: Rocket, h: number): void {
  const { car, jets, t } = kit;
  if (t < KICK_TIME) {
    a.y += KICK;
    jets.bottom = 1;
  }
  if (t >= 0.12 && t < 0.32) {
    pushAhead(car, PUSH);
    jets.rear = 1;
  }
  if (t >= 0.2 && !kit.rollDone) rollRound(kit, h);
  if (kit.rollDone && t > 1) {
    kit.mode = 'fall';
    kit.t = 0;
  }
}

/** Once round, and brakes in time: after w^2 / 2a more it stands still. */
function rollRound(kit: Rocket, h: number): void {
  const { car, jets, rollDir } = kit;
  aim.rolls = true;
  if (!kit.rollGo) {
    kit.rollGo = true;
    car.pitchV += uniform(-0.35, 0.35);
    kit.yawV += uniform(-0.25, 0.25);
  }
  const left = 2 * Math.PI - (car.roll - kit.roll0) * rollDir;
  const w = car.rollV * rollDir;
  const brakes = w ** 2 / (2 * ROLL_A) >= left - 0.08;
  const by = brakes ? -ROLL_A : w < ROLL_W ? ROLL_A : 0;
  car.rollV += rollDir * by * h;
  car.roll += car.rollV * h;
  if (by !== 0) {
    jets.side = 1;
    jets.sideS = brakes ? -rollDir : rollDir;
  }
  if ((left >= 0.35 || w >= 2) && kit.t <= LONGEST_ROLL) return;
  kit.rollDone = true;
  car.roll = wrapPi(car.roll);
}

// ---- hovering

function hover(kit: Rocket, h: number, alt: number): void {
  const { car, jets, pad } = kit;
  kit.height = Math.min(HOVERS, kit.height + 6 * h);
  lift(kit, pull() + 14 * (kit.height - alt) - 5.5 * v.y);
  const ahead = pad ? pad.y : car.ctl.throttle;
  const left = pad ? -pad.x : car.ctl.steer;
  pushAhead(car, ahead * THRUST);
  a.x -= 1.3 * v.x;
  a.z -= 1.3 * v.z;
  kit.yawV += (left * TURN - kit.yawV) * Math.min(1, 5 * h);
  if (ahead > 0.1) jets.rear = Math.min(1, ahead);
  if (ahead < -0.1) jets.front = Math.min(1, -ahead);
  if (Math.abs(kit.yawV) > 0.2) {
    jets.side = Math.min(1, Math.abs(kit.yawV) / TURN);
    jets.sideS = Math.sign(kit.yawV);
  }
  aim.pitch = -0.1 * ahead; // its nose dips
  aim.roll = (-0.12 * kit.yawV) / TURN;
}

function meetCeiling(kit: Rocket, alt: number, world: World): void {
  const { x, y, z } = kit.car.pos;
  const most = kit.car.spec.y1 + 0.05; // m
  if (world.raycast(x, y + 0.3, z, 0, 1, 0, most, normal) >= most - 0.3) return;
  v.y = 0;
  if (kit.mode === 'hover') kit.height = alt;
}

// ---- attitude and landing

function turn(kit: Rocket, h: number, power: boolean): void {
  const { car } = kit;
  const spring = power ? SPRING : 0;
  const damper = power ? DAMPER : 0;
  if (kit.mode !== 'hover') kit.yawV *= Math.exp(-4 * h);
  car.heading += kit.yawV * h;
  if (!aim.rolls) {
    car.rollV += (spring * wrapPi(aim.roll - car.roll) - damper * car.rollV) * h;
    car.roll = wrapPi(car.roll + car.rollV * h);
  }
  car.pitchV += (spring * (aim.pitch - car.pitch) - damper * car.pitchV) * h;
  car.pitch += car.pitchV * h;
}

const leans = ({ roll, pitch }: Car, most: number): boolean =>
  Math.abs(wrapPi(roll)) > most || Math.abs(pitch) > most;

/** Its springs take what is left of the fall, and do the harm of one without power. */
function land(kit: Rocket, power: boolean): void {
  const { car } = kit;
  if (leans(car, CAPSIZED)) {
    rollOn(kit);
    return;
  }
  comeDown(kit);
  if (power) car._softLandT = car.game.simTime + SOFT;
}

export function comeDown(kit: Rocket): void {
  const { car } = kit;
  const { tilt } = car.spec;
  end(kit);
  car.roll = clamp(wrapPi(car.roll), -tilt, tilt);
  car.pitch = clamp(car.pitch, -tilt, tilt);
  car.rollV = car.pitchV = car.yawRate = 0;
}

/** Onto its side or its roof, like any other car. */
function rollOn(kit: Rocket): void {
  end(kit);
  kit.car._tumbleInit();
}

function end(kit: Rocket): void {
  kit.active = false;
  kit.mode = 'idle';
  kit.yawV = 0;
}
