// fuselage.ts: the hull as solids: what is outside, what is hollow, and the holes through it. Everything that has to fit to
// its curves is cut from these.

import { shaded } from '../normals';
import { type Corner, loft, type Point, plate, type Solid } from '../solids';
import { AB, doors, exits, type Hole, SIDES, type Side, WINDOW, windows } from './measures';

const UNDER_FLOOR = -0.03; // the floor itself belongs to the world

/** The lining's section: half of it, from the middle of the floor to the middle of the ceiling, as |z| and y. */
const LINING: readonly (readonly [z: number, y: number])[] = [
  [1.7, UNDER_FLOOR],
  [1.71, 0.12],
  [1.735, 0.36],
  [1.74, 0.4],
  [1.77, 0.72],
  [AB.CZ, 0.9],
  [AB.CZ, 1.36],
  [1.76, 1.52],
  [1.69, 1.66],
  [1.58, 1.79],
  [1.42, 1.93],
  [1.18, 2.06],
  [0.88, 2.14],
  [0.5, 2.185],
];

/** `wide` and `high` shrink it towards the floor's middle. */
function liningRing(x: number, wide: number, high: number): Point[] {
  const right = LINING.map(([z, y]): Point => [x, y > 0 ? y * high : y, z * wide]);
  const left = right.map(([, y, z]): Point => [x, y, -z]).reverse();
  const ring: Point[] = [...right, [x, AB.CEIL * high, 0], ...left];
  return ring.reverse();
}

/** Cabin and cockpit, without what stands in them. */
export const hollow: Solid = shaded(
  loft(
    (
      [
        [AB.X0, 1, 1],
        [AB.X1, 1, 1],
        [12.3, 0.985, 0.99],
        [13, 0.95, 0.97],
        [13.72, 0.84, 0.915],
      ] as const
    ).map(([x, wide, high]) => liningRing(x, wide, high)),
  ),
);

const AROUND = 56; // corners of a section of the skin

/** From the tail to the tip of the nose: where, how high its top and bottom are, and half its width. */
const SECTIONS: readonly (readonly [x: number, top: number, bottom: number, half: number])[] = [
  [-24.2, 1.9, 1.5, 0.2],
  [-23.6, 2.15, 1.1, 0.42],
  [-21.5, 2.5, 0.4, 0.95],
  [-18.5, 2.75, -0.45, 1.55],
  [-15.5, 2.86, -1, 1.92],
  [-13, 2.87, -1.17, 2.02],
  [12.2, 2.87, -1.17, 2.02],
  [12.8, 2.78, -1.17, 2.01],
  [13.3, 2.52, -1.16, 1.99],
  [13.6, 2.38, -1.15, 1.98],
  [13.82, 2.12, -1.14, 1.95],
  [14.12, 0.9, -1.11, 1.89], // from here on below the pilots' view of the ground
  [14.6, 0.78, -1.04, 1.7],
  [15.2, 0.61, -0.86, 1.36],
  [15.7, 0.44, -0.64, 0.98],
  [16.1, 0.2, -0.39, 0.58],
  [16.3, 0.02, -0.18, 0.26],
];

function skinRing(x: number, top: number, bottom: number, half: number): Point[] {
  const [middle, tall] = [(top + bottom) / 2, (top - bottom) / 2];
  return Array.from({ length: AROUND }, (_, i): Point => {
    const a = (2 * Math.PI * i) / AROUND - Math.PI / 2;
    return [x, middle + tall * Math.sin(a), -half * Math.cos(a)];
  });
}

/** Whether a point of the hull lies on its skin, not on what is inside or in a hole. */
export function isSkin(x: number, y: number, z: number): boolean {
  if (x < AB.X0 - 1 || x > 15) return true;
  const i = SECTIONS.findIndex(([at], n) => n > 0 && at >= x);
  const [a, b] = [SECTIONS[i - 1] ?? SECTIONS[0], SECTIONS[i] ?? SECTIONS[SECTIONS.length - 1]];
  const k = a === b ? 0 : (x - a[0]) / (b[0] - a[0]);
  const [, top, bottom, half] = a.map((from, n) => from + k * (b[n] - from));
  return Math.hypot((2 * y - top - bottom) / (top - bottom), z / half) > 0.985;
}

export const outside: Solid = shaded(loft(SECTIONS.map((section) => skinRing(...section))));

/** The wall between lining and skin, still without holes. */
const wall: Solid = outside.subtract(hollow);

/** Through the side wall, a little smaller by `gap`. */
function through({ x, y, w, h }: Hole, side: Side, gap = 0): Solid {
  const [dx, dy] = [w / 2 - gap, h / 2 - gap];
  const r = Math.min(0.12, dx / 2);
  const corners: Corner[] = [
    [x - dx, y - dy, r],
    [x + dx, y - dy, r],
    [x + dx, y + dy, r],
    [x - dx, y + dy, r],
  ];
  return plate(corners, 0.9).translate(0, 0, 1.95 * side);
}

const EDGE = 28; // corners of a window

/** An oval in the plane of the wall. */
export function oval(w: number, h: number, z: number): Point[] {
  return Array.from({ length: EDGE }, (_, i): Point => {
    const a = (2 * Math.PI * i) / EDGE;
    const round = (c: number) => Math.sign(c) * Math.abs(c) ** 0.8; // fuller than an ellipse
    return [(w / 2) * round(Math.cos(a)), (h / 2) * round(Math.sin(a)), z];
  });
}

/** Wide at the lining, then straight through the skin. */
const port: Solid = shaded(
  loft([
    oval(WINDOW.w + 0.07, WINDOW.h + 0.07, 1.74),
    oval(WINDOW.w + 0.045, WINDOW.h + 0.045, AB.CZ + 0.004),
    oval(WINDOW.w, WINDOW.h, AB.CZ + 0.04),
    oval(WINDOW.w, WINDOW.h, 2.3),
  ]),
);

const portAt = ({ x, y }: Hole, side: Side): Solid =>
  side > 0 ? port.translate(x, y, 0) : port.rotate(0, 180, 0).translate(x, y, 0);

/** The cockpit's panes: their corners as seen from inside, along the other horizontal axis and up. */
export const FRONT_PANE = { x: 13.76, z: [0.05, 1.14] as const, y: [0.92, 1.84] as const };
export const SIDE_PANE = { z: 1.8, x: [12.42, 13.36] as const, y: [1.08, 1.72] as const };

function cockpitHoles(): Solid[] {
  const [z0, z1] = FRONT_PANE.z;
  const [x0, x1] = SIDE_PANE.x;
  const pane = (a: number, b: number, [low, high]: readonly [number, number], cut: number): Corner[] => [
    [a, low, 0.05],
    [b, low, 0.05],
    [b - cut, high, 0.05],
    [a, high, 0.05],
  ];
  return SIDES.flatMap((side) => [
    plate(pane(z0, z1, FRONT_PANE.y, 0.2), 1.6)
      .rotate(0, -90, 0)
      .scale([1, 1, side])
      .translate(14.35, 0, 0),
    plate(pane(x0, x1, SIDE_PANE.y, 0.12), 0.9).translate(0, 0, side * 1.95),
  ]);
}

/** The hull with all its holes. */
export function hull(): Solid {
  const holes = SIDES.flatMap((side) => [
    ...windows.map((hole) => portAt(hole, side)),
    ...[...doors, ...exits].map((hole) => through(hole, side)),
  ]);
  return [...holes, ...cockpitHoles()].reduce((solid, hole) => solid.subtract(hole), wall);
}

const GAP = 0.006; // around a door

/** What closes one of them, cut from the hull itself. */
export const leaf = (hole: Hole, side: Side): Solid => wall.intersect(through(hole, side, GAP));

/** A slice of the hollow, from one x to another, that fits to the lining all around. */
export function slice(from: number, to: number): Solid {
  const box = plate(
    [
      [from, 0],
      [to, 0],
      [to, 3],
      [from, 3],
    ],
    5,
  );
  return hollow.intersect(box);
}
