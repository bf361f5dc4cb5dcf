// ways.ts: whether people can walk through every doorway of a house, or furniture has cut a room in two.

import type { FloorPoint, Rect } from '../../course';
import { Nav } from '../../nav';

const FIELD = 20; // m, half the side of a field that holds every house

/** `solid`: what people walk around. `from` and the doorways lie inside the house. */
export function areJoined(
  { x0, x1, z0, z1 }: Rect,
  solid: readonly Rect[],
  from: FloorPoint,
  doorways: readonly FloorPoint[],
): boolean {
  const isIn = (box: Rect, x: number, z: number, r: number) =>
    x > box.x0 - r && x < box.x1 + r && z > box.z0 - r && z < box.z1 + r;
  const nav = new Nav({
    half: FIELD,
    walk: null,
    hills: null,
    doorSpecs: [],
    inHole: () => false,
    blocked: (x, z, r) => x < x0 || x > x1 || z < z0 || z > z1 || solid.some((box) => isIn(box, x, z, r)),
  });
  return doorways.every(({ x, z }) => nav.joined(from.x, from.z, x, z, 1));
}
