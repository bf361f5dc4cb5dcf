// scaled-def.ts: a body definition at another size. Everything physical is scaled; the rest pose, in which mesh and
// anatomy are kept, stays that of the standard size, and the bones' matrices carry the difference.

import { Recent } from '../../core/recent';
import type { BodyDef, Capsule, ComputeFrames } from './body-def';
import { HUMAN } from './human-def';

const LEAST_ADULT = 0.94; // 165 cm: nobody is smaller

/** What a scaled definition's frames were made with. */
const unscaled = new WeakMap<ComputeFrames, ComputeFrames>();

/** `over`: members of the copy to take in place of the source's. A person's total size is kept to that of an adult. */
export function scaleDef(def: BodyDef, wanted: number, over: Partial<BodyDef> = {}): BodyDef {
  const source = { ...def, ...over };
  const before = def.scale ?? 1;
  const least = def.kind === 'human' ? LEAST_ADULT : 0;
  const scale = Math.max(least, before * wanted);
  const s = scale / before;
  const lengths = (values: Float32Array) => values.map((value) => s * value);
  const capsule = ([a, b, r]: Capsule): Capsule => [a, b, s * r];
  const plain = unscaled.get(source.computeFrames) ?? source.computeFrames;
  const computeFrames = framesOfSize(plain, scale, def.NB);
  unscaled.set(computeFrames, plain);
  const { BODY_COL } = source;
  return {
    ...source,
    scale,
    REST: lengths(source.REST),
    RADIUS: lengths(source.RADIUS),
    MASS: source.MASS.map((mass) => s ** 3 * mass),
    LONG_LEN: lengths(source.LONG_LEN),
    C_MIN: lengths(source.C_MIN),
    C_MAX: lengths(source.C_MAX),
    SEG_R: lengths(source.SEG_R),
    LONG_BONES: source.LONG_BONES.map((bone) => ({ ...bone, r: s * bone.r })),
    PICK_CAPSULES: source.PICK_CAPSULES.map(capsule),
    BODY_COL: BODY_COL && {
      ...BODY_COL,
      caps: BODY_COL.caps.map(capsule),
      armSamples: BODY_COL.armSamples.map(([a, b, t, r]) => [a, b, t, s * r] as const),
    },
    computeFrames,
    height: s * source.height,
    bodyR: Math.sqrt(s) * source.bodyR,
    reach: s * source.reach,
  };
}

function framesOfSize(plain: ComputeFrames, scale: number, bones: number): ComputeFrames {
  if (scale === 1) return plain;
  return (x, frames, zt, fractured, severed, palm) => {
    plain(x, frames, zt, fractured, severed, palm, scale);
    for (let b = 0; b < bones; b++) {
      for (let o = 16 * b; o < 16 * b + 12; o++) frames[o] *= scale;
    }
  };
}

const sizes = new Recent<BodyDef>(6);

/** An ordinary person of another size. */
export const humanScaled = (size: number): BodyDef => sizes.get(size.toFixed(3), () => scaleDef(HUMAN, size));
