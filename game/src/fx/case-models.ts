// case-models.ts: the empty cases of every calibre at true size, turned from profiles in millimetres.

import { type BufferGeometry, CylinderGeometry } from 'three';
import { Kit } from '../world/kit';
import { type Profile, turned } from './lathe';

/** What an empty case looks like: that of its calibre, `_ap` with the red ring of armour-piercing rounds. */
export const KINDS = [
  '9mm',
  '9mm_ap',
  '762',
  '762_ap',
  '50',
  '50_ap',
  '12ga',
  '20ga',
  'bean',
  'dragon',
  '40mm',
] as const;

export type CaseKind = (typeof KINDS)[number];

const MM = 0.001; // m

const BRASS = 0xc9a14a;
const STEEL_LAC = 0x7a6a3e; // lacquered steel
const NICKEL = 0xb8bcc0;
const ALUMINIUM = 0xa7acb0;
const RED = 0xc0161e;
const BLACK = 0x1a1a1a;

/** A capped cylinder around the case's axis. */
type Band = readonly [radius: number, height: number, bottom: number, color: number, segments?: number];

interface Case {
  length: number;
  turned: readonly (readonly [Profile, color: number, segments?: number])[];
  bands: readonly Band[];
  ap?: Band;
  hull?: number; // width of a folded shotgun shell, 1 for 12 gauge
}

const PISTOL: Case = {
  length: 19.15,
  turned: [
    [
      [
        [0, 0],
        [4.35, 0],
        [4.98, 0.3],
        [4.98, 1.1],
        [4.1, 1.45],
        [4.1, 2.2],
        [4.95, 2.6],
        [4.83, 19.15],
        [4.45, 19.15],
        [4.45, 16],
        [0, 16],
      ],
      BRASS,
    ],
  ],
  bands: [[2.2, 0.3, -0.1, NICKEL, 12]],
  ap: [4.99, 1.4, 3.6, RED],
};

const RIFLE: Case = {
  length: 38.6,
  turned: [
    [
      [
        [0, 0],
        [5.0, 0],
        [5.67, 0.4],
        [5.67, 1.4],
        [4.6, 1.75],
        [4.6, 3.0],
        [5.65, 3.5],
        [5.0, 30.5],
        [4.35, 32.6],
        [4.3, 38.6],
        [3.95, 38.6],
        [3.95, 34],
        [0, 34],
      ],
      STEEL_LAC,
    ],
  ],
  bands: [[2.7, 0.3, -0.1, BRASS, 12]],
  ap: [5.68, 1.8, 4.4, RED],
};

const SNIPER: Case = {
  length: 99,
  turned: [
    [
      [
        [0, 0],
        [9.0, 0],
        [10.2, 0.6],
        [10.2, 2.8],
        [8.6, 3.3],
        [8.6, 5.6],
        [10.2, 6.4],
        [9.15, 77.7],
        [7.05, 82],
        [7.0, 99],
        [6.5, 99],
        [6.5, 90],
        [0, 90],
      ],
      BRASS,
      22,
    ],
  ],
  bands: [[4.4, 0.4, -0.15, NICKEL, 14]],
  ap: [10.22, 3, 9, RED, 22],
};

const GRENADE: Case = {
  length: 46,
  turned: [
    [
      [
        [0, 0],
        [21.3, 0],
        [21.3, 2.6],
        [20.4, 3.0],
        [20.4, 46],
        [19.4, 46],
        [19.4, 6],
        [0, 6],
      ],
      ALUMINIUM,
      24,
    ],
  ],
  bands: [
    [4.2, 0.4, -0.15, BRASS, 12],
    [19.3, 0.3, 5.8, 0x161616, 20], // the burnt floor inside
  ],
};

/** A brass head with a plastic tube; s: width, n: length of the tube. */
function hull(tube: number, s = 1, n = 67, bands: readonly Band[] = []): Case {
  const head: Profile = [
    [0, 0],
    [11.0 * s, 0],
    [11.3 * s, 0.6],
    [11.3 * s, 1.4],
    [10.4 * s, 1.8],
    [10.4 * s, 8.0],
    [10.3 * s, 8.3],
    [0, 8.3],
  ];
  const plastic: Profile = [
    [10.2 * s, 8.0],
    [10.2 * s, n - 2.5],
    [9.0 * s, n],
    [3 * s, n + 0.6],
    [0, n + 0.2],
  ];
  return {
    length: n,
    turned: [
      [head, BRASS, 20],
      [plastic, tube, 20],
    ],
    bands: [[3.0 * s, 0.3, -0.1, NICKEL, 12], ...bands],
    hull: s,
  };
}

const CASES: Readonly<Record<CaseKind, Case>> = {
  '9mm': PISTOL,
  '9mm_ap': PISTOL,
  '762': RIFLE,
  '762_ap': RIFLE,
  '50': SNIPER,
  '50_ap': SNIPER,
  '12ga': hull(0xa11a1a),
  '20ga': hull(0xd6b02a, 0.86, 63),
  bean: hull(0xc9d2cf),
  dragon: hull(0xb8411f, 1, 67, [[10.25, 6, 30, 0x1d1f22, 20]]),
  '40mm': GRENADE,
};

/** Lies along X, its middle at the origin, about which cases tumble. */
export function caseGeo(kind: CaseKind): BufferGeometry {
  const { length, turned: parts, bands, ap, hull } = CASES[kind];
  const kit = new Kit();
  for (const [profile, color, segments] of parts) kit.add(turned(profile, segments), color);
  for (const band of bands) ring(kit, band);
  if (ap && kind.endsWith('_ap')) ring(kit, ap);
  if (hull) crimp(kit, hull, length);
  return kit
    .geometry()
    .rotateZ(-Math.PI / 2)
    .translate(-length / 2, 0, 0)
    .scale(MM, MM, MM);
}

function ring(kit: Kit, [radius, height, bottom, color, segments = 18]: Band): void {
  kit.add(new CylinderGeometry(radius, radius, height, segments), color, 0, bottom + height / 2, 0);
}

/** The star into which the end of a shotgun shell is folded. */
function crimp(kit: Kit, s: number, n: number): void {
  for (let i = 0; i < 6; i++) {
    const a = (i / 6) * 2 * Math.PI;
    const r = 5.5 * s;
    kit.box(0.6, 0.5, 7 * s, BLACK, r * Math.sin(a), n + 0.35, r * Math.cos(a), 0, a, 0);
  }
}
