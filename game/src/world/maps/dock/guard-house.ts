// guard-house.ts: the hut west of the crane, from where the containers are put back and the sharks are let in. Three windows
// look over the yard, the crane and the quay.

import type { Point } from '../../course';
import { doorCasing } from '../../props/door-casing';
import { glass } from '../../white-box/panes';
import { about, block, buttonPost, type Span } from '../blocks';
import { buildConsole } from './console';
import { DARK, METAL, type Site, WHITE } from './site';

/**
 * Colours are plain 0xRRGGBB numbers. These three are used by more than one part of the hut; tones
 * that occur once stand where they are used.
 */
const WALL = 0xd9d3c4;
const SILL = 0xf2efe8;
const WOOD = 0x8a6d4a;

const X: Span = [-10.4, -5]; // inside, m
const Z: Span = [-9.4, -4.4];
const HIGH = 2.9;
const THICK = 0.15;
/**
 * Shared by all three windows, but the panes further down carry their own numbers: centre 1.525 =
 * (0.95 + 2.1) / 2 and height 1.15 = 2.1 - 0.95. Change them together, or the glass no longer
 * fills its opening.
 */
const WINDOW: Span = [0.95, 2.1]; // y
const DOORWAY: Span = [-6.4, -5.45]; // z
const DOOR_HIGH = 2.1;
/**
 * The wall stands outside the room, from x = -5 to -4.85, so X and Z stay the clear inside
 * measures.
 */
const EAST: Span = [X[1], X[1] + THICK];

/**
 * Where the caller finds what can be used here, in world metres. The two button points lie at y =
 * 1.05; cooler is the top of its stand, at y = 1.
 */
export interface GuardHouse {
  cooler: Point;
  boxReset: Point;
  sharks: Point;
}

export function buildGuardHouse(site: Site): GuardHouse {
  const { W, lamps, ceilings } = site;
  block(W, X, [0, 0.02], Z, 0xa9a296);
  // It takes in both western corners, running a wall's thickness past Z at each end; the walls
  // along x therefore begin at X[0], against its inner face.
  block(W, [X[0] - THICK, X[0]], [0, HIGH], [Z[0] - THICK, Z[1] + THICK], WALL);
  wallX(site, Z[0] - THICK / 2, -9.2, -6);
  wallX(site, Z[1] + THICK / 2, -9, -6.4);
  eastWall(site);
  // Reaches 0.2 past the walls' outer faces on all sides: 6.1 = 5.4 + 2 * 0.15 + 2 * 0.2. The
  // middle -6.9 and both lengths are literals, so they must follow X and Z.
  block(W, about((X[0] + X[1]) / 2, 6.1), [HIGH, HIGH + 0.16], about(-6.9, 5.7), 0x6d7377, { shadow: false });
  ceilings.beam(X, [HIGH - 0.01, HIGH], Z, WHITE);
  ceilings.box(1.3, 0.05, 0.16, METAL, -7.7, HIGH - 0.025, -6.9);
  lamps.box(1.2, 0.04, 0.06, WHITE, -7.7, HIGH - 0.07, -6.9);

  buildConsole(site);
  furniture(site);
  return controls(site);
}

// ---- walls

/** Along x around the plane z, with a window from a0 to a1. */
function wallX(site: Site, z: number, a0: number, a1: number): void {
  const across = about(z, THICK);
  const wall = (x: Span, y: Span) => block(site.W, x, y, across, WALL);
  wall([X[0], a0], [0, HIGH]);
  // Runs to the outer face of the east wall and so closes that corner; eastWall in turn keeps
  // between Z[0] and Z[1].
  wall([a1, EAST[1]], [0, HIGH]);
  wall([a0, a1], [0, WINDOW[0]]);
  wall([a0, a1], [WINDOW[1], HIGH]);
  glass(site.W, (a0 + a1) / 2, 1.525, z, a1 - a0, 1.15, 0.03);
  sill(site, about((a0 + a1) / 2, a1 - a0 + 0.1), about(z, THICK + 0.1));
}

function sill({ things }: Site, x: Span, z: Span): void {
  things.beam(x, about(WINDOW[0], 0.04), z, SILL);
}

/** A window towards the crane, and the door. */
function eastWall(site: Site): void {
  const { W, things } = site;
  const wall = (z: Span, y: Span) => block(W, EAST, y, z, WALL);
  const window: Span = [-8.8, -7.2];
  const middle = (EAST[0] + EAST[1]) / 2;
  wall([Z[0], window[0]], [0, HIGH]);
  wall(window, [0, WINDOW[0]]);
  wall(window, [WINDOW[1], HIGH]);
  wall([window[1], DOORWAY[0]], [0, HIGH]);
  wall(DOORWAY, [DOOR_HIGH, HIGH]);
  wall([DOORWAY[1], Z[1]], [0, HIGH]);
  glass(W, middle, 1.525, -8, 0.03, 1.15, 1.6);
  sill(site, about(middle, THICK + 0.1), about(-8, 1.7));

  block(W, EAST, [0, 0.012], DOORWAY, 0x8d8f8e);
  doorCasing(things, ...DOORWAY, middle, DOOR_HIGH, THICK, SILL, 'z');
  // The leaf stands on the 12 mm threshold, and 0.012 + 2.088 reaches exactly DOOR_HIGH. Its 0.93
  // leaves 2 cm of play in the 0.95 doorway: from z = -5.458 southwards it ends at -6.388, 8 mm
  // and 12 mm clear of the edges.
  W.doorSpecs.push({
    kind: 'wood',
    x: middle,
    y: 0.012,
    z: -5.458,
    a0: Math.PI / 2,
    w: 0.93,
    h: 2.088,
    color: WOOD,
  });
  things.box(0.9, 0.06, 1.5, METAL, EAST[1] + 0.45, 2.45, -5.925);
  for (const z of [-6.55, -5.3]) things.seg(EAST[1], 2.75, z, EAST[1] + 0.8, 2.48, z, 0.03, METAL);
}

// ---- what stands in it

function furniture(site: Site): void {
  const { W, things: k } = site;
  chair(site, -6.42, -7.9);

  // A desk under the southern window
  const [x, z] = [-7.9, -9.05];
  // One unseen box stands for the whole desk, up to the same 0.74 as the top of its board.
  W._box(x, 0.37, z, 2, 0.74, 0.6, 0, { hidden: true });
  k.rbox(2, 0.04, 0.6, 0.01, WOOD, x, 0.72, z);
  for (const side of [-0.94, 0.94]) k.box(0.04, 0.7, 0.54, METAL, x + side, 0.35, z);
  k.box(1.84, 0.35, 0.02, METAL, x, 0.5, z - 0.22);
  k.box(0.42, 0.025, 0.3, 0x2f4a3a, x - 0.2, 0.7525, z + 0.04, 0, 0.1);
  k.box(0.39, 0.01, 0.28, 0xf0ece0, x - 0.2, 0.77, z + 0.04, 0, 0.1);
  k.cyl(0.04, 0.1, 0xb8463f, x + 0.5, 0.79, z, 0, 0, 0, 16);
  k.torus(0.028, 0.007, 0xb8463f, x + 0.545, 0.79, z, 0, 0, 0, 12);

  W._box(-10.13, 0.95, -5.3, 0.5, 1.9, 1.4, METAL);
  for (const side of [-0.35, 0.35]) {
    k.box(0.012, 1.78, 0.66, 0x7d878f, -9.875, 0.96, -5.3 + side);
    k.box(0.02, 0.14, 0.02, DARK, -9.865, 1, -5.3 + 0.3 * side);
    for (const y of [1.55, 1.6, 1.65]) k.box(0.004, 0.012, 0.3, DARK, -9.868, y, -5.3 + side);
  }
  onWestWall(site);
}

function chair({ W, things: k }: Site, x: number, z: number): void {
  W._box(x, 0.25, z, 0.5, 0.5, 0.5, 0, { hidden: true });
  k.rbox(0.48, 0.08, 0.48, 0.035, DARK, x, 0.46, z);
  // The back is on the -x side, so whoever sits here looks along +x to the crane's window.
  k.rbox(0.07, 0.55, 0.44, 0.03, DARK, x - 0.25, 0.82, z, 0, 0, 0.12);
  k.box(0.03, 0.3, 0.06, METAL, x - 0.24, 0.55, z);
  k.cyl(0.03, 0.34, METAL, x, 0.26, z);
  for (let i = 0; i < 5; i++) {
    const a = (2 * Math.PI * i) / 5;
    const [dx, dz] = [Math.cos(a), Math.sin(a)];
    k.seg(x, 0.12, z, x + 0.28 * dx, 0.08, z + 0.28 * dz, 0.035, DARK);
    k.sphere(0.035, 0x1c1d1f, x + 0.28 * dx, 0.035, z + 0.28 * dz, 8);
  }
}

/** A clock, and a board with notices. */
function onWestWall({ things: k }: Site): void {
  const face = X[0];
  const quarter = Math.PI / 2;
  // Turned a quarter about z, so that the cylinder's axis points along x, out of the wall. Dial
  // and hands each lie a little further out than what is behind them, or they would vanish in it.
  k.cyl(0.17, 0.04, DARK, face + 0.02, 2.35, -7.5, 0, 0, quarter, 28);
  k.cyl(0.15, 0.01, 0xf6f4ee, face + 0.042, 2.35, -7.5, 0, 0, quarter, 28);
  k.seg(face + 0.05, 2.35, -7.5, face + 0.05, 2.43, -7.55, 0.012, DARK);
  k.seg(face + 0.05, 2.35, -7.5, face + 0.05, 2.36, -7.37, 0.008, DARK);
  k.box(0.02, 0.75, 1.1, WOOD, face + 0.01, 1.65, -7.75);
  k.box(0.01, 0.67, 1.02, 0xc9a878, face + 0.021, 1.65, -7.75);
  const notes = [
    [1.76, -8.05, 0.3, 0.21, 0xf6f4ee],
    [1.5, -7.98, 0.2, 0.15, 0xf2e08a],
    [1.66, -7.62, 0.3, 0.42, 0xf6f4ee],
    [1.8, -7.36, 0.16, 0.12, 0xc9dff0],
  ] as const;
  for (const [y, z, high, wide, color] of notes) {
    // The tilt comes from the note's own z, so the notes hang unevenly but alike on every build,
    // never by more than 0.03 rad.
    k.box(0.003, high, wide, color, face + 0.028, y, z, 0.03 * Math.sin(40 * z));
    k.sphere(0.009, 0xc8141e, face + 0.032, y + high / 2 - 0.02, z, 6);
  }
}

/** Buttons before the western wall, and what the water cooler's bottle stands on. */
function controls({ W, things }: Site): GuardHouse {
  const x = X[0] + 0.55;
  // The posts are put up from these same points, so what is seen and what the caller gets can't
  // drift apart.
  const at = { boxReset: { x, y: 1.05, z: -8.6 }, sharks: { x, y: 1.05, z: -8.05 } };
  for (const { z } of [at.boxReset, at.sharks]) buttonPost(W, x, z);
  const cooler = { x: -10.1, y: 1, z: -6.9 };
  W._box(cooler.x, 0.5, cooler.z, 0.36, 1, 0.36, 0xdfe3e5);
  things.box(0.012, 0.2, 0.24, DARK, cooler.x + 0.182, 0.76, cooler.z);
  for (const [side, color] of [
    [-0.06, 0x3a6fb5],
    [0.06, 0xc8141e],
  ] as const) {
    things.box(0.05, 0.03, 0.03, color, cooler.x + 0.2, 0.82, cooler.z + side);
  }
  return { ...at, cooler };
}
