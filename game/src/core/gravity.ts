// gravity.ts: how strongly everything is drawn down.

import { S } from './settings';

export const G = 9.81; // m/s2

/** m/s2, with the setting that changes it for the whole world. */
export const pull = (): number => G * S.debug.gravity;

const STRONGEST = 4; // x the earth's gravity under which anybody can stand; Jupiter's is 2.5

/** Share of its weight that a body can carry: on the sun, a seventh. */
export const bearable = (): number => Math.min(1, STRONGEST / S.debug.gravity);
