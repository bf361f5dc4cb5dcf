// slice-skin.ts: parts a body's skin along a cut plane. Not yet: the mesh's ready-made faces at mid-shaft show every
// cut.

import type { Creature } from '../creature/creature';
import type { CutPlane } from './cut-plane';

/** Returns whether the skin now ends at the plane. */
export function sliceSkin(_c: Creature, _ci: number, _plane: CutPlane): boolean {
  return false;
}
