// sanitize.ts: makes a compiled map from outside one that can be built, however damaged it is.

import { type Fields, fieldsOf } from '../../../core/fields';
import type { Point } from '../../course';
import {
  BOX_NUMBERS,
  CAR_KINDS,
  type CompiledMap,
  DOOR_KINDS,
  HIDDEN,
  LIMITS,
  type Look,
  type MapCar,
  type MapDoor,
  type MapLight,
  type MapNpc,
  type MapPane,
  type MapPool,
  type MapWindow,
  MOVE_SHAPES,
  type Movable,
  NO_SHADOW,
  NPC_MODES,
  SOUNDS,
} from './format';
import { glbT } from './placement';
import { choice, colorNum, listOf, nameOrNull, number } from './values';

/** m beyond the field where things may still stand. */
export const MARGIN = 20;
const THIN = 0.001; // m: thinner boxes are dropped
const HIDE = 5000; // names
const NARROW = 0.5; // m, the least width of a pool

/** Whatever has to be cut is told in `report`. */
export function sanitizeCompiled(compiled: unknown, report: string[] = []): CompiledMap {
  const from = fieldsOf(compiled);
  const half = halfOf(from.half);
  // Things may stand in the margin too: with the default half of 40, x and z are held within -60
  // and 60.
  const spot = new Spot(half + MARGIN);
  const spawn = fieldsOf(from.spawn);
  const maxBoxes = boxLimit(from.maxBoxes);
  const water = fieldsOf(from.water);

  // Extra entries are cut before `read` sees them, and the first `limit` stay in their order.
  // Nothing is filtered out, so an entry keeps its place in the list however little of it can be
  // read.
  function list<T>(name: string, value: unknown, limit: number, read: (entry: Fields, spot: Spot) => T): T[] {
    const all = listOf(value);
    if (all.length > limit) report.push(`${name}: ${all.length} > ${limit}, extra removed`);
    return all.slice(0, limit).map((entry) => read(fieldsOf(entry), spot));
  }

  // The keys are written out one by one, so a field the format doesn't know gets no further.
  // `floor`, `grid` and `boundary` stay on when missing, null or 0: only an exact false turns them
  // off.
  return {
    half,
    floorColor: colorNum(from.floorColor, 0x7d8386),
    sky: colorNum(from.sky, 0x9aa3a8),
    floor: from.floor !== false,
    grid: from.grid !== false,
    boundary: from.boundary !== false,
    fog: fog(from.fog),
    light: light(fieldsOf(from.light)),
    spawn: { ...spot.point(spawn), yaw: angle(spawn.yaw) },
    maxBoxes,
    boxes: boxes(listOf(from.boxes), maxBoxes, spot, report),
    doors: list('doors', from.doors, LIMITS.doors, door),
    windows: list('windows', from.windows, LIMITS.windows, pane),
    panes: list('panes', from.panes, LIMITS.panes, sheet),
    water: {
      level: number(water.level, -20, 0.5, -0.12),
      color: colorNum(water.color, 0x1d5a63),
      opacity: number(water.opacity, 0.05, 1, 0.6),
      pools: list('water', water.pools, LIMITS.pools, pool),
    },
    movables: list('movables', from.movables, LIMITS.movables, movable),
    npcs: list('npcs', from.npcs, LIMITS.npcs, npc),
    cars: list('cars', from.cars, LIMITS.cars, car),
    hide: listOf(from.hide)
      .flatMap((name) => nameOrNull(name) ?? [])
      .slice(0, HIDE),
    glbT: glbT(from.glbT),
  };
}

/** Half the side of the field, m. */
export const halfOf = (value: unknown): number => number(value, ...LIMITS.half, 40);

/**
 * Whole, since `boxes` multiplies it to find where to stop: a limit of 2.5 would let a third box
 * through.
 */
export const boxLimit = (value: unknown): number =>
  Math.round(number(value, LIMITS.boxesMin, LIMITS.boxesMax, LIMITS.boxes));

/** Reads places, which may lie so far from the middle. */
class Spot {
  constructor(private readonly bound: number) {}

  flat = (value: unknown): number => number(value, -this.bound, this.bound, 0);
  height = (value: unknown): number => number(value, -60, 120, 0);
  point = ({ x, y, z }: Fields): Point => ({ x: this.flat(x), y: this.height(y), z: this.flat(z) });
}

/**
 * Held within the range, not turned round: 12 becomes 10, which is another direction.
 */
const angle = (value: unknown): number => number(value, -10, 10, 0);

/**
 * Anything but a list gives null, while an empty list gives both fallbacks, 60 and 200.
 */
function fog(value: unknown): CompiledMap['fog'] {
  return Array.isArray(value) ? [number(value[0], 1, 400, 60), number(value[1], 2, 500, 200)] : null;
}

function light({ sky, ground, hemi, sun, sunPos }: Fields): MapLight {
  const [x, y, z] = listOf(sunPos);
  return {
    sky: colorNum(sky, 0xdfe8ee),
    ground: colorNum(ground, 0x4a4540),
    hemi: number(hemi, 0, 5, 1.35),
    sun: number(sun, 0, 8, 2.3),
    sunPos: [number(x, -50, 50, 9), number(y, 1, 50, 16), number(z, -50, 50, 6)],
  };
}

/**
 * Takes the flat list box by box: two opposite corners, a colour and bits. What comes out is laid
 * out the same way with the lower corner first, so its length is a multiple of eight.
 */
function boxes(from: readonly unknown[], most: number, spot: Spot, report: string[]): number[] {
  const given = Math.floor(from.length / BOX_NUMBERS);
  // Counted before thin boxes are dropped, so those use up the limit as well.
  const count = Math.min(given, most);
  if (given > most)
    report.push(`boxes: ${given} > ${most}, extra removed (raise the box limit in map settings)`);
  const sound: number[] = [];
  for (let i = 0; i < count * BOX_NUMBERS; i += BOX_NUMBERS) {
    // Held within the bound first, then put in order, so a box given from its far corner is kept:
    // 5 and 2 become 2 and 5.
    const [x0, x1] = ordered(spot.flat(from[i]), spot.flat(from[i + 3]));
    const [y0, y1] = ordered(spot.height(from[i + 1]), spot.height(from[i + 4]));
    const [z0, z1] = ordered(spot.flat(from[i + 2]), spot.flat(from[i + 5]));
    // This also drops a box that lies wholly beyond the bound, as both its sides end up on the
    // same edge: with a bound of 60, x from 70 to 90 becomes 60 to 60.
    if (Math.min(x1 - x0, y1 - y0, z1 - z0) < THIN) continue;
    const bits = from[i + 7];
    // Other bits from outside are masked away, and `&` turns NaN and infinity into 0.
    const kept = typeof bits === 'number' ? bits & (HIDDEN | NO_SHADOW) : 0;
    sound.push(x0, y0, z0, x1, y1, z1, colorNum(from[i + 6]), kept);
  }
  if (count > LIMITS.boxesWarn) report.push(`boxes: ${count} (over ${LIMITS.boxesWarn} costs performance)`);
  return sound;
}

const ordered = (a: number, b: number): [number, number] => (a <= b ? [a, b] : [b, a]);

function door(from: Fields, spot: Spot): MapDoor {
  const [negative, positive] = listOf(from.open);
  // An edge that can't be read counts as 0. It takes four to make a glass: three give null, and a
  // fifth is ignored.
  const glass = listOf(from.glass).map((edge) => number(edge, 0, 3.5, 0));
  // Without a colour in the record the key itself is left out, as spreading false adds nothing; a
  // null there gives the grey of `colorNum`.
  return {
    kind: choice(from.kind, DOOR_KINDS, 'wood'),
    ...spot.point(from),
    a0: angle(from.a0),
    w: number(from.w, 0.4, 2.4, 1),
    h: number(from.h, 1, 3.5, 1),
    ...(from.color !== undefined && { color: colorNum(from.color) }),
    locked: !!from.locked,
    open: [number(negative, -170, 0, -98), number(positive, 0, 170, 98)],
    glass: glass.length < 4 ? null : [glass[0], glass[1], glass[2], glass[3]],
  };
}

function pane(from: Fields, spot: Spot): MapWindow {
  return {
    cx: spot.flat(from.cx),
    cy: spot.height(from.cy),
    cz: spot.flat(from.cz),
    sx: number(from.sx, 0.01, 30, 1),
    sy: number(from.sy, 0.05, 30, 1),
    sz: number(from.sz, 0.01, 30, 1),
    look: look(from.look),
  };
}

function sheet(from: Fields, spot: Spot): MapPane {
  return {
    ...spot.point(from),
    yaw: angle(from.yaw),
    w: number(from.w, 0.1, 6, 1),
    h: number(from.h, 0.1, 6, 1),
    hold: hold(from.hold),
    look: look(from.look),
  };
}

/**
 * A missing value gives all four letters, and one that is neither missing nor text gives none.
 * Other characters go before the cut to four, so 'l, r' gives 'lr'; a letter given twice stays
 * twice.
 */
function hold(value: unknown): string {
  if (value === undefined || value === null) return 'lrbt';
  return typeof value === 'string' ? value.replace(/[^lrbt]/g, '').slice(0, 4) : '';
}

function look(value: unknown): Look | null {
  // Null and lists are objects to `typeof`, so they are turned away separately. An empty record
  // passes and gives a look made of fallbacks.
  if (typeof value !== 'object' || value === null || Array.isArray(value)) return null;
  const { color, opacity, tex } = fieldsOf(value);
  return {
    color: colorNum(color, 0xcfe3ea),
    opacity: number(opacity, 0.02, 1, 0.2),
    tex: nameOrNull(tex),
  };
}

/**
 * The sides are put in order, then pushed apart towards plus where they are too close: x0 and x1
 * both 10 give 10 to 10.5. At the far edge this may reach past the bound.
 */
function pool(from: Fields, spot: Spot): MapPool {
  const [x0, x1] = ordered(spot.flat(from.x0), spot.flat(from.x1));
  const [z0, z1] = ordered(spot.flat(from.z0), spot.flat(from.z1));
  return {
    x0,
    x1: Math.max(x1, x0 + NARROW),
    z0,
    z1: Math.max(z1, z0 + NARROW),
    floor: number(from.floor, -40, 0, -2.35),
  };
}

/**
 * Sizes and mass have least values above 0, so damaged numbers can't give a body without extent or
 * weight.
 */
function movable(from: Fields, spot: Spot): Movable {
  return {
    shape: choice(from.shape, MOVE_SHAPES, 'crate'),
    ...spot.point(from),
    yaw: angle(from.yaw),
    L: number(from.L, 0.2, 14, 1),
    H: number(from.H, 0.2, 6, 1),
    W: number(from.W, 0.2, 6, 1),
    mass: number(from.mass, 5, 60_000, 200),
    dent: from.dent !== false,
    sound: choice(from.sound, SOUNDS, 'metal'),
    color: colorNum(from.color, 0x9c7a52),
    node: nameOrNull(from.node),
  };
}

function npc(from: Fields, spot: Spot): MapNpc {
  return {
    ...spot.point(from),
    heading: angle(from.heading),
    mode: choice(from.mode, NPC_MODES, 'walk'),
  };
}

/**
 * No height is read: the record gives only a place on the plan.
 */
function car(from: Fields, spot: Spot): MapCar {
  return {
    kind: choice(from.kind, CAR_KINDS, 'sedan'),
    x: spot.flat(from.x),
    z: spot.flat(from.z),
    heading: angle(from.heading),
    color: colorNum(from.color, 0xd9d6cf),
  };
}
