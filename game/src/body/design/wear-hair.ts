// wear-hair.ts: puts a designed person's hair on its head, as much of it as shows beside the helmet.

import type { Creature } from '../creature/creature';
import { hairGeometry, hairOfLooseHead } from './hair';
import { hairMaterial } from './hair-material';
import { yoxiMaskOff, yoxiMaskOn } from './mask';
import { HAIR_COLS } from './tables';
import { wornMesh } from './worn-mesh';

/**
 * And the photo on its face. Again after every change of the helmet, when the head comes off, and when an avatar, which
 * has hair of its own, is put on or taken off. What has burnt off stays off.
 */
export function yoxiHairOn(c: Creature, helmet = c.armor?.head ?? 'none'): void {
  const { yoxiData, world } = c;
  if (!yoxiData) return;
  if (c.vrm) yoxiMaskOff(c);
  else yoxiMaskOn(c);
  if (c.yoxiHair) world.scene.remove(c.yoxiHair);
  c.yoxiHair = null;
  if (c.yoxiBald || c.vrm) return;
  const beheaded = c.rag.severed[c.def.CUT_NECK];
  const geometry = beheaded ? hairOfLooseHead(yoxiData, helmet) : hairGeometry(yoxiData, helmet);
  if (geometry) c.yoxiHair = wornMesh(c, geometry, hairMaterial(HAIR_COLS[yoxiData.hairCol]));
}
