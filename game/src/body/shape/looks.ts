// looks.ts: the colours of ordinary people's clothes, skin and hair.

import { Color } from 'three';
import { randomizer } from '../../core/random';
import { REGION } from './regions';

/** 24-bit colours. */
export interface Look {
  skin: number;
  shirt: number;
  pants: number;
  shoes: number;
  hair: number;
}

// In the order in which a look is drawn.
const PALETTES: Readonly<Record<keyof Look, readonly number[]>> = {
  skin: [0xe3bc9c, 0xcc9d77, 0xa4714e, 0x74503a, 0xf1cfae, 0xd6a986],
  shirt: [0x3b5670, 0x8a2f2f, 0x55653a, 0xd6d2c6, 0x2d2e33, 0x6a5a8c, 0xbf8a33, 0x2f6b66],
  pants: [0x2f3a4f, 0x383838, 0x5a4a38, 0x49545e, 0x1f2a3a],
  shoes: [0x1d1d1d, 0x4a3526, 0xd9d9d9, 0x3a3f46],
  hair: [0x241910, 0x4a3020, 0x0e0e0e, 0x8a6a40, 0x6b6b6b, 0x5c2b1a],
};

/**
 * The seed for the person with this id. With this step no two of three people made in a row share skin, shirt, trousers
 * or hair, and sixty mix them all.
 */
export const lookSeed = (id: number): number => 2303 * id + 11;

/** The same seed always gives the same look. */
export function randomLook(seed: number): Look {
  const random = randomizer(seed * 9301 + 49297);
  const pick = (colors: readonly number[]): number =>
    colors[Math.floor(random() * colors.length) % colors.length];
  return {
    skin: pick(PALETTES.skin),
    shirt: pick(PALETTES.shirt),
    pants: pick(PALETTES.pants),
    shoes: pick(PALETTES.shoes),
    hair: pick(PALETTES.hair),
  };
}

/** One colour for each region code of the body mesh. */
export function humanColors(look: Look): Color[] {
  const colors: Color[] = [];
  colors[REGION.SKIN] = new Color(look.skin);
  colors[REGION.SHIRT] = new Color(look.shirt);
  colors[REGION.PANTS] = new Color(look.pants);
  colors[REGION.SHOES] = new Color(look.shoes);
  colors[REGION.HAIR] = new Color(look.hair);
  colors[REGION.EYES] = new Color(0x16110f);
  colors[REGION.LIPS] = new Color(look.skin).multiplyScalar(0.78).lerp(new Color(0x9a4a44), 0.35);
  colors[REGION.FLESH] = new Color(0x7a1612);
  colors[REGION.BONE] = new Color(0xe4dac2);
  colors[REGION.MARROW] = new Color(0x4a0a07);
  colors[REGION.FAT] = new Color(0xd9c27e);
  return colors;
}
