// classroom.ts: one of the two rooms: a whiteboard in front, 25 desks with their chairs, laptops and tablets on some, and
// who sits there.

import type { PlanEntry, Seat } from '../../course';
import type { Kit } from '../../kit';
import { laptop, tablet } from '../../props/computers';
import { whiteboard } from '../../props/whiteboard';
import { PALE } from '../../white-box/palette';
import { plant } from '../../white-box/plants';
import type { World } from '../../world';
import { block, legs } from '../blocks';

const ROWS = 5;
const COLUMNS = 5;
const BOARD_Z = 6.5; // m
const DESK = { color: 0xc9b99a, top: 0.75 };
const CHAIR = { color: 0xb9a98a, top: 0.465, behind: 0.45 }; // m from its desk's middle
const STEP_OUT = 0.55; // m to the side: the desk stands in front

export interface Classroom {
  front: number; // x of the inner face of the wall with the board
  dir: 1 | -1; // from the board into the room, along X
  seats: Seat[]; // row by row
}

const deskX = ({ front, dir }: Classroom, row: number): number => front + dir * (3.4 + 1.35 * row);
const columnZ = (column: number): number => 3.2 + 1.45 * column;

/** `wall`: inner face of the outer end wall. `dev`: developers meet here, with their whiteboard and computers. */
export function classroom(W: World, k: Kit, wall: number, dir: 1 | -1, dev: boolean): Classroom {
  const west = dir === 1;
  const room: Classroom = { front: wall + 0.02 * dir, dir, seats: [] };
  const { front } = room;
  const board = wall + 0.05 * dir;
  if (dev) whiteboard(W, k, board, 1.6, BOARD_Z, dir, west ? 'notes' : 'report');
  else k.box(0.05, 1.2, 4.2, 0x2f4a3c, board, 1.6, BOARD_Z);
  k.box(0.12, 0.04, 4.2, PALE.trim, front + 0.08 * dir, 0.98, BOARD_Z);
  W._box(front + 1.6 * dir, 0.5, BOARD_Z, 0.7, 1, 1.4, DESK.color);
  for (let row = 0; row < ROWS; row++) {
    for (let column = 0; column < COLUMNS; column++) room.seats.push(deskWithChair(W, room, row, column));
  }
  W.seats.push(...room.seats);
  const lockers = west ? -0.55 : 0.55;
  block(W, [lockers - 0.25, lockers + 0.25], [0, 1.2], [3.5, 9.5], PALE.locker);
  plant(W, k, front + 0.6 * dir, 9.9);
  plant(W, k, lockers - 0.2 * dir, 2.1, 0.9);
  if (dev) computers(W, room);
  return room;
}

function deskWithChair(W: World, room: Classroom, row: number, column: number): Seat {
  const { dir } = room;
  const x = deskX(room, row);
  const z = columnZ(column);
  W._box(x, DESK.top - 0.02, z, 0.45, 0.04, 0.6, DESK.color);
  legs(W, x, z, 0.19, 0.27, 0.03, 0.72, PALE.dark);
  const cx = x + CHAIR.behind * dir;
  W._box(cx, CHAIR.top - 0.015, z, 0.38, 0.03, 0.4, CHAIR.color);
  block(W, [cx + 0.175 * dir, cx + 0.205 * dir], [0.51, 0.93], [z - 0.19, z + 0.19], CHAIR.color);
  legs(W, cx, z, 0.16, 0.16, 0.025, 0.44, PALE.dark);
  const ez = column === COLUMNS - 1 ? -STEP_OUT : STEP_OUT; // the last one sits by the wall
  return { x: cx, y: CHAIR.top, z, fx: -dir, fz: 0, by: null, ex: 0, ez, room: dir === 1 ? -24 : 0.2 };
}

// ---- computers

const LAPTOP_SCREENS = ['laptop_screen', 'laptop_screen_02', 'laptop_screen_03'].map(
  (name) => `models/texture/${name}.png`,
);
const TABLET_SCREENS = {
  portrait: 'models/texture/screen_02.png',
  landscape: 'models/texture/screen.png.png',
};

type OnDesk = readonly [row: number, column: number];
type Tablet = readonly [row: number, column: number, held: keyof typeof TABLET_SCREENS];

const WEST: { laptops: OnDesk[]; tablets: Tablet[] } = {
  laptops: [
    [0, 1],
    [1, 3],
    [2, 0],
    [3, 2],
  ],
  tablets: [
    [0, 3, 'landscape'],
    [2, 4, 'portrait'],
    [4, 1, 'landscape'],
  ],
};
const EAST: typeof WEST = {
  laptops: [
    [0, 3],
    [1, 0],
    [2, 2],
    [4, 1],
  ],
  tablets: [
    [1, 2, 'portrait'],
    [3, 4, 'landscape'],
    [4, 3, 'portrait'],
  ],
};

/** Their screens look at who sits there. */
function computers(W: World, room: Classroom): void {
  const { dir } = room;
  const [things, first, yaw] = dir === 1 ? [WEST, 0, Math.PI] : [EAST, 1, 0];
  things.laptops.forEach(([row, column], i) => {
    const url = LAPTOP_SCREENS[(i + first) % LAPTOP_SCREENS.length];
    laptop(W, deskX(room, row) + 0.06 * dir, DESK.top, columnZ(column), yaw, url);
  });
  for (const [row, column, held] of things.tablets) {
    const upright = held === 'portrait';
    const turned = yaw + (upright ? 0.12 : -0.1);
    const [x, z] = [deskX(room, row) + 0.04 * dir, columnZ(column) + 0.08];
    tablet(W, x, DESK.top, z, turned, TABLET_SCREENS[held], upright);
  }
}

// ---- people

/** About half of the seats are taken; two people stand between the desks, and a teacher in front. */
export function people(room: Classroom): PlanEntry[] {
  const { front, dir, seats } = room;
  const k = dir === 1 ? 1 : 4;
  const plan: PlanEntry[] = [];
  seats.forEach((seat, i) => {
    const row = Math.floor(i / COLUMNS);
    const pattern = (7 * row + 3 * (i % COLUMNS) + k) % 25;
    if (pattern % 2 === 0 || i === 12) return;
    plan.push({ x: seat.x, z: seat.z, heading: (-dir * Math.PI) / 2, mode: 'chair', seat });
  });
  const standing = (row: number, column: number, heading: number): void => {
    plan.push({ x: deskX(room, row) + 0.2 * dir, z: columnZ(column) + 0.72, heading, mode: 'stand' });
  };
  standing(1, 1, 0.4);
  standing(3, 3, Math.PI + 0.4);
  plan.push({ x: front + 1.1 * dir, z: 5.4, heading: (dir * Math.PI) / 2, mode: 'stand' });
  return plan;
}
