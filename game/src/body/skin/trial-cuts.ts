// trial-cuts.ts: cuts a skin that nobody sees, before play needs it. Whoever is hit by the first blast loses several limbs in
// one frame: code that runs for the first time takes 10 ms for each of them, code that has run takes 1 ms.

import type { BufferGeometry } from 'three';
import type { BodyDef } from '../shape/body-def';
import { LONG } from '../skeleton/particles';
import { cutPlane } from './cut-plane';
import { sliceSkin } from './slice-skin';

const CUTS = [LONG.HUMERUS_L, LONG.FOREARM_R, LONG.FEMUR_L, LONG.TIBIA_R, LONG.HUMERUS_R, LONG.FEMUR_R];

/** One cut a frame; the first disposes of `geometry`. */
export function* trialCuts(def: BodyDef, geometry: BufferGeometry): Generator<undefined> {
  const copy = { def, mesh: { geometry }, BD: null };
  for (const ci of CUTS) {
    yield;
    sliceSkin(copy, ci, cutPlane(def, ci, null, null));
  }
}
