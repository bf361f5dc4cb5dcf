// hand-mesh.ts: the fingers of a hand that holds something. The palm belongs to the arm and stays as it is; these take
// the place of the fingers that everybody has, in the same skin.

import { BufferAttribute, type BufferGeometry, Color, Matrix4, Vector3 } from 'three';
import { MeshBuilder, type VertexRange } from '../../body/shape/mesh-builder';
import { buildPosedFingers } from '../../body/shape/person/arm';
import { FIST, type HandPose, RELAXED } from '../../body/shape/person/fingers';
import { B } from '../../body/skeleton/bones';
import { REST_FRAMES } from '../../body/skeleton/frames';
import { P, restPoint } from '../../body/skeleton/particles';
import { closeHand, type HeldAt, STACK_Z } from './close-hand';
import { gripFrame, type HandGrip } from './grip';

/** 1 left, -1 right, as everywhere in the body. */
export type Side = 1 | -1;

export interface HandMesh {
  geo: BufferGeometry; // in the body's rest pose, on the hand's bone
  nail: VertexRange; // of the thumb
  /** From the grip's frame to the hand's bone: its translation is the wrist. */
  bone: Matrix4;
  holds: readonly boolean[]; // each finger, from the index on
}

/** Of a hand around the section of `held`, whose triangles are in the model's frame; `size`: m of the model in one of the hand's. */
export function handGeometry(held: Float32Array, grip: HandGrip, side: Side, size: number): HandMesh {
  const { pose, at, holds } = closeHand(inHand(held, grip, side, size), grip);
  return { ...fingers(side, pose), bone: boneInGrip(side, at), holds };
}

/** Empty, at rest or as a fist. */
export function emptyHand(side: Side, fist: boolean): HandMesh {
  return {
    ...fingers(side, fist ? FIST : RELAXED),
    bone: boneInGrip(side, { p: 0.02, q: 0.815 }),
    holds: [],
  };
}

/** The held triangles with those of the fingers that hold them already. */
export function withHand(
  held: Float32Array,
  grip: HandGrip,
  { geo, bone }: HandMesh,
  size: number,
): Float32Array {
  const { index, attributes } = geo;
  // From the rest pose over the hand's bone and the grip into the model
  const place = gripFrame(grip, toGrip).clone().scale(corner.setScalar(size)).multiply(bone);
  place.multiply(new Matrix4().fromArray(REST_FRAMES, 16 * attributes.skinIndex.getX(0)).invert());
  const out = new Float32Array(held.length + 3 * (index?.count ?? 0));
  out.set(held);
  for (let i = 0; i < (index?.count ?? 0); i++) {
    corner.fromBufferAttribute(attributes.position, index?.getX(i) ?? 0).applyMatrix4(place);
    corner.toArray(out, held.length + 3 * i);
  }
  return out;
}

const corner = new Vector3();
const REACH = 0.06; // m along the stack, from its middle to the thumb

const toGrip = new Matrix4();

/** Those triangles near the hand, as p, q and height along its fingers' stack. */
function inHand(held: Float32Array, grip: HandGrip, side: Side, size: number): Float32Array {
  const { elements: e } = gripFrame(grip, toGrip).invert();
  const out = new Float32Array(held.length);
  const k = 1 / size;
  let o = 0;
  for (let i = 0; i < held.length; i += 9) {
    let [lowest, highest] = [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY];
    for (let c = i; c < i + 9; c += 3) {
      const x = held[c];
      const y = held[c + 1];
      const z = held[c + 2];
      const height = k * (e[1] * x + e[5] * y + e[9] * z + e[13]);
      out[o + c - i] = -side * k * (e[2] * x + e[6] * y + e[10] * z + e[14]);
      out[o + c - i + 1] = k * (e[0] * x + e[4] * y + e[8] * z + e[12]);
      out[o + c - i + 2] = height;
      lowest = Math.min(lowest, height);
      highest = Math.max(highest, height);
    }
    if (lowest < REACH && highest > -REACH) o += 9;
  }
  return out.subarray(0, o);
}

/** Corners around a finger, which is seen from 30 cm. */
export const FINGER_SEG = 12;

const SKIN = new Color();
const NAIL = new Color(0xe0a89c);

function fingers(side: Side, pose: HandPose): Pick<HandMesh, 'geo' | 'nail'> {
  const mesh = new MeshBuilder();
  const nail = buildPosedFingers(mesh, side, pose, FINGER_SEG);
  const { geometry } = mesh.finish();
  const { count } = geometry.attributes.position;
  // What the people's skin reads besides
  geometry.setAttribute('aShade', new BufferAttribute(new Float32Array(count).fill(0.12), 1));
  geometry.setAttribute('color', new BufferAttribute(new Float32Array(3 * count).fill(1), 3));
  return { geo: geometry, nail };
}

/** Everybody's hand has one colour. */
export function paintHand({ geo, nail }: HandMesh, colour: Color): void {
  const { color } = geo.attributes;
  SKIN.copy(colour);
  for (let i = 0; i < color.count; i++) color.setXYZ(i, SKIN.r, SKIN.g, SKIN.b);
  SKIN.lerp(NAIL, 0.4);
  for (let i = nail[0]; i < nail[1]; i++) color.setXYZ(i, SKIN.r, SKIN.g, SKIN.b);
}

/** At rest the hand hangs: the grip's X points up there, its Y ahead and its Z to the body's left. */
function boneInGrip(side: Side, at: HeldAt): Matrix4 {
  const [x, , z] = restPoint(side > 0 ? P.WRI_L : P.WRI_R);
  const hand = side > 0 ? B.HAND_L : B.HAND_R;
  const rest = new Matrix4().fromArray(REST_FRAMES, 16 * hand);
  const gripAtRest = new Matrix4().set(
    ...[0, 0, 1, x - side * at.p],
    ...[1, 0, 0, at.q],
    ...[0, 1, 0, z - 0.005 + STACK_Z],
    ...([0, 0, 0, 1] as const),
  );
  return gripAtRest.invert().multiply(rest);
}
