// backrooms.ts: yellow rooms without an end: humming lamps, a worn carpet, and no way out but down.
// It repeats every 64 m. Nearly two periods are built; the rest lies in the fog, and the player never gets there.

import type { Mesh } from 'three';
import { type Course, emptyCourse, type Rect } from '../../course';
import { Kit } from '../../kit';
import type { World } from '../../world';
import { fixed } from '../blocks';
import type { GameMap } from '../maps';
import { buildCeilings } from './ceilings';
import { finishes, layFinishes } from './finish';
import { builtCells, builtZones, HALF, ZONE } from './hash';
import { hangPanels, hangSigns, stainCeiling } from './panels';
import { brHole, enclose, holesOfPeriod, pitAt, shafts, tearCarpet } from './pits';
import { placeThings, spawnPoint } from './placing';
import { CARPET, stackStoreys } from './storeys';
import { buildWalls } from './walls';
import { OPEN, ZDOWN, zoneNumber } from './zones';

/**
 * Far below anything built here, so that the pool's water and floor are never met.
 */
const NOWHERE = -1e6; // m

export const backrooms: GameMap = { id: 'backrooms', build };

/**
 * The order matters: `setUp` gives the world its size, colours and holes before anything is built
 * in it, and the shafts need the voids that `stackStoreys` returns.
 */
function build(W: World): Course {
  setUp(W);
  const blocks = buildWalls(W);
  buildCeilings(W);
  for (const hole of builtHoles()) enclose(W, hole);
  const { car, items, corpses } = placeThings(W);
  const panels = hangPanels(W);
  const storeys = stackStoreys(W);
  const holes = fixed(shafts(storeys.voids));
  W.deco.add(holes);
  const { kit, signs } = smallThings(W);
  // Comes after `smallThings`, because stains, torn carpet and signs all go into the kit first.
  // Chunks of one zone let the small things be culled piece by piece, together with the storeys.
  const small = kit.meshChunks({ size: ZONE, shadow: false, roughness: 0.85, metalness: 0.05 });
  W.deco.add(small);
  return {
    ...emptyCourse(),
    plan: [],
    cars: [car],
    spawn: spawnPoint(),
    walk: { x0: -58, x1: 58, z0: -58, z1: 58 },
    backrooms: {
      blocks,
      corpses,
      items,
      cull: [...storeys.cull, ...(small.children as typeof storeys.cull)],
      late: [...storeys.cull, holes, signs],
      ...panels,
    },
  };
}

function setUp(W: World): void {
  W.half = HALF + 2;
  W.bg = 0xc9b36a;
  W.floorColor = CARPET;
  W.floorRect = { x0: -HALF, x1: HALF, z0: -HALF, z1: HALF };
  W.light = { hemi: 2, sun: 0, sunPos: [0, 20, 0], sky: 0xfff1c2, ground: 0xe6d9a0, shadows: false };
  W.fogNear = 6;
  // Nothing shows beyond 26 m, which hides where the built part ends.
  W.fogFar = 26;
  W.inHole = brHole;
  // No height is below this, so a fall through a hole never ends in water.
  W.waterY = () => Number.NEGATIVE_INFINITY;
  W.pool.water = W.pool.floor = NOWHERE;
  W.holes = holesOfPeriod();
  W.finish = { map: finishes(), patch: layFinishes };
}

/**
 * Yields the holes in world coordinates, for each built copy: first the pits of cells, then the
 * openings of the zone that is open downwards. With zones of 16 m and an opening from 4 to 12,
 * zone (0, 3) gives x 4..12 and z 52..60.
 */
function* builtHoles(): Generator<Rect> {
  for (const [wi, wj] of builtCells()) {
    const pit = pitAt(wi, wj);
    if (pit) yield pit;
  }
  for (const [zx, zz] of builtZones()) {
    if (zoneNumber(zx, zz) !== ZDOWN) continue;
    const [x, z] = [ZONE * zx, ZONE * zz];
    yield { x0: x + OPEN[0], x1: x + OPEN[1], z0: z + OPEN[0], z1: z + OPEN[1] };
  }
}

/**
 * The caller must make its meshes from the kit only after this returns, as `hangSigns` still adds
 * to it.
 */
function smallThings(W: World): { kit: Kit; signs: Mesh } {
  const kit = new Kit();
  for (const [wi, wj] of builtCells()) {
    stainCeiling(kit, wi, wj);
    tearCarpet(kit, wi, wj);
  }
  return { kit, signs: hangSigns(W, kit) };
}
