// reach.ts: whom a crew can get to. One rule for water, walls, edges and doors that nobody opens.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { offFloor, stepsLead } from '../../body/mind/edges';
import { flat } from '../../core/maths';
import type { Game } from '../../game';
import type { FloorPoint } from '../../world/course';

const BESIDE = 1; // cells beside the ways: further off, and a wall may lie between

const normal = new Vector3();

/** Whether one gets on foot from one place to another, both given on the ground. */
export function leadsTo(game: Game, from: Vector3, to: Vector3): boolean {
  const { world, nav, doors } = game;
  const onFloor = !offFloor(world, from) && !offFloor(world, to);
  if (onFloor && nav.joined(from.x, from.z, to.x, to.z, BESIDE)) return true;
  if (!stepsLead(world, from, to.x, to.z)) return false;
  const d = flat(to.x - from.x, to.z - from.z) || 1;
  return !doors || doors.ray2D(from.x, from.z, (to.x - from.x) / d, (to.z - from.z) / d, d, 0, normal) >= d;
}

/** Where the map lets people in: whoever comes must be able to get on from there. */
const entrance = ({ world: { course } }: Game): FloorPoint => course.spawn ?? { x: 0, z: 0 };

/** In a room whose doors nobody opens: nobody comes out of its walls, either. */
export function isLockedIn(game: Game, at: Vector3): boolean {
  const { x, z } = entrance(game);
  const shut = game.doors?.list.some((e) => !e.window && game.doors?._lockedShut(e));
  return !!shut && !offFloor(game.world, at) && !game.nav.joined(x, z, at.x, at.z, BESIDE);
}

/** Swims, floats, lies under water or climbs out of it: nobody is helped there. */
export const isInWater = ({ inWater, phys, world, rag }: Creature): boolean =>
  inWater || phys.mouthUnder || world.inHole(rag.x[0], rag.x[2]);
