// person.ts: from a design to somebody who can be spawned, and the women among ordinary people, each with a design
// drawn from her number.

import type { Color } from 'three';
import { randomizer } from '../../core/random';
import { Recent } from '../../core/recent';
import type { Outfit, YoxiOutfit } from '../human/outfit';
import type { BodyDef } from '../shape/body-def';
import { HUMAN } from '../shape/human-def';
import { humanColors, type Look, lookSeed, randomLook } from '../shape/looks';
import { scaleDef } from '../shape/scaled-def';
import { shapeKey, yoxiBody } from './design-body';
import { getYoxi, yoxiScale } from './record';
import { HAIR_COLS, LEAST_HEIGHT, PANTS, SHIRTS, SKINS, STANDARD, type YoxiData } from './tables';

const defs = new Recent<BodyDef>(8);

/** The same object for the same shape and height, as long as it is among the last few. */
export function yoxiDef(k: YoxiData = getYoxi() ?? STANDARD): BodyDef {
  const scale = yoxiScale(k);
  return defs.get(`${scale.toFixed(3)}|${shapeKey(k)}`, () => scaleDef(HUMAN, scale, { BODY: yoxiBody(k) }));
}

const yoxiLook = (k: YoxiData): Look => ({
  skin: SKINS[k.skin],
  shirt: SHIRTS[k.shirt],
  pants: PANTS[k.pants],
  shoes: 0x1d1d1d,
  hair: HAIR_COLS[k.hairCol],
});

/** By region of the body mesh. */
export const yoxiColors = (k: YoxiData): Color[] => humanColors(yoxiLook(k));

/** Somebody of this design, who keeps it when the design changes. */
export const yoxiOutfit = (k: YoxiData): YoxiOutfit => ({
  def: yoxiDef(k),
  look: yoxiLook(k),
  data: { ...k },
});

// Coarse, so that women who are drawn alike share a body.
const WOMEN = {
  face: [0, 1, 2, 4, 5],
  skin: [0, 1, 2, 3, 4, 5, 6],
  hair: [4, 5, 6, 7, 11],
  hairCol: [0, 1, 1, 2, 2, 3, 4, 5],
  brow: [0, 2, 4, 6],
  eye: [0, 1, 3, 4, 5],
  nose: [0, 1, 5],
  mouth: [0, 2, 7],
  ear: [0, 1],
} as const;

/** The woman with this id; `uniform`: clothes to wear in place of her own. */
export function femaleNpc(id: number, uniform: Partial<Look> = {}): Outfit {
  const seed = lookSeed(id);
  const random = randomizer(seed * 9301 + 49297);
  const k: YoxiData = { ...STANDARD, voice: 1, sex: 1 };
  for (const key of Object.keys(WOMEN) as (keyof typeof WOMEN)[]) {
    const from = WOMEN[key];
    k[key] = from[Math.floor(random() * from.length) % from.length];
  }
  k.height = Math.round((LEAST_HEIGHT + 0.045 * random()) / 0.005) * 0.005;
  k.weight = Math.round((0.4 + 0.15 * random()) / 0.05) * 0.05;
  const own = { ...randomLook(seed), skin: SKINS[k.skin], hair: HAIR_COLS[k.hairCol] };
  return { yoxi: { def: yoxiDef(k), look: { ...own, ...uniform }, data: k } };
}
