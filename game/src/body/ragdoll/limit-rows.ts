// limit-rows.ts: the joint limits of a definition as the solver's loops want them: offsets into the flat arrays
// instead of particles, radians, and the ends of each range as directions, so that a limb inside its range needs
// no trigonometry.

import type { BodyDef, HeadLimit, Hinge, LegTwist, Pair, PairFrame, Particle } from '../shape/body-def';
import { D2R } from './constants';
import type { Prep } from './prepare';
import type { Ragdoll } from './ragdoll';

/** A pair frame's four particles, as offsets. Limits with the same frame share one record. */
export interface FrameRow {
  x0: number;
  x1: number;
  y0: number;
  y1: number;
}

/** A range of angles on the circle, as the directions of its ends. */
export interface Sector {
  loC: number;
  loS: number;
  hiC: number;
  hiS: number;
  wide: boolean; // more than half a turn
}

export interface HingeRow {
  a: number;
  b: number;
  c: number;
  sign: number;
  axis: number; // offset in the bone matrices of the reference direction, or -1:
  ref: FrameRow; // then it is the cross product of these pairs
  heel: number; // -1 without a foot
  toe: number;
  upper: number; // long bones on both sides of the joint
  lower: number;
}

export interface ConeRow {
  j: number;
  side: number;
  frame: FrameRow;
  par: Int32Array; // offsets of the trunk particles that take the reaction
  pitch0: number; // rad, rest
  roll0: number;
  pitchLo: number;
  pitchHi: number;
  rollLo: number;
  rollHi: number;
  swing: Sector; // the pitch range, with the rest pitch added
  midC: number; // its middle
  midS: number;
  tiltLo: number; // the roll range as sines, with the rest roll added
  tiltHi: number;
  inner: Inner;
}

/** What lies so far inside a cone that a single step can't lead out of it. */
export interface Inner {
  swing: Sector;
  tiltLo: number;
  tiltHi: number;
}

export interface LegRow {
  hip: number;
  ankle: number;
  heel: number;
  toe: number;
  knee: Particle;
  foot: Particle;
  frame: FrameRow;
  move: readonly Particle[];
  sole: readonly Particle[]; // heel and toe
  lower: readonly Particle[]; // all below the knee, the middle of the shin too
  lowerMask: Uint8Array; // the same as flags
  femur: number;
  tibia: number;
  lim: number; // rad
  limCos: number; // just inside it
  innerCos: number; // a step's way inside it
  axis: ArrayLike<number>; // rest directions in the frame
  fwd: ArrayLike<number>;
  mask: Uint8Array; // what turns with the leg
}

export interface HeadRow {
  neck: number;
  head: number;
  face: number;
  frame: FrameRow;
  cut: number;
  yawCos: number;
  innerCos: number; // a step's way inside it
  yawSin: number;
}

export interface LimitRows {
  hinges: HingeRow[];
  cones: ConeRow[];
  legs: LegRow[];
  head: HeadRow | null;
}

/** Joints that a step's first round found well inside their ranges: its other rounds leave them alone. */
export interface AtEase {
  body: Ragdoll | null;
  joints: Uint8Array;
}

export const atEase = (): AtEase => ({ body: null, joints: new Uint8Array(32) });
// The cheap tests see each range smaller by this much, so that rounding can't hide an excess from the full ones.
const MARGIN = 1e-7; // rad
const STEP = 8 * D2R; // the most that a limb turns while a step puts it right

const known = new WeakMap<BodyDef, LimitRows>();
let lastDef: BodyDef | null = null;
let lastRows: LimitRows;

/** Made once per definition. The last answer is kept at hand, since a step asks for one body many times. */
export function limitRows({ def, prep }: Ragdoll): LimitRows {
  if (def === lastDef) return lastRows;
  let rows = known.get(def);
  if (!rows) {
    rows = build(def, prep);
    known.set(def, rows);
  }
  lastDef = def;
  lastRows = rows;
  return rows;
}

function build(def: BodyDef, prep: Prep): LimitRows {
  const frames = new Map<string, FrameRow>();
  const frameRow = ({ fx, fy }: PairFrame): FrameRow => {
    const key = [...fx, ...fy].join();
    const row = frames.get(key) ?? { x0: fx[0] * 3, x1: fx[1] * 3, y0: fy[0] * 3, y1: fy[1] * 3 };
    frames.set(key, row);
    return row;
  };
  return {
    hinges: def.HINGES.map((hinge) => hingeRow(hinge, frameRow, def.LONG_BONES)),
    cones: def.CONES.map((cone, i) => {
      const { pitch0, roll0, par } = prep.coneRest[i];
      const [pitchLo, pitchHi] = cone.pitch.map((a) => a * D2R);
      const [rollLo, rollHi] = cone.roll.map((a) => a * D2R);
      const middle = (pitchLo + pitchHi) / 2 + pitch0;
      return {
        j: cone.j * 3,
        side: cone.side,
        frame: frameRow(cone),
        par: Int32Array.from(par, (p) => p * 3),
        pitch0,
        roll0,
        pitchLo,
        pitchHi,
        rollLo,
        rollHi,
        swing: sector(pitchLo + pitch0, pitchHi + pitch0),
        midC: Math.cos(middle),
        midS: Math.sin(middle),
        tiltLo: sine(rollLo + roll0 + MARGIN),
        tiltHi: sine(rollHi + roll0 - MARGIN),
        inner: {
          swing: sector(pitchLo + pitch0 + STEP, pitchHi + pitch0 - STEP),
          tiltLo: sine(rollLo + roll0 + STEP),
          tiltHi: sine(rollHi + roll0 - STEP),
        },
      };
    }),
    legs: (def.TWISTS ?? []).map((twist, i) =>
      legRow(twist, frameRow(twist), prep, i, def.LONG_BONES[twist.legs[1]].mid),
    ),
    head: def.HEAD_LIMIT ? headRow(def.HEAD_LIMIT, frameRow(def.HEAD_LIMIT)) : null,
  };
}

const NO_PAIR: Pair = [0, 0];

function hingeRow(
  { a, b, c, sign, rx, ry, rbone, foot }: Hinge,
  frameRow: (f: PairFrame) => FrameRow,
  bones: BodyDef['LONG_BONES'],
): HingeRow {
  const between = (p: Particle, d: Particle) => bones.findIndex(({ prox, dist }) => prox === p && dist === d);
  return {
    a: a * 3,
    b: b * 3,
    c: c * 3,
    sign,
    axis: rbone === undefined ? -1 : rbone * 16 + 8,
    ref: frameRow({ fx: rx ?? NO_PAIR, fy: ry ?? NO_PAIR }),
    heel: foot ? foot[0] * 3 : -1,
    toe: foot ? foot[1] * 3 : -1,
    upper: between(a, b),
    lower: between(b, c),
  };
}

function legRow(twist: LegTwist, frame: FrameRow, prep: Prep, i: number, shin: Particle): LegRow {
  const lower = [shin, twist.b, twist.f0, twist.f1];
  return {
    hip: twist.a * 3,
    ankle: twist.b * 3,
    heel: twist.f0 * 3,
    toe: twist.f1 * 3,
    knee: twist.move[0],
    foot: twist.b,
    frame,
    move: twist.move,
    sole: [twist.f0, twist.f1],
    lower,
    lowerMask: prep.twistMask[i].map((_, p) => (lower.includes(p) ? 1 : 0)),
    femur: twist.legs[0],
    tibia: twist.legs[1],
    lim: twist.lim * D2R,
    limCos: Math.cos(twist.lim * D2R - MARGIN),
    innerCos: Math.cos(twist.lim * D2R - STEP),
    axis: prep.twistRest[i].axis,
    fwd: prep.twistRest[i].fwd,
    mask: prep.twistMask[i],
  };
}

function headRow({ neck, head, face, yaw, cut }: HeadLimit, frame: FrameRow): HeadRow {
  return {
    neck: neck * 3,
    head: head * 3,
    face: face * 3,
    frame,
    cut,
    yawCos: Math.cos(yaw * D2R),
    innerCos: Math.cos(yaw * D2R - STEP),
    yawSin: Math.sin(yaw * D2R),
  };
}

/** The end of a tilt range; a limb never gets past one that lies beyond the sideways axis. */
function sine(roll: number): number {
  return Math.abs(roll) < Math.PI / 2 ? Math.sin(roll) : 2 * Math.sign(roll);
}

// Angles are measured in -pi..pi and compared as they are, so a range ends there too.
function sector(lo: number, hi: number): Sector {
  const from = Math.max(lo, -Math.PI) + MARGIN;
  const to = Math.min(hi, Math.PI) - MARGIN;
  return {
    loC: Math.cos(from),
    loS: Math.sin(from),
    hiC: Math.cos(to),
    hiS: Math.sin(to),
    wide: to - from > Math.PI,
  };
}

/** Whether the direction (c, s), of any length, lies in the sector. */
export function within({ loC, loS, hiC, hiS, wide }: Sector, c: number, s: number): boolean {
  const pastLo = loC * s > loS * c;
  const beforeHi = hiS * c > hiC * s;
  return wide ? pastLo || beforeHi : pastLo && beforeHi;
}
