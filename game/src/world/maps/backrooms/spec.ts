// spec.ts: what the maze leaves behind for those who run it.

import type { Mesh } from 'three';
import type { PanelLights } from './panels';
import type { Placed } from './placing';
import type { BlockSpec } from './walls';

export interface MazeSpec extends PanelLights, Pick<Placed, 'corpses' | 'items'> {
  readonly blocks: readonly BlockSpec[];
  readonly cull: readonly Mesh[]; // hidden when they are far away
  readonly late: readonly Mesh[]; // not to be waited for: nobody sees them from where the player wakes up
}
