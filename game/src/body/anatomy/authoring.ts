// authoring.ts: writes anatomical structures down briefly. A path of n points becomes n - 1 capsules under one id,
// a single point a sphere; bones and radii are given once, or for each capsule in turn.

import type { RestPoint, SkinBone } from '../shape/body-def';
import { B } from '../skeleton/bones';
import {
  COLORS,
  type CordLevel,
  KIND,
  type Kind,
  type NerveSlot,
  type StructSource,
  type StructTraits,
} from './structures';

type Path = readonly RestPoint[];
/** One value for all capsules, or one for each. */
type Each = number | readonly number[];

/** A point of the rest pose, m. */
export const p = (x: number, y: number, z: number): RestPoint => [x, y, z];

/** The blood stays inside the trunk. */
export const INSIDE = { internal: true } as const;

function run(kind: Kind, id: string, on: Each, path: Path, r: Each, traits: StructTraits): StructSource[] {
  return Array.from({ length: Math.max(path.length - 1, 1) }, (_, i) => ({
    id,
    kind,
    bone: nth(on, i),
    a: path[i],
    b: path[i + 1] ?? null,
    r: nth(r, i),
    ...traits,
  }));
}

const nth = (each: Each, i: number): number => (typeof each === 'number' ? each : each[i]);

/** Cost: of a bullet's way through it, against solid bone. */
export const bone = (id: string, on: Each, path: Path, r: Each, cost: number, traits: StructTraits = {}) =>
  run(KIND.BONE, id, on, path, r, { color: COLORS.bone, cost, ...traits });

export const shell = (
  id: string,
  on: SkinBone,
  path: Path,
  r: number,
  cost: number,
  traits: StructTraits = {},
) => run(KIND.SHELL, id, on, path, r, { color: COLORS.bone, cost, ...traits });

/** A long bone's two halves, which meet at its middle. */
export const shaft = (
  id: string,
  on: readonly [SkinBone, SkinBone],
  path: Path,
  r: Each,
  cost: number,
  longBone: number,
) =>
  bone(id, on, path, r, cost, { longBone }).map((s, i) => ({
    ...s,
    half: i === 0 ? (0 as const) : (1 as const),
  }));

export const organ = (id: string, on: Each, path: Path, r: Each, color: number, traits: StructTraits = {}) =>
  run(KIND.ORGAN, id, on, path, r, { color, organ: id, ...traits });

/** Bleed: ml/s when severed. */
export const artery = (id: string, on: Each, path: Path, r: Each, bleed: number, traits: StructTraits = {}) =>
  run(KIND.ARTERY, id, on, path, r, { color: COLORS.artery, bleed, ...traits });

export const vein = (id: string, on: Each, path: Path, r: Each, bleed: number, traits: StructTraits = {}) =>
  run(KIND.VEIN, id, on, path, r, { color: COLORS.vein, bleed, ...traits });

export const nerve = (id: string, on: Each, path: Path, r: Each, slot: NerveSlot, side: 1 | -1 | 0) =>
  run(KIND.NERVE, id, on, path, r, {
    color: slot === 'cauda' ? COLORS.cord : COLORS.nerve,
    nerve: slot,
    side,
  });

export const cord = (id: string, on: Each, path: Path, r: number, level: CordLevel) =>
  run(KIND.CORD, id, on, path, r, { color: COLORS.cord, level });

/** The left records as they are, then their mirror images: ids in _r, bones, long bones and sides of the right. */
export function mirrored(left: StructSource[]): StructSource[] {
  return [...left, ...left.map(mirror)];
}

function mirror(left: StructSource): StructSource {
  const flip = ([x, y, z]: RestPoint): RestPoint => [-x, y, z];
  const right: StructSource = {
    ...left,
    id: rightName(left.id),
    bone: rightBone(left.bone),
    a: flip(left.a),
  };
  if (left.b) right.b = flip(left.b);
  if (left.organ) right.organ = rightName(left.organ);
  if (left.side === 1) right.side = -1;
  if (left.longBone !== undefined) right.longBone = left.longBone + 1;
  return right;
}

const rightName = (name: string) => name.replace(/_l$/, '_r');

// The trunk's bones come first; behind them each left limb stands right before its twin.
const LIMB = B.UPARM1_R - B.UPARM1_L;
const rightBone = (on: SkinBone) => (on <= B.HEAD ? on : on + LIMB);
