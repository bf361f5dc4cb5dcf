// reset.ts: mends doors, panes and windows.

import { Vector3 } from 'three';
import type { Doors } from './doors';
import { showHot } from './heat/hot';
import { liveCells } from './kinds';
import { drawEdge, hang, place } from './pieces';
import type { DoorPiece, DoorRecord, MapWindow } from './records';

/**
 * Scratch for the filter in resetPanes, overwritten for each window, so no reference to it may be
 * kept.
 */
const at = new Vector3();

/** With the scene. */
export function reset(D: Doors): void {
  D.shards.clear();
  for (const door of D.doors) resetDoor(D, door);
  D.windows.forEach(mendWindow);
  D.game.nav?.forget();
}

/** The lab's glass room with the panes in front of it. */
export function resetPanes(D: Doors): void {
  for (const door of D.doors) if (!door.attach && inGlassRoom(door.home)) resetDoor(D, door);
  D.windows.filter(({ M }) => inGlassRoom(at.setFromMatrixPosition(M))).forEach(mendWindow);
  D.shards.clear();
  D.game.audio.click();
}

/**
 * Bounds are exclusive and height is ignored: x = -11 is already outside.
 */
const inGlassRoom = ({ x, z }: { x: number; z: number }) => x > -16.5 && x < -11 && z > 10 && z < 16.5;

function mendWindow(e: MapWindow): void {
  e.cv.clear();
  e.heat = [];
}

/**
 * Keeps only the main piece, as built; a door without one is left untouched. The sheet is reset
 * first, since the live cells, mask and edge further down are taken from it.
 */
export function resetDoor(D: Doors, door: DoorRecord): void {
  const { main, sheet, sp, ents, attach } = door;
  if (!main) return;
  door.pending = door.web = null;
  // Walks a copy, so that removals from ents can't make the loop skip a piece.
  for (const e of [...ents]) if (e !== main) D._remove(e);
  door.hp = [sp.hinge, sp.hinge];
  door.lockHP = sp.lock;
  sheet.reset();
  if (main.removed) bringBack(D, door, main);
  asBuilt(main);
  D._relist();
  // An attached door follows its carrier's present matrix; M0 serves only unattached ones without
  // a hinge, as asBuilt has just set fixed.
  if (attach) main.M.multiplyMatrices(attach.mat, door.local);
  else if (main.fixed) main.M.copy(door.M0);
  if (door.hot) {
    door.hot.length = 0;
    showHot(door);
  }
  D._setCells(main, liveCells(sheet));
  sheet.updateMask();
  drawEdge(main);
  D.game.blood?.surf.clearBody(door.body);
  place(D, main);
}

/** Into its old place: whoever walks the list finds the doors in the order in which they were built. */
function bringBack(D: Doors, door: DoorRecord, main: DoorPiece): void {
  const { doors, list } = D;
  const later = new Set(doors.slice(doors.indexOf(door) + 1));
  // With doors A, B, C and list [a, c], B's later set is {C}, so b goes in at 1: [a, b, c].
  const at = list.findIndex((e) => !e.window && later.has(e.door));
  // Without a later piece the index is -1, which splice would count from the end, so main is
  // appended instead.
  list.splice(at < 0 ? list.length : at, 0, main);
  door.ents.unshift(main);
  main.removed = false;
  hang(D, main);
}

function asBuilt(e: DoorPiece): void {
  const hinged = e.door.hinge !== null;
  e.free = null;
  e.fixed = !hinged;
  e.latched = hinged;
  e.th = e.om = e.dL = e.sag = e.openT = 0;
  e.target = null;
  e.hingeMask = 3;
  e.hasLock = true;
  e.pushSide = 0;
  e.char = [];
  e.heat = [];
}
