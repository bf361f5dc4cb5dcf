// struck-bodies.ts: people and animals who meet a car: what it does to them, and they to it.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { either, uniform } from '../../core/random';
import type { Game } from '../../game';
import type { Car } from '../car';
import { stir } from '../driving/parked';
import type { BumperMover } from '../parts';
import { breakLightsNear } from '../shell/broken-lamps';
import { dentLocal } from '../shell/dents';
import { rayHit } from '../shell/ray';
import type { Zone } from '../zones';
import { bumperHit } from './bumpers';
import { strikeWithGear, throwWithGear } from './gear-blows';
import { meetsGear } from './gear-dents';

/** x the harm of a blow by that part. */
const HARM: Readonly<Record<Zone, number>> = { bumper: 1.2, panel: 0.95, glass: 0.7, tire: 0.55 };

const HARMLESS = 2; // m/s
/** Who leaves a wreck slides over its sheet metal: the car strikes nobody then, and nobody holds on to it. */
function climbsOut({ escapers }: Car, c: Creature): boolean {
  if (!escapers?.size) return false;
  for (const one of escapers) if (one === c) return true;
  return false;
}

const PAUSE = 0.25; // s in which contacts are one and the same
const GLASS_PAUSE = 0.15; // the head strikes the windscreen that soon after the legs struck the bumper
const GRABS = 6; // m/s, up to which hands find a hold
const PERSON = 70; // kg

const local = new Vector3(); // of the struck particle, in the car's frame
const normal = new Vector3(); // out of the car
const skin = new Vector3(); // where they touch
const from = new Vector3();
const way = new Vector3();
const axis = new Vector3();
const surface = rayHit();

/** In every substep in which they touch. `v`: m/s of the hardest blow, which `particle` took; `mass`: of all that touch. */
export function hit(
  car: Car,
  c: Creature | null,
  v: number,
  mass: number,
  particle: number,
  bumper?: BumperMover,
): void {
  if (!c || climbsOut(car, c)) return;
  const blow = slowDown(car, c, mass);
  if (v < HARMLESS) return;
  stir(car);
  const { game, spec } = car;
  const now = game.simTime;
  touch(car, c, particle);
  const zone = car.zoneAt(local.x, local.y, local.z);
  if (zone === 'glass' && v > 3.5 && now >= (c._carGlassT ?? 0)) {
    c._carGlassT = now + GLASS_PAUSE;
    strikeGlass(car, c, v, particle);
  }
  const onGear = meetsGear(car, local.z) && local.y < (spec.hoodY ?? 1) + 0.1;
  if (onGear) {
    blow.v = Math.max(blow.v, v);
    blow.side ||= Math.sign(local.x) || either(1, -1);
    throwWithGear(car, c, blow.v, blow.side);
  }
  if (now < (c._carHitT ?? 0)) return;
  c._carHitT = now + PAUSE;
  if (car.driver) game.lastTouched = c;
  if (v < GRABS && !c.grip) game.grips.grabMover(c, car.mover);

  c._impactZone = zone;
  if (c.rag.hitPart === particle) {
    c.rag.hitImpact *= HARM[zone] * spec.impactK * (onGear && car.gearEq ? car.gearEq.imp : 1);
  }
  if (onGear) strikeWithGear(car, c, v, particle, local);
  cut(car, c, v, zone);
  if (surfaceAt(car, skin, normal)) {
    if (v > 4 && zone !== 'tire') dentByBody(car, c, v, particle);
    if (v > 6) breakLightsNear(car, surface.rest, 0.1);
  }
  const spared = onGear && bumper?.sg === 1 && car.gearHp > 0.2;
  if (bumper && v > 8 && !spared) {
    bumperHit(car, bumper, ((v - 8) * 0.045 * heft(c)) / spec.stiff, Math.sign(local.x));
  }
  game.audio.thud(zone === 'tire' ? 0.6 * v : v, undefined, car.pos);
}

/** Where somebody touches it. */
function touch(car: Car, { rag, def }: Creature, particle: number): void {
  local.fromArray(rag.x, 3 * particle);
  if (rag.mvN) normal.fromArray(rag.mvN, 3 * particle);
  skin.copy(local).addScaledVector(normal, -def.RADIUS[particle]);
  local.applyMatrix4(car.inv);
}

// ---- what the car loses

interface Blow {
  mass: number; // kg that it has set in motion already
  t: number; // s of world time, of the last contact
  v: number; // m/s, of the hardest one on the car's gear
  side: number; // of the car's middle on which that was: 1 left, -1 right
}

const APART = 0.5; // s without contact after which the next one is another blow

const blows = new WeakMap<Creature, Blow>();

/** By the share of its mass that it sets in motion. */
function slowDown(car: Car, c: Creature, mass: number): Blow {
  const more = massSetInMotion(car.game, c, mass);
  if (more > 0) car.speed *= 1 - Math.min(0.35, (0.9 * more) / car.spec.mass);
  return blowOf(car.game, c);
}

/** kg of a body, of which `mass` touch a vehicle, that it has not yet pushed. Limbs come one after another, each counts once. */
export function massSetInMotion(game: Game, c: Creature, mass: number): number {
  const blow = blowOf(game, c);
  const more = Math.min(mass, massOf(c) - blow.mass);
  if (more <= 0) return 0;
  blow.mass += more;
  return more;
}

function blowOf({ simTime }: Game, c: Creature): Blow {
  let blow = blows.get(c);
  if (!blow) {
    blow = { mass: 0, t: simTime, v: 0, side: 0 };
    blows.set(c, blow);
  }
  if (simTime - blow.t > APART) blow.mass = blow.v = blow.side = 0;
  blow.t = simTime;
  return blow;
}

function massOf(c: Creature): number {
  c._massTot ??= c.def.MASS.reduce((sum, m) => sum + m, 0);
  return c._massTot;
}

/** How much more or less than by a person the metal gives way. */
const heft = (c: Creature): number => Math.sqrt(massOf(c) / PERSON);

// ---- what breaks

function strikeGlass(car: Car, { def }: Creature, v: number, particle: number): void {
  const head = particle === def.HEAD ? 1.5 : 1;
  const E = 0.5 * def.MASS[particle] * v * v * head * (v > 9 ? 2 : 1);
  from.copy(skin).addScaledVector(normal, 0.4);
  car.game.doors?.hitCarGlass(car, from, way.copy(normal).negate(), 0.9, E);
}

/** The panel gives way to the whole body, so a leg dents the bonnet too. */
function dentByBody(car: Car, c: Creature, v: number, particle: number): void {
  const head = particle === c.def.HEAD || particle === c.def.MOUTH ? 1.3 : 1;
  const depth = Math.min(0.14, (v - 4) * 0.011 * heft(c) * head) / car.spec.stiff;
  const { p, n } = surface;
  dentLocal(car, p, -n.x, -n.y, -n.z, depth, 0.26 + 1.5 * depth);
}

const OUTSIDE = 0.6; // m, where the search for the panel starts
const REACH = 1.5;

/** Writes `surface`: the car's skin next to a world point, where n leads out of the car. */
function surfaceAt(car: Car, p: Vector3, n: Vector3): boolean {
  if (!car.deform) return false;
  from.copy(p).addScaledVector(n, OUTSIDE).applyMatrix4(car.inv);
  way.copy(n).negate().transformDirection(car.inv);
  return car.deform.raycast(from.x, from.y, from.z, way.x, way.y, way.z, REACH, surface) >= 0;
}

// ---- what they suffer, besides the blow itself

function cut(car: Car, c: Creature, v: number, zone: Zone): void {
  const glass = zone === 'glass';
  const cuts = glass ? (v > 4 ? 1 + Math.floor(uniform(0, 3)) : 0) : v > 11 ? 2 : v > 5 ? 1 : 0;
  if (cuts === 0) return;
  const s = Math.sin(car.heading);
  const k = Math.cos(car.heading);
  for (let i = 0; i < cuts; i++) {
    const j = uniform(-0.03, 0.03);
    from.set(skin.x + j, skin.y + j, skin.z - j);
    axis.set(0.6 * s + uniform(-0.5, 0.5), uniform(-0.5, 0.5), 0.6 * k + uniform(-0.5, 0.5)).normalize();
    const bone = c.nearestBone(from.x, from.y, from.z);
    const halfLen = 0.012 + uniform(0, glass ? 0.02 : 0.035);
    const { x, y, z } = normal;
    const w = c.gash(bone, from.x, from.y, from.z, x, y, z, axis, halfLen, uniform(0.003, 0.006));
    c.phys.addBleed('tissue', 'a.laceration', (glass ? 0.8 : 0.5) + 0.12 * v, false, w, 0.3);
  }
  c.structVer++;
}
