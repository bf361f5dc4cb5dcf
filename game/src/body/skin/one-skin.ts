// one-skin.ts: which skin a mark can spread to. Marks are kept in the rest pose, where the arms hang beside the hips
// and the legs stand side by side: blood runs over a joint, but never across the air from one limb to another.

import type { BodyDef, Region, SkinBone } from '../shape/body-def';

const LIMBS: readonly Region[] = ['armL', 'armR', 'legL', 'legR', 'legFL', 'legFR', 'legHL', 'legHR'];

const known = new WeakMap<BodyDef, Uint8Array>(); // of each bone: every wound asks ten times a second

/** 0: trunk and head. Limb n has 2n - 1 where it joins the trunk, and 2n from its first cut point on. */
export function limbCode(def: BodyDef, bone: SkinBone): number {
  let codes = known.get(def);
  if (!codes) {
    codes = Uint8Array.from(def.BONE_PARTICLES, (_, b) => findCode(def, b));
    known.set(def, codes);
  }
  return codes[bone];
}

function findCode({ CUTS, BONE_PARTICLES, regionOf }: BodyDef, bone: SkinBone): number {
  const limb = 1 + LIMBS.indexOf(regionOf(bone));
  const end = BONE_PARTICLES[bone].at(-1)!;
  const beyond = CUTS.some(({ long, piece }) => long >= 0 && piece.includes(end));
  return limb === 0 ? 0 : 2 * limb - (beyond ? 0 : 1);
}

export const ONE_SKIN = /* glsl */ `
bool oneSkin(int a, int b) {
  int limb = max(a, b);
  return min(a, b) == 0 ? limb == 0 || (limb & 1) == 1 : (a + 1) / 2 == (b + 1) / 2;
}`;
