// trial-size.ts: people of another size, as far as tests of the rest pose, the skin and the cuts look.

import type { BodyDef } from './body-def';
import { HUMAN } from './human-def';

/** Physical measures follow the size; whatever belongs to the rest pose stays that of a person of size 1. */
export function humanOfSize(size: number): BodyDef {
  const scaled = (values: Float32Array) => values.map((value) => size * value);
  return {
    ...HUMAN,
    scale: size,
    REST: scaled(HUMAN.REST),
    RADIUS: scaled(HUMAN.RADIUS),
    LONG_BONES: HUMAN.LONG_BONES.map((bone) => ({ ...bone, r: size * bone.r })),
    computeFrames(x, frames, ...rest) {
      HUMAN.computeFrames(x, frames, ...rest);
      for (let i = 0; i < frames.length; i++) if (i % 16 < 12) frames[i] *= size;
    },
  };
}
