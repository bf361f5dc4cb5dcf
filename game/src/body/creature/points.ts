// points.ts: where the middle of a body's parts is, and how far bodies are apart.

import type { Vector3 } from 'three';
import { flat } from '../../core/maths';
import type { Creature } from './creature';

// Each writes into `out`. `x`: another pose than that of the last physics step.

export const headOf = (c: Creature, out: Vector3, x = c.rag.x): Vector3 => out.fromArray(x, 3 * c.def.HEAD);
export const chestOf = (c: Creature, out: Vector3, x = c.rag.x): Vector3 => out.fromArray(x, 3 * c.def.CHEST);
export const rootOf = (c: Creature, out: Vector3, x = c.rag.x): Vector3 => out.fromArray(x, 3 * c.def.ROOT);

/** m on the ground from a body's root to a spot. */
export function groundTo(c: Creature, x: number, z: number): number {
  const o = 3 * c.def.ROOT;
  return flat(c.rag.x[o] - x, c.rag.x[o + 2] - z);
}

/** m on the ground between the roots of two bodies. */
export function groundBetween(a: Creature, b: Creature): number {
  const o = 3 * b.def.ROOT;
  return groundTo(a, b.rag.x[o], b.rag.x[o + 2]);
}
