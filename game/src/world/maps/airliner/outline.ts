// outline.ts: where the airliner's hull is. Its frame is the world's: +X to the nose, +Y up, +Z to the right wing,
// the cabin's floor at height 0.

import type { Point } from '../../course';

/** Metres. The map puts the model's engines in place of these. */
export const AB = {
  CZ: 1.78, // |z| of the side walls' inner face
  SKIN: 1.98, // |z| of the skin
  CY: 1.15, // centre and radius of the fuselage's round section
  R: 2.33,
  CEIL: 2.2,
  X0: -12.5, // aft end of the cabin
  X1: 11, // the cockpit's bulkhead
  NOSE: 14.1, // front end of the cockpit
  ENG: [
    { x: 2.1, y: -1.45, z: -5.75 },
    { x: 2.1, y: -1.45, z: 5.75 },
  ] as [left: Point, right: Point],
  ENG_R: 0.98, // of a nacelle
  ENG_L: 4.4, // along X, the intake at its +X end
};

export type Outline = typeof AB;
