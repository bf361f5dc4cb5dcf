// site.ts: what the builders of the street build into, and the measures that they share. The street runs along z, north is
// +z; x counts from its middle, and west is negative.

import type { Foliage } from '../../foliage/foliage';
import type { Kit } from '../../kit';
import type { SignAtlas } from '../../street/sign-atlas';
import type { World } from '../../world';

export interface Site {
  W: World;
  things: Kit; // all that only stands there
  glass: Kit; // of windows and doors
  signs: SignAtlas;
  plants: Foliage;
}

export const END = 90; // m, |z| to which the street goes on
export const CROSSING = 30; // m, z of the zebra crossing
export const WALK = 0.14; // m, height of the pavement
export const FACADE = 13.75; // m, |x| of all street fronts
export const ROOF = 12; // m from there to the back of a house, at least

/** Whether something of that size would stand in the way of who crosses the road. */
export const atCrossing = (z: number, room: number): boolean => Math.abs(z - CROSSING) < room;
