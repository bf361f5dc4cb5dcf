// kick.ts: a sudden change of speed of one part of a body.

import { S } from '../../core/settings';
import type { Creature } from '../creature/creature';
import type { Particle } from '../shape/body-def';

/** m/s, by nerves that fire or by somebody who strikes. */
export function kick({ rag, def }: Creature, i: Particle, x: number, y: number, z: number): void {
  const m = def.MASS[i];
  rag.impulse(i, x * m, y * m, z * m, 1 / S.sim.physicsHz);
}
