// points.ts: where the middle of a body's parts is, and how far bodies are apart.

import type { Vector3 } from 'three';
import { flat } from '../../core/maths';
import type { BodyDef } from '../shape/body-def';

/** A creature, or the player as a target. */
interface Body {
  readonly rag: { readonly x: Float32Array };
  readonly def: Pick<BodyDef, 'ROOT' | 'CHEST' | 'HEAD'>;
}

// Each writes into `out`. `x`: another pose than that of the last physics step.

export const headOf = (c: Body, out: Vector3, x = c.rag.x): Vector3 => out.fromArray(x, 3 * c.def.HEAD);
export const chestOf = (c: Body, out: Vector3, x = c.rag.x): Vector3 => out.fromArray(x, 3 * c.def.CHEST);
export const rootOf = (c: Body, out: Vector3, x = c.rag.x): Vector3 => out.fromArray(x, 3 * c.def.ROOT);

/** m on the ground from a body's root to a spot. */
export function groundTo(c: Body, x: number, z: number): number {
  const o = 3 * c.def.ROOT;
  return flat(c.rag.x[o] - x, c.rag.x[o + 2] - z);
}

/** m on the ground between the roots of two bodies. */
export function groundBetween(a: Body, b: Body): number {
  const o = 3 * b.def.ROOT;
  return groundTo(a, b.rag.x[o], b.rag.x[o + 2]);
}
