// capacities.ts: what injuries and nerves leave of an animal's trunk and legs.

import type { Animal } from './animal';
import { LEG_LONG } from './quadruped/particles';

/**
 * In the order of `caps.leg`: even is left, odd is right, the first two are forelegs.
 */
const REGIONS = ['legFL', 'legFR', 'legHL', 'legHR'] as const;

/**
 * Writes into the array that the gait reads as `legCap`, so it must be filled, not replaced.
 */
export function caps(a: Animal): void {
  const { phys, rag, woundCount } = a;
  const { cord, motor, nerve } = phys;
  const { leg } = a.caps;
  a.caps.trunk = Math.min(1, motor * cord.c_high * (0.5 + 0.5 * cord.c_low));
  // With `c_low` at 0 the forelegs keep 0.3, the hind legs nothing.
  const fore = motor * cord.c_high * (0.3 + 0.7 * cord.c_low);
  const hind = motor * cord.c_high * cord.c_low * cord.t * cord.l;
  for (let i = 0; i < 4; i++) {
    const side = i % 2;
    const nerves =
      i < 2
        ? nerve.plexus[side] * (0.5 + 0.5 * nerve.radial[side])
        : (0.35 + 0.65 * nerve.sciatic[side]) * (0.6 + 0.4 * nerve.femoral[side]);
    const bones = LEG_LONG[i];
    const broken = rag.fractured[bones[0]] || rag.fractured[bones[1]]; // so is what is cut through
    // Four wounds cost 0.48; from the fifth on it stays 0.5.
    const sore = Math.min(0.5, 0.12 * (woundCount[REGIONS[i]] ?? 0));
    leg[i] = broken ? 0 : Math.min(1, (i < 2 ? fore : hind) * nerves * (1 - sore));
  }
}
