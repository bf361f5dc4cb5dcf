// fitted-anatomy.ts: bones and organs for a body of another build. The shared ones are made for the standard man: in a
// woman or somebody thin, ribs would stand out of the skin.

import type { BufferGeometry } from 'three';
import type { AnatomyGeometry } from '../anatomy/shapes/geometry';
import { type Build, yoxiFit } from '../design/build';

const ORDINARY = 0.5; // weight above which all that is added is fat

export function fittedAnatomy(
  { opaque, shell }: Pick<AnatomyGeometry, 'opaque' | 'shell'>,
  build: Build | null | undefined,
): BufferGeometry[] {
  if (!build) return [opaque, shell];
  return [opaque, shell].map((part) => yoxiFit(part, Math.min(ORDINARY, build.weight), build.sex));
}
