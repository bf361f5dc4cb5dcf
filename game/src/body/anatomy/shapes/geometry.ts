// geometry.ts: the inside of a kind of body as two skinned meshes in the rest pose, made once from its structures.
// Everybody of that kind shares them, and so does every view.

import type { BufferGeometry } from 'three';
import type { BodyDef } from '../../shape/body-def';
import { lerp3, type Vec3 } from '../../shape/vectors';
import { type AnatomyStruct, KIND } from '../structures';
import { Accumulator } from './accumulator';
import { addStructures } from './build';
import { finish, type PerStruct } from './finish';
import { SkinSolid } from './skin-solid';
import { tuckIn } from './under-skin';

/**
 * Both meshes bind to a creature's own skeleton with the identity matrix. Beside the usual attributes a vertex has
 * - aStruct: the index of its structure
 * - aGrp: 0 bone, 1 organ, 2 vessel, 3 nerve (GROUP)
 * - aPulse: how strongly it pulses, and its way from the heart, m
 * - aCross: the cuts that part its structure, a bit each: once one is severed, the structure would stretch from the
 *   stump to the piece
 */
export interface AnatomyGeometry {
  opaque: BufferGeometry;
  shell: BufferGeometry; // skull and diaphragm: one looks through them
  heart: Vec3; // its centre, m
  cross: Uint16Array; // aCross by structure
}

export type AnatomyTables = Pick<BodyDef, 'STRUCTS' | 'CUT_BONES' | 'BODY' | 'regionOf'>;

// By the list of structures: a body of another size has a definition of its own, but the same list.
const built = new WeakMap<BodyDef['STRUCTS'], AnatomyGeometry>();

/** What is ready of it. Views ask each frame and show nothing until the warm-up has built it. */
export const readyAnatomy = ({ STRUCTS }: AnatomyTables): AnatomyGeometry | undefined => built.get(STRUCTS);

/** Builds it at once, which stops the page for a third of a second. */
export function buildAnatomyGeometry(def: AnatomyTables): AnatomyGeometry {
  const steps = anatomyInPieces(def);
  for (;;) {
    const { done, value } = steps.next();
    if (done) return value;
  }
}

/** The same, a few milliseconds at most between two yields. */
export function* anatomyInPieces(def: AnatomyTables): Generator<undefined, AnatomyGeometry> {
  const { STRUCTS } = def;
  const known = built.get(STRUCTS);
  if (known) return known;
  const opaque = new Accumulator();
  const shell = new Accumulator();
  yield* addStructures(opaque, shell, STRUCTS);
  const skin = new SkinSolid(def);
  yield* tuckIn(opaque, skin);
  yield* tuckIn(shell, skin);
  const heart = heartCentre(STRUCTS);
  const perStruct: PerStruct = {
    pulse: Float32Array.from(STRUCTS, pulseOf),
    cross: crossedCuts(def, [opaque, shell]),
  };
  yield;
  const anatomy: AnatomyGeometry = {
    opaque: yield* finish(opaque, heart, perStruct),
    shell: yield* finish(shell, heart, perStruct),
    heart,
    cross: perStruct.cross,
  };
  const meanwhile = built.get(STRUCTS);
  if (meanwhile) return meanwhile;
  built.set(STRUCTS, anatomy);
  return anatomy;
}

/** Middle of the first heart of the list. */
function heartCentre(structs: BodyDef['STRUCTS']): Vec3 {
  const heart = structs.find(({ organ }) => organ === 'heart');
  if (!heart) return [0, 1.3, 0.05];
  return heart.b ? lerp3(heart.a, heart.b, 0.5) : heart.a;
}

/** The heart also contracts. */
function pulseOf({ organ, kind }: AnatomyStruct): number {
  if (organ === 'heart') return 2;
  if (kind === KIND.ARTERY) return 1;
  if (kind === KIND.VEIN) return 0.3;
  return kind === KIND.ORGAN ? 0.15 : 0;
}

const HELD = 0.2; // weight from which a bone counts

/** For each structure the cuts between whose two half-bones it stretches. */
function crossedCuts({ STRUCTS, CUT_BONES }: AnatomyTables, meshes: readonly Accumulator[]): Uint16Array {
  const bones = STRUCTS.map(() => new Set<number>());
  for (const { tissues } of meshes) {
    for (const { struct, bone, bone2 = 0, w2 = 0 } of tissues) {
      if (1 - w2 > HELD) bones[struct].add(bone);
      if (w2 > HELD) bones[struct].add(bone2);
    }
  }
  const bits = (on: Set<number>) =>
    CUT_BONES.reduce(
      (all, [stump, piece], cut) => (on.has(stump) && on.has(piece) ? all | (1 << cut) : all),
      0,
    );
  return Uint16Array.from(bones, bits);
}
