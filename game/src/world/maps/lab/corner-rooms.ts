// corner-rooms.ts: three rooms without a ceiling in the corners of the hall: an office, a locked
// storeroom, and a glass room with panes to break in front of it.

import type { World } from '../../world';
import { block, buttonPost, legs, post, type Span } from '../blocks';
import { PAINT } from './paint';
import { paneMarks } from './signs';

const HIGH = 2.8; // m, walls
const DOOR = 2.1; // m, doorways; 0.95 m wide
const LEAF = { w: 0.93, h: 2.09 }; // 2 cm narrower and 1 cm lower than its doorway
const INSET = 0.008; // m from the doorway's edge to the hinge

export function buildCornerRooms(W: World): void {
  for (const s of [1, -1]) {
    const wall: Span = [s * 12.4, s * 12.6];
    block(W, [11.4, 13.05], [0, HIGH], wall, PAINT.wall);
    block(W, [14, 16], [0, HIGH], wall, PAINT.wall);
    block(W, [13.05, 14], [DOOR, HIGH], wall, PAINT.wall);
    block(W, [11.4, 11.6], [0, HIGH], [s * 12.5, s * 16], PAINT.wall);
    const hinge = { x: 14 - INSET, z: s * 12.5, a0: Math.PI, ...LEAF };
    W.doorSpecs.push(s > 0 ? { kind: 'wood', ...hinge, color: PAINT.door } : { kind: 'steel', ...hinge });
  }
  glassRoom(W);
  office(W);
  storeroom(W);
}

function office(W: World): void {
  block(W, [13.9, 15.3], [0.72, 0.76], [15.1, 15.8], PAINT.desk);
  legs(W, 14.6, 15.45, 0.65, 0.3, 0.04, 0.72, PAINT.frame);

  block(W, [14.39, 14.81], [0.43, 0.47], [14.54, 14.96], PAINT.chair);
  block(W, [14.4, 14.8], [0.5, 1], [14.53, 14.57], PAINT.chair);
  legs(W, 14.6, 14.75, 0.17, 0.17, 0.025, 0.43, PAINT.frame);
  for (const x of [14.45, 14.75]) post(W, x, 14.55, 0.025, [0.46, 0.52], PAINT.frame);
  W.seats.push({ x: 14.6, y: 0.47, z: 14.75, fx: 0, fz: 1, by: null, ex: -0.5, ez: 0 });

  block(W, [11.7, 12.3], [0, 1.3], [15.35, 15.85], PAINT.cabinet);
}

function storeroom(W: World): void {
  for (const y of [0.15, 0.75, 1.35]) {
    block(W, [12.7, 15.7], [y - 0.015, y + 0.015], [-15.85, -15.35], PAINT.frame);
  }
  legs(W, 14.2, -15.6, 1.45, 0.22, 0.04, 1.7, PAINT.frame);
  block(W, [13.15, 13.65], [0.3, 0.66], [-15.81, -15.39], PAINT.crate);
  block(W, [14.7, 15.3], [0.915, 1.245], [-15.81, -15.39], PAINT.crate);
  block(W, [11.9, 12.7], [0, 0.8], [-13.8, -13], PAINT.crate);
  block(W, [11.9, 12.5], [0, 0.6], [-14.7, -14.1], PAINT.crate);
}

/** Its reset restores every pane, window and glass door within x -16.5..-11, z 10..16.5. */
function glassRoom(W: World): void {
  const wall: Span = [12.4, 12.6];
  block(W, [-13.05, -11.4], [0, HIGH], wall, PAINT.wall);
  block(W, [-16, -14], [0, HIGH], wall, PAINT.wall);
  block(W, [-14, -13.05], [DOOR, HIGH], wall, PAINT.wall);
  W.doorSpecs.push({ kind: 'glass', x: -14 + INSET, z: 12.5, a0: 0, ...LEAF });
  windowWall(W);

  block(W, [-15.3, -13.9], [0.72, 0.76], [15.05, 15.75], PAINT.desk);
  legs(W, -14.6, 15.4, 0.65, 0.3, 0.04, 0.72, PAINT.frame);
  block(W, [-12.55, -11.85], [0, 0.7], [15.05, 15.75], PAINT.crate);

  const panes = 10.6; // z of the free-standing panes
  freePane(W, -15.2, panes, 0.9, 1.2);
  freePane(W, -13.9, panes, 1, 1.5);
  freePane(W, -12.6, panes, 0.8, 1);
  buttonPost(W, -11.85, 11.4);
  W.paneReset = { x: -11.85, y: 1.05, z: 11.4 };
  paneMarks(W, -15.8, -12, panes);
}

function windowWall(W: World): void {
  const wall: Span = [-11.6, -11.4];
  const glass: Span = [13.3, 15.3];
  block(W, wall, [0, HIGH], [12.5, glass[0]], PAINT.wall);
  block(W, wall, [0, HIGH], [glass[1], 16], PAINT.wall);
  block(W, wall, [0, 0.9], glass, PAINT.wall);
  block(W, wall, [2.1, HIGH], glass, PAINT.wall);
  // The doors draw the glass and its cracks; the box is what bodies and rays meet.
  const pane = { cx: -11.5, cy: 1.5, cz: 14.3, sx: 0.03, sy: 1.2, sz: 2 };
  W.windowSpecs.push(pane);
  W._box(pane.cx, pane.cy, pane.cz, pane.sx, pane.sy, pane.sz, 0xffffff, { glass: true });
}

/** A pane of w x h m, held by a base and two posts and free at the top. */
function freePane(W: World, x: number, z: number, w: number, h: number): void {
  const base = 0.12; // m
  W._box(x, base / 2, z, w + 0.16, base, 0.3, PAINT.frame);
  for (const s of [-1, 1]) {
    W._box(x + s * (w / 2 + 0.03), (h + 0.18) / 2, z, 0.05, h + 0.18, 0.06, PAINT.frame);
  }
  W.doorSpecs.push({ kind: 'pane', x: x - w / 2, y: base, z, yaw: 0, w, h, hold: 'lrb' });
}
