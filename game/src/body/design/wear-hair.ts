// wear-hair.ts: puts a designed person's hair on its head, as much of it as shows beside the helmet.

import type { Human } from '../human/human';
import { hairGeometry, hairMaterial } from './hair';
import { yoxiMaskOn } from './mask';
import { HAIR_COLS } from './tables';
import { wornMesh } from './worn-mesh';

/** And the photo on its face. Again after every change of the helmet; what has burnt off stays off. */
export function yoxiHairOn(h: Human, helmet = 'none'): void {
  const { yoxiData, world } = h;
  if (!yoxiData) return;
  yoxiMaskOn(h);
  if (h.yoxiHair) world.scene.remove(h.yoxiHair);
  h.yoxiHair = null;
  const geometry = h.yoxiBald ? null : hairGeometry(yoxiData, helmet);
  if (geometry) h.yoxiHair = wornMesh(h, geometry, hairMaterial(HAIR_COLS[yoxiData.hairCol]));
}
