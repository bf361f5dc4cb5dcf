// bomb-vest.ts: a police vest with putty blocks taped to its front and wired to a detonator.

import { Vector3 } from 'three';
import { type Axes, PieceBuilder, paint } from './piece-builder';
import type { ArmorPieceDef } from './pieces';
import { torsoW } from './torso';
import { buildPoliceBase, LETTERS_OFF, onTorso, tapeBand } from './vest-parts';
import { NAVY } from './vests';

const C4_ROWS = [1.265, 1.175]; // m
/**
 * Angles around the trunk, with 0 in the middle; two rows by three angles make six blocks.
 */
const C4_PHI = [-0.42, 0, 0.42]; // rad
/**
 * Picked by column, so there must be a colour for each angle in C4_PHI.
 */
const PUTTY = [0xdcd5bf, 0xd2cbb3, 0xe2dcc8];
const WIRES = [0xb31b1b, 0x1f3fb0, 0xc9a227];

/**
 * Wires come last because they need the centres of both the blocks and the detonator. Blocks are
 * listed row by row, three to a row, so the three wire colours repeat by column.
 */
export function buildBomb(): ArmorPieceDef {
  const ab = new PieceBuilder();
  buildPoliceBase(ab, paint(NAVY));
  tapeOver(ab);
  const blocks = charges(ab);
  holdWithTape(ab);
  const detonator = onTorso(ab, 0.62, 1.37, LETTERS_OFF + 0.012, [0.024, 0.017, 0.012], paint(0x1b1b1c), 0.1);
  onTorso(ab, 0.6, 1.38, LETTERS_OFF + 0.025, [0.004, 0.004, 0.002], paint(0xd01818));
  for (const [i, block] of blocks.entries()) wire(ab, block, detonator, WIRES[i % WIRES.length]);
  return { geo: ab.geometry(), mat: 'fabric' };
}

/** Somebody has covered the lettering by hand. */
function tapeOver(ab: PieceBuilder): void {
  const [black, grey] = [paint(0x121213), paint(0x1a1a1b)];
  tapeBand(ab, true, 1.348, 0.28, 0.0185, LETTERS_OFF + 0.0022, black, 0.035);
  // 1 mm farther out than the black band, so the two don't fight for one surface where they
  // overlap.
  tapeBand(ab, true, 1.322, 0.27, 0.017, LETTERS_OFF + 0.0032, grey, -0.02);
  tapeBand(ab, false, 1.33, 0.13, 0.0145, LETTERS_OFF + 0.0022, black, 0.04);
}

function charges(ab: PieceBuilder): Vector3[] {
  return C4_ROWS.flatMap((y, row) =>
    C4_PHI.map((phi, column) => {
      // A small tilt of its own for each block, in rad: the first row gets -0.02, 0.02 and 0.06,
      // the second -0.07, -0.03 and 0.01.
      const ang = (column - 1) * 0.04 + (row === 0 ? 0.02 : -0.03);
      return onTorso(ab, phi, y, LETTERS_OFF + 0.015, [0.041, 0.028, 0.015], paint(PUTTY[column]), ang);
    }),
  );
}

function holdWithTape(ab: PieceBuilder): void {
  const silver = paint(0x8d9093);
  for (const y of C4_ROWS) {
    // Two strips a row, made of one length per block so that they follow the curve. They are wider
    // and slightly deeper than the blocks and show on their front.
    for (const dy of [-0.012, 0.013]) {
      for (const phi of C4_PHI)
        onTorso(ab, phi, y + dy, LETTERS_OFF + 0.0155, [0.047, 0.007, 0.0158], silver);
    }
  }
  const loose = paint(0x7c7f82);
  onTorso(ab, -0.2, 1.22, LETTERS_OFF + 0.031, [0.06, 0.008, 0.0012], loose, 0.5);
  onTorso(ab, 0.25, 1.21, LETTERS_OFF + 0.031, [0.055, 0.008, 0.0012], loose, -0.65);
}

function wire(ab: PieceBuilder, block: Vector3, D: Vector3, color: number): void {
  const A = block.clone().add(new Vector3(0, 0.025, 0.01));
  const dx = D.clone().sub(A);
  // Taken before `dx` is normalized, which loses the length.
  const half = dx.length() / 2;
  dx.normalize();
  // The helper axis must not run along the wire, or the cross product shrinks to nothing and gives
  // no direction. A wire mostly along x therefore takes y.
  const aside = Math.abs(dx.x) > 0.9 ? new Vector3(0, 1, 0) : new Vector3(1, 0, 0);
  const m = new Vector3().crossVectors(dx, aside).normalize();
  const ax: Axes = [dx, m, new Vector3().crossVectors(dx, m).normalize()];
  const middle = A.clone().add(D).multiplyScalar(0.5);
  middle.z += 0.006;
  // One set of weights, taken at the block's end, serves the whole wire.
  ab.box(middle, [half, 0.0015, 0.0015], ax, paint(color), torsoW(A));
}
