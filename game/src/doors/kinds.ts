// kinds.ts: what the kinds of doors and panes are made of, and how their hinges, latches and locks hold.

import type { DoorKind } from '../world/course';
import { GLASS, type SheetMaterial } from './sheet/materials';
import type { Sheet } from './sheet/sheet';

/** A car's windows are panels like any other. */
export type PanelKind = DoorKind | 'carglass';

export interface KindSpec {
  damp: number; // 1/s, of the swing; four times as much on one hinge
  hinge: number; // hit points of each of the two
  lock: number; // hit points
  latchJ: number; // N m s about the hinge: more of it knocks a latched leaf open
  npc: boolean; // people open it by walking into it; others are walls to them
  push: number; // N, with which a walking player pushes it at most
  blastK: number; // harm to lock and hinges per kPa of a blast
  t: number; // m, thickness; glass in a leaf is 6 mm whatever the kind
  cell: number; // m, edge of a cell of its sheet
  body: SheetMaterial;
  minCells: number; // a loose piece of fewer falls to splinters
  crackCol: number;
}

/** Latch that no push opens, pieces that never come loose as a whole. */
const NEVER = 1e9;

const NO_HINGE = { damp: 0, hinge: 0, lock: 0, latchJ: 0, npc: false, push: 0, blastK: 0 };

export const SPEC: Record<PanelKind, KindSpec> = {
  wood: {
    damp: 1.4,
    hinge: 100,
    lock: 60,
    latchJ: 14,
    npc: true,
    push: 420,
    blastK: 0.6,
    t: 0.042,
    cell: 0.06,
    body: 'wood',
    minCells: 10,
    crackCol: 0x3a2a1a,
  },
  class: {
    damp: 1.4,
    hinge: 110,
    lock: 60,
    latchJ: 14,
    npc: true,
    push: 420,
    blastK: 0.6,
    t: 0.042,
    cell: 0.045,
    body: 'wood',
    minCells: 14,
    crackCol: 0x4a3a28,
  },
  steel: {
    damp: 2.4,
    hinge: 480,
    lock: 380,
    latchJ: NEVER,
    npc: false,
    push: 520,
    blastK: 0.16,
    t: 0.06,
    cell: 0.1,
    body: 'steel',
    minCells: 4,
    crackCol: 0x222426,
  },
  glass: {
    damp: 1.6,
    hinge: 160,
    lock: 80,
    latchJ: 12,
    npc: true,
    push: 400,
    blastK: 0.5,
    t: 0.045,
    cell: 0.035,
    body: 'frame',
    minCells: 14,
    crackCol: 0x222426,
  },
  pane: { ...NO_HINGE, t: 0.006, cell: 0.03, body: 'glass', minCells: 18, crackCol: 0xffffff },
  carglass: { ...NO_HINGE, t: 0.005, cell: 0.04, body: 'glass', minCells: NEVER, crackCol: 0xffffff },
};

/** m from the hinge edge: where hits wear the hinges. */
export const HINGE_ZONE = 0.16;
/** m over the leaf's bottom: lock, latch and handle. */
export const LOCK_Y = 1;
/** Loose pieces in the world above which what breaks off falls to splinters. */
export const MAX_ENTS = 60;
/** Of splinters of glass. */
export const GLASS_COL = 0xd6eaee;

/** The same for a panel at the same place on every load. */
export function hashSeed({ x = 0, y = 0, z = 0 }: { x?: number; y?: number; z?: number }): number {
  return (Math.abs(Math.round(131 * x + 977 * z + 31 * y)) % 100000) + 7;
}

export function liveCells({ alive }: Sheet): number[] {
  const cells: number[] = [];
  for (let c = 0; c < alive.length; c++) if (alive[c]) cells.push(c);
  return cells;
}

/** The stretches of a line (u, v, u, v ...) that lie on glass; single points are none. */
export function clipGlass(S: Sheet, pts: readonly number[]): number[][] {
  const runs: number[][] = [];
  let run: number[] = [];
  for (let k = 0; k + 1 < pts.length; k += 2) {
    const c = S.cellAt(pts[k], pts[k + 1]);
    if (c >= 0 && S.mat[c] === GLASS) run.push(pts[k], pts[k + 1]);
    else {
      runs.push(run);
      run = [];
    }
  }
  runs.push(run);
  return runs.filter(({ length }) => length >= 4);
}
