/*
 * Steps a standing body through turns, fractures and cuts and checks the axes and origins that
 * computeFrames writes. Each call also updates `zt`, from which the next one takes the twist of
 * the limbs, so the number and order of calls are part of what is tested. A Doll makes one call
 * when it is created and one after each turn; flags and palm wishes set by hand count from the
 * next call.
 */
import { expect, test } from 'vitest';
import { S } from '../../core/settings';
import { B, CUT_NECK, CUT_TORSO, CUTS, NB } from './bones';
import { computeFrames, LONG_LEN, torsoFrames } from './frames';
import { LONG, LONG_BONES, P, REST } from './particles';

type Axis = 0 | 1 | 2;
/**
 * Offsets of the axis columns within a bone's 16 numbers; the origin follows at 12.
 */
const [X, Y, Z] = [0, 4, 8];

/** A body whose joints a test turns step by step, as it would move in the game. */
class Doll {
  readonly x = REST.slice();
  readonly frames = new Float32Array(16 * NB);
  /**
   * Forward for each bone, as computeFrames needs before its first call.
   */
  readonly zt = Float32Array.from({ length: 3 * NB }, (_, i) => (i % 3 === 2 ? 1 : 0));
  readonly fractured = new Uint8Array(LONG_BONES.length);
  readonly severed = new Uint8Array(CUTS.length);
  readonly palm = new Float32Array(6);

  constructor() {
    this.look();
  }

  look(): void {
    computeFrames(this.x, this.frames, this.zt, this.fractured, this.severed, this.palm);
  }

  /** Turns particles about one of the world's axes through a particle, in one step. */
  turn(axis: Axis, degrees: number, pivot: number, ...moved: number[]): this {
    const [sin, cos] = [Math.sin((degrees * Math.PI) / 180), Math.cos((degrees * Math.PI) / 180)];
    // The other two axes in cyclic order, so that about Z (2) a turn of +90 swings a hanging arm
    // to the left, and about X (0) a negative one swings it forward.
    const [j, k] = [(axis + 1) % 3, (axis + 2) % 3];
    for (const i of moved) {
      const a = this.x[3 * i + j] - this.x[3 * pivot + j];
      const b = this.x[3 * i + k] - this.x[3 * pivot + k];
      this.x[3 * i + j] = this.x[3 * pivot + j] + a * cos - b * sin;
      this.x[3 * i + k] = this.x[3 * pivot + k] + a * sin + b * cos;
    }
    this.look();
    return this;
  }

  axis(bone: number, column: number): number[] {
    // A copy, since the next look overwrites `frames` in place and tests compare axes from before
    // and after.
    return [...this.frames.subarray(16 * bone + column, 16 * bone + column + 3)];
  }

  origin(bone: number): number[] {
    return this.axis(bone, 12);
  }

  /** Degrees between the same axis of two bones. */
  between(a: number, b: number, column: number): number {
    return degrees(this.axis(a, column), this.axis(b, column));
  }
}

function degrees(u: number[], v: number[]): number {
  const dot = u.reduce((sum, value, k) => sum + value * v[k], 0);
  // Both vectors must be of unit length. Rounding can lift the product just above 1, where acos
  // would give NaN.
  return (Math.acos(Math.min(dot, 1)) * 180) / Math.PI;
}

const ARM_L = [P.HUM_L, P.ELB_L, P.FA_L, P.WRI_L, P.HAND_L];
const TRUNK = [P.SPINE, P.CHEST, P.NECK, P.SHO_L, P.SHO_R, P.HEAD, P.FACE];

test('standing, every bone looks forward with its left to the left', () => {
  const doll = new Doll();
  for (let bone = 0; bone < NB; bone++) {
    expect(degrees(doll.axis(bone, X), [1, 0, 0]), `bone ${bone}`).toBeLessThan(10);
    expect(degrees(doll.axis(bone, Z), [0, 0, 1]), `bone ${bone}`).toBeLessThan(37);
  }
});

test('a whole bone never wrings in mid-shaft; its broken ends may twist against each other by 60 degrees', () => {
  const doll = new Doll();
  for (let i = 0; i < 30; i++) doll.turn(0, -4, P.SHO_L, ...ARM_L).turn(2, 3, P.SHO_L, ...ARM_L);
  for (const [upper, lower] of [
    [B.UPARM1_L, B.UPARM2_L],
    [B.THIGH1_R, B.THIGH2_R],
    [B.SHIN1_L, B.SHIN2_L],
  ] as const) {
    expect(doll.between(upper, lower, Z)).toBeLessThan(0.1);
  }

  doll.fractured[LONG.FEMUR_L] = 1;
  // The lower half remembers a twist about 90 degrees off. One call's pull takes back only some 7
  // of them, so the limit has to do the rest.
  doll.zt.set([-1, 0, 0], 3 * B.THIGH2_L);
  doll.look();
  expect(doll.between(B.THIGH1_L, B.THIGH2_L, Z)).toBeCloseTo(60, 0);
});

test('an arm thrown forward in one frame takes the twist of its parent, and keeps it', () => {
  // The arm's axis swings almost into its old Z, which leaves about cos 88 = 0.03 across it, far
  // below LOST: the old twist can't be used.
  const doll = new Doll().turn(0, -88, P.SHO_L, ...ARM_L);
  const thrown = doll.axis(B.UPARM1_L, Z);
  expect(thrown.every(Number.isFinite)).toBe(true);
  doll.look();
  expect(degrees(doll.axis(B.UPARM1_L, Z), thrown)).toBeLessThan(10);
});

test('a severed arm lines up with its forearm, wherever the stump is', () => {
  const doll = new Doll();
  doll.severed[LONG.HUMERUS_L] = 1;
  doll.turn(2, 90, P.ELB_L, P.FA_L, P.WRI_L, P.HAND_L);
  const up = [P.ELB_L, P.FA_L].map((i) => [...doll.x.subarray(3 * i, 3 * i + 3)]);
  // Half the forearm's rest length lies between these two particles, so the division makes a unit
  // vector, pointing to the proximal end like Y.
  const line = up[0].map((value, k) => (value - up[1][k]) / (LONG_LEN[LONG.FOREARM_L] / 2));
  expect(degrees(doll.axis(B.UPARM2_L, Y), line)).toBeLessThan(1);
});

test('a severed head keeps its roll, and the stump of the neck stays on the chest', () => {
  const doll = new Doll();
  doll.turn(2, 25, P.NECK, P.HEAD, P.FACE);
  const left = doll.axis(B.HEAD, X);
  // The roll was stored in `zt` while the head was still attached; from here on it is read back
  // from there.
  doll.severed[CUT_NECK] = 1;
  doll.look();
  expect(degrees(doll.axis(B.HEAD, X), left)).toBeLessThan(0.1);
  // A neck that still followed the head would lean over with it; a cut one copies the axes of the
  // chest.
  doll.turn(2, 90, P.NECK, P.HEAD, P.FACE);
  expect(doll.between(B.NECK, B.CHEST, Y)).toBeLessThan(0.1);
});

test('once the trunk is cut, the waist goes with the rib cage', () => {
  const doll = new Doll();
  const angle = doll.between(B.SPINE, B.CHEST, Y);
  doll.severed[CUT_TORSO] = 1;
  doll.turn(0, 90, P.SPINE, ...TRUNK);
  expect(doll.between(B.SPINE, B.CHEST, Y)).toBeCloseTo(angle, 2);
  // Three matrices of 16 numbers: pelvis, waist and chest are bones 0 to 2. The solver's own call
  // must treat the cut the same way.
  const torso = new Float32Array(48);
  torsoFrames(doll.x, torso, doll.severed);
  expect(torso).toEqual(doll.frames.slice(0, 48));
});

test('a forearm turns its palm where the hand wants it, as far as an arm can', () => {
  const doll = new Doll();
  doll.palm.set([0, 0, -1]); // backwards; hanging, it faces the body
  // Each call starts from the twist that the last one left, so repeating it lets the forearm
  // settle.
  for (let i = 0; i < 30; i++) doll.look();
  // The left palm faces the body's right, against X.
  const palm = doll.axis(B.FORE2_L, X).map((value) => -value);
  expect(degrees(palm, [0, 0, -1])).toBeLessThan(20);
});

test('with anatomical joints, an upper arm turns until its elbow bends in its own plane', () => {
  S.body.anatomicalJoints = true;
  const doll = new Doll().turn(2, 80, P.ELB_L, P.FA_L, P.WRI_L, P.HAND_L); // the forearm points to the left
  // Reset before the first expect, so that a failed one can't leave the shared setting on for
  // later tests.
  S.body.anatomicalJoints = false;
  expect(degrees(doll.axis(B.UPARM1_L, Z), [1, 0, 0])).toBeLessThan(15);
  expect(degrees(doll.axis(B.UPARM1_L, X), doll.axis(B.FORE1_L, Y))).toBeCloseTo(90, 0);
  expect(doll.between(B.UPARM1_L, B.UPARM2_L, Z)).toBeLessThan(0.1);
});

test('in a body of another size the halves of a bone still meet', () => {
  const size = 1.6;
  const x = REST.map((value) => size * value);
  const frames = new Float32Array(16 * NB);
  computeFrames(x, frames, new Doll().zt, null, null, null, size);
  const middle = x.subarray(3 * P.FEM_L, 3 * P.FEM_L + 3);
  // The lower half's origin is measured up from the knee. Without `size` it would rise 0.5 of the
  // standard length instead of 0.8 and miss the middle.
  frames.subarray(16 * B.THIGH2_L + 12, 16 * B.THIGH2_L + 15).forEach((value, k) => {
    expect(value).toBeCloseTo(middle[k], 5);
  });
});
