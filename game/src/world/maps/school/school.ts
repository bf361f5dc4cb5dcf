// school.ts: a wing with a long corridor, two classrooms off it and a locked storage room at its east end. The corridor
// runs along X around the origin; south of it lies a courtyard, seen through the windows.

import { type Course, emptyCourse, type PlanEntry } from '../../course';
import { Kit } from '../../kit';
import { doorCasing } from '../../props/door-casing';
import { PALE } from '../../white-box/palette';
import { glass } from '../../white-box/panes';
import { plant, tree } from '../../white-box/plants';
import type { World } from '../../world';
import { block, ceilingPlate, fixed, lamp, type Span } from '../blocks';
import type { GameMap } from '../maps';
import { type Classroom, classroom, people } from './classroom';
import { storageRoom } from './storage-room';

const HALF = 24; // m, of the wing's length
const SIDE = 1.5; // m, half the corridor's width
const NORTH = 10.5; // m, z of the classrooms' windows
const H = 3.2; // m
const T = 0.2; // m, walls
const STORE = { half: 0.55, top: 2.1 }; // m, doorway of the storage room
const DOORWAYS = [-22.5, -1.7, 1.7, 22.5];
const DOORWAY = { half: 0.6, top: 2 }; // m

const SCHOOL_DEV = true;

export const school: GameMap = { id: 'school', build: (W) => buildSchool(W, SCHOOL_DEV) };

/** `dev`: developers meet here. Otherwise it is a plain school, with blackboards, bare desks and nobody locked in. */
export function buildSchool(W: World, dev = false): Course {
  W.half = 34;
  W.bg = 0xb9c7d0;
  W.floorColor = 0x9fa6a0;
  // A low sun in the south-east lays the windows' shapes along the corridor. So low, it would shine in over the walls if
  // the ceiling threw no shadow.
  W.light = { hemi: 1.45, sun: 2.4, sunPos: [11, -3, -14], sky: 0xe8eef2, ground: 0xe6e4e0 };
  const k = new Kit();
  shell(W);
  for (const z of [-SIDE - T / 2, NORTH + T / 2]) windowWall(W, z);
  corridorWall(W, k);
  corridorThings(W, k);
  const rooms = [classroom(W, k, -HALF, 1, dev), classroom(W, k, HALF, -1, dev)];
  storageRoom(W, k, HALF, -SIDE, T, STORE.half, STORE.top);
  courtyard(W, k);
  for (const x of [-11, 11]) {
    ceilingPlate(k, x, H, 6);
    lamp(W, 0xfff8ee, 6, 7.6, 1.2, x, 2.9, 6); // farther, the corridor's windows would mirror it
  }
  W.deco.add(fixed(k.mesh({ roughness: 0.7, metalness: 0 })));
  return course(rooms, dev);
}

function shell(W: World): void {
  const out = HALF + T;
  const across: Span = [-SIDE - T, NORTH + T];
  block(W, [-HALF, HALF], [-0.05, 0.01], [-SIDE, NORTH], 0xe9e7e0);
  block(W, [-out, out], [H, H + 0.2], across, PALE.wall);
  block(W, [-out, -HALF], [0, H], across, PALE.wall);
  const east: Span = [HALF, out];
  block(W, east, [0, H], [across[0], -STORE.half], PALE.wall);
  block(W, east, [0, H], [STORE.half, across[1]], PALE.wall);
  block(W, east, [STORE.top, H], [-STORE.half, STORE.half], PALE.wall);
  block(W, [-0.2, 0.2], [0, H], [SIDE, NORTH], PALE.wall2);
}

/** Twelve windows between a low and a high wall. */
function windowWall(W: World, z: number): void {
  const wall: Span = [z - T / 2, z + T / 2];
  block(W, [-HALF, HALF], [0, 1], wall, PALE.wall);
  block(W, [-HALF, HALF], [2.6, H], wall, PALE.wall);
  for (let x = -22; x <= 22; x += 4) glass(W, x, 1.8, z, 3.8, 1.6, 0.04);
  for (let x = -24; x <= 24; x += 4) block(W, [x - 0.1, x + 0.1], [1, 2.6], wall, PALE.wall2);
}

function corridorWall(W: World, k: Kit): void {
  const wall: Span = [SIDE, SIDE + T];
  const { half, top } = DOORWAY;
  let from = -HALF;
  for (const x of DOORWAYS) {
    block(W, [from, x - half], [0, H], wall, PALE.wall2);
    block(W, [x - half, x + half], [top, H], wall, PALE.wall2);
    W.doorSpecs.push({
      kind: 'class',
      x: x + 0.592,
      z: SIDE + T / 2,
      a0: Math.PI,
      w: 1.17,
      h: 1.99,
      color: 0xe6dfcd,
    });
    doorCasing(k, x - half, x + half, SIDE + T / 2, top, T, 0xb9bdc0);
    from = x + half;
  }
  block(W, [from, HALF], [0, H], wall, PALE.wall2);
}

function corridorThings(W: World, k: Kit): void {
  for (const x of [-15, -9, 9, 15]) {
    block(W, [x - 1.2, x + 1.2], [0, 1.8], [1.05, 1.45], PALE.locker);
    for (let door = -1; door <= 1; door++) k.box(0.008, 1.7, 0.01, PALE.trim, x + 0.6 * door, 0.9, 1.048);
  }
  for (const x of [-12, 12]) k.box(2, 1, 0.03, 0xd9c7a0, x, 1.7, -1.48);
  for (const x of [-23.4, 23.4]) plant(W, k, x, -0.9);
}

function courtyard(W: World, k: Kit): void {
  block(W, [-HALF, HALF], [-0.05, 0.04], [-16, -2], 0x9fb892);
  for (const [x, z] of [
    [-16, -8],
    [-6, -11],
    [5, -7],
    [15, -10],
    [21, -5],
  ]) {
    tree(k, x, z);
  }
}

function course(rooms: readonly Classroom[], dev: boolean): Course {
  const locked: PlanEntry = { x: 26.6, z: 0.9, heading: -Math.PI / 2, mode: 'dev' };
  const walker = (x: number, z: number, heading: number): PlanEntry => ({ x, z, heading, mode: 'walk' });
  return {
    ...emptyCourse(),
    plan: [
      ...(dev ? [locked] : []),
      ...rooms.flatMap(people),
      walker(-8, 0, Math.PI / 2),
      walker(6, -0.3, -Math.PI / 2),
      walker(16, 0.4, 0),
      { x: -9.5, z: 10, heading: Math.PI, mode: 'sit' },
    ],
    spawn: { x: -20, y: 0, z: 0, yaw: -Math.PI / 2 },
    walk: { x0: -23.6, x1: 23.6, z0: -1.1, z1: 10.1 },
  };
}
