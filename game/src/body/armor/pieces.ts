// pieces.ts: what people can wear, and the one copy of each piece that all wearers share.

import type { BufferGeometry } from 'three';
import { getCustom } from '../../core/custom';
import { buildBomb } from './bomb-vest';
import { buildChainmail } from './chainmail';
import { buildDiamond } from './diamond-helmet';
import { buildMedieval } from './great-helm';
import { buildCombat, buildHardhat, buildMoto, buildSteel } from './helmets';
import type { ArmorKind } from './materials';
import { buildMilitary } from './plate-carrier';
import { buildCustom, buildPolice } from './vests';

export interface ArmorPieceDef {
  geo: BufferGeometry; // in the rest pose of the standard body, skinned to its bones
  mat: ArmorKind;
  extra?: ArmorPieceDef; // a lens
}

export const HEADS: readonly string[] = ['none', 'hardhat', 'medieval', 'steel', 'combat', 'diamond', 'moto'];
export const BODIES: readonly string[] = ['none', 'police', 'military', 'bomb', 'chainmail'];

/** With the player's own vest, once there is one. */
export const bodyList = (): readonly string[] => (getCustom('vest') ? [...BODIES, 'custom'] : BODIES);

const BUILD: ReadonlyMap<string, () => ArmorPieceDef | null> = new Map([
  ['hardhat', buildHardhat],
  ['medieval', buildMedieval],
  ['steel', buildSteel],
  ['combat', buildCombat],
  ['diamond', buildDiamond],
  ['moto', buildMoto],
  ['police', buildPolice],
  ['military', buildMilitary],
  ['bomb', buildBomb],
  ['chainmail', buildChainmail],
  ['custom', buildCustom],
]);

const built = new Map<string, ArmorPieceDef | null>();

/** Built on first request. Null for nothing, for an unknown id and for a vest that the player hasn't made. */
export function armorPiece(id: string): ArmorPieceDef | null {
  const build = BUILD.get(id);
  if (!build) return null;
  const key = pieceKey(id);
  let piece = built.get(key);
  if (piece === undefined) {
    piece = build();
    built.set(key, piece);
  }
  return piece;
}

/** The player's vest has one key for each recipe. */
export const pieceKey = (id: string): string =>
  id === 'custom' ? `custom:${getCustom('vest')?.layers.join(',') ?? ''}` : id;
