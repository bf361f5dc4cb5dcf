// edges.ts: where raised ground ends. The navigation grid knows the floor alone, so whoever stands on top of something
// has to look for itself.

import { Vector3 } from 'three';
import { flat } from '../../core/maths';
import { levelAt, walkFloor } from '../../world/floor';
import type { World } from '../../world/world';
import { KNEES } from './obstacles';

const STEP = 0.45; // m that one takes as a step, up or down
const DEEP = 1.5; // m: nobody jumps deeper
const HOPS_DOWN = 1; // m, without a reason: from a table or a crate
const SAMPLE = 0.4; // m
const OFF = 0.2; // m from the walking floor

const normal = new Vector3();

/** On top of something, or fallen beside the floor that the grid knows. */
export const offFloor = (world: World, pos: Vector3): boolean =>
  pos.y > levelAt(world, pos.x, pos.z) + OFF || besideFloor(world, pos);

/** On a track beside a platform: nobody climbs back by himself. */
const besideFloor = (world: World, pos: Vector3): boolean =>
  walkFloor(world) > 0 && pos.y < walkFloor(world) - OFF;

/** Higher than anybody hops down from, or fallen beside the floor: the grid's ways lead nowhere from there. */
export const needsSteps = (world: World, pos: Vector3): boolean =>
  pos.y > levelAt(world, pos.x, pos.z) + HOPS_DOWN || besideFloor(world, pos);

/** Whether level ground and steps alone lead straight from pos to (x, z). */
export const stepsLead = (world: World, pos: Vector3, x: number, z: number): boolean =>
  leads(world, pos, x, z, STEP);

/** The same for somebody who also jumps down, so many metres at most. */
export const hopsLead = (world: World, pos: Vector3, x: number, z: number, deep = DEEP): boolean =>
  leads(world, pos, x, z, deep);

function leads(world: World, pos: Vector3, x: number, z: number, deep: number): boolean {
  const dx = x - pos.x;
  const dz = z - pos.z;
  const d = flat(dx, dz);
  if (d < SAMPLE) return true;
  if (world.raycast(pos.x, pos.y + KNEES, pos.z, dx / d, 0, dz / d, d, normal) < d) return false;
  const n = Math.ceil(d / SAMPLE);
  let y = pos.y;
  for (let k = 1; k <= n; k++) {
    const ground = world.footingAt(pos.x + (dx * k) / n, pos.z + (dz * k) / n, y + STEP);
    if (ground > y + STEP || ground < y - deep) return false;
    y = ground;
  }
  return true;
}

/** Nothing to stand on there above the water, looked for from the height y. */
export const isOverWater = (world: World, x: number, y: number, z: number): boolean =>
  world.groundAt(x, z, y + STEP) < world.openWater(x, z);

/** The same, or beside the floor: over a pit, or a track. `y`: the ground on which one would fall off there. */
export const isPastEdge = (world: World, x: number, y: number, z: number): boolean =>
  isOverWater(world, x, y, z) || world.groundAt(x, z, y + STEP) < Math.min(y, levelAt(world, x, z)) - STEP;

const TROT = 2.6; // m/s: who sprints down a stair flies off it and lands on the face
const TREAD = 0.1; // m
const NEXT = 0.9; // m

/** m/s at which one may go on along a unit direction. */
export function stairSpeed(world: World, pos: Vector3, dx: number, dz: number): number {
  const ground = world.footingAt(pos.x + NEXT * dx, pos.z + NEXT * dz, pos.y + STEP);
  return Math.abs(ground - pos.y) > TREAD ? TROT : Number.POSITIVE_INFINITY;
}

/** A person or an animal. */
interface Walker {
  readonly world: World;
  readonly loco: { readonly vel: Vector3 }; // m/s
  readonly want: Vector3; // m/s
}

/** Whether there may be edges of which the grid of ways knows nothing: on top of things, beside raised floors, on hills, by pits. */
export const hasEdges = (world: World, pos: Vector3): boolean =>
  !!world.holes || !!world.hills || walkFloor(world) > 0 || offFloor(world, pos);

const KEEPS = 0.4; // m from an edge
const BRAKES = 3.5; // m/s2, of a person
const AROUND = 8; // directions in which one looks

/** Turns the wish of somebody near a drop along the edge. Off a raised floor nobody steps down at all. */
export function keepFromEdge(
  { loco, want, world }: Walker,
  pos: Vector3,
  keeps = KEEPS,
  brakes = BRAKES,
): void {
  const deep = offFloor(world, pos) ? DEEP : STEP;
  const { vel } = loco;
  let nx = 0; // away from the drop
  let nz = 0;
  for (let k = 0; k < AROUND; k++) {
    const dx = Math.sin((2 * Math.PI * k) / AROUND);
    const dz = Math.cos((2 * Math.PI * k) / AROUND);
    // With the wish, too: who has stopped would set off toward it again and again.
    const speed = Math.max(0, vel.x * dx + vel.z * dz, want.x * dx + want.z * dz);
    const ahead = keeps + speed ** 2 / (2 * brakes);
    if (pos.y - world.footingAt(pos.x + dx * ahead, pos.z + dz * ahead, pos.y + STEP) <= deep) continue;
    nx -= dx;
    nz -= dz;
  }
  const n = flat(nx, nz);
  if (n < 0.01) return;
  const away = (want.x * nx + want.z * nz) / n;
  if (away >= 0) return;
  want.x -= (away * nx) / n;
  want.z -= (away * nz) / n;
}
