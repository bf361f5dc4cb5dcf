// leaf.ts: which leaf a door gets.

import type { DoorSpec } from '../../world/course';
import { classLeaf } from './classroom';
import { cockpitLeaf } from './cockpit';
import { glassLeaf } from './glass-door';
import { plyLeaf } from './plywood';
import type { GlassRect, LeafShape } from './shape';
import { steelLeaf } from './steel';
import { woodLeaf } from './wood';

/** `glass`: what classroom and glass doors leave open, on the edges of cells. A kind that nobody knows is a wooden door. */
export function buildLeaf(
  { kind, style, w, h, color }: Pick<DoorSpec, 'kind' | 'style' | 'w' | 'h' | 'color'>,
  t: number,
  glass: GlassRect | null,
): LeafShape {
  if (kind === 'steel') return style === 'cockpit' ? cockpitLeaf(w, h, t, color) : steelLeaf(w, h, t, color);
  if (glass && kind === 'glass') return glassLeaf(w, h, t, glass, color);
  if (glass && kind === 'class') return classLeaf(w, h, t, glass, color);
  return style === 'ply' ? plyLeaf(w, h, t, color) : woodLeaf(w, h, t, color);
}
