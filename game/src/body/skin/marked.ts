// marked.ts: a body without a mark is drawn by a program that knows of none. The driver compiles it in half the time, and
// no vertex looks through the list of marks.

import { DoubleSide, type Material } from 'three';

const MARKED = 'MARKED';
const PATIENCE = 4000; // ms after which a wound is seen even if play stops for it

/** Skins that wait for their new look while its programs are made ready: play would stop for them. */
let waiting: Map<Material, boolean> | null = null; // true: opened, too

/** From now on the skin is drawn with its marks, and if `open` with the far wall of the body seen through its holes. */
export function showMarks(skin: Material, open = false): void {
  if (!waiting) {
    markSkin(skin, open);
    return;
  }
  if (waiting.size === 0) setTimeout(releaseMarks, PATIENCE);
  waiting.set(skin, open || waiting.get(skin) === true);
}

export function holdMarks(): void {
  waiting ??= new Map();
}

export function releaseMarks(): void {
  const skins = waiting ?? [];
  waiting = null;
  for (const [skin, open] of skins) markSkin(skin, open);
}

/** Without waiting. */
export function markSkin(skin: Material, open: boolean): void {
  const marked = skin.defines?.[MARKED] !== undefined;
  if (marked && (!open || skin.side === DoubleSide)) return;
  skin.defines = { ...skin.defines, [MARKED]: '' };
  if (open) skin.side = DoubleSide;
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
