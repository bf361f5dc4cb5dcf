// vests.ts: the police vest, and the vest that the player has put together.

import { Color } from 'three';
import { getCustom, type VestMat } from '../../core/custom';
import { VEST_SPEC } from '../../core/custom-stats';
import { clamp, smoothstep } from '../../core/maths';
import { PieceBuilder, paint, shade } from './piece-builder';
import type { ArmorPieceDef } from './pieces';
import {
  BACK,
  backTop,
  buildPoliceBase,
  FRONT,
  flanks,
  onTorso,
  panel,
  policeTop,
  strap,
} from './vest-parts';

export const NAVY = 0x232a37;

export function buildPolice(): ArmorPieceDef {
  const ab = new PieceBuilder();
  buildPoliceBase(ab, paint(NAVY));
  return { geo: ab.geometry(), mat: 'fabric' };
}

/** Of the cover, by the outermost layer. */
const VEST_COL: Readonly<Record<VestMat, number>> = {
  kevlar: 0x2f3329,
  ceramic: 0x5b5747,
  steel: 0x3a3d41,
  foam: 0x26282b,
};

const BULK = 0.0008; // m for each mm of layers: a vest is worn compressed

/** Null while the player has made none. */
export function buildCustom(): ArmorPieceDef | null {
  const vest = getCustom('vest');
  if (!vest) return null;
  const layers = vest.layers.map((id) => VEST_SPEC[id]);
  const cover = new Color(VEST_COL[vest.layers[0]]);
  const mm = layers.reduce((sum, layer) => sum + layer.mm, 0);
  const thick = clamp(BULK * mm, 0.009, 0.032);
  const stiff = layers.some(({ hard }) => hard);
  const flat = (centre: number) => (phi: number) =>
    stiff ? 0.45 * (1 - smoothstep(0.5, 0.95, Math.abs(phi - centre))) : 0;

  const ab = new PieceBuilder();
  panel(ab, -FRONT, FRONT, policeTop, 1.05, 0.012, thick, cover, { NV: 14, flat: flat(0) });
  panel(ab, Math.PI - BACK, Math.PI + BACK, backTop, 1.06, 0.012, thick, cover, {
    NV: 14,
    flat: flat(Math.PI),
  });
  flanks(ab, shade(cover, 0.8));
  for (const x of [0.108, -0.108]) strap(ab, x, 0.055, 0.012, 0.01, cover);
  // Tells a vest of the player's own at a glance
  onTorso(ab, 0.42, 1.37, 0.012 + 0.0015, [0.024, 0.014, 0.0015], paint(0x7cc6ee));
  return { geo: ab.geometry(), mat: 'fabric' };
}
