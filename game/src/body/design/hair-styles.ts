// hair-styles.ts: where the hair of each style ends, how thick it lies, and the tresses that grow out of it.

import { clamp01, smoothstep } from '../../core/maths';
import { aboveHairline } from '../shape/person/hairline';
import { headRing } from './face';
import type { HAIRS } from './tables';

export type HairStyle = (typeof HAIRS)[number];

/** A place of the shell that lies over the scalp. */
export interface HairCell {
  phi: number; // rad round the head, 0 in front, positive to the left
  y: number; // m
  left: number; // m along the hair to its end
}

export interface HairShell {
  /** m, the height at which hair ends in the direction phi. */
  ends(phi: number): number;
  /** m; below 0 it lies under the skin. */
  thick(cell: HairCell): number;
  /** m before the end over which strands end, one after the other. */
  frays(phi: number): number;
  hangs?: boolean; // from the head's widest place straight down
  /** Where it is tied: strands run there, else from the crown down. On both sides when off the middle. */
  tie?: readonly [x: number, y: number, z: number];
  curls?: boolean;
}

/** A line through points (x, y), level before the first and after the last. */
function through(points: readonly (readonly [x: number, y: number])[]): (x: number) => number {
  return (x) => {
    const k = points.findIndex(([at]) => at > x);
    if (k <= 0) return points[k < 0 ? points.length - 1 : 0][1];
    const [[x0, y0], [x1, y1]] = [points[k - 1], points[k]];
    return y0 + ((x - x0) / (x1 - x0)) * (y1 - y0);
  };
}

// ---- hair that ends on the skin

/** m, where the skin's own painted hair begins. */
function hairline(phi: number): number {
  let y = 1.65;
  for (let i = 0; i < 5; i++) {
    const [, rx, rz, cz] = headRing(y);
    y -= aboveHairline([rx * Math.sin(phi), y, cz + rz * Math.cos(phi)]);
  }
  return y;
}

const EAR = { phi: Math.PI / 2 - 0.02, y: 1.646, wide: 0.3, high: 0.036 }; // rad and m

/** 0 round the ear, which stands free, 1 away from it. */
const besideEar = ({ phi, y }: HairCell): number =>
  smoothstep(0.8, 1.25, Math.hypot((Math.abs(phi) - EAR.phi) / EAR.wide, (y - EAR.y) / EAR.high));

/** m more, so that no ear looks out of hair that covers it. */
const overEar = (cell: HairCell): number => 0.004 * (1 - besideEar(cell));

const UNDER = -0.0015; // m

const short = (thickness: (cell: HairCell) => number): HairShell => ({
  ends: (phi) => hairline(phi) - 0.003,
  thick(cell) {
    const over = thickness(cell) - UNDER;
    return UNDER + over * smoothstep(0, 0.01 + 1.8 * over, cell.left) * besideEar(cell);
  },
  frays: () => 0.005,
});

const tied = (...tie: [number, number, number]): HairShell => ({ ...short(() => 0.006), tie });

// ---- the styles

const LONG_ENDS = through([
  [0.78, 1.702],
  [0.9, 1.68],
  [1, 1.63],
  [1.15, 1.58],
  [1.4, 1.505],
  [1.7, 1.475],
  [2, 1.46],
  [2.2, 1.435],
  [2.4, 1.385],
  [2.65, 1.34],
  [2.9, 1.325],
  [Math.PI, 1.32],
]);

const BOB_ENDS = through([
  [0.8, 1.693],
  [0.92, 1.67],
  [1, 1.6],
  [1.15, 1.572],
  [1.5, 1.565],
]);

const SWEEP_ENDS = through([
  [0.85, 0],
  [1.05, 0.5],
  [1.2, 1],
]);

/** Over a forehead hair lies flat toward its end. */
const fringe = ({ phi, left }: HairCell): number =>
  1 - 0.8 * smoothstep(0.03, 0, left) * smoothstep(1.3, 0.8, Math.abs(phi));

export const SHELLS: Readonly<Partial<Record<HairStyle, HairShell>>> = {
  buzz: short(() => 0.0018),
  crop: short(({ phi, y }) => 0.004 + (0.0095 + 0.0015 * Math.sin(phi)) * smoothstep(1.68, 1.74, y)), // parted on one side
  spiky: short(({ y }) => 0.008 + 0.004 * smoothstep(1.69, 1.745, y)),
  bob: {
    ends: (phi) => BOB_ENDS(Math.abs(phi)),
    thick(cell) {
      const curled = 1 - 0.7 * smoothstep(0.022, 0, cell.left); // under the jaw
      const bulk = 0.011 + 0.006 * (1 - smoothstep(1.58, 1.64, cell.y));
      return bulk * Math.min(curled, fringe(cell)) + overEar(cell);
    },
    frays: () => 0.007,
  },
  long: {
    ends: (phi) => LONG_ENDS(Math.abs(phi)),
    thick: (cell) => 0.011 * fringe(cell),
    frays: (phi) => 0.006 + 0.045 * smoothstep(1.7, 2.4, Math.abs(phi)),
    hangs: true,
  },
  ponytail: tied(0, 1.668, -0.098),
  bun: tied(0, 1.752, -0.072),
  pigtails: tied(0.072, 1.69, -0.04),
  afro: {
    ends: (phi) => hairline(phi) - 0.01,
    thick: (cell) => (0.035 - 0.012 * (1 - besideEar(cell))) * Math.sqrt(clamp01(cell.left / 0.03)),
    frays: () => 0.004,
    curls: true,
  },
  mohawk: short(({ phi, y }) => {
    const aside = Math.abs(Math.sin(phi)) * headRing(y)[1];
    const crest =
      smoothstep(0.02, 0.006, aside) * smoothstep(1.63, 1.65, y) * smoothstep(0.97, 0.93, Math.cos(phi));
    return 0.0014 + crest * (0.0086 + 0.035 * smoothstep(1.64, 1.73, y));
  }),
  sweep: {
    ends(phi) {
      const over = 1.694 + 0.008 * (phi / 0.9 + 1); // the fringe falls to one side
      return over + SWEEP_ENDS(Math.abs(phi)) * (1.598 - over);
    },
    thick: (cell) => 0.012 * fringe(cell) + overEar(cell),
    frays: () => 0.007,
  },
};

/** A strand, tail or spike: a tube along points, thinner toward its end. */
export interface Tress {
  points: readonly (readonly [x: number, y: number, z: number])[]; // m; on both sides when `twice`
  r0: number;
  r1: number;
  flat?: number; // its depth against its width
  twice?: boolean;
  hangs?: boolean; // over the chest, which carries it
}

export const TRESSES: Partial<Record<HairStyle, readonly Tress[]>> = {
  long: [
    {
      points: [
        [0.078, 1.64, 0.022],
        [0.086, 1.56, 0.03],
        [0.11, 1.47, 0.047],
        [0.122, 1.4, 0.096],
        [0.122, 1.34, 0.112],
      ],
      r0: 0.03,
      r1: 0.014,
      flat: 0.4,
      twice: true,
      hangs: true,
    },
    {
      points: [
        [0.082, 1.63, -0.005],
        [0.094, 1.55, 0],
        [0.124, 1.475, 0.024],
        [0.146, 1.41, 0.07],
        [0.15, 1.36, 0.084],
      ],
      r0: 0.028,
      r1: 0.012,
      flat: 0.4,
      twice: true,
      hangs: true,
    },
  ],
  ponytail: [
    {
      points: [
        [0, 1.668, -0.098],
        [0, 1.66, -0.12],
        [0, 1.62, -0.138],
        [0, 1.56, -0.142],
        [0, 1.5, -0.135],
        [0, 1.45, -0.125],
      ],
      r0: 0.022,
      r1: 0.009,
    },
  ],
  pigtails: [
    {
      points: [
        [0.072, 1.69, -0.04],
        [0.095, 1.675, -0.05],
        [0.108, 1.63, -0.055],
        [0.112, 1.57, -0.05],
        [0.108, 1.52, -0.045],
      ],
      r0: 0.018,
      r1: 0.008,
      twice: true,
    },
  ],
};
