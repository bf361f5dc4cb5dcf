// water.ts: animals swim by nature: they paddle to the nearest edge and climb out. Who is tired or broken sinks.

import { Vector3 } from 'three';
import { clamp, setXYZ, wrapPi } from '../../../core/maths';
import type { FloorPoint, Pool } from '../../../world/course';
import type { World } from '../../../world/world';
import { isOpen, onSlope } from '../../mind/water-exits';
import type { AnimalBrain } from './animal-brain';

const TURNS = 2; // rad/s
const SPENT = 0.25; // of its stamina: it climbs no more
const CLIMB = 4; // s after which a climb has failed

export function water(b: AnimalBrain, dt: number): void {
  const { a } = b;
  const { def, phys, possessed: input, rag, swimmer } = a;
  const x = rag.x[3 * def.ROOT];
  const z = rag.x[3 * def.ROOT + 2];
  const pool = a.world.nearestPool(x, z);
  swimmer.ability = ability(b);
  swimmer.stamina = b.stamina;
  b.stamina = Math.max(0, b.stamina - dt * (0.006 + 0.02 * swimmer.effort));
  b.fear = Math.max(0.8, b.fear);
  phys.hold = phys.mouthUnder && phys.conscious > 0.4;

  const pushes = !!input && input.mag > 0.1;
  const climbs = toEdge(b, pool, x, z);
  if (input) setXYZ(swimmer.goal, x + 4 * input.mx, 0, z + 4 * input.mz);
  swimmer.hasGoal = !input || pushes;
  if (a.state === 'aclimb') {
    climb(b, pool, x, z);
    return;
  }
  if (a.state !== 'paddle') {
    a.setState('paddle');
    swimmer.heading = Math.atan2(rag.x[3 * def.CHEST] - x, rag.x[3 * def.CHEST + 2] - z);
  }
  if (swimmer.hasGoal) {
    const off = wrapPi(Math.atan2(swimmer.goal.x - x, swimmer.goal.z - z) - swimmer.heading);
    swimmer.heading += clamp(off, -TURNS * dt, TURNS * dt);
  }
  if (climbs && reachesEdge(b, pool) && swimmer.ability > 0.3 && b.stamina > SPENT) {
    setXYZ(swimmer.climbDir, out.x, 0, out.z);
    a.setState('aclimb');
    swimmer.climbT = 0;
  }
}

function ability({ a, stamina }: AnimalBrain): number {
  const { caps, phys } = a;
  let legs = 0;
  for (let leg = 0; leg < 4; leg++) legs += caps.leg[leg] / 4;
  return Math.min(1, phys.motor) * legs * (0.2 + 0.8 * stamina) * (phys.broke ? 0.4 : 1);
}

const out = { x: 0, z: 0 }; // over the nearest edge, unit

/** A harbour has its quay at x0. On the other sides the sea goes on. */
function nearestEdge({ x0, x1, z0, z1, ladders }: Pool, x: number, z: number): number {
  const least = ladders ? x - x0 : Math.min(x - x0, x1 - x, z - z0, z1 - z);
  out.x = least === x - x0 ? -1 : least === x1 - x ? 1 : 0;
  out.z = out.x !== 0 ? 0 : least === z - z0 ? -1 : 1;
  return least;
}

const BEHIND = 0.3; // m
const TOUCHES = 0.15; // m
const NEAR = 12; // m to a quay: who comes from farther is too tired to climb it
const WALKS = 0.3; // of a slope: it is dry there
const AHEAD = 5; // m
const beach = { x: 0, z: 0 };

/**
 * True: there it climbs out. Where people need ladders it also knows the beach: it swims out to sea until it is past the
 * pier, across, and in.
 */
function toEdge({ a: { swimmer, world }, stamina }: AnimalBrain, pool: Pool, x: number, z: number): boolean {
  const { goal } = swimmer;
  const d = nearestEdge(pool, x, z) + BEHIND;
  setXYZ(goal, x + d * out.x, 0, z + d * out.z);
  const aside = pastObstacle(world, pool, goal);
  if (aside !== 0) setXYZ(goal, x + aside * out.z, 0, z + aside * out.x);
  if (!pool.ladders || !onSlope(pool, WALKS, z, beach)) return aside === 0;
  if (isOpen(world, pool, beach.x, beach.z, x, z)) setXYZ(goal, beach.x, 0, beach.z);
  else if (d < NEAR && stamina > SPENT) return aside === 0;
  else if (isOpen(world, pool, x, beach.z, x, z)) setXYZ(goal, x, 0, beach.z);
  else setXYZ(goal, x + AHEAD, 0, z);
  return false;
}

const ROOM = 0.8; // m to both sides in which it climbs
const PAST = 0.5; // m more
const HIGH = 0.2; // m over the edge: what is lower doesn't keep it back
const normal = new Vector3();

/** m along the edge, past the bollard or wall that stands at a point behind it; 0 where there is room. */
function pastObstacle(world: World, { lip }: Pool, at: FloorPoint): number {
  const right = toObstacle(world, lip + HIGH, at, 1);
  const left = toObstacle(world, lip + HIGH, at, -1);
  if (right > 2 * ROOM && left > 2 * ROOM) return 0;
  // A ray that begins within it doesn't meet it: it reaches past that end.
  const toRight = 2 * ROOM - (right > 2 * ROOM ? 0 : right) + PAST;
  const toLeft = 2 * ROOM - (left > 2 * ROOM ? 0 : left) + PAST;
  return toRight < toLeft ? toRight : -toLeft;
}

/** m from one end of the stretch that it needs to what stands there; Infinity where nothing does. */
function toObstacle(world: World, y: number, { x, z }: FloorPoint, side: 1 | -1): number {
  const dx = side * out.z;
  const dz = side * out.x;
  return world.raycast(x + ROOM * dx, y, z + ROOM * dz, -dx, 0, -dz, 2 * ROOM, normal);
}

const chestTo = ({ a: { def, rag } }: AnimalBrain, pool: Pool): number =>
  nearestEdge(pool, rag.x[3 * def.CHEST], rag.x[3 * def.CHEST + 2]);

/** Before a high wall the muzzle keeps the chest away from it. */
function reachesEdge(b: AnimalBrain, pool: Pool): boolean {
  const { def, rag } = b.a;
  const muzzle = nearestEdge(pool, rag.x[3 * def.MOUTH], rag.x[3 * def.MOUTH + 2]);
  return muzzle < TOUCHES || chestTo(b, pool) < def.RADIUS[def.CHEST] + TOUCHES;
}

function climb(b: AnimalBrain, pool: Pool, x: number, z: number): void {
  const { a } = b;
  const ashore = nearestEdge(pool, x, z) < -0.2 && chestTo(b, pool) < 0;
  if (ashore) a.setState('fallen');
  else if (a.swimmer.climbT > CLIMB) {
    b.stamina = Math.max(0, b.stamina - 0.3);
    a.setState('paddle');
  }
}
