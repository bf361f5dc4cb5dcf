// facade.ts: what shops, upper floors and fire escapes share: the measures of a house, and parts on its street front.

import { Color } from 'three';
import type { KitColor } from '../../kit';
import type { Side, Span } from '../blocks';
import { FACADE, type Site } from './site';

export interface Building {
  side: Side;
  z: Span; // from south to north
  w: number; // m along the street
  h: number;
  d: number; // m away from the street
  color: number;
  floors: number; // above the shop
}

export const GROUND = 3.6; // m, the shop's storey
export const STOREY = 3; // m, each of the others

export const TRIM = 0xf3f1ec;
export const BLIND = 0x8d8a82;
const GLASS = 0x2c3640;

/** `out` is m before the facade; behind it, it is negative. */
export const before = (side: Side, out: number): number => side * (FACADE - out);

/** How a sign on a street front is turned: towards the road. */
export const toRoad = (side: Side): number => (-side * Math.PI) / 2;

/** The wall's colour, so much lighter or darker. */
export const shade = ({ color }: Building, k: number): Color => new Color(color).multiplyScalar(k);

/** A straight part. */
export function onFront({ things }: Site, side: Side, out: Span, y: Span, z: Span, color: KitColor): void {
  things.beam([before(side, out[0]), before(side, out[1])], y, z, color);
}

/** Glass whose face is `out` m before the facade. There is nothing behind it. */
export function pane({ glass }: Site, side: Side, out: number, y: Span, z: Span, color = GLASS): void {
  glass.beam([before(side, out), before(side, out - 0.015)], y, z, color);
}
