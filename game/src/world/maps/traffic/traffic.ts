// traffic.ts: a stretch of a long city street, where the police stop a car. Its ends lie in fog. Traffic keeps to the right:
// northbound, towards +z, in the west.

import { Mesh, PointLight } from 'three';
import { oneOf, shuffled } from '../../../core/random';
import { type CarEntry, type Course, emptyCourse, type StopSpec, type VehicleKind } from '../../course';
import { Foliage } from '../../foliage/foliage';
import { Kit } from '../../kit';
import { CAR_COLORS } from '../../street/car-colours';
import { SignAtlas } from '../../street/sign-atlas';
import { installZoneFog } from '../../street/zone-fog';
import { WALK_Z, ZONE, ZONE_ESC, ZONE_FULL } from '../../street/zones';
import { about, block, fixed, SIDES } from '../blocks';
import type { GameMap } from '../maps';
import { buildRows } from './buildings';
import { buildFurniture } from './furniture';
import { windowGlass } from './glass';
import { buildPosts } from './posts';
import { buildRoad } from './road';
import { END, FACADE, ROOF, type Site, WALK } from './site';

export const traffic: GameMap = {
  id: 'traffic',
  build(W) {
    installZoneFog(ZONE, ZONE_FULL, ZONE + 2, ZONE_ESC + 6); // before anything is compiled
    W.half = 96;
    const [back, end] = [FACADE + ROOF, 87.7]; // on the roofs, not behind them
    W.bounds = [{ x0: -back, x1: back, z0: -end, z1: end }];
    W.mirroredFrom = [1.75, 0]; // over the lines in the middle of the road they would run across each windscreen
    W.bg = 0xb3bdc6;
    W.fogNear = 60;
    W.fogFar = 200;
    W.floorColor = 0x45484b;
    W.floorRect = { x0: -60, x1: 60, z0: -END, z1: END };
    W.groundFx = { road: 10.6, walk0: 10.85, walk1: 13.75, walkY: WALK };
    const plants = new Foliage(1 + Math.floor(1e6 * Math.random()));
    const site: Site = { W, things: new Kit(), glass: new Kit(), signs: new SignAtlas(), plants };
    buildRoad(site);
    buildRows(site);
    buildFurniture(site);
    buildPosts(site);
    for (const side of SIDES) block(W, [-14, 14], [0, 6], about(88.5 * side, 1), 0, { hidden: true });
    show(site);
    const lamps = [new PointLight(0, 0), new PointLight(0, 0)]; // dark, of the two patrol cars
    W.scene.add(...lamps);
    return courseOf(plants, lamps);
  },
};

function show({ W, things, glass, signs, plants }: Site): void {
  W.deco.add(things.meshChunks({ roughness: 0.82, metalness: 0 }));
  W.deco.add(fixed(new Mesh(glass.geometry(), windowGlass())), fixed(plants.build()));
  // What is transparent comes after the first picture, as long as the scene itself holds it
  W.scene.add(fixed(signs.build()));
}

// ---- cars

type Spot = readonly [x: number, z: number, heading: number];

const POLICE = 0xf2f2f0;
const PATROL: Spot = [-8.75, -9.5, 0];

/** Along both kerbs. Whoever is stopped stands in the first one. */
const SPOTS: readonly Spot[] = [
  [-8.85, 0, 0.03],
  [-8.85, 8.9, -0.02],
  [8.8, 22, Math.PI],
  [8.85, -24, Math.PI + 0.02],
  [8.8, 4.6, Math.PI - 0.02],
  [-8.85, 19.6, 0.01],
];

/** Behind the eastern houses, out of sight. */
const GARAGE = {
  backup: [44, 0],
  passing: [
    [44, 14],
    [44, -14],
  ],
} as const;

function cars(): CarEntry[] {
  const either = () => oneOf<VehicleKind>(['ev', 'sedan']);
  const kinds = shuffled<VehicleKind>(['sedan', 'ev', 'sedan', either(), 'sedan', 'ev']);
  const car = (kind: VehicleKind, [x, z, heading]: Spot, color = oneOf(CAR_COLORS)): CarEntry => {
    return { kind, x, z, heading, color, fixed: true };
  };
  const [stopped, ...parked] = SPOTS.map((spot, i) => car(kinds[i], spot));
  return [
    car('sedan', PATROL, POLICE),
    stopped,
    car('sedan', [...GARAGE.backup, 0], POLICE),
    ...parked,
    ...GARAGE.passing.map((place) => car(either(), [...place, 0])),
  ];
}

/** Numbers are places in the list of cars. */
const SCENARIO: StopSpec = {
  kind: 'traffic',
  police: 0,
  backup: 2,
  civ: [1, 3, 4, 5, 6, 7],
  spots: SPOTS.map(([...spot]) => spot),
  garage: [...GARAGE.backup],
  backupIn: [-5.25, -(ZONE_FULL + 8)],
  traffic: [8, 9],
  trafficGarage: GARAGE.passing.map(([...place]) => place),
};

function courseOf(plants: Foliage, lamps: PointLight[]): Course {
  const [x, z, yaw] = [PATROL[0], PATROL[1] - 3, Math.PI];
  return {
    ...emptyCourse(),
    cars: cars(),
    spawn: { x, y: 0, z, yaw },
    walk: { x0: -18.4, x1: 18.4, z0: -WALK_Z, z1: WALK_Z },
    places: [['car', x, 0, z, yaw, 'carpark']],
    scenario: { ...SCENARIO, lamps },
    animate: (dt) => plants.tick(dt),
  };
}
