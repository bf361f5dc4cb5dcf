// surface-parts.ts: lamps, bumpers and the number plate, laid onto the panels of each kind of car.

import type { BufferGeometry } from 'three';
import { Kit } from '../../world/kit';
import {
  type Probe,
  type Strip,
  type StripCell,
  surfaceProbe,
  surfaceStrip,
  wrapTube,
} from '../shell/hugging';
import type { Loft } from '../shell/loft';
import type { LampPart, SurfaceParts } from '../shell/merge';
import { type LampType, LIGHT_ALBEDO } from '../specs/colours';
import type { CarKind, CarSpec } from '../specs/spec';

/** Near black: seals, frames and what lies behind glass. */
export const SEAL = 0x18191b;
const SMOKED = 0x2e3134;

/** Lamps of one side. Angles are seen from an upright axis this far from the car's end. */
const AXIS = 0.55; // m

interface LampDesign {
  readonly type: LampType;
  readonly front: boolean;
  readonly cells: readonly StripCell[];
  readonly sweeps?: boolean;
  readonly color?: number;
}

interface Layout {
  readonly lamps: readonly LampDesign[]; // headlight, tail light, front and rear indicator
  readonly bumper: { readonly reach: number; readonly thick: number; readonly high: number }; // degrees, radii in m
  readonly plateY: number;
  readonly rim: number; // m of dark frame round each lamp; 0: none
}

const SEDAN: Layout = {
  lamps: [
    { type: 'head', front: true, cells: [[37, 53, 0.625, 0.735, 0.625, 0.73]] },
    { type: 'tail', front: false, cells: [[36, 54, 0.69, 0.815, 0.69, 0.81]] },
    { type: 'ind', front: true, cells: [[54, 67, 0.625, 0.73, 0.635, 0.72]] },
    { type: 'ind', front: false, cells: [[55, 66, 0.69, 0.81, 0.7, 0.8]] },
  ],
  bumper: { reach: 78, thick: 0.028, high: 0.085 },
  plateY: 0.62,
  rim: 0.009,
};

const ELECTRIC: Layout = {
  lamps: [
    {
      type: 'head',
      front: true,
      color: SMOKED,
      cells: [
        [15, 40, 0.708, 0.75, 0.716, 0.765],
        [40, 66, 0.716, 0.765, 0.752, 0.796],
      ],
    },
    {
      type: 'tail',
      front: false,
      cells: [
        [14, 54, 0.912, 0.938, 0.912, 0.938],
        [14, 54, 0.826, 0.852, 0.826, 0.852],
        [54, 58, 0.826, 0.938, 0.826, 0.938],
      ],
    },
    {
      type: 'ind',
      front: true,
      sweeps: true,
      cells: [
        [17, 40, 0.684, 0.701, 0.692, 0.709],
        [40, 64, 0.692, 0.709, 0.726, 0.745],
      ],
    },
    { type: 'ind', front: false, sweeps: true, cells: [[16, 51.5, 0.86, 0.904, 0.86, 0.904]] },
  ],
  bumper: { reach: 72, thick: 0.016, high: 0.035 },
  plateY: 0.67,
  rim: 0,
};

const BUS: Layout = {
  lamps: [
    { type: 'head', front: true, cells: [[52, 63, 0.77, 0.93, 0.77, 0.93]] },
    { type: 'tail', front: false, cells: [[59, 64, 0.77, 1.13, 0.77, 1.13]] },
    { type: 'ind', front: true, cells: [[55, 63, 0.97, 1.07, 0.97, 1.07]] },
    { type: 'ind', front: false, cells: [[59, 64, 1.17, 1.31, 1.17, 1.31]] },
  ],
  bumper: { reach: 72, thick: 0.03, high: 0.16 },
  plateY: 0.86,
  rim: 0.012,
};

const LAYOUTS: Readonly<Record<CarKind, Layout>> = { sedan: SEDAN, ev: ELECTRIC, bus: BUS };

/** Of a closed body with its openings cut. In the order of `Car.lights`. */
export function surfaceParts(spec: CarSpec, loft: Loft): SurfaceParts {
  const { lamps, bumper, plateY, rim } = LAYOUTS[spec.kind === 'moto' ? 'sedan' : spec.kind];
  const { len, bumperY, bumperDim, bumperOut } = spec;
  const probe = surfaceProbe(loft);
  const axis = len / 2 - AXIS;
  const lights = lamps.flatMap((lamp) =>
    ([1, -1] as const).map((side) => lens(probe, axis, lamp, side, rim > 0)),
  );
  const frames = new Kit();
  if (rim > 0)
    for (const lamp of lamps)
      for (const side of [1, -1] as const) frame(frames, probe, axis, lamp, side, rim);
  const bumperAt = (end: 1 | -1): BufferGeometry => {
    const { reach, thick, high } = bumper;
    const origin = end * (len / 2 - bumperDim[2] / 2 + bumperOut);
    return wrapTube(probe, end * axis, end, bumperY, reach, thick, high, bumperY, origin);
  };
  const back = probe(0, plateY, -axis, 0, 0, -1);
  if (!back) throw new Error(`A plate has no place on the ${spec.kind}.`);
  return {
    lights,
    frames,
    bumpers: [bumperAt(1), bumperAt(-1)],
    plate: {
      p: back.p.addScaledVector(back.n, 0.012).toArray(),
      rx: Math.atan2(back.n.y, -back.n.z),
    },
  };
}

function lens(probe: Probe, axis: number, lamp: LampDesign, side: 1 | -1, ribbed: boolean): LampPart {
  const { type, front, cells, sweeps, color } = lamp;
  const end = front ? 1 : -1;
  const strip = surfaceStrip(probe, end * axis, end, side, cells, color ?? LIGHT_ALBEDO[type], LENS);
  if (ribbed) flute(strip, type === 'tail' ? RED_GLASS : 1);
  return { type, geo: strip.geo, seq: sweeps ? strip.seq : null };
}

const HOLLOW = 0.4; // x the brightness between two ribs
const RED_GLASS = 2.2; // x, of the ribs themselves: they throw daylight back

/** Ribs in the glass. */
function flute({ geo, seq }: Strip, bright: number): void {
  const { color } = geo.attributes;
  const columns = [...new Set(seq)].sort((a, b) => a - b);
  seq.forEach((at, i) => {
    const k = bright * (columns.indexOf(at) % 2 === 0 ? 1 : HOLLOW);
    color.setXYZ(i, k * color.getX(i), k * color.getY(i), k * color.getZ(i));
  });
}

const LENS = 0.01; // m over the panel
const FRAME = 0.007;

/** The lamp's housing, seen round its lens. */
function frame(
  kit: Kit,
  probe: Probe,
  axis: number,
  { front, cells }: LampDesign,
  side: 1 | -1,
  rim: number,
): void {
  const end = front ? 1 : -1;
  const turn = (180 / Math.PI) * (rim / 0.9); // degrees: lamps lie some 0.9 m from the axis
  const wider = cells.map(
    ([from, to, b0, t0, b1, t1]): StripCell => [
      from - turn,
      to + turn,
      b0 - rim,
      t0 + rim,
      b1 - rim,
      t1 + rim,
    ],
  );
  kit.add(surfaceStrip(probe, end * axis, end, side, wider, SEAL, FRAME).geo, SEAL);
}
