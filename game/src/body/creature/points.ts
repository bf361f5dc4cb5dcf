// points.ts: where the middle of a body's parts is now. Each writes into `out`.

import type { Vector3 } from 'three';
import type { Creature } from './creature';

export const headOf = (c: Creature, out: Vector3): Vector3 => out.fromArray(c.rag.x, 3 * c.def.HEAD);
export const chestOf = (c: Creature, out: Vector3): Vector3 => out.fromArray(c.rag.x, 3 * c.def.CHEST);
export const rootOf = (c: Creature, out: Vector3): Vector3 => out.fromArray(c.rag.x, 3 * c.def.ROOT);
