// highway.ts: three lanes each way under a footbridge, between sound walls. Both ends lie in fog, where traffic comes and
// goes.

import { oneOf } from '../../../core/random';
import { withinWalls } from '../../bounds';
import type { CarEntry, Course, HighwaySpec, VehicleKind } from '../../course';
import { emptyCourse } from '../../course';
import { Foliage } from '../../foliage/foliage';
import { Kit } from '../../kit';
import { CAR_COLORS } from '../../street/car-colours';
import { installZoneFog } from '../../street/zone-fog';
import { fixed, SIDES } from '../blocks';
import type { GameMap } from '../maps';
import { buildFootbridge, pillars } from './footbridge';
import { buildGantries } from './gantry';
import { buildMedian, buildRoadside, paintRoad } from './roadside';
import {
  DECK_Y,
  END,
  HW_FULL,
  HW_GONE,
  HW_LANES,
  HW_SPAWN,
  HW_WALK,
  HW_ZONE,
  ROAD,
  type Site,
  WALL_X,
} from './site';

export const highway: GameMap = {
  id: 'highway',
  build(W) {
    installZoneFog(HW_ZONE, HW_FULL, HW_ZONE + 4, HW_WALK + 2); // before anything is compiled
    W.half = 200;
    W.bounds = [withinWalls([-WALL_X, WALL_X], [-W.half, W.half])];
    W.far = 320; // from one end to where the other is gone
    W.mirroredFrom = [-HW_LANES[1], -48]; // neither lines nor the footbridge would run across each windscreen
    W.bg = 0xb3bdc6;
    W.fogNear = 90;
    W.fogFar = 420;
    W.floorColor = 0x6d7458;
    W.floorRect = { x0: -38, x1: 38, z0: -END, z1: END };
    W.groundFx = { road: ROAD, walk0: 99, walk1: 99, walkY: 0, lanes: [1.2, 3.6, 12] }; // without a pavement
    const site: Site = { W, things: new Kit() };
    paintRoad(site);
    buildMedian(site);
    buildRoadside(site);
    buildFootbridge(site);
    buildGantries(site);
    const trees = plant();
    W.deco.add(site.things.meshChunks({ size: 48, roughness: 0.85 }), fixed(trees.build()));
    return courseOf(trees);
  },
};

/** Only their crowns show over the walls. */
function plant(): Foliage {
  const trees = new Foliage(1 + Math.floor(1e6 * Math.random()));
  for (const side of SIDES) {
    for (let z = -130; z <= 130; z += 16 + 6 * Math.random()) {
      const x = side * (WALL_X + 3 + 3 * Math.random());
      trees.tree(x, z, { y0: 0, h: 4.5 + 2 * Math.random(), crown: 3.2 + Math.random() });
    }
  }
  return trees;
}

// ---- the vehicles, which wait behind the eastern wall until they join the traffic

const KINDS: readonly [kind: VehicleKind, number: number][] = [
  ['sedan', 8],
  ['ev', 6],
  ['bus', 1],
  ['moto', 3],
];

function cars(): CarEntry[] {
  const kinds = KINDS.flatMap(([kind, number]) => Array<VehicleKind>(number).fill(kind));
  return kinds.map((kind, i) => {
    const [x, z] = [48 + 14 * (i % 3), -80 + 16 * Math.floor(i / 3)];
    return { kind, x, z, heading: 0, color: oneOf(CAR_COLORS), fixed: true };
  });
}

function courseOf(trees: Foliage): Course {
  const pool = cars();
  const [x, z, yaw] = [3, -0.5, Math.PI];
  const spec: HighwaySpec = {
    pool: pool.map((car, index) => ({ index, home: [car.x, car.z] })),
    lanes: [...HW_LANES],
    pillars,
    ...{ spawnZ: HW_SPAWN, goneZ: HW_GONE, zone: HW_ZONE, full: HW_FULL, walk: HW_WALK },
  };
  return {
    ...emptyCourse(),
    cars: pool,
    scenario: { kind: 'highway' },
    highway: spec,
    spawn: { x, y: DECK_Y, z, yaw },
    walk: { x0: 0.5 - WALL_X, x1: WALL_X - 0.5, z0: -HW_WALK, z1: HW_WALK },
    places: [['bridge', x, DECK_Y, z, yaw, 'carpark']],
    animate: (dt) => trees.tick(dt),
  };
}
