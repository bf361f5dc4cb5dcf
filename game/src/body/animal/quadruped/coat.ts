// coat.ts: the colours of one animal's fur, drawn from its own seed: no two coats are alike.

import { Color } from 'three';
import type { BodyDef } from '../../shape/body-def';
import { REGION } from '../../shape/regions';
import type { SkinUniforms } from '../../skin/materials';
import { type QuadKind, SIZES } from './particles';

const BELLY_LIGHT = 0xd8c8b0;
const BELLY_SHARE: Readonly<Record<QuadKind, number>> = { animal_l: 0.1, animal_s: 0.35 };

/** The colour of every region of the mesh. The same seed always gives the same coat. */
export function quadColors(kind: QuadKind, seed: number): Color[] {
  const { fur, furDark } = SIZES[kind];
  const draw = generator(seed);
  const base = draw() < 0.5 ? fur[0] : fur[1];
  const coat = scaled(base, 0.85 + 0.3 * draw());
  const legs = scaled(furDark, 0.9 + 0.2 * draw());

  const colors: Color[] = [];
  colors[REGION.SKIN] = new Color(0x6a4a44);
  colors[REGION.SHIRT] = new Color(fur[1]).lerp(new Color(BELLY_LIGHT), BELLY_SHARE[kind]);
  colors[REGION.PANTS] = legs;
  colors[REGION.SHOES] = new Color(fur[3]);
  colors[REGION.HAIR] = coat;
  colors[REGION.EYES] = new Color(0x0e0b0a);
  colors[REGION.LIPS] = scaled(base, 0.8);
  colors[REGION.FLESH] = new Color(0x7a1612);
  colors[REGION.BONE] = new Color(0xe4dac2);
  colors[REGION.MARROW] = new Color(0x4a0a07);
  colors[REGION.FAT] = new Color(0xe0d6c0);
  return colors;
}

const scaled = (color: number, k: number) => new Color(color).multiplyScalar(k);

/** Park and Miller's: every product stays below 2^53, so the numbers are exact. */
function generator(seed: number): () => number {
  const MODULUS = 2147483647;
  let state = seed * 9301 + 49297;
  return () => {
    state = (state * 16807) % MODULUS;
    return state / MODULUS;
  };
}

const GOLDEN = 0.618034; // its multiples spread evenly over 0..1

/** Makes fur of an animal's skin. */
export function wearFur({ uFur }: SkinUniforms, { kind, size }: BodyDef, id: number): void {
  if (!size) return;
  const drawn = (GOLDEN * (id + 1)) % 1;
  uFur.value.set(size.H, drawn, kind === 'animal_s' ? 0.4 + 0.6 * drawn : 0.3 * drawn);
}
