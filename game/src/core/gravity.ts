// gravity.ts: how strongly everything is drawn down.

import { S } from './settings';

export const G = 9.81; // m/s2

/** m/s2, with the setting that changes it for the whole world. */
export const pull = (): number => G * S.debug.gravity;
