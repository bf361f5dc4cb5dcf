// trunk.ts: strokes carry the trunk, never the limbs that the pose moves.

import { Vector3 } from 'three';
import type { Share } from '../../shape/body-def';
import { P } from '../../skeleton/particles';
import type { Swimmer } from './swimmer';

const HUMAN_TRUNK: readonly Share[] = [
  [P.CHEST, 0.4],
  [P.SPINE, 0.25],
  [P.PELVIS, 0.15],
  [P.NECK, 0.1],
  [P.HEAD, 0.1],
];

/** Over the trunk. What would have gone to a part that is cut off is lost. */
export function spread({ c: { rag, def }, F }: Swimmer, fx: number, fy: number, fz: number): void {
  const trunk = def.kind === 'human' ? HUMAN_TRUNK : (def.SWIM_TRUNK ?? []);
  for (const [i, w] of trunk) {
    if (rag.detached[i]) continue;
    F[3 * i] += w * fx;
    F[3 * i + 1] += w * fy;
    F[3 * i + 2] += w * fz;
  }
}

const velocity = new Vector3();

/** m/s, of all that is not cut off. One vector for all. */
export function motion({ c: { rag } }: Swimmer): Vector3 {
  return rag.comVel(velocity);
}

/** 0..1, the share of the body that water carries. */
export function carried({ c: { rag, def } }: Swimmer): number {
  let mass = 0;
  let wet = 0;
  for (let i = 0; i < def.NP; i++) {
    if (rag.detached[i] || rag.attached[i]) continue;
    mass += def.MASS[i];
    wet += def.MASS[i] * rag.sub[i];
  }
  return mass > 0 ? wet / mass : 0;
}
