// body-volume.ts: the visible volume of a body as the solver's loops want it: offsets into the flat arrays instead of
// particles, one typed array per column.

import type { BodyCollision, BodyDef } from '../shape/body-def';

export interface BodyVolume {
  scale: number; // the body's size; rings and sections stay those of a person of size 1
  torsoFrames: BodyCollision['torsoFrames'];
  rest: Float32Array; // rest matrices of the sections

  // Torso sections
  sections: number;
  low: Float64Array; // rest height, m
  high: Float64Array;
  carriers: Int32Array[]; // offsets of the particles that carry it
  mass: Float64Array; // kg, of those
  rings: Float64Array; // y, rx, rz, cz of each, top to bottom
  halfWidth: number; // m, of the widest ring
  firstRing: Int32Array; // per section, the offset of the lowest ring above all of it

  // Points on the arms: a + (b - a) t
  samples: number;
  sampleA: Int32Array;
  sampleB: Int32Array;
  sampleT: Float64Array;
  sampleR: Float64Array; // m

  // Limb capsules and the pairs that keep apart
  capA: Int32Array;
  capB: Int32Array;
  pairs: number;
  pairI: Int32Array; // capsules
  pairJ: Int32Array;
  pairR: Float64Array; // m, both radii
}

const known = new WeakMap<BodyDef, BodyVolume>();

/** Made once per definition; null for a body without a volume. */
export function volumeOf(def: BodyDef): BodyVolume | null {
  const done = known.get(def);
  if (done) return done;
  if (!def.BODY_COL) return null;
  const made = build(def, def.BODY_COL);
  known.set(def, made);
  return made;
}

function build(
  def: BodyDef,
  { rings, sections, torsoFrames, armSamples, caps, capPairs }: BodyCollision,
): BodyVolume {
  const pairs = Array.from({ length: capPairs.length / 2 }, (_, k) => [capPairs[2 * k], capPairs[2 * k + 1]]);
  return {
    scale: def.scale ?? 1,
    torsoFrames,
    rest: def.REST_FRAMES,
    sections: sections.length,
    low: Float64Array.from(sections, ({ y }) => y[0]),
    high: Float64Array.from(sections, ({ y }) => y[1]),
    carriers: sections.map(({ pts }) => Int32Array.from(pts, (p) => p * 3)),
    mass: Float64Array.from(sections, ({ pts }) => pts.reduce((sum, p) => sum + def.MASS[p], 0)),
    rings: Float64Array.from(rings.flat()),
    halfWidth: Math.max(...rings.map((ring) => ring[1])),
    firstRing: Int32Array.from(
      sections,
      ({ y }) => rings.slice(1, -1).filter((ring) => ring[0] > y[1]).length * 4,
    ),
    samples: armSamples.length,
    sampleA: Int32Array.from(armSamples, ([a]) => a * 3),
    sampleB: Int32Array.from(armSamples, ([, b]) => b * 3),
    sampleT: Float64Array.from(armSamples, ([, , t]) => t),
    sampleR: Float64Array.from(armSamples, ([, , , r]) => r),
    capA: Int32Array.from(caps, ([a]) => a * 3),
    capB: Int32Array.from(caps, ([, b]) => b * 3),
    pairs: pairs.length,
    pairI: Int32Array.from(pairs, ([i]) => i),
    pairJ: Int32Array.from(pairs, ([, j]) => j),
    pairR: Float64Array.from(pairs, ([i, j]) => caps[i][2] + caps[j][2]),
  };
}
