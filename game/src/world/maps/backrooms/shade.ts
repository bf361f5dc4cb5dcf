// shade.ts: a colour in weaker light.

import { Color } from 'three';

/** `k` of its light, which is linear. */
export const shade = (color: number, k: number): Color => new Color(color).multiplyScalar(k);
