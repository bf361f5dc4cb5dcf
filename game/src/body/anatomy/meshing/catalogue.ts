// catalogue.ts: the structures that are modelled as fields, and how finely each is meshed.

import { smoothstep } from '../../../core/maths';
import type { RestPoint } from '../../shape/body-def';
import type { Field } from '../fields/distances';
import { jaw, patella, pelvis, scapula, sternum, zygoma } from '../fields/flat-bones';
import { diaphragmSheet, heart, liver, lung, spleen } from '../fields/organs';
import type { StructTraits } from '../structures';

export interface SdfSpec {
  f: Field;
  lo: RestPoint; // box around it, m
  hi: RestPoint;
  h: number; // cell size, m: thin plates need one and a half cells, or they tear
  target: number; // vertices
  tone?: Field; // brightness against the structure's own colour
}

type Name = NonNullable<StructTraits['sdf']>;
type Side = 1 | -1;

interface Entry extends Omit<SdfSpec, 'f'> {
  field: (side: Side) => Field;
  mirrored?: boolean; // the box is that of the left one
}

const CATALOGUE: Readonly<Record<Name, Entry>> = {
  heart: { field: () => heart, lo: [-0.06, 1.18, -0.035], hi: [0.08, 1.37, 0.105], h: 0.0035, target: 900 },
  lung: {
    field: lung,
    mirrored: true,
    lo: [0, 1.12, -0.115],
    hi: [0.15, 1.51, 0.1],
    h: 0.0044,
    target: 1900,
    // Mottled, and darker at the back, where blood settles in those who lie
    tone: (x, y, z) =>
      0.82 + 0.18 * smoothstep(-0.09, 0.06, z) - 0.05 * Math.sin(260 * x) * Math.sin(230 * y + 170 * z),
  },
  liver: {
    field: () => liver,
    lo: [-0.145, 1.07, -0.1],
    hi: [0.1, 1.3, 0.1],
    h: 0.0045,
    target: 1100,
    tone: (_, y) => 0.88 + 0.2 * smoothstep(1.09, 1.24, y),
  },
  spleen: { field: () => spleen, lo: [0.06, 1.08, -0.11], hi: [0.15, 1.24, 0.01], h: 0.0028, target: 500 },
  diaphragm: {
    field: () => diaphragmSheet,
    lo: [-0.15, 1.1, -0.115],
    hi: [0.15, 1.33, 0.11],
    h: 0.0015, // with 1.9 mm the muscle had four hundred holes
    target: 1800,
  },
  sternum: {
    field: () => sternum,
    lo: [-0.03, 1.195, 0.075],
    hi: [0.03, 1.465, 0.125],
    h: 0.0016,
    target: 700,
  },
  scapula: {
    field: scapula,
    mirrored: true,
    lo: [0.055, 1.27, -0.13],
    hi: [0.19, 1.47, -0.01],
    h: 0.0024,
    target: 850,
  },
  pelvis: { field: () => pelvis, lo: [-0.16, 0.84, -0.12], hi: [0.16, 1.07, 0.09], h: 0.0028, target: 2600 },
  patella: {
    field: patella,
    mirrored: true,
    lo: [0.072, 0.49, 0.055],
    hi: [0.128, 0.55, 0.085],
    h: 0.0016,
    target: 220,
  },
  zygoma: {
    field: zygoma,
    mirrored: true,
    lo: [0.025, 1.62, -0.005],
    hi: [0.08, 1.685, 0.08],
    h: 0.0016,
    target: 300,
  },
  jaw: {
    field: jaw,
    mirrored: true,
    lo: [-0.012, 1.535, -0.02],
    hi: [0.068, 1.645, 0.085],
    h: 0.0022,
    target: 600,
  },
};

type Named = Pick<StructTraits, 'side'>;

const sideOf = ({ side }: Named): Side => side || 1;

export function sdfSpec(name: Name, s: Named): SdfSpec {
  const side = sideOf(s);
  const { field, mirrored, lo, hi, ...rest } = CATALOGUE[name];
  const box = mirrored && side < 0 ? { lo: opposite(lo, hi), hi: opposite(hi, lo) } : { lo, hi };
  return { f: field(side), ...box, ...rest };
}

const opposite = ([, y, z]: RestPoint, [x]: RestPoint): RestPoint => [-x, y, z];

/** Names the mesh of a shape in the baked table: whoever changes the shape's box or fineness asks for another one. */
export const bakeKey = (name: Name, s: Named, { h, target, lo, hi }: SdfSpec): string =>
  [name, sideOf(s), h, target, lo, hi].join(':');
