// warehouse.ts: a hall of sheet metal with three vehicles, each with a post that brings it back whole.

import type { CarEntry, VehicleKind } from '../../course';
import { about, airbagPost, block, buttonPost, post, type Span } from '../blocks';
import { DARK, line, METAL, type Site, WHITE, YELLOW } from './site';

const TIN = 0x9aa6ad;
const TIN_D = 0x87939a;
const WOOD = 0x9c7a52;

const X: Span = [-34, -20]; // middles of its walls
const Z: Span = [6, 30];
const HIGH = 7; // m
const THICK = 0.25;
const DOOR = { z: [12, 24], high: 5.4 } as const; // in the east wall

/**
 * Each z is the middle of a bay and lies within the door's 12 to 24, so that a vehicle heading for
 * +x can leave straight ahead. The entries returned keep this order.
 */
const BAYS: readonly { kind: VehicleKind; z: number }[] = [
  { kind: 'sedan', z: 13.6 },
  { kind: 'ev', z: 18 },
  { kind: 'moto', z: 22.2 },
];

export function buildWarehouse(site: Site): CarEntry[] {
  walls(site);
  ribs(site);
  door(site);
  roofFrame(site);
  for (const z of [10, 18, 26]) {
    // Hangs just under a roof beam: those come every 4 m from z = 10, so 10, 18 and 26 each have
    // one, with its underside at HIGH - 0.35.
    site.ceilings.box(2.4, 0.05, 0.2, METAL, -27, HIGH - 0.38, z);
    site.lamps.box(2.2, 0.06, 0.1, WHITE, -27, HIGH - 0.43, z);
  }
  stores(site);
  return BAYS.map((bay) => parked(site, bay));
}

function walls({ W }: Site): void {
  const up: Span = [0, HIGH];
  const [west, east] = [about(X[0], THICK), about(X[1], THICK)];
  block(W, west, up, [Z[0] - THICK / 2, Z[1] + THICK / 2], TIN);
  // They reach from the west wall's inner face to the east wall's outer one; the east pieces begin
  // inside them, so no two walls overlap at a corner.
  for (const z of Z) block(W, [west[1], east[1]], up, about(z, THICK), TIN);
  block(W, east, up, [Z[0] + THICK / 2, DOOR.z[0]], TIN);
  block(W, east, up, [DOOR.z[1], Z[1] - THICK / 2], TIN);
  block(W, east, [DOOR.high, HIGH], DOOR.z, TIN);
  // Overhangs the outer faces by 0.175: 14.6 = 14 + 0.25 + 2 * 0.175.
  block(W, about(-27, 14.6), [HIGH, HIGH + 0.24], about(18, 24.6), TIN_D, { shadow: false });
}

/** Seen from below, where the roof itself would be black. */
function roofFrame({ ceilings }: Site): void {
  ceilings.beam(
    [X[0] + THICK / 2, X[1] - THICK / 2],
    [HIGH - 0.01, HIGH],
    [Z[0] + THICK / 2, Z[1] - THICK / 2],
    WHITE,
  );
  for (let z = Z[0] + 4; z < Z[1]; z += 4)
    ceilings.beam(X, [HIGH - 0.35, HIGH - 0.01], about(z, 0.16), METAL);
  for (let x = X[0] + 2; x < X[1]; x += 2)
    ceilings.beam(about(x, 0.08), [HIGH - 0.12, HIGH - 0.01], Z, METAL);
}

/** Of the cladding, outside. */
function ribs({ things }: Site): void {
  const apart = 0.6; // m
  // From the wall's outer face to 4 cm beyond it. `side` is the outward direction, so for -1 the
  // span runs downwards: the west wall gives -34.125 to -34.165.
  const out = (wall: number, side: number): Span => [
    wall + (side * THICK) / 2,
    wall + side * (THICK / 2 + 0.04),
  ];
  for (let x = X[0]; x <= X[1]; x += apart) {
    for (const side of [0, 1]) things.beam(about(x, 0.08), [0, HIGH], out(Z[side], 2 * side - 1), TIN_D);
  }
  for (let z = Z[0]; z <= Z[1]; z += apart) {
    things.beam(out(X[0], -1), [0, HIGH], about(z, 0.08), TIN_D);
    // Ribs over the doorway start at its top, or they would bar the way; the 0.3 keeps them off
    // the yellow posts too.
    const open = z > DOOR.z[0] - 0.3 && z < DOOR.z[1] + 0.3;
    things.beam(out(X[1], 1), [open ? DOOR.high : 0, HIGH], about(z, 0.08), TIN_D);
  }
}

function door({ things }: Site): void {
  const [z0, z1] = DOOR.z;
  for (const z of [z0 - 0.1, z1 + 0.1]) // 2 cm proud of the wall's ends
    things.beam(about(X[1], 0.4), [0, DOOR.high], about(z, 0.24), YELLOW);
  // 18 is the middle of DOOR.z. At x = -20.5 the drum ends 2.5 cm short of the wall's inner face,
  // -20.125.
  things.cyl(0.35, z1 - z0, METAL, X[1] - 0.5, DOOR.high + 0.4, 18, Math.PI / 2, 0, 0, 24);
  for (const z of [z0, z1]) things.box(0.9, 0.9, 0.06, DARK, X[1] - 0.5, DOOR.high + 0.4, z);
}

/** It faces the door. */
function parked(site: Site, { kind, z }: (typeof BAYS)[number]): CarEntry {
  const { W } = site;
  const x = -27.5;
  for (const side of [-1, 1]) line(site, about(x, 7), about(z + 2.15 * side, 0.1));
  const [px, pz] = [X[0] + 1, z - 1.9];
  // airbagPost gives back the point of its button; the moto gets a plain post, so its point is
  // written out here from the same px and pz.
  const button = kind === 'moto' ? { x: px, y: 1.05, z: pz } : airbagPost(W, px, pz, 'z');
  if (kind === 'moto') buttonPost(W, px, pz);
  return { kind, x, z, heading: Math.PI / 2, color: 0xd9d6cf, button };
}

// ---- along its north wall

const CRATES: readonly Span[] = [
  [-32.5, 26],
  [-32.5, 27.3],
  [-31.2, 26],
  [-29, 28.4],
];

function stores({ W, things }: Site): void {
  for (const [x, z] of CRATES) {
    W._box(x, 0.6, z, 1.2, 1.2, 1, WOOD);
    for (const y of [0.06, 1.14]) things.box(1.23, 0.1, 1.03, 0x86673f, x, y, z);
    for (const dx of [-0.56, 0.56]) things.box(0.1, 1.2, 1.03, 0x86673f, x + dx, 0.6, z);
  }
  const [x, z] = [-24, 28.6];
  // The whole rack blocks as one box; its shelves stand 15 cm out of it front and back.
  W._box(x, 1.25, z, 5, 2.5, 1.2, METAL);
  for (const y of [0.85, 1.7]) things.box(5.1, 0.06, 1.5, DARK, x, y, z);
  for (const dx of [-2.5, 2.5]) for (const dz of [-0.7, 0.7]) post(W, x + dx, z + dz, 0.08, [0, 2.6], DARK);
}
