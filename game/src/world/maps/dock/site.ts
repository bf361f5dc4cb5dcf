// site.ts: what the builders of the harbour build into, and the measures that they share. +x points out to sea, north is +z.

import type { Kit, KitColor } from '../../kit';
import type { World } from '../../world';
import { about, block, type Span } from '../blocks';

export interface Site {
  W: World;
  things: Kit; // all that only stands there
  lamps: Kit; // what glows
  ceilings: Kit; // casts no shadow, or the rooms below would be dark
}

export const SEA_X = 100; // m, where the sea that one can reach ends
export const SHORE = 8; // m, x of the quay's edge
export const LIP = 0.12; // m, height of the quay and of the pier
export const WATER = -1.6;
export const BED = -9; // m, bottom of the harbour and of the open sea
export const FOOTING = -9.3; // m, down to which everything stands in it
export const EDGE = 40.3; // m, |z| of the sea walls' outer faces
export const PIER = { x1: 52, z: [14, 20] } as const;
export const BEACH: Span = [PIER.z[1], EDGE];

export const YELLOW = 0xd8b23a;
export const DARK = 0x3b3e42;
export const METAL = 0x6f7880;
export const WHITE = 0xe3e5e6;

/** A line painted on the ground. */
export function line({ things }: Site, x: Span, z: Span, color = WHITE): void {
  things.beam(x, [0, 0.012], z, color);
}

/** Along the axis on which it is longer. `at` is the height on which it stands. */
function railing({ things }: Site, x: Span, z: Span, at: number, color: KitColor = YELLOW): void {
  const HIGH = 1.1; // m
  const BAR = 0.045;
  const alongX = Math.abs(x[1] - x[0]) > Math.abs(z[1] - z[0]);
  const [from, to] = alongX ? x : z;
  const across = alongX ? z[0] : x[0];
  const bar = (along: Span, y: Span, thick: number): void => {
    const side = about(across, thick);
    things.beam(alongX ? along : side, y, alongX ? side : along, color);
  };
  for (const y of [HIGH, HIGH / 2]) bar([from, to], about(at + y - BAR / 2, BAR), BAR);
  bar([from, to], [at, at + 0.1], 0.02);
  const gaps = Math.max(1, Math.round(Math.abs(to - from) / 1.4));
  for (let i = 0; i <= gaps; i++) bar(about(from + ((to - from) * i) / gaps, 0.05), [at, at + HIGH], 0.05);
}

/** A railing that nobody gets through. */
export function fence(site: Site, x: Span, z: Span, at: number): void {
  railing(site, x, z, at);
  const thick = ([a, b]: Span): Span => (a === b ? about(a, 0.06) : [a, b]);
  block(site.W, thick(x), [at, at + 1.1], thick(z), 0, { hidden: true });
}

/** Puts up a copy of what was built around the origin, turned by `heading`: what faced +z faces (sin, 0, cos). */
export function stamp(k: Kit, pattern: Kit, x: number, y: number, z: number, heading: number): void {
  for (const { g, rgb } of pattern.parts) k.add(g.clone(), rgb, x, y, z, 0, heading);
}
