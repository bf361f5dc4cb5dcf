// kinds.ts: the three kinds of car.

import type { LoftKey } from '../shell/frames';
import { busDoors, electricDoors, regionsOf, sedanDoors } from './doors';
import { busSeats, carSeats } from './seats';
import type { CarDesign, CarKind, CarSpec, DoorDef, SeatSlot } from './spec';
import { busOpenings, electricOpenings, type Openings, sedanOpenings } from './windows';

const CAR_GRIP = 0.85; // g
const BUS_GRIP = 0.5;
// All kinds ride alike, since these grow with the mass: 1.6 Hz at each corner, and 0.44 of critical damping.
const SPRING = 25.9; // N/m for each kg
/**
 * Each corner carries a quarter of the mass, so its frequency is sqrt(4 * 25.9) = 10.2 rad/s, or
 * 1.6 Hz, and its damping 2.22 / sqrt(25.9) = 0.44. The mass cancels out of both.
 */
const DAMPER = 2.22; // N s/m for each kg
const ANTI_ROLL = 0.35; // x a spring at the track's width

/**
 * Rows run from tail to nose: distance along the car first, height of the upper side last. The
 * second number peaks at half of `wid`, so the two must change together.
 */
const SEDAN_KEYS: readonly LoftKey[] = [
  [-2.2, 0.88, 0.4, 0.9, 0.9],
  [-1.95, 0.92, 0.36, 0.98, 0.98],
  [-1.45, 0.92, 0.34, 0.99, 1],
  [-0.9, 0.92, 0.34, 0.99, 1.44],
  [0.45, 0.92, 0.34, 0.99, 1.46],
  [1.12, 0.92, 0.34, 0.99, 0.99],
  [1.95, 0.91, 0.34, 0.88, 0.88],
  [2.2, 0.86, 0.32, 0.8, 0.8],
];

/**
 * The rear doors hang from this roof: `electricDoors` reads its height at -0.22 and -1.32 to place
 * their hinges, so a new roof line tilts their axis too.
 */
const ELECTRIC_KEYS: readonly LoftKey[] = [
  [-2.4, 0.84, 0.5, 0.92, 0.92],
  [-2.3, 0.93, 0.44, 1, 1],
  [-2.12, 0.97, 0.4, 1.02, 1.12],
  [-1.5, 0.98, 0.38, 1.02, 1.37],
  [-1, 0.98, 0.38, 1.02, 1.51],
  [-0.5, 0.98, 0.38, 1.02, 1.585],
  [-0.1, 0.98, 0.38, 1.02, 1.61],
  [0.3, 0.98, 0.38, 1.02, 1.585],
  [1.2, 0.97, 0.38, 1.03, 1.03],
  [1.75, 0.965, 0.37, 0.96, 0.96],
  [2.4, 0.95, 0.35, 0.84, 0.84],
];

/**
 * Between the two middle rows nothing changes, which keeps the sides straight. Their 1.275 is half
 * of `wid`, the plane from which `busDoors` measures its leaves.
 */
const BUS_KEYS: readonly LoftKey[] = [
  [-6, 1.26, 0.4, 1.22, 2.98],
  [-5.8, 1.275, 0.38, 1.25, 3.12],
  [5.6, 1.275, 0.38, 1.25, 3.12],
  [6, 1.26, 0.4, 1.22, 3],
];

/**
 * The mirror has to stay beyond the limits that `sedanDoors` gives its front zones (0.83, 0.95,
 * 0.9), or it would swing with the door. The door outlines there are fixed numbers and don't
 * follow a change made here.
 */
const SEDAN: CarDesign = {
  len: 4.4,
  wid: 1.84,
  tr: 1.56,
  zf: 1.325,
  zr: -1.325,
  wr: 0.33,
  tw: 0.22,
  mass: 1350,
  y0: 0.36,
  y1: 1.46,
  bump: [0.35, 0.15],
  hitY: 0.55,
  hoodY: 0.9,
  shield: [0.93, 1.15, 1.46, 0.1],
  cabin: [-1.55, 0.12],
  bumperDim: [1.86, 0.2, 0.24],
  bumperY: 0.45,
  bumperOut: 0.03,
  accel: 7,
  vmax: 23,
  brake: 9,
  rev: 4,
  maxSteer: 0.6,
  latG: CAR_GRIP,
  hcg: 0.5,
  tilt: 0.2,
  aero: 1,
  impactK: 1,
  stiff: 1,
  maxCrush: 0.7,
  dentR: 0.38,
  engine: 1,
  blastK: 0.007,
  camDist: 6.2,
  camH: 1.25,
  door: [1, 0.3],
  gripY: 0.98,
  eye: [0.37, 1.2, 0],
  wheelS: [0.37, 0.93, 0.47],
  wheelTilt: 0.42,
  wheelR: 0.19,
  steerRatio: 4.3,
  keys: SEDAN_KEYS,
  endR: 0.14,
  cr: 0.1,
  sr: 0.1,
  dz: 0.1,
  gwb: 0.77,
  yb: 0.99,
  tumble: 0.17,
  glassIn: 0.008,
  glassCell: 0.04,
  linerY: 1.36,
  mirror: [0.92, 0.975, 0.97],
  cab: { hw: 0.84, z0: -1.05, z1: 0.62, floor: 0.39, eye: 0.82 },
  fuel: { L: 50, diesel: false, cap: [0.925, 0.88, -1.62], core: [0.3, 0.32, -0.95] },
};

/**
 * `int` stretches the sedan's seats: the driver's x becomes 0.37 * 1.05 = 0.39 and z 0.1 * 1.1 =
 * 0.11. With `nose` set, the bonnet ends at 2.4 - 0.3 * 0.8 = 2.16 instead of being measured from
 * `endR`.
 */
const ELECTRIC: CarDesign = {
  len: 4.8,
  wid: 1.96,
  tr: 1.66,
  zf: 1.45,
  zr: -1.45,
  wr: 0.36,
  tw: 0.25,
  mass: 2100,
  y0: 0.38,
  y1: 1.6,
  bump: [0.38, 0.14],
  hitY: 0.6,
  hoodY: 0.96,
  shield: [1.03, 1.2, 1.58, 0.3],
  cabin: [-1.95, 0.3],
  bumperDim: [1.8, 0.24, 0.2],
  bumperY: 0.5,
  bumperOut: -0.07,
  accel: 10,
  vmax: 30,
  brake: 9.5,
  rev: 5,
  maxSteer: 0.58,
  latG: CAR_GRIP,
  hcg: 0.48,
  tilt: 0.15,
  aero: 0.85,
  impactK: 1.1,
  stiff: 1.1,
  maxCrush: 0.65,
  dentR: 0.4,
  engine: 0,
  blastK: 0.0048,
  camDist: 6.8,
  camH: 1.35,
  door: [1.02, 0.2],
  gripY: 1.04,
  eye: [0.4, 1.24, -0.03],
  wheelS: [0.4, 0.97, 0.55],
  wheelTilt: 0.45,
  wheelR: 0.18,
  steerRatio: 4,
  keys: ELECTRIC_KEYS,
  endR: 0.26,
  cr: 0.12,
  sr: 0.1,
  // Grows from 0.12 to 0.19 between z = 0.9 and 1.8; the one below goes from 0.1 to 0.21 over the
  // same stretch.
  crAt: (z) => 0.12 + 0.07 * towardsNose(z),
  srAt: (z) => 0.1 + 0.11 * towardsNose(z),
  dz: 0.1,
  gwb: 0.86,
  yb: 1.02,
  tumble: 0.3,
  nose: { R: 0.8, p: 2.3, pv: 2.1, yc: 0.3 },
  glassIn: 0.008,
  glassCell: 0.04,
  linerY: 1.5,
  int: { sx: 1.05, sz: 1.1, oz: 0, dy: 0.04 },
  mirror: [0.93, 1.06, 1.1],
  cab: { hw: 0.86, z0: -1.55, z1: 0.82, floor: 0.41, eye: 0.86 },
  batt: { hx: 0.7, y0: 0.27, y1: 0.385, z0: -1, z1: 0.98 },
};

const BUS: CarDesign = {
  len: 12,
  wid: 2.55,
  tr: 2.1,
  zf: 3.4,
  zr: -2.6,
  wr: 0.5,
  tw: 0.3,
  mass: 12000,
  y0: 0.38,
  y1: 3.15,
  bump: [0.38, 0.32],
  hitY: 0.8,
  bumperDim: [2.57, 0.35, 0.22],
  bumperY: 0.55,
  bumperOut: 0.03,
  accel: 2.4,
  vmax: 19,
  brake: 6.5,
  rev: 2,
  maxSteer: 0.55,
  latG: BUS_GRIP,
  hcg: 1.1,
  tilt: 0.12,
  aero: 2.2,
  impactK: 1.3,
  stiff: 1.6,
  maxCrush: 0.55,
  dentR: 0.55,
  engine: -1,
  blastK: 0.0018,
  camDist: 12,
  camH: 2.6,
  door: [-1.45, 5.1],
  gripY: 1.25,
  eye: [0.6, 1.95, 4.9],
  wheelS: [0.6, 1.42, 5.36],
  wheelTilt: 1,
  wheelR: 0.24,
  steerRatio: 6,
  keys: BUS_KEYS,
  endR: 0.1,
  cr: 0.12,
  sr: 0.004, // and no `tumble`: each side is one upright plane, in which its windows and glass doors lie
  rr: 0.14,
  dz: 0.15,
  gwb: 1.271,
  yb: 1.25,
  tumble: 0,
  glassIn: 0.012,
  glassCell: 0.06,
  linerY: 2.64,
  mirror: [0.92, 0.975, 0.97],
  cab: { hw: 1.2, z0: -5.7, z1: 5.5, floor: 0.44, eye: 9 },
  fuel: { L: 200, diesel: true, cap: [1.28, 0.78, 1.55], core: [0.95, 0.32, 1.55] },
};

/**
 * Worked out once, on import. The designs and constants must therefore stand above this line,
 * while `complete` may follow, as function declarations are hoisted.
 */
export const SPECS: Readonly<Record<CarKind, CarSpec>> = {
  sedan: complete('sedan', SEDAN, sedanOpenings(SEDAN), sedanDoors(), carSeats(SEDAN)),
  ev: complete('ev', ELECTRIC, electricOpenings(ELECTRIC), electricDoors(ELECTRIC), carSeats(ELECTRIC)),
  bus: complete('bus', BUS, busOpenings(BUS), busDoors(BUS), busSeats()),
};

/** Height of the lowest side window, m: water above it comes in. */
export function beltOf({ windows, hoodY }: CarSpec): number {
  // Side panes are those that face mostly sideways, which leaves out windscreen and rear window. Y
  // may point up or down, so the lower of the two ends is the sill.
  const sills = windows
    .filter(({ Z }) => Math.abs(Z.x) > 0.5)
    .map(({ o, Y, v0, v1 }) => o.y + Math.min(Y.y * v0, Y.y * v1));
  // `Math.min` of nothing would be Infinity, and no water would ever come in.
  return sills.length > 0 ? Math.min(...sills) : (hoodY ?? 0.95);
}

/**
 * Adds to a design what follows from it, so that mass, track and axles are set in one place.
 * Openings are spread after the design and would replace fields of the same name.
 */
function complete(
  kind: CarKind,
  design: CarDesign,
  openings: Openings,
  doors: readonly DoorDef[],
  seats: readonly SeatSlot[],
): CarSpec {
  const { mass, len, wid, tr, zf, zr } = design;
  const wb = zf - zr;
  // For each wheel: a sedan gets 1350 * 25.9 = 34965 N/m.
  const kSp = mass * SPRING;
  const cSp = mass * DAMPER;
  // Positive x is the car's left. `W` lists the wheels front left, front right, rear left, rear
  // right.
  const left = tr / 2;
  return {
    ...design,
    kind,
    car: kind !== 'bus',
    bus: kind === 'bus',
    ev: kind === 'ev',
    wb,
    W: [
      [left, zf],
      [-left, zf],
      [left, zr],
      [-left, zr],
    ],
    kSp,
    cSp,
    kRoll: kSp * tr ** 2 * ANTI_ROLL,
    cRoll: cSp * tr ** 2 * ANTI_ROLL,
    iPitch: mass * (wb / 2) ** 2 * 0.9,
    iRoll: mass * (wid / 2) ** 2 * 0.39,
    iYaw: (mass * (len ** 2 + wid ** 2)) / 12, // a flat plate's
    ...openings,
    doors,
    doorRegions: regionsOf(doors),
    seats,
  };
}

/** 0 behind the front axle .. 1 at the nose. */
function towardsNose(z: number): number {
  // Clamped at both ends: z = 1.35 gives 0.5, and from 1.8 on it stays 1.
  return Math.max(0, Math.min(1, (z - 0.9) / 0.9));
}
