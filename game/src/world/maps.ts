// maps.ts: the maps that exist, and which of them the page asked for.

import type { Course, Pool } from './course';
import { buildCourse } from './lab/course';
import { buildLabRoom } from './lab/room';
import type { World } from './world';

/** A map writes its boxes and settings into the World under construction and returns its course. */
export interface GameMap {
  id: string;
  build(W: World): Course;
}

const lab: GameMap = {
  id: 'lab',
  build(W) {
    const levels = { lip: 0.04, water: -0.12, floor: -2.35 };
    const basin: Pool = { x0: -8, x1: -2, z0: 7, z1: 12, ...levels };
    const wading: Pool = { x0: 20, x1: 46, z0: -42, z1: -36, ...levels, ramp: { x0: 20, x1: 36 } };
    W.pool = basin;
    W.pool2 = wading;
    W.pools = [basin, wading];
    // A bright day: grey walls throw light back, and under the common light their shaded sides turn black
    W.bg = 0xc2ced6;
    // The player comes in with the sun behind them, so that whoever stands there has light on the face
    W.light = { hemi: 1.9, ground: 0xa8a6a0, sun: 2.9, sunPos: [9, 14, -9] };
    buildLabRoom(W);
    return buildCourse(W);
  },
};

const MAPS = [lab];

/** The map named in the page's address. `custom` is a stored map, played only when the address says so. */
export function mapOfPage(custom: GameMap | null): GameMap {
  const id = typeof location === 'undefined' ? null : new URLSearchParams(location.search).get('map');
  if (id === 'custom' && custom) return custom;
  return MAPS.find((map) => map.id === id) ?? lab;
}
