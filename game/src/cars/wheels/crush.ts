// crush.ts: wheels that roll over whoever lies in their way: they climb him, press him flat and hurt him.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import type { Ragdoll } from '../../body/ragdoll/ragdoll';
import { clamp, flat } from '../../core/maths';
import type { Car } from '../car';
import type { CarSpec } from '../specs/spec';
import { hubOf } from './hub';
import { tyreBlood } from './tyre-blood';
import { tyreWear } from './tyres';

const CREEPS = 0.2; // m/s, below which a wheel climbs nobody. Whoever it stands on it keeps
const FALLS = 1; // m/s down, from which it lands on him
const REACH = 0.3; // m over the ground up to which it gets hold of a part, and that it climbs at most
const GROUND = 0.35; // m above the car's base up to which something counts as ground
const TOUCH = 0.02; // m
const LEFT = 0.8; // of a part's height under a sedan's wheel
const HOLDS = 0.05; // m: who is farther from where he was in the last substep was put there
const SEDAN = 340; // kg on each wheel
const WEIGHTED = 100; // kg more on a wheel, from which on its blows go through the car
const SETTLES = 0.3; // m/s by which a standing wheel sinks or is lifted
const STEEPEST = 2; // m up for each m ahead, on the edge of a wheel

/** What the wheels do, the same for all four. */
const press = {
  heavy: 1, // 1 a sedan
  left: 0, // of a part's radius: that high its middle is pressed
  harm: 1,
  speed: 0, // m/s, over the ground or down
  rolls: false, // or comes down on him
};

const hub = new Vector3();
const wanted = new Float64Array(4); // m, lifts
const ground = new Float64Array(4); // m, under each wheel; NaN: not asked for yet

/** Metres by which bodies lift each wheel, in the car's own record. In every substep of h s. */
export function crush(car: Car, h: number): ArrayLike<number> {
  const { game, _lifts: lifts, spec } = car;
  car.vel(hub);
  const speed = flat(hub.x, hub.z); // a car that slides sideways runs over people, too
  press.speed = Math.max(speed, -car.vy);
  press.rolls = speed >= CREEPS || -car.vy >= FALLS;
  if (!press.rolls && !(lifts[0] || lifts[1] || lifts[2] || lifts[3])) return lifts;
  weigh(car);
  wanted.fill(0);
  ground.fill(Number.NaN);
  const reach = spec.len / 2 + 2;
  const { x, z } = car.pos;
  for (const c of game.creatures) {
    const root = 3 * c.def.ROOT;
    if (Math.abs(c.rag.x[root] - x) > reach || Math.abs(c.rag.x[root + 2] - z) > reach) continue;
    if (c.rag.rideCar === car) continue;
    for (let i = 0; i < 4; i++) if (press.rolls || lifts[i] > 0) meet(car, c, i);
  }
  const most = (SETTLES + STEEPEST * press.speed) * h;
  for (let i = 0; i < 4; i++) lifts[i] += clamp(wanted[i] - lifts[i], -most, most);
  return lifts;
}

function weigh({ spec, wheelEq }: Car): void {
  const load = spec.mass / 4 + 2.2 * wheelEq.mass; // a weighted wheel lies on the body without a spring
  press.heavy = (load / SEDAN) ** 0.25;
  press.left = spec.bus ? 0.35 : wheelEq.mass > WEIGHTED ? 0.38 : 0.6;
  press.harm = 1 + wheelEq.mass / 400;
}

/** The body parts under wheel i. */
function meet(car: Car, c: Creature, i: number): void {
  const { spec, pos, heading, game } = car;
  const { rag, def } = c;
  const { x } = rag;
  const s = Math.sin(heading);
  const k = Math.cos(heading);
  const { x: wx, z: wz } = hubOf(car, i, hub);
  if (Number.isNaN(ground[i])) ground[i] = game.world.groundAt(wx, wz, pos.y + GROUND);
  const g = ground[i];
  const bottom = pos.y + car.sp[i].rel;
  for (let n = 0; n < def.NP; n++) {
    const o = 3 * n;
    const r = def.RADIUS[n];
    const y = x[o + 1];
    const dx = x[o] - wx;
    const dz = x[o + 2] - wz;
    // A part that isn't a number fails this too
    if (!(y - r <= g + REACH)) continue;
    const aside = Math.abs(dx * k - dz * s) - spec.tw / 2;
    const tread = treadOver(spec, Math.abs(dx * s + dz * k) - 0.5 * r);
    if (!(aside < r) || tread < 0) continue;
    const up = aside > 0 ? Math.sqrt(r * r - aside * aside) : r; // from its middle to where the tyre meets it
    const top = y + up;
    if (bottom + tread > top + TOUCH) continue;
    const lift = (Math.min(REACH, top - g) * LEFT) / press.heavy - tread;
    if (lift <= 0) continue;
    wanted[i] = Math.max(wanted[i], lift);
    const sinks = y - (g + press.left * r + tread + r - up);
    pressDown(rag, n, Math.max(0, sinks));
    stifle(c, n);
    if (press.rolls) hurt(car, c, n, i, wx, g, wz);
  }
}

/** Nobody draws breath under the weight of a car. */
function stifle({ def, phys }: Creature, n: number): void {
  if (n === def.CHEST) phys.chestPress = 1;
  else if (n === def.NECK) phys.neckPress = 1;
}

/** By so many metres. What rides on a bone presses its ends, or a wheel would pass between them through the limb. */
function pressDown(rag: Ragdoll, n: number, sinks: number): void {
  if (!rag.attached[n]) {
    sink(rag, n, sinks);
    return;
  }
  const { prox, dist } = rag.def.LONG_BONES[rag.prep.midOf[n]];
  const t = rag.attT[n];
  sink(rag, prox, sinks * (1 - t));
  sink(rag, dist, sinks * t);
}

/** It takes no speed from that, and nothing slides between a tyre and the ground. */
function sink(rag: Ragdoll, n: number, by: number): void {
  const { x, px, _safe: before } = rag;
  const o = 3 * n;
  x[o + 1] -= by;
  px[o + 1] -= by;
  const moved = (x[o] - before[o]) ** 2 + (x[o + 2] - before[o + 2]) ** 2;
  if (moved < HOLDS * HOLDS) {
    x[o] = px[o] = before[o];
    x[o + 2] = px[o + 2] = before[o + 2];
  }
  if (press.rolls) rag.wake(); // under a standing wheel he may sleep
}

/** How high the tread is over its lowest point, so far ahead of or behind it; -1 beside the wheel. */
function treadOver({ wr }: CarSpec, away: number): number {
  if (away <= 0) return 0;
  return away < 0.9 * wr ? wr - Math.sqrt(wr * wr - away * away) : -1;
}

/** Particle n of the body, at most every 0.6 s. */
function hurt(car: Car, c: Creature, n: number, i: number, wx: number, g: number, wz: number): void {
  const { game } = car;
  const { def } = c;
  c._crushT ??= new Float32Array(def.NP);
  if (game.simTime < c._crushT[n]) return;
  c._crushT[n] = game.simTime + 0.6;
  const head = n === def.HEAD || n === def.MOUTH ? 3 : 0;
  if (car.driver) game.lastTouched = c;
  c._impactZone = 'under';
  c._applyImpact((9.5 * press.heavy + 0.35 * press.speed + head) * press.harm, n);
  game.onHumanHit?.(c);
  game.audio.thud(6 * press.heavy, undefined, car.pos);
  tyreBlood(car, i, wx, g, wz, c.phys.blood > 0 ? 1 : 0.5);
  leavePrint(car, c, n, i);
  if (car.wheelEq.mass > WEIGHTED) jolt(car, i);
  pass(car, c, i);
}

/** The blood on a tyre shows on whom it went over, too. */
function leavePrint({ spec, wheels }: Car, c: Creature, n: number, i: number): void {
  const { x } = c.rag;
  const [px, py, pz] = [x[3 * n], x[3 * n + 1], x[3 * n + 2]];
  const on = c.nearestBone(px, py, pz);
  c.marks.stainWorld(on, px, py + c.def.RADIUS[n], pz, spec.tw / 2, 0.5 * wheels[i].wet);
}

/** Nothing springs between such a wheel's mass and the body. */
function jolt(car: Car, i: number): void {
  const { game, pos, wheels } = car;
  const { simTime, player } = game;
  if (simTime < wheels[i].joltT) return;
  wheels[i].joltT = simTime + 0.4;
  car.vy = Math.min(0.12, car.vy + 0.05);
  car.pitchV += i < 2 ? 0.06 : -0.06;
  const away = player.position.distanceTo(pos);
  if (away < 14) player.addShake(0.18 * (1 - away / 14));
}

/**
 * What a whole body costs the car: some speed, and some of the tyre. It does so once for each wheel: counted for each of
 * his parts, somebody who lies along its way would take half of its speed.
 */
function pass(car: Car, c: Creature, i: number): void {
  const { simTime } = car.game;
  c._tireT ??= new Float32Array(4);
  if (simTime < c._tireT[i]) return;
  c._tireT[i] = simTime + 1;
  car.speed *= 1 - 0.04 / press.heavy;
  const armoured = c.armor && (c.armor.head !== 'none' || c.armor.body !== 'none');
  tyreWear(car, i, (armoured ? 0.32 : 0.07) * Math.min(2, 0.5 + Math.abs(car.speed) / 10));
}
