// dock.ts: a harbour: a strip of land with a yard of containers, a crane to move them, a pier, and the open sea in the east.

import type { BufferGeometry, Mesh, MeshStandardMaterial } from 'three';
import { after, patched } from '../../../core/shader-steps';
import { withinWalls } from '../../bounds';
import { emptyCourse, type PlanEntry, type Pool } from '../../course';
import { Kit } from '../../kit';
import { fixed } from '../blocks';
import type { GameMap } from '../maps';
import { buildGuardHouse } from './guard-house';
import { buildPortal, CRANE } from './portal';
import { buildQuay, LADDERS } from './quay';
import { buildSeaFloor, RAMP } from './sea-floor';
import { BEACH, BED, EDGE, LIP, SEA_X, SHORE, type Site, WATER } from './site';
import { buildWarehouse } from './warehouse';
import { buildYard } from './yard';

const TO_SEA = -Math.PI / 2; // yaw

export const dock: GameMap = {
  id: 'dock',
  build(W) {
    W.half = SEA_X + 1;
    const end = EDGE - 0.3; // m, |z| of the sea walls' inner faces
    W.bounds = [withinWalls([-36, SEA_X], [-end, end])];
    W.bg = 0xa9bfcc;
    W.floorColor = 0x8b8e90;
    // Not as far as the sea, which has no floor at this height: its edge out there would be a dashed line
    W.floorRect = { x0: -36.3, x1: SHORE, z0: -EDGE, z1: EDGE };
    W.fogNear = 60;
    W.fogFar = 195;
    W.pool = sea();
    W.pools = [W.pool];
    const far = 520; // m, long after the fog has hidden it
    W.seaExt = [
      [SEA_X, far, -far, far],
      [-far, SEA_X, EDGE, far],
      [-far, SEA_X, -far, -EDGE],
      [-far, -36.3, -EDGE, EDGE],
    ];

    const site: Site = { W, things: new Kit(), lamps: new Kit(), ceilings: new Kit() };
    buildSeaFloor(site);
    buildQuay(site);
    buildPortal(site);
    const { cooler, boxReset, sharks } = buildGuardHouse(site);
    const cars = buildWarehouse(site);
    const containers = buildYard(site);
    W.deco.add(site.things.meshChunks({ roughness: 0.7 }));
    W.deco.add(fixed(litFromBelow(site.ceilings.mesh({ shadow: false, roughness: 0.7 }))));
    const lamps = fixed(glowing(site.lamps));
    W.deco.add(lamps);

    return {
      ...emptyCourse(),
      cars,
      cooler,
      boxReset,
      containers,
      crane: { ...CRANE },
      shark: {
        btn: sharks,
        area: { x0: SHORE, x1: SEA_X, z0: -40, z1: 40 },
        dump: { x: SEA_X - 2, y: BED, z: -39 },
      },
      bombSite: { x: -35.1, z: 29.2, r: 0.75 },
      spawn: { x: -3, y: 0, z: -16, yaw: TO_SEA },
      walk: { x0: -35.5, x1: 7.2, z0: -39.5, z1: 39.5 },
      places: [
        ['quay', 6, 0, 2, TO_SEA, 'dock'],
        ['yard', -10, 0, -20, Math.PI, 'boxes'],
        ['beach', 4, 0, 30, TO_SEA, 'beach'],
        ['cranedeck', -0.8, CRANE.deckY, -10.4, TO_SEA, 'crane'],
      ],
      plan: PEOPLE,
      glowing: [lamps.material],
    };
  },
};

function sea(): Pool {
  return {
    x0: SHORE,
    x1: SEA_X,
    z0: -EDGE,
    z1: EDGE,
    lip: LIP,
    water: WATER,
    floor: BED,
    ramp: { x0: RAMP[0], x1: RAMP[1], z0: BEACH[0], z1: BEACH[1] },
    ladders: [...LADDERS],
  };
}

/** Each in its own colour. */
function glowing(lamps: Kit): Mesh<BufferGeometry, MeshStandardMaterial> {
  const mesh = lamps.mesh({ shadow: false, emissive: 0xfff3d8, emissiveIntensity: 1.2 });
  patched(mesh.material, 'coloured-lamps', (shader) => {
    const own = 'totalEmissiveRadiance *= vColor.rgb;';
    shader.fragmentShader = after(shader.fragmentShader, 'emissivemap_fragment', own);
  });
  return mesh;
}

/** No lamp shines up, and floors throw no light back: a ceiling gets as much as a wall in the shade, or it would be black. */
function litFromBelow(ceiling: Mesh<BufferGeometry>): Mesh {
  const { normal } = ceiling.geometry.attributes;
  for (let i = 0; i < normal.count; i++) if (normal.getY(i) < 0) normal.setXYZ(i, -1, 0, 0);
  return ceiling;
}

const PEOPLE: PlanEntry[] = [
  { x: -15, z: -12, heading: 0, mode: 'walk' },
  { x: -14, z: 0, heading: 1.5, mode: 'walk' },
  { x: 2, z: -22, heading: 3, mode: 'walk' },
  { x: 5.5, z: 8, heading: -Math.PI / 2, mode: 'stand' },
  { x: -15, z: 12, heading: 2, mode: 'walk' },
];
