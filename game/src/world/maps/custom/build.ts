// build.ts: puts a prepared custom map into the world, by the same ways as the built-in maps.

import { Vector3 } from 'three';
import { type ContainerSpec, type Course, emptyCourse, type PaneLook, type Point } from '../../course';
import { Hills } from '../../hills';
import type { World } from '../../world';
import { letFall } from './falling';
import {
  BOX_NUMBERS,
  CONTAINER,
  type CompiledMap,
  HIDDEN,
  type Look,
  type Movable,
  NO_SHADOW,
} from './format';
import { addVisual, type ModelLook } from './look';
import { poolsOf } from './pools';
import type { PreparedMap } from './prepare';

const SUN = Math.hypot(9, 16, 6); // m: the usual sun stands so far away, and shadows reach no farther
const NO_FLOOR = { x0: 0, x1: 0.001, z0: 0, z1: 0.001 };

/**
 * The order matters: the hills are made from the boxes that stand by then, the panels need the
 * pictures that `addVisual` returns, and the course needs its bodies.
 */
export function buildCustom(W: World, { compiled: map, gltf }: PreparedMap): Course {
  setUp(W, map);
  addPools(W, map);
  addBoxes(W, map);
  if (map.boundary) addBoundary(W);
  W.hills = Hills.under(cornersOf(W), W.half);
  const look: ModelLook = gltf ? addVisual(W, gltf, map) : { pictures: new Map(), bodies: new Map() };
  addPanels(W, map, look.pictures);
  return courseOf(W, map, look.bodies);
}

function setUp(W: World, { half, sky, floor, floorColor, fog, light }: CompiledMap): void {
  W.half = half;
  // The diagonal is 2.83 times `half`, so 3 covers it: with `half` 50 that is 141 m of 150.
  W.far = Math.max(W.far, 3 * half); // from corner to corner
  W.bg = sky;
  W.floorColor = floorColor;
  // Only the distance changes. The direction, and with it the slant of the shadows, stays the
  // author's.
  const sun = new Vector3(...light.sunPos).setLength(SUN);
  W.light = { ...light, sunPos: [sun.x, sun.y, sun.z] };
  if (fog) [W.fogNear, W.fogFar] = fog;
  if (!floor) W.floorRect = NO_FLOOR;
}

// ---- what stops people

function addPools(W: World, map: CompiledMap): void {
  const { pools, basins } = poolsOf(map);
  if (!pools.length) return;
  W.pools = pools;
  W.pool = pools[0];
  W.waterLook = { color: map.water.color, opacity: map.water.opacity };
  for (const basin of basins) addBox(W, basin, 0, { hidden: true });
}

function addBoxes(W: World, { boxes, windows }: CompiledMap): void {
  // As corners in the order of the boxes' own numbers, so that `isSame` can compare them one by
  // one.
  const panes = windows.map(({ cx, cy, cz, sx, sy, sz }) => [
    ...[cx - sx / 2, cy - sy / 2, cz - sz / 2],
    ...[cx + sx / 2, cy + sy / 2, cz + sz / 2],
  ]);
  for (let k = 0; k < boxes.length; k += BOX_NUMBERS) {
    const corners = boxes.slice(k, k + 6);
    const [color, bits] = boxes.slice(k + 6, k + BOX_NUMBERS);
    const hidden = (bits & HIDDEN) > 0;
    // A box that is drawn is never taken for a window's, even if it has the same corners.
    const glass = hidden && panes.some((pane) => isSame(pane, corners));
    addBox(W, corners, color, { hidden, glass, shadow: !(bits & NO_SHADOW) });
  }
}

const NEARLY = 0.02; // m

/** The file doesn't say which boxes stand behind windows: people see through those. */
const isSame = (a: readonly number[], b: readonly number[]): boolean =>
  a.every((v, i) => Math.abs(v - b[i]) < NEARLY);

function addBox(
  W: World,
  [x0, y0, z0, x1, y1, z1]: readonly number[],
  color: number,
  options: Parameters<World['_box']>[7],
): void {
  W._box((x0 + x1) / 2, (y0 + y1) / 2, (z0 + z1) / 2, x1 - x0, y1 - y0, z1 - z0, color, options);
}

/** Nothing leaves the field. */
function addBoundary(W: World): void {
  // The walls are 1 m thick, so their inner faces lie exactly at `half`: for 30 the middle is at
  // 30.5. A length of 62 then reaches the outer faces of the neighbours at 31 and leaves no gap in
  // the corners.
  const at = W.half + 0.5;
  const long = 2 * W.half + 2;
  const unseen = { hidden: true, bare: true };
  for (const side of [-at, at]) {
    W._box(side, 10, 0, 1, 40, long, 0, unseen);
    W._box(0, 10, side, long, 40, 1, 0, unseen);
  }
}

/**
 * Six numbers for each box, the lower corner first. This is a copy: boxes added later aren't in
 * it.
 */
function cornersOf({ _boxList }: World): Float32Array {
  const corners = new Float32Array(6 * _boxList.length);
  _boxList.forEach(({ min, max }, i) => {
    corners.set(min, 6 * i);
    corners.set(max, 6 * i + 3);
  });
  return corners;
}

// ---- doors, panes and windows

function addPanels(W: World, { doors, panes, windows }: CompiledMap, pictures: ModelLook['pictures']): void {
  const looks = new Map<string, PaneLook>(); // equal ones are drawn at once
  // Equal looks must give the same object and not just an equal one, so the first one made is kept
  // under its JSON text.
  const lookOf = (look: Look | null): PaneLook | undefined => {
    if (!look) return undefined;
    const key = JSON.stringify(look);
    const known = looks.get(key) ?? {
      color: look.color,
      opacity: look.opacity,
      map: look.tex === null ? null : pictures.get(look.tex),
    };
    looks.set(key, known);
    return known;
  };
  for (const { glass, ...door } of doors) W.doorSpecs.push({ ...door, glass: glass ?? undefined });
  for (const { look, hold, ...pane } of panes) {
    W.doorSpecs.push({ kind: 'pane', ...pane, hold: hold || 'lrbt', look: lookOf(look) });
  }
  for (const { look, ...window } of windows) W.windowSpecs.push({ ...window, look: lookOf(look) });
}

// ---- what moves

function courseOf(W: World, map: CompiledMap, looks: ModelLook['bodies']): Course {
  const { npcs, cars, movables, half } = map;
  // Taken once for the spawn and all persons, after the pools, boxes and boundary have been added.
  const corners = cornersOf(W);
  const spawn = { ...map.spawn, y: freeFrom(corners, map.spawn) };
  W.mirroredFrom = [spawn.x, spawn.z, spawn.y];
  return {
    ...emptyCourse(),
    plan: npcs.map((person) => ({ ...person, y: freeFrom(corners, person) })),
    cars,
    containers: movables.length ? movables.map((body, i) => containerOf(body, i, looks.get(body))) : null,
    animate: movables.length ? letFall() : undefined,
    spawn,
    walk: { x0: -half, x1: half, z0: -half, z1: half },
  };
}

const ROOM = 1; // m: less, and nobody fits in between

/** The lowest height from a point up that isn't inside something: whoever starts in a hill would never get out. */
function freeFrom(corners: Float32Array, { x, y, z }: Point): number {
  const over: number[] = [];
  for (let k = 0; k < corners.length; k += 6) {
    // Only boxes above or below the point in plan matter; one whose edge it touches counts too.
    if (x < corners[k] || x > corners[k + 3] || z < corners[k + 2] || z > corners[k + 5]) continue;
    over.push(k);
  }
  // From the lowest bottom up, because each step may raise the height that the next box is
  // compared with. From 0, a floor up to 0.1 lifts it to 0.1, and only then is a box that begins
  // at 1.05 too close.
  over.sort((a, b) => corners[a + 1] - corners[b + 1]);
  // A box that begins less than `ROOM` above the free height lifts it to its top; one that ends
  // below changes nothing, thanks to the `max`. From 0 under a hill from -1 to 3 the result is 3.
  return over.reduce((free, k) => (corners[k + 1] < free + ROOM ? Math.max(free, corners[k + 4]) : free), y);
}

function containerOf(body: Movable, i: number, meshes: ContainerSpec['meshes']): ContainerSpec {
  const { shape, x, y, z, yaw, color, dent, sound, mass, L, W, H } = body;
  const common = { x, y, z, yaw, color, dent, sound };
  if (shape === 'container20' || shape === 'container40') {
    const tare = CONTAINER[shape][3];
    // The author's mass includes the container itself. One given lighter than its tare is just
    // empty.
    return { ...common, kind: shape === 'container20' ? 'c20' : 'c40', cargo: Math.max(0, mass - tare) };
  }
  const crate = { ...common, cargo: 0, D: { L, W, H, tare: mass } };
  // The index gives each body with meshes a kind of its own, so that two different ones don't
  // share a name.
  return shape === 'mesh' && meshes ? { ...crate, kind: `mesh${i}`, meshes } : { ...crate, kind: 'crate' };
}
