// yard.ts: a small map with one of everything that a custom map can hold, for trying and testing. +Z is towards
// the player's first look, m.

import {
  BoxGeometry,
  type BufferGeometry,
  Euler,
  ExtrudeGeometry,
  LatheGeometry,
  Path,
  Quaternion,
  Shape,
  Vector2,
} from 'three';
import { mergeGeometries, mergeVertices } from 'three/addons/utils/BufferGeometryUtils.js';
import { type Look, type ModelNode, writeModel } from '../assets/model-file';

/**
 * Ascending, in m: box takes the second number less the first as a size.
 */
type Span = readonly [from: number, to: number];

const CONCRETE: Look = { name: 'concrete', color: 0xa9a59b, roughness: 0.9, metalness: 0 };
const PLASTER: Look = { name: 'plaster', color: 0xd9cdb4, roughness: 0.85, metalness: 0 };
const ROOF: Look = { name: 'roof', color: 0x7a3b2e, roughness: 0.8, metalness: 0 };
const TILES: Look = { name: 'tiles', color: 0x9fc6cf, roughness: 0.35, metalness: 0 };
const WOOD: Look = { name: 'wood', color: 0x9a6b3c, roughness: 0.75, metalness: 0 };
const BRONZE: Look = { name: 'bronze', color: 0x6d5a35, roughness: 0.45, metalness: 0.3 };
const LEAVES: Look = { name: 'leaves', color: 0x3f6b35, roughness: 0.95, metalness: 0 };
const GRASS: Look = { name: 'grass', color: 0x6f8f4a, roughness: 0.95, metalness: 0 };
const WATER: Look = { name: 'water', color: 0x2a7f8f, roughness: 0.1, metalness: 0, opacity: 0.55 };
const GLASS: Look = { name: 'glass', color: 0xcfe3ea, roughness: 0.05, metalness: 0, opacity: 0.25 };

export const YARD = { x: [-26, 18], z: [-16, 14] } as const;
/**
 * Heights count from the ground's top at 0, so the water is 1.65 m deep, from -1.8 up to -0.15.
 */
export const POOL = { x: [5, 11], z: [-4.1, 4], bottom: -1.8, level: -0.15 } as const;
export const HUT = { x: [-14, -8], z: [-8, -3], wall: 0.15, height: 2.6, door: [-11.5, -10.5] } as const;
/** Straight ahead of the player, from the ground at `foot` up to `top`, and on to `end`. */
export const RAMP = { x: [-1.25, 1.25], foot: 8.5, top: 0.5, end: -4.5, height: 2 } as const;
/** Round and gentle: 20 degrees where it is steepest. */
export const HILL = { at: [-15.7, 5.2], radius: 8.5, height: 2 } as const;
/** Part of the ground's mesh, askew: from a point along its direction. */
export const GARDEN_WALL = { at: [4, -12], length: 9, thick: 0.15, height: 1.6, turn: 0.35 } as const;
/**
 * The middles of the crates: a crate reaches 0.5 m below its own, so y = 0.5 stands it on the
 * ground.
 */
export const CRATES = [
  [-2.8, 0.5, 5.6],
  [3, 0.5, 6.2],
] as const;
/** A breakable pane: its middle in plan, half its width and how it is turned. */
export const PANE = { at: [-5.5, -1], reach: 1, turn: 0.5 } as const;
export const PERSON = { at: [-5, 0, 4.5], turn: Math.PI + 0.6 } as const;
export const BUS = { at: [14.5, 0, 4], turn: 0 } as const;

export const yard = (): Promise<Uint8Array> => writeModel(nodes(), 1);

/**
 * Shapes without `at` are built where they stand in the map; those with `at` are built about their
 * own origin. The second statue has size -1 along x, which mirrors it, so that its arm points
 * towards +x and both point away from the ramp.
 */
export function nodes(): ModelNode[] {
  return [
    { name: 'SPAWN', at: [0, 0, 10] },
    { name: 'ground', shape: ground(), look: CONCRETE },
    { name: 'ramp', shape: ramp(), look: CONCRETE },
    { name: 'hill', shape: hill(), look: GRASS, at: [HILL.at[0], 0, HILL.at[1]] },
    ...pool(),
    ...hut(),
    ...pane(),
    { name: 'MOVE_crate', shape: crate(), look: WOOD, at: CRATES[0] },
    { name: 'MOVE_crate.001', shape: crate(), look: WOOD, at: CRATES[1], turn: about(0.5) },
    { name: 'statue', shape: statue(), look: BRONZE, at: [-3.2, 0, 1] },
    { name: 'statue.001', shape: statue(), look: BRONZE, at: [3.2, 0, 1], size: [-1, 1, 1] },
    { name: 'DECO_hedge', shape: box([-25.6, -24.9], [0, 1.2], [-15, -4]), look: LEAVES },
    { name: 'NPC_gardener', at: PERSON.at, turn: about(PERSON.turn) },
    { name: 'CAR_bus', at: BUS.at, turn: about(BUS.turn) },
  ];
}

/**
 * A turn about the vertical axis, radians, as a quaternion in the order x, y, z, w: 0.5 gives
 * about [0, 0.247, 0, 0.969].
 */
const about = (angle: number) => new Quaternion().setFromEuler(new Euler(0, angle, 0)).toArray();

/**
 * BoxGeometry is centred on the origin, hence the shift to the middle of the spans: x from -25.6
 * to -24.9 gives a width of 0.7 around -25.25.
 */
export function box([x0, x1]: Span, [y0, y1]: Span, [z0, z1]: Span): BufferGeometry {
  const shape = new BoxGeometry(x1 - x0, y1 - y0, z1 - z0);
  return shape.translate((x0 + x1) / 2, (y0 + y1) / 2, (z0 + z1) / 2);
}

/** A slab with a hole for the pool, and a thin wall that grows out of it. */
function ground(): BufferGeometry {
  const slab = new Shape(corners(YARD.x, YARD.z));
  slab.holes.push(new Path(corners(POOL.x, POOL.z)));
  const { at, length, thick, height, turn } = GARDEN_WALL;
  // The wall starts at the origin and runs along +x, so it turns about its near end; it must be
  // turned before it is moved to `at`. With 0.35 its far end comes to about x = 12.5, z = -15.1,
  // still on the slab.
  const wall = box([0, length], [0, height], [-thick / 2, thick / 2]).rotateY(turn);
  return joined(lying(slab, 0.3).translate(0, -0.3, 0), wall.translate(at[0], 0, at[1]));
}

const corners = ([x0, x1]: Span, [z0, z1]: Span) => [v(x0, z0), v(x1, z0), v(x1, z1), v(x0, z1)];
/**
 * Outlines are drawn with -z upwards because the quarter turn in `lying` takes y to -z: z = 14 is
 * drawn at -14 and lands at 14 again.
 */
const v = (x: number, z: number) => new Vector2(x, -z);

/** An outline in x and -z with a thickness upwards. */
const lying = (outline: Shape, depth: number): BufferGeometry =>
  new ExtrudeGeometry(outline, { depth, bevelEnabled: false }).rotateX(-Math.PI / 2);

/**
 * Boxes have an index and extrusions have none, and mergeGeometries refuses a mixture, so every
 * index is expanded first. mergeVertices then builds a new one; it unites only vertices that agree
 * in normal and uv too, which keeps the edges sharp.
 */
function joined(...shapes: readonly BufferGeometry[]): BufferGeometry {
  return mergeVertices(mergeGeometries(shapes.map((shape) => (shape.index ? shape.toNonIndexed() : shape))));
}

function ramp(): BufferGeometry {
  const { x, foot, top, end, height } = RAMP;
  // The side view, with -z to the right and the height upwards. From z = 8.5 to 0.5 it climbs 2 m
  // over 8 m, about 14 degrees, and then stays level to -4.5.
  const side = new Shape([
    new Vector2(-foot, 0),
    new Vector2(-end, 0),
    new Vector2(-end, height),
    new Vector2(-top, height),
  ]);
  const solid = new ExtrudeGeometry(side, { depth: x[1] - x[0], bevelEnabled: false });
  // The quarter turn takes the extrusion's depth to x and the outline's -z back to z; the shift
  // then centres the 2.5 m of width on x = 0.
  return joined(solid.rotateY(Math.PI / 2).translate(x[0], 0, 0));
}

/** A sheet without an underside, which runs out under the ground. Less than 400 m2, so it is finely cut. */
function hill(): BufferGeometry {
  const { radius, height } = HILL;
  // Half a cosine wave from the middle (share 0, 1.97 m high) to the radius (share 1, 3 cm under
  // the ground), so it is level at both ends. The extra point leads the edge out to 9.7 m, 5 cm
  // down.
  const profile = Array.from({ length: 18 }, (_, i) => {
    const share = i / 17;
    return new Vector2(radius * share, (height / 2) * (1 + Math.cos(Math.PI * share)) - 0.03);
  });
  profile.push(new Vector2(radius + 1.2, -0.05));
  // The order of the points decides to which side the faces look, so the profile goes in from the
  // rim to the top.
  return new LatheGeometry(profile.reverse(), 40);
}

function pool(): ModelNode[] {
  const { x, z, bottom, level } = POOL;
  const t = 0.2; // of its walls
  // The walls stand outside the pool's x and z, which leaves the hole its full size. They end 1 cm
  // below the ground's top, so the two surfaces never lie in one plane.
  const basin = joined(
    box([x[0] - t, x[1] + t], [bottom - t, bottom], [z[0] - t, z[1] + t]),
    box([x[0] - t, x[0]], [bottom, -0.01], z),
    box([x[1], x[1] + t], [bottom, -0.01], z),
    box([x[0] - t, x[1] + t], [bottom, -0.01], [z[0] - t, z[0]]),
    box([x[0] - t, x[1] + t], [bottom, -0.01], [z[1], z[1] + t]),
  );
  return [
    { name: 'basin', shape: basin, look: TILES },
    { name: 'WATER_pool', shape: box(x, [bottom, level], z), look: WATER },
  ];
}

function hut(): ModelNode[] {
  const { x, z, wall: t, height, door } = HUT;
  // The inner faces of the front and back walls, at z = -3.15 and -7.85.
  const [front, back] = [z[1] - t, z[0] + t];
  const head = 2.1; // of the doorway
  const [sill, lintel] = [1, 2];
  const pane: Span = [-12, -10]; // in the back wall
  const y: Span = [0, height];
  // Nothing is cut out: boxes are set around the doorway and the window. The side walls take the
  // whole depth and the others fit between them, so none overlap.
  const walls = joined(
    box([x[0], x[0] + t], y, z),
    box([x[1] - t, x[1]], y, z),
    box([x[0] + t, door[0]], y, [front, z[1]]),
    box([door[1], x[1] - t], y, [front, z[1]]),
    box(door, [head, height], [front, z[1]]),
    box([x[0] + t, pane[0]], y, [z[0], back]),
    box([pane[1], x[1] - t], y, [z[0], back]),
    box(pane, [0, sill], [z[0], back]),
    box(pane, [lintel, height], [z[0], back]),
  );
  const roof = box([x[0] - 0.3, x[1] + 0.3], [height, height + 0.15], [z[0] - 0.3, z[1] + 0.3]);
  // The middle of the front wall's thickness, z = -3.075. The door and its hinge share it, so they
  // have to move together.
  const leaf = front + t / 2;
  return [
    { name: 'hut', shape: walls, look: PLASTER },
    { name: 'roof', shape: roof, look: ROOF },
    { name: 'DOOR_hut', shape: box(door, [0, head], [leaf - 0.025, leaf + 0.025]), look: WOOD },
    { name: 'HINGE_hut', at: [door[1], 0, leaf] },
    {
      name: 'WINDOW_hut',
      shape: box(pane, [sill, lintel], [z[0] + 0.06, z[0] + 0.09]),
      look: GLASS,
    },
  ];
}

/** Askew, between two posts on a sill. */
function pane(): ModelNode[] {
  // Built about the middle of its foot. The glass fills the gap between the posts, from -1 to 1;
  // PANE.reach holds the same half width, so change them together.
  const frame = joined(
    box([-1.1, -1], [0, 2.2], [-0.05, 0.05]),
    box([1, 1.1], [0, 2.2], [-0.05, 0.05]),
    box([-1, 1], [0, 0.2], [-0.05, 0.05]),
  );
  return [
    {
      name: 'frame',
      shape: frame,
      look: WOOD,
      at: [PANE.at[0], 0, PANE.at[1]],
      turn: about(PANE.turn),
      parts: [{ name: 'GLASS_screen', shape: box([-1, 1], [0.2, 2.2], [-0.01, 0.01]), look: GLASS }],
    },
  ];
}

function crate(): BufferGeometry {
  const edge = 0.5;
  const plank = 0.06;
  // The core reaches 0.47 m and the three bands 0.5 m, so they stand out by 3 cm. The outer bands
  // are centred at 0.44 and are 0.12 high, which ends them flush at 0.5.
  const inner = edge - plank / 2;
  const bands = [-edge + plank, 0, edge - plank].map((y) =>
    box([-edge, edge], [y - plank, y + plank], [-edge, edge]),
  );
  return joined(box([-inner, inner], [-inner, inner], [-inner, inner]), ...bands);
}

/** Somebody on a pedestal who points to the left. */
function statue(): BufferGeometry {
  return joined(
    box([-0.45, 0.45], [0, 0.6], [-0.45, 0.45]),
    box([-0.2, 0.2], [0.6, 2], [-0.13, 0.13]),
    box([-0.12, 0.12], [2, 2.3], [-0.12, 0.12]),
    box([-1, -0.2], [1.75, 1.9], [-0.07, 0.07]),
  );
}
