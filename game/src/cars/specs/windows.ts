// windows.ts: the openings for glass.

import { keyAt, type Point3, type WindowFrame, windowFrame } from '../shell/frames';
import { BUS_DOORS } from './doors';
import type { CarDesign } from './spec';

export interface Openings {
  readonly windows: readonly WindowFrame[];
  readonly cuts?: readonly WindowFrame[];
}

type Corner = readonly [z: number, y: number];

const LEAF_EDGE = 0.05; // m of a bus door's leaf beside its glass
const LEAF_MIDDLE = 0.035;

export function sedanOpenings(design: CarDesign): Openings {
  const front: Corner[] = [
    [-0.12, 1],
    [0.92, 1],
    [0.47, 1.32],
    [-0.12, 1.32],
  ]; // along the A pillar
  const rear: Corner[] = [
    [-0.9, 1],
    [-0.24, 1],
    [-0.24, 1.32],
    [-0.8, 1.32],
  ]; // along the C pillar
  return {
    windows: [
      onRoof(design, [0.66, 1.06], [0.56, 0.5], 1),
      onRoof(design, [0.64, -1.4], [0.55, -0.97], -1),
      ...bothSides(design, [front, rear]),
    ],
  };
}

/** The side windows end 12 cm below the roof's edge, where its rounding begins. */
export function electricOpenings(design: CarDesign): Openings {
  const front: Corner[] = [
    [-0.12, 1.07],
    [0.92, 1.07],
    [0.37, 1.42],
    [-0.12, 1.47],
  ];
  const wing: Corner[] = [
    [-1.22, 1.07],
    [-0.26, 1.07],
    [-0.26, 1.47],
    [-0.7, 1.43],
    [-1.22, 1.32],
  ];
  const quarter: Corner[] = [
    [-1.95, 1.07],
    [-1.36, 1.07],
    [-1.36, 1.29],
    [-1.6, 1.21],
  ];
  return {
    windows: [
      onRoof(design, [0.75, 1.17], [0.57, 0.33], 1),
      onRoof(design, [0.64, -2.06], [0.6, -1.56], -1),
      ...bothSides(design, [front, wing, quarter]),
    ],
  };
}

export function busOpenings({ gwb, len }: CarDesign): Openings {
  const x = gwb + 0.002;
  const side = (sg: 1 | -1, z0: number, z1: number, y0: number, y1: number) =>
    opening(
      [
        [sg * x, y0, z0],
        [sg * x, y0, z1],
        [sg * x, y1, z1],
        [sg * x, y1, z0],
      ],
      [sg, 0, 0],
    );
  const end = (z: number, half: number, y0: number) =>
    opening(
      [
        [-half, y0, z],
        [half, y0, z],
        [half, 2.6, z],
        [-half, 2.6, z],
      ],
      [0, 0, Math.sign(z)],
    );
  const rows = [0, 1, 2, 3, 4, 5, 6, 7].map((k) => 4.75 - 1.3 * k);
  const left = rows.map((z) => side(1, z - 1.18, z, 1.38, 2.62));
  const right = rows.flatMap((z, k) => {
    if (k === 3) return []; // the middle door
    return side(-1, z - 1.18, k === 0 ? 4.43 : z, 1.38, 2.62); // the first keeps clear of the front door
  });
  const leaves = BUS_DOORS.flatMap(([z0, z1]) => {
    const middle = (z0 + z1) / 2;
    return [
      side(-1, z0 + LEAF_EDGE, middle - LEAF_MIDDLE, 0.6, 2.58),
      side(-1, middle + LEAF_MIDDLE, z1 - LEAF_EDGE, 0.6, 2.58),
    ];
  });
  const besideDriver = side(1, 4.95, 5.86, 1.2, 2.62);
  const glazed = [end(len / 2, 1.11, 1.12), end(-len / 2, 0.8, 1.95), besideDriver, ...left, ...right];
  const doorways = BUS_DOORS.map(([z0, z1]) => side(-1, z0, z1, 0.56, 2.62));
  return { windows: [...glazed, ...leaves], cuts: [...glazed, ...doorways] };
}

/** Windscreen or rear window: it lies on the roof's slope, between a lower and an upper edge. */
function onRoof(design: CarDesign, [w0, z0]: Corner, [w1, z1]: Corner, facing: 1 | -1): WindowFrame {
  const roof = (z: number) => keyAt(design.keys, z)[4];
  const corners: Point3[] = [
    [-w0, roof(z0), z0],
    [w0, roof(z0), z0],
    [w1, roof(z1), z1],
    [-w1, roof(z1), z1],
  ];
  return opening(corners, [0, 1, facing]);
}

/** First those on the left, then their mirror images. They lean inwards with the body's sides. */
function bothSides(design: CarDesign, outlines: readonly Corner[][]): WindowFrame[] {
  const { gwb, yb, tumble } = design;
  return ([1, -1] as const).flatMap((sg) =>
    outlines.map((outline) =>
      opening(
        outline.map(([z, y]): Point3 => [sg * (gwb - (y - yb) * tumble), y, z]),
        [sg, 0, 0],
      ),
    ),
  );
}

/** A frame through the corners, round their mean. `out` says which way is outwards. */
function opening(corners: readonly Point3[], out: Point3): WindowFrame {
  const mean = (i: 0 | 1 | 2) => corners.reduce((sum, corner) => sum + corner[i], 0) / corners.length;
  const [a, b, c] = corners;
  const [ux, uy, uz] = [b[0] - a[0], b[1] - a[1], b[2] - a[2]];
  const [vx, vy, vz] = [c[0] - a[0], c[1] - a[1], c[2] - a[2]];
  const n: Point3 = [uy * vz - uz * vy, uz * vx - ux * vz, ux * vy - uy * vx];
  const turn = n[0] * out[0] + n[1] * out[1] + n[2] * out[2] < 0 ? -1 : 1;
  return windowFrame([mean(0), mean(1), mean(2)], [turn * n[0], turn * n[1], turn * n[2]], corners);
}
