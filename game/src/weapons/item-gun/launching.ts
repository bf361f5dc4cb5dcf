// launching.ts: sends people, animals and vehicles off along the player's aim, from just before the muzzle. From then on
// they are what they always are: they fall, crash and bleed by their own physics.

import { MathUtils, Vector3 } from 'three';
import type { AnimalKind } from '../../body/animal/animal';
import type { Creature } from '../../body/creature/creature';
import { rootOf } from '../../body/creature/points';
import { throwBody } from '../../body/ragdoll/throw';
import type { Particle } from '../../body/shape/body-def';
import type { Car } from '../../cars/car';
import type { CarSpec } from '../../cars/specs/spec';
import { flat, setXYZ } from '../../core/maths';
import { chance, uniform } from '../../core/random';
import { S } from '../../core/settings';
import type { Game } from '../../game';
import type { World } from '../../world/world';

/** Where the player aims, and how hard. */
export interface Aim {
  readonly eye: Vector3;
  readonly way: Vector3; // unit vector
  speed: number; // m/s
}

interface Thrown {
  readonly ahead: number; // m from the eye to its middle
  readonly low: number; // m from its middle to its feet
  readonly tall: number; // m
}

const BODIES: Readonly<Record<'human' | AnimalKind, Thrown>> = {
  human: { ahead: 1.35, low: 1, tall: 1.8 },
  animal_l: { ahead: 1.9, low: 0.75, tall: 1.4 },
  animal_s: { ahead: 1.9, low: 0.75, tall: 0.9 },
};
const LARGE = 0.45; // share of the animals
const APART = { human: 0.8, animal: 1.7 }; // m, at least, between two in a row
const STEP = 0.9; // m
const LEAVES = 0.3; // s of world time: who is still near the muzzle later has come back
const ROOM = 0.5; // m that must be free behind its middle
const RISES = 0.6; // m/s upwards
const TUMBLES = 1.25; // rad/s to either side

const BEHIND = 1.6; // m from the eye to a vehicle's end
const STEEPEST = 0.5; // rad that its nose points up or down
const CLEARS = 0.05; // m over the ground, and under a ceiling
const SPIN = { x: 0.6, y: 0.4, z: 0.6 }; // rad/s to either side
const SKY = 50; // m
const OVER = 0.4; // m over the ground: what ends lower is driven over
const LOOKS = 0.3; // m from one look to both sides to the next

const velocity = new Vector3();
const across = new Vector3();
const place = new Vector3();
const root = new Vector3();
const normal = new Vector3();

// ---- people and animals

/** Null where there is no room. */
export function launchBody(game: Game, kind: 'human' | 'animal', { eye, way, speed }: Aim): Creature | null {
  const who = kind === 'human' ? kind : chance(LARGE) ? 'animal_l' : 'animal_s';
  const { ahead, low, tall } = BODIES[who];
  const { world } = game;
  let start = ahead;
  while (isTaken(game, place.copy(eye).addScaledVector(way, start), kind)) start += STEP;
  if (!isFree(world, eye, way, start + ROOM)) return null;
  const ground = world.groundAt(place.x, place.z, eye.y);
  const size = who === 'human' ? S.debug.npcSize : 1;
  const feet = Math.min(Math.max(ground, place.y - low), ceiling(world, place) - size * tall);
  if (feet < ground - CLEARS) return null;

  const heading = Math.atan2(way.x, way.z);
  const c =
    who === 'human'
      ? game.spawn(place.x, place.z, heading + Math.PI, feet) // faces whoever fires
      : game.spawnAnimal(who, place.x, place.z, heading, feet);
  c.setState('fallen');
  velocity.copy(way).multiplyScalar(speed);
  velocity.y += RISES;
  throwBody(c.rag, velocity, tumble(way));
  return c;
}

/** By somebody who hangs there: while time stands still, or nearly, those who were fired before don't make room. */
function isTaken({ creatures }: Game, at: Vector3, kind: 'human' | 'animal'): boolean {
  return creatures.some((c) => {
    const apart = Math.max(APART[kind], APART[c.def.kind === 'human' ? 'human' : 'animal']);
    return c.state === 'fallen' && c.time < LEAVES && rootOf(c, root).distanceTo(at) < apart;
  });
}

/** About the way that it flies; none straight up or down. */
function tumble({ x, z }: Vector3): Vector3 {
  const sideways = flat(x, z);
  if (sideways < 1e-6) return across.set(0, 0, 0);
  return across.set(z, 0, -x).multiplyScalar(uniform(-TUMBLES, TUMBLES) / sideways);
}

// ---- vehicles

/** Whether there is room for it, with the place that it would have in `out`. Nothing changes. */
export function findRoom({ world }: Game, { spec }: Car, { eye, way }: Aim, out: Vector3): boolean {
  const { len, y0, y1 } = spec;
  const half = len / 2;
  if (!isFree(world, eye, way, len + BEHIND) || !(spec.moto || fitsBetween(world, eye, way, spec)))
    return false;
  let roof = Number.POSITIVE_INFINITY; // over its rear, its middle and its nose
  for (const ahead of [BEHIND, BEHIND + len, BEHIND + half]) {
    roof = Math.min(roof, ceiling(world, out.copy(eye).addScaledVector(way, ahead)));
  }
  const end = half * Math.sin(Math.abs(pitchOf(way))); // m by which its ends are lower and higher than its middle
  const ground = world.groundAt(out.x, out.z, eye.y) + end;
  out.y = Math.min(Math.max(ground + CLEARS, out.y - (y0 + y1) / 2), roof - y1 - end);
  return out.y >= ground;
}

/** `used`: it has been about before, and is made whole. */
export function launchVehicle(car: Car, { way, speed }: Aim, at: Vector3, used: boolean): void {
  const heading = Math.atan2(way.x, way.z);
  car.home = { x: at.x, z: at.z, heading };
  if (used) car.respawn(false, true);
  Object.assign(car.ctl, { throttle: 0, steer: 0, brake: false });
  car.placeAt(at, heading);
  car.group.visible = true;
  car.setVel(way.x * speed, way.z * speed);
  car.vy = way.y * speed;
  if (!car.spec.moto) {
    car.pitch = pitchOf(way);
    const { w } = car._tumbleInit();
    setXYZ(w, uniform(-SPIN.x, SPIN.x), uniform(-SPIN.y, SPIN.y), uniform(-SPIN.z, SPIN.z));
  }
  car._syncMover();
  car.game.world.movers.sync();
  car.update(0);
  runDown(car, velocity.copy(way).multiplyScalar(speed));
}

const MUZZLE = 0.4; // m from the eye
const FLESH = 0.1; // m round the parts of a trunk

/** It has come out of the muzzle nose first: whoever stands where it is now has met it on its way. */
function runDown({ game, spec, inv }: Car, v: Vector3): void {
  const { len, wid, y0, y1 } = spec;
  const isHit = ({ rag, def }: Creature, part: Particle) => {
    const { x, y, z } = place.fromArray(rag.x, 3 * part).applyMatrix4(inv);
    const r = def.RADIUS[part] + FLESH;
    const along = z > MUZZLE - BEHIND - len / 2 && z < len / 2 + r;
    return along && Math.abs(x) < wid / 2 + r && y > y0 - r && y < y1 + r;
  };
  for (const c of game.creatures) {
    const { CHEST, CORE, ROOT, HEAD } = c.def;
    const part = [CHEST, CORE, ROOT, HEAD].find((trunk) => isHit(c, trunk));
    if (part === undefined || c.rag.rideCar) continue;
    c._impactZone = 'bumper';
    c._applyImpact(v.length(), part);
    throwBody(c.rag, v);
  }
}

const pitchOf = ({ y }: Vector3): number => MathUtils.clamp(Math.asin(y), -STEEPEST, STEEPEST);

// ---- room

/** Vehicles, doors and people in the way are struck; only what stands for good keeps anything back. */
const isFree = (world: World, { x, y, z }: Vector3, way: Vector3, reach: number): boolean =>
  world.raycast(x, y, z, way.x, way.y, way.z, reach, normal) >= reach;

/** Whether walls, or rows of seats, on both sides leave it room. */
function fitsBetween(world: World, eye: Vector3, way: Vector3, { len, wid }: CarSpec): boolean {
  const level = flat(way.x, way.z);
  if (level < 1e-6) return true;
  const [dx, dz] = [way.z / level, -way.x / level];
  for (let ahead = BEHIND; ahead < BEHIND + len; ahead += LOOKS) {
    const { x, y, z } = place.copy(eye).addScaledVector(way, ahead);
    const low = world.groundAt(x, z, y) + OVER;
    const left = world.raycast(x, low, z, dx, 0, dz, wid, normal);
    if (left + world.raycast(x, low, z, -dx, 0, -dz, wid, normal) < wid) return false;
  }
  return true;
}

/** m: the height of what is overhead there. */
const ceiling = (world: World, { x, y, z }: Vector3): number =>
  y + world.raycast(x, y, z, 0, 1, 0, SKY, normal) - CLEARS;
