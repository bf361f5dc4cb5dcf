// cut-sides.ts: what lies on which side of a cut. Only the segment that is cut asks the plane: an arm that hangs beside
// the belly stays with its shoulder, and a slanting cut through the throat leaves the jaw whole.

import type { BodyDef, SkinBone } from '../shape/body-def';

export interface CutSides {
  ends: readonly [stump: SkinBone, piece: SkinBone];
  onPiece: readonly boolean[]; // by skin bone
  asks: readonly boolean[]; // by skin bone: the plane decides for what it carries
}

export function cutSides(def: BodyDef, ci: number): CutSides {
  const { piece, skin } = def.CUTS[ci];
  const ends = def.CUT_BONES[ci];
  const segment = skin ?? ends.filter((bone) => bone !== def.HEAD_BONE);
  return {
    ends,
    onPiece: def.BONE_PARTICLES.map((particles) => piece.includes(particles.at(-1) ?? -1)),
    asks: def.BONE_PARTICLES.map((_, bone) => segment.includes(bone)),
  };
}
