// atmosphere.ts: the standard atmosphere. Heights in m, pressures in kPa, densities in kg/m3.

import { clamp } from '../../core/maths';

const LAPSE = 2.2558e-5; // 1/m, by which the temperature falls, as a share of that on the ground
const TROPOPAUSE = 11000; // m: above it the air stays as cold
const SCALE = 6342; // m, there

const cooled = (h: number) => Math.max(0.05, 1 - LAPSE * Math.min(h, TROPOPAUSE));
const above = (h: number) => (h > TROPOPAUSE ? Math.exp((TROPOPAUSE - h) / SCALE) : 1);

export const rho = (h: number): number => 1.225 * cooled(h) ** 4.2559 * above(h);

export const pres = (h: number): number => 101.325 * cooled(h) ** 5.2559 * above(h);

/** Height where the air has that pressure; exact below the tropopause. */
export const altOfP = (p: number): number => (1 - (clamp(p, 1, 101.325) / 101.325) ** (1 / 5.2559)) / LAPSE;
