// free-place.ts: a new body must not stand inside somebody or in a wall. It gets the nearest place that is free.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import type { Game } from '../../game';
import type { World } from '../../world/world';
import type { SpawnKind } from './kinds';

const FAR = 2; // m from the place that was asked for
const RING = 0.06; // m between the places that are tried
const WAYS = 32; // on each ring
const STEP_UP = 0.4; // m, no wall yet: two steps of a stair
const STEP_DOWN = 1.2; // m
const PLAYER = 0.3; // m, radius
const BODY = 2.2; // m, farther from its root than any part of a person

const spot = new Vector3();
const normal = new Vector3();
/** x, z and radius of every part in the way. */
const taken = new Float32Array(3 * 1024);
let count = 0;

/** Moves p there. False when all is taken. */
export function toFreePlace(game: Game, p: Vector3, kind: SpawnKind): boolean {
  const { world } = game;
  const width = kind.width * (kind.body().scale ?? 1);
  spot.copy(p);
  if (world.pushCircle(spot, width, p.y + STEP_UP, false) && toGround(world, spot)) p.copy(spot);
  findTaken(game, p, kind, width);
  if (isFree(p.x, p.z)) return true;
  for (let r = RING; r <= FAR; r += RING) {
    for (let i = 0; i < WAYS; i++) {
      const angle = (2 * Math.PI * i) / WAYS;
      spot.set(p.x + r * Math.sin(angle), p.y, p.z + r * Math.cos(angle));
      if (!isFree(spot.x, spot.z) || !standsAt(world, spot, kind, width) || isWalledOff(world, p, spot))
        continue;
      p.copy(spot);
      return true;
    }
  }
  return false;
}

export function hasHeadroom(world: World, { x, y, z }: Vector3, kind: SpawnKind): boolean {
  const height = kind.height * (kind.body().scale ?? 1);
  return world.raycast(x, y + 0.05, z, 0, 1, 0, height, normal) >= height;
}

/** Whether nobody is in the way there. */
function isFree(x: number, z: number): boolean {
  for (let i = 0; i < count; i += 3) {
    const dx = taken[i] - x;
    const dz = taken[i + 1] - z;
    if (dx * dx + dz * dz < taken[i + 2] ** 2) return false;
  }
  return true;
}

const standsAt = (world: World, at: Vector3, kind: SpawnKind, width: number): boolean =>
  toGround(world, at) && !world.pushCircle(at, width, at.y + STEP_UP, false) && hasHeadroom(world, at, kind);

/** Who falls into the water stays above it; false where it is too far down. */
function toGround(world: World, at: Vector3): boolean {
  const ground = world.groundAt(at.x, at.z, at.y + STEP_UP);
  const { water } = world.pool;
  if (ground < water && world.inHole(at.x, at.z)) return at.y > water;
  if (ground < at.y - STEP_DOWN) return false;
  at.y = ground;
  return true;
}

/** The nearest place may be on the other side of a wall. */
const isWalledOff = (world: World, a: Vector3, b: Vector3): boolean =>
  world.segment(a.x, a.y + 1, a.z, b.x, b.y + 1, b.z, normal) < 1;

function findTaken(game: Game, p: Vector3, kind: SpawnKind, width: number): void {
  count = 0;
  for (const c of game.creatures) addBody(c, p, kind.height, width);
  const { x, y, z } = game.player.position;
  if (y < p.y + kind.height && y + 1.8 > p.y) take(x, z, PLAYER + width);
}

function addBody({ def, rag: { x } }: Creature, p: Vector3, height: number, width: number): void {
  const root = 3 * def.ROOT;
  if (Math.hypot(x[root] - p.x, x[root + 2] - p.z) > FAR + BODY * (def.scale ?? 1)) return;
  for (let i = 0; i < def.NP; i++) {
    const radius = def.RADIUS[i];
    const y = x[3 * i + 1];
    if (y - radius < p.y + height && y + radius > p.y) take(x[3 * i], x[3 * i + 2], radius + width);
  }
}

function take(x: number, z: number, radius: number): void {
  if (count + 3 > taken.length) return;
  taken[count++] = x;
  taken[count++] = z;
  taken[count++] = radius;
}
