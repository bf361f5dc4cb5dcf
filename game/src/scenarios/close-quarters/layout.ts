// layout.ts: who and what waits in the house, drawn anew for every run but a replay.

import { Vector3 } from 'three';
import { oneOf, shuffled, uniform } from '../../core/random';
import { scenOpt } from '../../core/scenario-options';
import { S } from '../../core/settings';
import type { Fighter } from '../../factions/fighter';
import type { Game, PopPin } from '../../game';
import type { ArmKind } from '../../weapons/carried/record';
import type { FloorPoint, HouseRoom, HouseSpec, Point } from '../../world/course';
import type { World } from '../../world/world';
import { EVIDENCE_KINDS, type EvidenceKind } from '../evidence/items';
import { isInRoom, REACH } from './in-reach';

export interface HostilePlan extends FloorPoint {
  readonly face: number; // rad
  readonly kind: ArmKind;
  readonly crouch: boolean;
  readonly style: Fighter['style'];
  readonly skill: number;
  readonly committed: boolean;
  readonly pop: PopPin; // filled when they first appear
}

export interface HostagePlan extends FloorPoint {
  readonly pop: PopPin;
}

export interface EvidencePlan extends Point {
  readonly kind: EvidenceKind;
  readonly yaw: number; // rad
}

export interface Layout {
  readonly hostiles: readonly HostilePlan[];
  readonly hostages: readonly HostagePlan[];
  readonly evidence: readonly EvidencePlan[];
}

export const MOST_EVIDENCE = 4;

const ARMS: readonly ArmKind[] = [
  ...(['glock', 'glock', 'revolver', 'uzi', 'mp5', 'ak', 'ak', 'ar', 'shotgun', 'knife'] as const),
];
const CORNER = 0.6; // m from the walls
const BEFORE_DOOR = 1; // m

export function rollLayout(game: Game, house: HouseSpec): Layout {
  const evidence = pickEvidence(game, house);
  const rooms = shuffled(house.rooms.filter(({ entry }) => !entry));
  const many = scenOpt('hostiles') === 'many';
  const hostiles = Array.from({ length: many ? oneOf([6, 7, 8]) : oneOf([3, 4]) }, (_, i) =>
    hostileIn(rooms[i % rooms.length], i < rooms.length),
  );
  const hostages = Array.from({ length: oneOf([0, 1, 2]) }, () => hostageIn(game, oneOf(rooms)));
  return {
    hostiles: hostiles.filter((at) => isFree(game, house, at, 0.35)),
    hostages: hostages.filter((at) => isFree(game, house, at, 0.3)),
    evidence,
  };
}

/** Not in the furniture, nor in a pocket that it has closed: nobody would get in or out there. */
function isFree({ world, nav }: Game, { plan }: HouseSpec, { x, z }: FloorPoint, r: number): boolean {
  return !world.blocked(x, z, r) && nav.joined(plan.entryX, plan.z0 - BEFORE_DOOR, x, z, 1);
}

// ---- people

/** The first in a room takes a corner, others stand about its middle. */
function hostileIn(room: HouseRoom, first: boolean): HostilePlan {
  const { x0, x1, z0, z1 } = room;
  const [mx, mz] = [(x0 + x1) / 2, (z0 + z1) / 2];
  const x = first ? oneOf([x0 + CORNER, x1 - CORNER]) : mx + uniform(-0.75, 0.75);
  const z = first ? oneOf([z0 + CORNER, z1 - CORNER]) : mz + uniform(-0.75, 0.75);
  return {
    ...{ x, z, face: Math.atan2(mx - x, mz - z) + uniform(-0.25, 0.25), kind: oneOf(ARMS) },
    ...{ crouch: Math.random() < 0.3, style: Math.random() < 0.55 ? 'hold' : 'hunt' },
    ...{ skill: uniform(0.3, 0.9), committed: Math.random() < 0.4, pop: {} },
  };
}

const TRIES = 12;

/** At the north wall, and if possible not before an opening in it. */
function hostageIn({ world }: Game, { x0, x1, z1 }: HouseRoom): HostagePlan {
  const z = z1 - 0.55;
  let x = uniform(x0 + 0.5, x1 - 0.5);
  for (let i = 0; i < TRIES && !hasWallBehind(world, x, z); i++) x = uniform(x0 + 0.5, x1 - 0.5);
  return { x, z, pop: {} };
}

const wall = new Vector3();
const normal = new Vector3();

const hasWallBehind = (world: World, x: number, z: number): boolean =>
  world.nearestWall(x, 1, z, 0.7, 0.8, wall, normal, 0.5) < 0.7 && normal.z < -0.99;

// ---- evidence

interface Place extends Point {
  readonly hx: number;
  readonly hz: number;
}

/** On furniture in as many rooms as possible; on the floor where there is too little of it. */
function pickEvidence(game: Game, house: HouseSpec): EvidencePlan[] {
  const { rooms, spots } = house;
  const n = Math.min(MOST_EVIDENCE, oneOf([2, 3, 4]));
  const free = shuffled(spots.filter(({ room }) => !rooms[room].entry));
  const firsts = free.filter((spot) => free.find(({ room }) => room === spot.room) === spot);
  const others = free.filter((spot) => !firsts.includes(spot));
  const floor = shuffled(rooms.filter(({ entry }) => !entry))
    .map(({ x0, z1 }): Place => ({ x: x0 + 0.45, y: 0, z: z1 - 0.45, hx: 0, hz: 0 }))
    .filter((at) => isFree(game, house, at, 0.25));
  const places: readonly Place[] = [...firsts, ...others, ...floor];
  const kinds = shuffled(EVIDENCE_KINDS);
  return places
    .map(({ x, y, z, hx, hz }) => ({ x: x + uniform(-hx, hx), y, z: z + uniform(-hz, hz) }))
    .filter((at) => isWithinReach(game, house, at))
    .slice(0, n)
    .map((at, i) => ({ kind: kinds[i], ...at, yaw: uniform(0, 2 * Math.PI) }));
}

const AWAY = [0.8, 1.2, 1.5]; // m at which somebody may stand
const SIDES = 12;

/** From somewhere in the room: furniture may close a corner. */
function isWithinReach(game: Game, house: HouseSpec, at: Point): boolean {
  const down = S.player.eyeHeight - at.y;
  return AWAY.some((away) => {
    if (Math.hypot(away, down) > REACH) return false;
    for (let k = 0; k < SIDES; k++) {
      const a = (2 * Math.PI * k) / SIDES;
      const from = { x: at.x + away * Math.sin(a), z: at.z + away * Math.cos(a) };
      if (isFree(game, house, from, 0.3) && isInRoom(game, from, at)) return true;
    }
    return false;
  });
}
