// colors.ts: what a shark is painted with.

import { Color } from 'three';

export const BACK = new Color(0x5b666e);
export const DARK = new Color(0x3b444b);
export const BELLY = new Color(0xe9e7e1);
export const TIP = new Color(0x16191c);
export const MOUTH_RED = new Color(0x7a2a2e);
export const THROAT = new Color(0x3a1215);
export const TEETH = new Color(0xf3f0e6);
export const EYE = new Color(0x08090a);
export const GILL = new Color(0x2c3338);

/**
 * Clones first, since lerp writes into the colour it is called on and would repaint the shared
 * constants; k = 0 gives a, 1 gives b.
 */
export const mix = (a: Color, b: Color, k: number): Color => a.clone().lerp(b, k);
