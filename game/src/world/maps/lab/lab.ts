// lab.ts: the lab map: a hall with a pool in it, and a test course around the hall.

import type { GameMap } from '../maps';
import { buildCourse } from './course';
import { digPools } from './pools';
import { buildLabRoom } from './room';

export const lab: GameMap = {
  id: 'lab',
  build(W) {
    // A bright day: grey walls throw light back, and under the common light their shaded sides turn black
    W.bg = 0xc2ced6;
    // The player comes in with the sun behind them, so that whoever stands there has light on the face
    W.light = { hemi: 1.9, ground: 0xa8a6a0, sun: 2.9, sunPos: [9, 14, -9] };
    digPools(W);
    buildLabRoom(W);
    return buildCourse(W);
  },
};
