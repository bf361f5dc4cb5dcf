// marked.ts: a body without a mark is drawn by a program that knows of none. The driver compiles it in half the time, and
// no vertex looks through the list of marks.

import type { Material } from 'three';

const MARKED = 'MARKED';

/** From now on the skin is drawn with its marks. */
export function showMarks(skin: Material): void {
  if (skin.defines?.[MARKED] !== undefined) return;
  skin.defines = { ...skin.defines, [MARKED]: '' };
  skin.needsUpdate = true;
}

/** Code of the skin's shaders for the one case or the other. */
export const whenMarked = (code: string, otherwise = '') => `
#ifdef ${MARKED}
${code}
#else
${otherwise}
#endif
`;
