// rolling-arms.ts: who rolls onto the front brings the arms round the trunk, and not through it.

import { Vector3 } from 'three';
import { armsBesideTorso } from '../ragdoll/self-contact';
import type { Particle } from '../shape/body-def';
import { P } from '../skeleton/particles';
import type { Human } from './human';

const ARM: readonly Particle[] = [P.ELB_L, P.WRI_L, P.HAND_L];
const BESIDE = 0.25; // m from the middle of the trunk, where an arm passes its flank
const PAST = 0.1; // m ahead of it, from where on the arm may come in again

const left = new Vector3();
const up = new Vector3();
const front = new Vector3();
const trunk = new Vector3();
const now = new Vector3();
const wanted = new Vector3();

/** Targets before the trunk of an arm that is still behind it lead out to its own side first. */
export function armsRoundTrunk(h: Human): void {
  const { rag, def } = h;
  const chest = 16 * def.CHEST_BONE;
  const size = def.scale ?? 1;
  left.fromArray(rag.frames, chest);
  up.fromArray(rag.frames, chest + 4);
  front.fromArray(rag.frames, chest + 8);
  trunk.fromArray(rag.x, 3 * P.SPINE);
  for (let s = 0; s < 2; s++) {
    const side = s === 0 ? 1 : -1;
    for (const joint of ARM) {
      const i = joint + s;
      now.fromArray(rag.x, 3 * i).sub(trunk);
      wanted.fromArray(rag.T, 3 * i).sub(trunk);
      const ahead = now.dot(front);
      if (ahead > PAST * size || wanted.dot(front) < ahead) continue;
      const isOut = now.dot(left) * side > 0.85 * BESIDE * size;
      wanted.addScaledVector(left, BESIDE * size * side - wanted.dot(left));
      if (!isOut) wanted.addScaledVector(front, ahead - wanted.dot(front));
      wanted.add(trunk).toArray(rag.T, 3 * i);
    }
  }
  armsBesideTorso(rag);
}
