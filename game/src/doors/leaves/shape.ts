// shape.ts: what every style of door leaf comes out as.

import type { BufferGeometry } from 'three';

/** In the leaf's plane, m. */
export type GlassRect = readonly [left: number, bottom: number, right: number, top: number];

/** u = 0 at the hinges, v = 0 at the bottom, the thickness centred on z = 0. */
export interface LeafShape {
  geo?: BufferGeometry; // panes have none: they are all glass
  glass: readonly GlassRect[]; // what the leaf leaves open
}
