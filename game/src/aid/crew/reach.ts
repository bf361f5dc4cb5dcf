// reach.ts: whom a crew can get to. One rule for water, walls, edges and doors that nobody opens.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { isOverWater, offFloor, stepsLead } from '../../body/mind/edges';
import { inCar } from '../../body/mind/obstacles';
import { flat } from '../../core/maths';
import type { Game } from '../../game';
import type { FloorPoint } from '../../world/course';
import { floorAt, levelAt } from '../../world/floor';

/** Swims, floats, lies under water or climbs out of it: nobody is helped there. */
export const isInWater = ({ inWater, phys, world, rag: { x } }: Creature): boolean =>
  inWater || phys.mouthUnder || isOverWater(world, x[0], x[1], x[2]);

/** Or is on a track below the platform, where the next train would take whoever steps down to him. */
export function isCutOff(c: Creature): boolean {
  const { world, rag } = c;
  return isInWater(c) || floorAt(world, rag.x[0], rag.x[2]) < levelAt(world, rag.x[0], rag.x[2]);
}

const HANDS = 2.4; // m over the ground, and over the hips of who stands in a bus

/** Lies on a bus's roof: over everybody's hands. */
export function isOverhead(c: Creature): boolean {
  const { game, world, rag } = c;
  const [x, y, z] = rag.x;
  return y - world.groundAt(x, z, y) > HANDS && inCar(game, x, z, 0);
}

const onWayA = new Vector3();
const onWayB = new Vector3();
const normal = new Vector3();

/** Whether one gets on foot from one place to another, both given on the ground. */
export function leadsTo(game: Game, from: Vector3, to: Vector3): boolean {
  const known = stepOut(game, from, onWayA) && stepOut(game, to, onWayB);
  if (known && game.nav.joined(onWayA.x, onWayA.z, onWayB.x, onWayB.z, 0)) return true;
  return stepsLead(game.world, from, to.x, to.z) && !doorBetween(game, from, to);
}

/** In a room whose doors nobody opens. Nobody comes out of its walls, either. */
export function isLockedIn(game: Game, at: Vector3): boolean {
  const { doors, nav, world } = game;
  const shut = doors?.list.some((e) => !e.window && doors._lockedShut(e));
  if (!shut || offFloor(world, at)) return false;
  const { x, z } = entrance(game);
  return !stepOut(game, at, onWayA) || !nav.joined(x, z, onWayA.x, onWayA.z);
}

/** Where the map lets people in. */
const entrance = ({ world: { course } }: Game): FloorPoint => course.spawn ?? { x: 0, z: 0 };

const STEPS = [0.5, 1, 1.5]; // m
const AROUND = 8; // directions
const OVER = 1.3; // m: over desks and benches, and still before a window

/** Writes the nearest place on the ways that the map knows: people lie and sit beside them. */
function stepOut(game: Game, at: Vector3, out: Vector3): boolean {
  const { nav, world } = game;
  if (offFloor(world, at)) return false;
  const isWay = () => nav.off || nav.joined(out.x, out.z, out.x, out.z, 0);
  out.copy(at);
  if (isWay()) return true;
  for (const r of STEPS) {
    for (let k = 0; k < AROUND; k++) {
      const dx = Math.sin((2 * Math.PI * k) / AROUND);
      const dz = Math.cos((2 * Math.PI * k) / AROUND);
      out.set(at.x + r * dx, at.y, at.z + r * dz);
      if (!isWay() || world.raycast(at.x, at.y + OVER, at.z, dx, 0, dz, r, normal) < r) continue;
      if (!doorBetween(game, at, out)) return true;
    }
  }
  return false;
}

const SHOULDERS = 0.1; // m beside the line: else it could pass a leaf

/** One that nobody opens. */
function doorBetween({ doors }: Game, from: Vector3, to: Vector3): boolean {
  const dx = to.x - from.x;
  const dz = to.z - from.z;
  const d = flat(dx, dz);
  return !!doors && d > 0 && doors.ray2D(from.x, from.z, dx / d, dz / d, d, SHOULDERS, normal) < d;
}
