// hair-styles.ts: how thick the hair of each style lies at every place of the head.

import { smoothstep } from '../../core/maths';
import { aboveHairline } from '../shape/person/hairline';
import { headRing } from './face';
import type { HAIRS } from './tables';

export type HairStyle = (typeof HAIRS)[number];

/** A place of the shell that lies over the scalp. */
export interface HairCell {
  phi: number; // rad round the head, 0 in front, positive to the left
  y: number; // m
  column: number;
  row: number; // from the crown down
}

/** m, or null where there is no hair. */
type Thickness = (cell: HairCell) => number | null;

/** m above the line where hair begins, the same as the skin's own, on which the shell of short hair runs out. */
function aboveLine({ phi, y }: HairCell): number {
  const [, rx, rz, cz] = headRing(y);
  return aboveHairline([rx * Math.sin(phi), y, cz + rz * Math.cos(phi)]);
}

const ENDS = 0.014; // m above the line in which it gets its thickness
const UNDER = -0.0015; // m: below the line it lies under the skin

const short =
  (thickness: (cell: HairCell) => number): Thickness =>
  (cell) => {
    const above = aboveLine(cell);
    if (above < -ENDS) return null;
    return UNDER + (thickness(cell) - UNDER) * smoothstep(-0.002, ENDS, above);
  };

const overEar = ({ phi, y }: HairCell): boolean =>
  Math.abs(Math.abs(phi) - Math.PI / 2) < 0.38 && y > 1.615 && y < 1.672;

const tied = short(() => 0.006);

export const THICKNESS: Readonly<Record<HairStyle, Thickness>> = {
  bald: () => null,
  buzz: short(() => 0.0018),
  crop: short(({ phi, y }) => 0.004 + (phi > 0 ? 0.011 : 0.008) * smoothstep(1.68, 1.74, y)), // parted on one side
  spiky: short(({ y }) => 0.008 + 0.004 * smoothstep(1.69, 1.745, y)),
  bob({ phi, y }) {
    if (Math.abs(phi) < 0.9) return y > 1.693 ? 0.011 : null;
    return y > 1.565 ? 0.011 + 0.006 * (1 - smoothstep(1.58, 1.64, y)) : null;
  },
  long({ phi, y, column }) {
    const a = Math.abs(phi);
    if (a < 0.85) return y > 1.702 ? 0.011 : null;
    const cheek = a < 1.2 && y < 1.62;
    const shoulder = (a < 2.4 && y < 1.48) || (a < 1.9 && y < 1.545);
    const ends = 1.32 + (0.045 * ((7 * column) % 5)) / 4; // uneven strands
    return cheek || shoulder || y <= ends ? null : 0.011;
  },
  ponytail: tied,
  bun: tied,
  pigtails: tied,
  afro(cell) {
    const { column, row } = cell;
    if (aboveLine(cell) < -0.01) return null;
    const curls = (0.007 * ((7 * column + 13 * row) % 5)) / 4;
    return 0.032 + curls - (overEar(cell) ? 0.012 : 0);
  },
  mohawk: short(({ phi, y }) => {
    const aside = Math.abs(Math.sin(phi)) * headRing(y)[1];
    const crest = aside < 0.016 && y > 1.64 && Math.cos(phi) < 0.95;
    return crest ? 0.01 + 0.035 * smoothstep(1.64, 1.73, y) : 0.0014;
  }),
  sweep({ phi, y }) {
    const from = Math.abs(phi) < 0.9 ? 1.694 + 0.008 * (phi / 0.9 + 1) : 1.598; // the fringe falls to one side
    return y > from ? 0.012 : null;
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
