// rooms.ts: which objects are rooms with people in them, and no solid blocks.

import { FrontSide } from 'three';
import { type Box, boundsOf, isCuboid } from '../bake';
import { isInsideOut } from '../baking/columns';
import { frameBox } from '../triangles';
import type { Unit } from './units';

const SIZE = { wide: 1, high: 1.8 }; // m: somebody can stand in it
const CHEST = 1; // m

export interface Shape extends Pick<Unit, 'meshes'> {
  corners: Float32Array;
}

/**
 * Many authors draw a room as one box or shape whose faces look inwards, and some a sky around it all. Its faces show from
 * inside alone, or somebody starts in there; and once one is drawn like that, so are the others. Nobody starts in a block.
 */
export function roomsAmong<S extends Shape>(shapes: readonly S[], units: readonly Unit[]): ReadonlySet<S> {
  const starts = units.filter(({ role }) => STARTS.has(role)).map(({ object }) => frameBox(object, []).pos);
  const wide = shapes
    .map((shape) => ({ shape, bounds: boundsOf(shape.corners) }))
    .filter(({ bounds: [x0, y0, z0, x1, y1, z1] }) => {
      return Math.min(x1 - x0, z1 - z0) >= SIZE.wide && y1 - y0 >= SIZE.high;
    });
  const isEntered = ([x0, y0, z0, x1, y1, z1]: Box) =>
    starts.some(({ x, y, z }) => {
      const chest = Math.max(0, y) + CHEST;
      return x > x0 && x < x1 && z > z0 && z < z1 && chest > y0 && chest < y1;
    });
  const inward = wide.filter(({ shape, bounds }) => isInsideOut(shape.corners, bounds));
  const all = inward.some(({ bounds }) => isEntered(bounds));
  const rooms = inward.filter(({ shape }) => all || shape.meshes.every(showsFromInside));
  const boxes = wide.filter(({ shape, bounds }) => isEntered(bounds) && isCuboid(shape.corners, bounds));
  return new Set([...rooms, ...boxes].map(({ shape }) => shape));
}

const STARTS: ReadonlySet<string> = new Set(['spawn', 'npc', 'car']);

const showsFromInside = ({ material }: Shape['meshes'][number]): boolean =>
  [material].flat().every(({ side }) => side === FrontSide);
