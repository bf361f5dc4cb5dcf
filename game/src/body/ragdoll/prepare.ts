// prepare.ts: what the solver derives from a body definition, once, for all bodies of that definition.

import type {
  ArmTwist,
  BallLimit,
  BodyDef,
  Cone,
  Cut,
  LegTwist,
  PairFrame,
  Particle,
} from '../shape/body-def';
import { _bx, _by, _bz, basis, frameOf, nrm, swingApply } from './geometry';

export interface ConeRest {
  pitch0: number; // rad, swing of the limb at rest in the parent frame
  roll0: number;
  par: Particle[]; // trunk particles that take the reaction torque
}

/** Unit vectors in the pelvis frame. */
export interface TwistRest {
  axis: number[]; // hip to ankle
  fwd: number[]; // heel to toe
}

/** Unit vectors in the chest frame. */
export interface ArmRest {
  N: number[]; // the upper arm's neutral direction: raised forward and outward
  rN: number[]; // where the elbow bends to in that pose
}

/** Axes of the child frame in the parent frame, and the axes that split its swing. */
export interface BallRest {
  y0: number[];
  x0: number[];
  e1: number[]; // flexion
  e2: number[]; // lateral bending
}

export interface Prep {
  midOf: Int8Array; // long bone of a mid particle, -1 for others
  midRows: Int32Array; // mid, near and far particle of each long bone, as offsets in `x`, then the mid itself
  rigid: Uint8Array; // 1 = distance constraint of a fixed length
  SPAN: Int16Array; // particle pairs across a joint, the limb's side second
  VOL: Float32Array; // m3 of water displaced
  LUNGW: Float32Array; // share of the lungs' air
  coneRest: ConeRest[];
  twistRest: TwistRest[];
  armRest: ArmRest[];
  ballRest: BallRest[];
  twistMask: Uint8Array[]; // per leg: particles that turn with it
  armMask: Uint8Array[]; // per arm: particles that turn with the forearm
  props: Particle[][]; // per cut: those particles beyond it that could hold up what lies beyond it
}

const TISSUE = 1060; // kg/m3

// Never on the definition itself: a scaled copy would take the tables of the original along.
const known = new WeakMap<BodyDef, Prep>();

export function prepare(def: BodyDef): Prep {
  const done = known.get(def);
  if (done) return done;
  const { NP, NC, MASS, LONG_BONES } = def;
  const midOf = new Int8Array(NP).fill(-1);
  LONG_BONES.forEach(({ mid }, b) => {
    midOf[mid] = b;
  });
  const density = def.density ?? TISSUE;
  const LUNGW = new Float32Array(NP);
  for (const [p, share] of def.LUNG ?? [[def.CHEST, 1] as const]) LUNGW[p] = share;
  const mask = (particles: readonly Particle[], bones: readonly number[]) => {
    const flags = new Uint8Array(NP);
    for (const p of particles) flags[p] = 1;
    for (const b of bones) flags[LONG_BONES[b].mid] = 1;
    return flags;
  };

  const coneRest = def.CONES.map((cone) => restCone(def, cone));
  const prep: Prep = {
    midOf,
    midRows: Int32Array.from(LONG_BONES.flatMap(({ mid, prox, dist }) => [mid * 3, prox * 3, dist * 3, mid])),
    rigid: Uint8Array.from({ length: NC }, (_, c) => (def.C_MAX[c] - def.C_MIN[c] < 1e-5 ? 1 : 0)),
    SPAN: spans(def, coneRest),
    VOL: MASS.map((m) => m / density),
    LUNGW,
    coneRest,
    twistRest: (def.TWISTS ?? []).map((twist) => restTwist(def, twist)),
    armRest: (def.ARM_TWISTS ?? []).map((arm) => restArm(def, arm)),
    ballRest: (def.BALL_LIMITS ?? []).map((ball) => restBall(def, ball)),
    twistMask: (def.TWISTS ?? []).map(({ move, legs }) => mask(move, legs)),
    armMask: (def.ARM_TWISTS ?? []).map(({ w, h, arm }) => mask([w, h], [arm[1]])),
    props: def.CUTS.map((cut) => holders(def, cut)),
  };
  known.set(def, prep);
  return prep;
}

/** The pairs whose distance tells how fast a joint moves. One that comes again keeps its place. */
function spans(def: BodyDef, coneRest: ConeRest[]): Int16Array {
  const pairs = new Map<number, [Particle, Particle]>();
  const add = (a: Particle, b: Particle) => pairs.set(Math.min(a, b) * 256 + Math.max(a, b), [a, b]);
  for (const { a, c } of def.HINGES) add(a, c);
  def.CONES.forEach(({ c }, i) => {
    for (const p of coneRest[i].par) add(p, c);
  });
  return Int16Array.from([...pairs.values()].flat());
}

/** A limp limb on the floor holds itself, but no trunk. */
function holders({ CUTS }: BodyDef, { long, piece }: Cut): Particle[] {
  if (long >= 0) return [...piece];
  const limbs = new Set(CUTS.filter((cut) => cut.long >= 0).flatMap((cut) => cut.piece));
  return piece.filter((p) => !limbs.has(p));
}

type Vec = number[];

function between(def: BodyDef, to: Particle, from: Particle): Vec {
  const { REST } = def;
  return [0, 1, 2].map((k) => REST[to * 3 + k] - REST[from * 3 + k]);
}

/** A direction seen in the frame that two particle pairs span at rest. */
function seenFrom(def: BodyDef, { fx, fy }: PairFrame, v: Vec): Vec {
  if (!basis(between(def, fx[0], fx[1]), between(def, fy[0], fy[1]))) {
    throw new Error(`The ${def.kind} definition has a limit without a frame: particles ${[...fx, ...fy]}.`);
  }
  return [dot(v, _bx), dot(v, _by), dot(v, _bz)];
}

function restCone(def: BodyDef, cone: Cone): ConeRest {
  const [lx, ly, lz] = nrm(seenFrom(def, cone, between(def, cone.c, cone.j)));
  return {
    pitch0: Math.atan2(lz, -ly),
    roll0: Math.asin(Math.min(1, Math.max(-1, lx * cone.side))),
    par: [...new Set([...cone.fx, ...cone.fy])].filter((p) => p !== cone.j),
  };
}

function restTwist(def: BodyDef, twist: LegTwist): TwistRest {
  return {
    axis: nrm(seenFrom(def, twist, between(def, twist.b, twist.a))),
    fwd: nrm(seenFrom(def, twist, between(def, twist.f1, twist.f0))),
  };
}

function restArm(def: BodyDef, arm: ArmTwist): ArmRest {
  const upper = nrm(seenFrom(def, arm, between(def, arm.e, arm.s)));
  const fore = seenFrom(def, arm, between(def, arm.w, arm.e));
  const along = dot(fore, upper);
  const bend = nrm(fore.map((v, k) => v - upper[k] * along));
  const N = nrm([arm.side, 0, 1]);
  return { N, rN: swingApply(upper, N, bend) };
}

function restBall(def: BodyDef, { pf, cf }: BallLimit): BallRest {
  const parent = new Float64Array(9);
  const child = new Float64Array(9);
  frameOf(pf, def.REST, parent);
  frameOf(cf, def.REST, child);
  const inParent = (axis: number) =>
    [0, 3, 6].map((row) => dot(parent.subarray(row, row + 3), child.subarray(axis, axis + 3)));
  const y0 = inParent(3);
  return { y0, x0: inParent(0), e1: [1, 0, 0], e2: nrm([0, y0[2], -y0[1]]) }; // e2 = y0 x e1
}

function dot(a: ArrayLike<number>, b: ArrayLike<number>): number {
  return a[0] * b[0] + a[1] * b[1] + a[2] * b[2];
}
