// spec.ts: the motorbike, a naked two-seater.

import type { CarDesign, CarSpec } from '../specs/spec';

const LEN = 2.15;
const WID = 0.8;
const MASS = 200;
const FRONT = 0.76;
const REAR = -0.72;

/** The steering axis: its upper end, and how far it leans back. */
export const HEAD_Y = 1.02; // m
export const HEAD_Z = 0.56;
export const RAKE = 0.26; // rad

type SheetMetal = Pick<
  CarDesign,
  | 'keys'
  | 'endR'
  | 'cr'
  | 'sr'
  | 'dz'
  | 'gwb'
  | 'yb'
  | 'tumble'
  | 'glassIn'
  | 'glassCell'
  | 'linerY'
  | 'mirror'
>;

/** All vehicles share one record. A bike has neither panels nor a cabin, and nobody asks for these. */
const NO_SHEET_METAL: SheetMetal = {
  keys: [],
  endR: 0,
  cr: 0,
  sr: 0,
  dz: 1,
  gwb: 0,
  yb: 0,
  tumble: 0,
  glassIn: 0,
  glassCell: 1,
  linerY: 9,
  mirror: [0, 0, 0],
};

/** Its wheels count as four: 0 is the front one, 2 the rear one, and 1 and 3 stand where these do, always whole. */
export const MOTO_SPEC: CarSpec = {
  kind: 'moto',
  moto: true,
  car: false,
  bus: false,
  ev: false,
  len: LEN,
  wid: WID,
  tr: 0.02,
  zf: FRONT,
  zr: REAR,
  wr: 0.31,
  tw: 0.13,
  mass: MASS,
  y0: 0.25,
  y1: 1.2,
  hitY: 0.6,

  accel: 8,
  vmax: 33,
  brake: 10,
  rev: 1.5,
  maxSteer: 0.5,
  latG: 1.05,
  hcg: 0.55,
  tilt: 0.15, // as far as the crane lets it hang over
  aero: 1,

  impactK: 0.8,
  stiff: 0.7,
  maxCrush: 0.25,
  dentR: 0,
  engine: 0,
  blastK: 0.03,

  camDist: 4.4,
  camH: 1.3,
  door: [0.75, -0.1],
  gripY: 0.9,
  eye: [0, 1.5, -0.25],
  seats: [
    { x: 0, y: 0.86, z: -0.2, driver: true, low: 3 },
    { x: 0, y: 0.92, z: -0.56, low: 3 },
  ],
  wheelS: [0, 1.09, 0.5],
  wheelTilt: 0,
  wheelR: 0.33,
  steerRatio: 1,

  bump: [0.35, 0.15],
  bumperDim: [0, 0, 0],
  bumperY: 0,
  bumperOut: 0,

  cab: null,
  windows: [],
  doors: [],
  doorRegions: [],
  solids: [],
  fuel: {
    L: 13,
    diesel: false,
    tank: { x0: -0.14, x1: 0.14, y0: 0.86, y1: 1.05, z0: 0.02, z1: 0.44 },
  },
  charK: 4,
  burnK: 2.5,
  igK: 0.5,
  boomK: 0.35,
  flameK: 0.35,

  wb: FRONT - REAR,
  W: [
    [0, FRONT],
    [0, FRONT],
    [0, REAR],
    [0, REAR],
  ],
  kSp: 0,
  cSp: 0,
  kRoll: 0,
  cRoll: 0,
  iPitch: MASS * ((FRONT - REAR) / 2) ** 2 * 0.9,
  iRoll: MASS * 0.35 ** 2,
  iYaw: (MASS * (LEN ** 2 + WID ** 2)) / 12,
  ...NO_SHEET_METAL,
};
