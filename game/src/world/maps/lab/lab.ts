// lab.ts: the lab map: a hall with a pool in it, and a test course around the hall.

import type { GameMap } from '../maps';
import { buildCourse } from './course';
import { digPools } from './pools';
import { buildLabRoom } from './room';

export const lab: GameMap = {
  id: 'lab',
  build(W) {
    digPools(W);
    buildLabRoom(W);
    return buildCourse(W);
  },
};
