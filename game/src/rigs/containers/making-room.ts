// making-room.ts: boxes that come back to their places find them empty: whoever stands or lies there is put beside
// them, and so are cars.

import { Vector3 } from 'three';
import { rootOf } from '../../body/creature/points';
import type { Human } from '../../body/human/human';
import { isPerson } from '../../body/human/person';
import { moveAlong, ride } from '../../cars/aboard/along';
import type { Car } from '../../cars/car';
import type { Point } from '../../world/course';
import type { World } from '../../world/world';
import { inBox } from './contacts';
import type { Containers } from './containers';

const FURTHEST = 25; // m
const RING = 0.5; // m between two rings of spots
const SPOTS = 16; // on each
const UPRIGHT = 0.4; // m that somebody needs around them
const LYING = 1;
const BUMPERS = 0.6; // m over the ground

const at = new Vector3();
const n = new Vector3();

export function makeRoom(C: Containers): void {
  const { cars, creatures, player, world } = C.game;
  for (const car of cars) if (isCovered(C, car)) driveOut(world, car);
  for (const c of creatures) if (isPerson(c) && !c.ride && isInside(C, c)) moveOut(world, c);
  if (!player || player.vehicle || player.crane) return;
  const { x, y, z } = player.position;
  if (!holds(C, at.set(x, y + 0.3, z)) && !holds(C, at.set(x, y + 1, z))) return;
  const spot = freeSpot(world, player.position, UPRIGHT);
  if (spot) player.placeAt(spot);
}

const holds = ({ list }: Containers, p: Vector3): boolean => list.some((b) => inBox(b, p, n) > 0);

function isInside(C: Containers, { rag: { x } }: Human): boolean {
  for (let o = 0; o < x.length; o += 3) if (holds(C, at.fromArray(x, o))) return true;
  return false;
}

/** Any of fifteen points between its ends and sides. */
function isCovered(C: Containers, { spec, ext, mat }: Car): boolean {
  for (let k = 0; k < 15; k++) {
    const along = Math.floor(k / 3) / 4;
    at.set(((k % 3) / 2 - 0.5) * spec.wid, BUMPERS, along * (ext.f + ext.b) - ext.b).applyMatrix4(mat);
    if (holds(C, at)) return true;
  }
  return false;
}

function driveOut(world: World, car: Car): void {
  const spot = freeSpot(world, car.pos, car.spec.len / 2);
  if (spot) car.placeAt(spot, car.heading);
}

/** As they stand or lie. */
function moveOut(world: World, c: Human): void {
  const { x, y, z } = rootOf(c, at);
  const lies = c.state === 'dead' || c.state === 'fallen' || c.state === 'unconscious';
  const spot = freeSpot(world, { x, y, z }, lies ? LYING : UPRIGHT);
  if (!spot) return;
  ride.step.makeTranslation(spot.x - x, spot.y - world.groundAt(x, z, 0.1), spot.z - z);
  ride.turn = 0;
  ride.still = false;
  ride.wakes = true;
  moveAlong(c);
}

/** The nearest on the ground. */
function freeSpot(world: World, { x, z }: Point, r: number): Point | null {
  for (let away = RING; away < FURTHEST; away += RING) {
    for (let k = 0; k < SPOTS; k++) {
      const a = (2 * Math.PI * k) / SPOTS;
      const spot = { x: x + away * Math.sin(a), y: 0, z: z + away * Math.cos(a) };
      if (world.blocked(spot.x, spot.z, r)) continue;
      spot.y = world.groundAt(spot.x, spot.z, 0.5);
      return spot;
    }
  }
  return null;
}
