// bomb.ts: the charges of a bomb vest go off after a short fuse. What is left is a police vest.

import { Vector3 } from 'three';
import { uniform } from '../../core/random';
import type { Creature } from '../creature/creature';
import { P } from '../skeleton/particles';
import { fittedVest } from './fitting';
import { armorPiece } from './pieces';
import { rebindCut } from './severed';
import type { ArmorState } from './wear';

const STRONG = 350; // kPa that set charges off
const AHEAD = 0.08; // m before the chest
const CHARGE = { tnt: 2.5, frags: 650 }; // kg

export function armorBlast({ armor: worn }: Creature, kPa: number): void {
  if (worn?.c4 && worn.boom < 0 && kPa > STRONG) worn.boom = uniform(0.03, 0.08);
}

/** s of world time. */
export function burnFuse(c: Creature, worn: ArmorState, dt: number): void {
  if (worn.boom < 0) return;
  worn.boom -= dt;
  if (worn.boom > 0) return;
  worn.boom = -1;
  if (worn.c4) detonate(c, worn);
}

function detonate(c: Creature, worn: ArmorState): void {
  worn.c4 = false;
  const rest = armorPiece('police');
  for (const piece of worn.pieces) {
    if (piece.id !== 'bomb' || !rest) continue;
    if (piece.own) piece.mesh.geometry.dispose();
    piece.mesh.geometry = fittedVest(rest.geo, c.yoxiData);
    piece.id = 'police';
    piece.own = false;
    for (const { ci, plane } of worn.cuts) rebindCut(piece, c.def, ci, plane);
  }
  worn.body = 'police';
  const { x, frames } = c.rag;
  const ahead = new Vector3().fromArray(frames, 16 * c.def.CHEST_BONE + 8); // carries the body's size
  const at = new Vector3().fromArray(x, 3 * P.CHEST).addScaledVector(ahead, AHEAD);
  c.game.explode(at, { ...CHARGE, self: c });
}
