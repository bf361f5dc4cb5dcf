// trial-cuts.ts: cuts a skin that nobody sees, before play needs it. Whoever is hit by the first blast loses several limbs in
// one frame: code that runs for the first time takes 10 ms for each of them, code that has run takes 1 ms.

import { BufferGeometry } from 'three';
import type { Creature } from '../creature/creature';
import { LONG } from '../skeleton/particles';
import { cutPlane } from './cut-plane';
import { sliceSkin } from './slice-skin';

const CUTS = [LONG.HUMERUS_L, LONG.FOREARM_R, LONG.FEMUR_L, LONG.TIBIA_R, LONG.HUMERUS_R, LONG.FEMUR_R];

/** One cut a frame. */
export function* trialCuts({ def, mesh }: Creature): Generator<undefined> {
  const geometry = new BufferGeometry().setIndex(mesh.geometry.index);
  for (const [name, attribute] of Object.entries(mesh.geometry.attributes)) {
    geometry.setAttribute(name, attribute);
  }
  const copy = { def, mesh: { geometry }, BD: null };
  for (const ci of CUTS) {
    yield;
    sliceSkin(copy, ci, cutPlane(def, ci, null, null));
  }
}
