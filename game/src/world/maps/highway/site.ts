// site.ts: the measures of the highway, m, and what its builders share. The road runs along z; x counts from its median,
// and traffic keeps to the right: northbound, towards +z, in the west.

import type { Kit } from '../../kit';
import type { World } from '../../world';
import type { Span } from '../blocks';

export interface Site {
  W: World;
  things: Kit; // all that only stands there
}

// |z|
export const HW_ZONE = 115; // the fog begins
export const HW_FULL = 145; // it hides everything
export const HW_SPAWN = 160; // cars come out of it
export const HW_GONE = 166; // and are taken back
export const HW_WALK = 150; // people on foot stop
export const END = 190; // of the road

// |x|
export const HW_LANES: readonly number[] = [3, 6.6, 10.2]; // their middles
export const ROAD = 15; // the asphalt ends
export const RAIL_X = 15.45;
export const FENCE_X = 22;
export const PATH: Span = [22.6, 25.8];
export const WALL_X = 30; // inner face of the sound walls

export const DECK_Y = 6; // the footbridge's floor

export const LENGTH: Span = [-END, END];
const GATES = [-75, -18, 18, 75]; // z, where one gets through fence and guard rail

/** Of something along the whole road that leaves every gate `wide` m of room. */
export function runs(wide: number): Span[] {
  const from = [-END, ...GATES.map((z) => z + wide / 2)];
  const to = [...GATES.map((z) => z - wide / 2), END];
  return from.map((z, i) => [z, to[i]]);
}

export const eachGate = (build: (z: number) => void): void => GATES.forEach((z) => void build(z));

export const CONC = 0xb9bbb6;
export const CONC_D = 0x9c9e99;
export const STEEL = 0x8f969b;
export const STEEL_D = 0x5f666b;
export const YEL = 0xd8b23a;
