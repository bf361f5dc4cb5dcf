// joint-audit.ts: how far people's joints go, against what real ones allow; how much their bones stretch, and how deep limbs
// sink into the body. It only looks: hand it everybody on every frame, then read the report.

import { Quaternion, Vector3 } from 'three';
import type { Ragdoll } from '../../game/src/body/ragdoll/ragdoll';
import type { BodyDef, Particle } from '../../game/src/body/shape/body-def';
import { TORSO_RINGS } from '../../game/src/body/shape/human-mesh';
import { B, CUT_NECK } from '../../game/src/body/skeleton/bones';
import { LONG, P } from '../../game/src/body/skeleton/particles';
import { CAP, CAPS } from '../../game/src/body/skeleton/volumes';
import { clamp } from '../../game/src/core/maths';

/** Degrees that people reach, in the order of the report. */
export const REF = {
  spineFlex: [-30, 75], // from pelvis to chest, forwards
  spineLat: [-35, 35], // to the left
  spineTwist: [-45, 45],
  neckFlex: [-60, 60],
  neckLat: [-41, 41],
  neckTwist: [-79, 79],
  elbowFlex: [-5, 145], // 0 is straight
  humRot: [-90, 70], // forearm outwards; only a bent elbow shows it
  elbowCrease: [0, 35], // between the way the elbow bends and its crease in the mesh
  wristFlex: [-70, 85], // towards the palm
  wristDev: [-35, 25], // towards the thumb
  kneeFlex: [-5, 150],
  kneeDir: [0, 40], // between the way the knee bends and the heel; over 90 it is bent backwards or sideways
  kneeCrease: [0, 35],
  ankleFlex: [-50, 25], // toes up
  ankleInv: [-20, 30],
  hipFlex: [-30, 125],
  hipAbd: [-31, 53],
  legTwist: [-60, 60], // toes against the pelvis
  shoFlex: [-61, 180],
  shoAbd: [-48, 134],
} as const;

type Angle = keyof typeof REF;

/** Whom it measures: a creature, or a body alone. */
export interface Audited {
  readonly id?: number | string;
  readonly state?: string;
  readonly rag: Ragdoll;
}

const FAR = 15; // degrees beyond the range
const SUNK = 0.02; // m
const DEEP = 0.05; // m
const BENT = 30; // degrees from which a joint shows the way it bends

/** The worst that was seen of something, and who did it. */
class Worst {
  value = 0;
  by = '';

  see(value: number, by: string): void {
    if (value <= this.value) return;
    this.value = value;
    this.by = by;
  }
}

class Range {
  low = Number.POSITIVE_INFINITY;
  high = Number.NEGATIVE_INFINITY;
  count = 0;
  far = 0;
  readonly excess = new Worst();
}

export class JointAudit {
  count = 0; // bodies measured
  private readonly ranges = new Map<Angle, Range>();
  private readonly stretch = new Worst();
  private stretchSum = 0;
  private readonly armInBody = new Worst();
  private armsSunk = 0;
  private armsDeep = 0;
  private readonly legInLeg = new Worst();
  private legsSunk = 0;
  private tag = '';

  /** `def`: that of people; others are not measured. */
  constructor(readonly def: BodyDef) {}

  /** `t`: s, for the report alone. */
  measure({ id, state, rag }: Audited, t = 0): void {
    if (this.def.kind !== 'human') return;
    this.tag = `${id ?? '?'}/${state ?? ''}@${t.toFixed(2)}`;
    this.count++;
    const body = new Posture(this.def, rag);
    this.bones(rag);
    this.arms(body);
    this.legs(body);
    for (const [angle, degrees] of anglesOf(body)) this.record(angle, degrees);
  }

  report(): Record<string, string> {
    const lines: Record<string, string> = {};
    for (const [angle, [from, to]] of entries(REF)) {
      const range = this.ranges.get(angle);
      if (!range) continue;
      const { low, high, excess, far, count } = range;
      const seen = `${Math.round(low)}..${Math.round(high)} ref ${from}..${to}`;
      lines[angle] =
        `${seen} over ${Math.round(excess.value)} [${excess.by}] (>${FAR}: ${percent(far, count)})`;
    }
    const { legInLeg, armInBody, stretch, count } = this;
    const cm = ({ value, by }: Worst) => `max ${(100 * value).toFixed(1)}cm [${by}]`;
    lines.legInLeg = `${cm(legInLeg)} >2cm ${percent(this.legsSunk, count)}`;
    lines.armInBody = `${cm(armInBody)} >2cm ${percent(this.armsSunk, count)} >5cm ${percent(this.armsDeep, count)}`;
    const mean = (100 * this.stretchSum) / Math.max(1, count);
    lines.stretch = `max ${(100 * stretch.value).toFixed(1)}% (${stretch.by}) mean-of-max ${mean.toFixed(2)}%`;
    return lines;
  }

  private record(angle: Angle, degrees: number): void {
    if (!Number.isFinite(degrees)) return;
    let range = this.ranges.get(angle);
    if (!range) {
      range = new Range();
      this.ranges.set(angle, range);
    }
    const [from, to] = REF[angle];
    const excess = Math.max(from - degrees, degrees - to, 0);
    range.low = Math.min(range.low, degrees);
    range.high = Math.max(range.high, degrees);
    range.count++;
    if (excess > FAR) range.far++;
    range.excess.see(excess, this.tag);
  }

  /** The length of each whole bone, and of the halves of a broken one. */
  private bones(rag: Ragdoll): void {
    const { worst, pair } = worstStretch(rag);
    this.stretchSum += worst;
    this.stretch.see(worst, pair);
  }

  private arms(body: Posture): void {
    const depth = Math.max(0, ...armSamples(body).map((point) => depthInTorso(body, point)));
    if (depth > SUNK) this.armsSunk++;
    if (depth > DEEP) this.armsDeep++;
    this.armInBody.see(depth, this.tag);
  }

  private legs(body: Posture): void {
    const { severed } = body.rag;
    if ([LONG.FEMUR_L, LONG.FEMUR_R, LONG.TIBIA_L, LONG.TIBIA_R].some((cut) => severed[cut])) return;
    const overlap = Math.max(0, ...LEG_PAIRS.map(([a, b]) => overlapOf(body, a, b)));
    if (overlap > SUNK) this.legsSunk++;
    this.legInLeg.see(overlap, this.tag);
  }
}

const percent = (some: number, all: number) => `${((100 * some) / Math.max(1, all)).toFixed(1)}%`;

function entries<K extends string, V>(record: Readonly<Record<K, V>>): [K, V][] {
  return Object.entries(record) as [K, V][];
}

/** The largest relative error among the bones' lengths, and its two particles. */
export function worstStretch(rag: Ragdoll): { worst: number; pair: string } {
  const { x, def, cActive, cMin, attached, prep } = rag;
  let worst = 0;
  let pair = '';
  for (let c = 0; c < def.NC; c++) {
    const a = def.C_A[c];
    const b = def.C_B[c];
    if (!cActive[c] || !prep.rigid[c] || attached[a] || attached[b]) continue;
    const length = Math.hypot(...[0, 1, 2].map((k) => x[3 * a + k] - x[3 * b + k]));
    const error = Math.abs(length / cMin[c] - 1);
    if (error <= worst) continue;
    worst = error;
    pair = `${a}-${b}`;
  }
  return { worst, pair };
}

// ---- a body as it is

type Axes = readonly [x: Vector3, y: Vector3, z: Vector3];

/**
 * A body's pose at the size of the rest pose. The frames are its own: those of the body follow what is drawn, which lags up
 * to 3 cm behind somebody who runs.
 */
class Posture {
  private readonly x: Float32Array;
  private readonly frames: Float32Array;

  constructor(
    readonly def: BodyDef,
    readonly rag: Ragdoll,
  ) {
    const size = rag.def.scale ?? 1;
    this.x = rag.x.map((v) => v / size);
    this.frames = new Float32Array(rag.frames.length);
    def.computeFrames(this.x, this.frames, rag.zt.slice(), rag.fractured, rag.severed, rag.palm);
  }

  at(i: Particle): Vector3 {
    return new Vector3().fromArray(this.x, 3 * i);
  }

  atRest(i: Particle): Vector3 {
    return new Vector3().fromArray(this.def.REST, 3 * i);
  }

  /** The unit direction from particle b to a. */
  along(a: Particle, b: Particle): Vector3 {
    return this.at(a).sub(this.at(b)).normalize();
  }

  alongAtRest(a: Particle, b: Particle): Vector3 {
    return this.atRest(a).sub(this.atRest(b)).normalize();
  }

  axes(bone: number): Axes {
    return axesIn(this.frames, bone);
  }

  restAxes(bone: number): Axes {
    return axesIn(this.def.REST_FRAMES, bone);
  }

  /** Where a point that moves with the bone lies in the rest pose. */
  toRest(point: Vector3, bone: number): Vector3 {
    const origin = new Vector3().fromArray(this.frames, 16 * bone + 12);
    const local = seenFrom(point.clone().sub(origin), this.axes(bone));
    const [x, y, z] = this.restAxes(bone);
    return new Vector3()
      .fromArray(this.def.REST_FRAMES, 16 * bone + 12)
      .addScaledVector(x, local.x)
      .addScaledVector(y, local.y)
      .addScaledVector(z, local.z);
  }

  /** Neither broken nor cut off. */
  isWhole(longBone: number): boolean {
    return !this.rag.fractured[longBone] && !this.rag.severed[longBone];
  }
}

const axesIn = (frames: Float32Array, bone: number): Axes => {
  const axis = (k: number) => new Vector3().fromArray(frames, 16 * bone + 4 * k).normalize();
  return [axis(0), axis(1), axis(2)];
};

const seenFrom = (v: Vector3, [x, y, z]: Axes) => new Vector3(v.dot(x), v.dot(y), v.dot(z));

// ---- limbs inside the body

/** From where to where of the rest pose's height a skin bone carries the torso's shape, m. */
const TORSO: readonly (readonly [bone: number, from: number, to: number])[] = [
  [B.PELVIS, 0, 1.11],
  [B.SPINE, 1.05, 1.3],
  [B.CHEST, 1.2, 9],
];

function armSamples(body: Posture): Vector3[] {
  const { severed } = body.rag;
  return [0, 1].flatMap((s) => {
    if (severed[LONG.HUMERUS_L + s]) return [];
    const [shoulder, elbow] = [body.at(P.SHO_L + s), body.at(P.ELB_L + s)];
    const upper = [0.75, 1].map((t) => shoulder.clone().lerp(elbow, t));
    if (severed[LONG.FOREARM_L + s]) return upper;
    const [wrist, hand] = [body.at(P.WRI_L + s), body.at(P.HAND_L + s)];
    return [
      ...upper,
      ...[0.25, 0.5, 0.75, 1].map((t) => elbow.clone().lerp(wrist, t)),
      ...[0.5, 1].map((t) => wrist.clone().lerp(hand, t)),
    ];
  });
}

function depthInTorso(body: Posture, point: Vector3): number {
  const depths = TORSO.map(([bone, from, to]) => {
    const { x, y, z } = body.toRest(point, bone);
    const ring = y >= from && y < to ? ringAt(y) : null;
    if (!ring) return 0;
    const [rx, rz, cz] = ring;
    return (1 - Math.hypot(x / rx, (z - cz) / rz)) * Math.min(rx, rz);
  });
  return Math.max(...depths);
}

/** The torso's cross-section at a height: half its width and depth, and its middle along z. Rings go from the top down. */
function ringAt(y: number): number[] | null {
  const below = TORSO_RINGS.findIndex(([height]) => height <= y);
  if (below < 0 || y > TORSO_RINGS[0][0]) return null;
  const low = TORSO_RINGS[below];
  const high = TORSO_RINGS[Math.max(0, below - 1)];
  const t = high === low ? 0 : (y - low[0]) / (high[0] - low[0]);
  return low.slice(1).map((v, k) => v + t * (high[k + 1] - v));
}

const LEG_PAIRS = [
  [CAP.THL, CAP.THR],
  [CAP.THL, CAP.SHR],
  [CAP.SHL, CAP.THR],
  [CAP.SHL, CAP.SHR],
] as const;

function overlapOf(body: Posture, first: number, second: number): number {
  const [a, b, r] = CAPS[first];
  const [c, d, q] = CAPS[second];
  const from = body.at(c);
  const bone = body.at(d).sub(from);
  const gaps = Array.from({ length: 11 }, (_, n) => {
    const point = body.at(a).lerp(body.at(b), n / 10);
    const t = clamp(point.clone().sub(from).dot(bone) / bone.lengthSq(), 0, 1);
    return point.distanceTo(from.clone().addScaledVector(bone, t));
  });
  return r + q - Math.min(...gaps);
}

// ---- angles, all in degrees

const DEGREES = 180 / Math.PI;

function* anglesOf(body: Posture): Generator<[Angle, number]> {
  const spine = between(body, B.PELVIS, B.CHEST);
  yield ['spineFlex', spine.flex];
  yield ['spineLat', spine.aside];
  yield ['spineTwist', spine.twist];
  if (!body.rag.severed[CUT_NECK]) {
    const neck = between(body, B.CHEST, B.HEAD);
    yield ['neckFlex', neck.flex];
    yield ['neckLat', neck.aside];
    yield ['neckTwist', neck.twist];
  }
  for (const s of [0, 1] as const) {
    if (body.isWhole(LONG.HUMERUS_L + s)) yield* armAngles(body, s);
    if (body.isWhole(LONG.FEMUR_L + s)) yield* legAngles(body, s);
  }
}

function* armAngles(body: Posture, s: 0 | 1): Generator<[Angle, number]> {
  const side = s === 0 ? 1 : -1;
  const [shoulder, elbow, wrist, hand] = [P.SHO_L + s, P.ELB_L + s, P.WRI_L + s, P.HAND_L + s];
  const swung = swingOf(body, B.CHEST, elbow, shoulder);
  yield ['shoFlex', -swung.x];
  yield ['shoAbd', swung.z * side];
  if (!body.isWhole(LONG.FOREARM_L + s)) return;

  const upper = body.along(elbow, shoulder);
  const fore = body.along(wrist, elbow);
  const flex = upper.angleTo(fore) * DEGREES;
  yield ['elbowFlex', flex];
  if (flex > BENT) {
    const rotation = humerusRotation(body, s, upper, fore);
    if (rotation !== null) yield ['humRot', rotation];
    const crease = body.axes(s === 0 ? B.UPARM2_L : B.UPARM2_R)[2];
    yield ['elbowCrease', Math.abs(angleAbout(upper, crease, fore))];
  }
  const h = seenFrom(body.along(hand, wrist), body.axes(s === 0 ? B.FORE2_L : B.FORE2_R));
  yield ['wristFlex', Math.atan2(-h.x * side, -h.y) * DEGREES];
  yield ['wristDev', Math.atan2(h.z, -h.y) * DEGREES];
}

/** How far the upper arm is turned about itself, outwards; null where that has no meaning. */
function humerusRotation(body: Posture, s: 0 | 1, upper: Vector3, fore: Vector3): number | null {
  const x = body.along(P.SHO_L, P.SHO_R);
  const y = body.along(P.NECK, P.SPINE).projectOnPlane(x).normalize();
  const thorax: Axes = [x, y, x.clone().cross(y)];
  const { N, rN } = body.rag.prep.armRest[s];
  const neutral = new Vector3().fromArray(N);
  const a = seenFrom(upper, thorax);
  const reference = carry(new Vector3().fromArray(rN), neutral, a);
  if (!reference || neutral.dot(a) <= -0.3) return null;
  return -angleAbout(a, reference, seenFrom(fore, thorax)) * (s === 0 ? 1 : -1);
}

function* legAngles(body: Posture, s: 0 | 1): Generator<[Angle, number]> {
  const side = s === 0 ? 1 : -1;
  const [hip, knee, ankle] = [P.HIP_L + s, P.KNEE_L + s, P.ANK_L + s];
  const swung = swingOf(body, B.PELVIS, knee, hip);
  yield ['hipFlex', -swung.x];
  yield ['hipAbd', swung.z * side];
  if (!body.isWhole(LONG.TIBIA_L + s)) return; // below a break the solver measures no twist either

  yield ['legTwist', body.rag.twistAng[s] * DEGREES];
  const thigh = body.along(knee, hip);
  const shin = body.along(ankle, knee);
  const flex = thigh.angleTo(shin) * DEGREES;
  yield ['kneeFlex', flex];
  if (flex > BENT) {
    const back = body.along(P.HEEL_L + s, P.TOE_L + s).projectOnPlane(shin);
    yield ['kneeDir', thigh.clone().negate().projectOnPlane(shin).angleTo(back) * DEGREES];
    const crease = body.axes(s === 0 ? B.THIGH2_L : B.THIGH2_R)[2].negate();
    yield ['kneeCrease', Math.abs(angleAbout(thigh, crease, shin))];
  }
  const foot = s === 0 ? B.FOOT_L : B.FOOT_R;
  const now = seenFrom(shin.clone().negate(), body.axes(foot));
  const rest = seenFrom(body.alongAtRest(knee, ankle), body.restAxes(foot));
  yield ['ankleFlex', (Math.atan2(now.z, now.y) - Math.atan2(rest.z, rest.y)) * DEGREES];
  yield ['ankleInv', (Math.atan2(-now.x * side, now.y) - Math.atan2(-rest.x * side, rest.y)) * DEGREES];
}

/** How one part of the trunk is bent and turned against another. */
function between(
  body: Posture,
  parent: number,
  child: number,
): { flex: number; aside: number; twist: number } {
  const [x0, y0] = body.restAxes(child).map((axis) => seenFrom(axis, body.restAxes(parent)));
  const [x, y] = body.axes(child).map((axis) => seenFrom(axis, body.axes(parent)));
  const swung = swing(y0, y);
  const sideways = y0
    .clone()
    .cross(new Vector3(1, 0, 0))
    .normalize();
  const carried = carry(x0, y0, y);
  return { flex: swung.x, aside: swung.dot(sideways), twist: carried ? angleAbout(y, carried, x) : 0 };
}

/** The swing of a limb, from joint to end, against the trunk. */
function swingOf(body: Posture, trunk: number, end: Particle, joint: Particle): Vector3 {
  const rest = seenFrom(body.alongAtRest(end, joint), body.restAxes(trunk));
  return swing(rest, seenFrom(body.along(end, joint), body.axes(trunk)));
}

/** The turn from u to v: its axis, as long as its angle. */
function swing(u: Vector3, v: Vector3): Vector3 {
  const axis = u.clone().cross(v);
  return axis.length() > 1e-6 ? axis.setLength(u.angleTo(v) * DEGREES) : axis.set(0, 0, 0);
}

function angleAbout(axis: Vector3, u: Vector3, v: Vector3): number {
  const from = u.clone().projectOnPlane(axis);
  const to = v.clone().projectOnPlane(axis);
  return Math.atan2(from.clone().cross(to).dot(axis), from.dot(to)) * DEGREES;
}

/** r, turned with u to v on the shortest way; there is none to nearly the opposite. */
function carry(r: Vector3, u: Vector3, v: Vector3): Vector3 | null {
  if (u.dot(v) < -0.95) return null;
  return r.clone().applyQuaternion(new Quaternion().setFromUnitVectors(u, v));
}
