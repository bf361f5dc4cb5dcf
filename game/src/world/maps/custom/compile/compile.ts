// compile.ts: makes a map's record out of a model whose objects say by their names what they are.

import type { Object3D } from 'three';
import type { GLTF } from 'three/addons/loaders/GLTFLoader.js';
import { type Fields, fieldsOf } from '../../../../core/fields';
import { HIDDEN, LIMITS } from '../format';
import { type Role, registryOf } from '../names';
import { boxLimit, halfOf, MARGIN } from '../sanitize';
import { trianglesIn, worldBox } from '../triangles';
import { collision } from './collision';
import { doors } from './doors';
import { isByDoor, leavesOf } from './leaves';
import { movables } from './movables';
import { panes } from './panes';
import { cars, npcs, spawn } from './places';
import { type Unit, unitsOf } from './units';
import { water } from './water';
import { windows } from './windows';

export interface Compiled {
  compiled: Fields; // not yet sanitized
  report: string[]; // what had to be bent
  nodes: { name: string; role: string; tris: number }[]; // for a map editor
}

/** Markers and proxies: what the game builds in their place is drawn instead. */
const UNSEEN: ReadonlySet<string> = new Set<Role>([
  ...(['col', 'water', 'door', 'hinge', 'doorglass'] as const),
  ...(['pane', 'window', 'spawn', 'npc', 'car'] as const),
]);
const AROUND = 4; // m from the outermost thing to the edge of the field
const EMPTY = 20; // m, half the side of a field without anything

/** The root already stands where the map puts it. `objects` and `settings` are those of the map's record. */
export function compileBlender(
  root: Object3D,
  parser: GLTF['parser'],
  objects?: unknown,
  settings?: unknown,
): Compiled {
  root.updateWorldMatrix(true, true);
  const units = unitsOf(root, parser, registryOf(objects));
  const of = (role: Role) => units.filter((unit) => unit.role === role);
  const set = fieldsOf(settings);
  const half = set.half ?? Math.ceil(extent(units));
  const reach = halfOf(half) + MARGIN;
  const report: string[] = [];

  const leaves = leavesOf(of('door'));
  const byDoor = leaves.length > 0 ? (x: number, z: number) => isByDoor(leaves, x, z) : undefined;
  const limit = set.maxBoxes === undefined ? LIMITS.boxesMax : boxLimit(set.maxBoxes);
  const most = limit - of('window').length;
  const solid = collision(units, set.colRes, most, { reach, isByDoor: byDoor }, report);
  const pools = water(of('water'), report);
  const turning = doors(leaves, units, report);
  const glass = windows(of('window'), report);
  const boxes = [...solid, ...glass.boxes];
  const compiled = {
    spawn: { x: 0, y: 0, z: 0, yaw: 0 },
    maxBoxes: Math.max(LIMITS.boxes, boxes.length), // all that it needs
    ...set,
    half,
    boxes: boxes.flatMap((box) => [...box, 0xffffff, HIDDEN]),
    water: pools,
    doors: turning,
    panes: panes(of('pane')),
    windows: glass.windows,
    movables: movables(of('move')),
    npcs: npcs(of('npc')),
    cars: cars(of('car')),
    hide: [...new Set(units.filter(({ role }) => UNSEEN.has(role)).map(({ name }) => name))],
  };
  const start = spawn(of('spawn'));
  return {
    compiled: start ? { ...compiled, spawn: start } : compiled,
    report,
    nodes: units.map(({ name, role, meshes }) => ({ name, role, tris: trianglesIn(meshes) })),
  };
}

function extent(units: readonly Unit[]): number {
  const { min, max } = worldBox(units.flatMap(({ meshes }) => meshes));
  if (min.x > max.x) return EMPTY;
  return AROUND + Math.max(Math.abs(min.x), Math.abs(max.x), Math.abs(min.z), Math.abs(max.z));
}
