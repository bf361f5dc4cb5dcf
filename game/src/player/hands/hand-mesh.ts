// hand-mesh.ts: the fingers of a hand that holds something. The palm belongs to the arm and stays as it is; these take
// the place of the fingers that everybody has, in the same skin.

import { type BufferGeometry, BufferAttribute, Color, Matrix4, Vector3 } from 'three';
import { B } from '../../body/skeleton/bones';
import { REST_FRAMES } from '../../body/skeleton/frames';
import { P, restPoint } from '../../body/skeleton/particles';
import { MeshBuilder } from '../../body/shape/mesh-builder';
import { buildPosedFingers } from '../../body/shape/person/arm';
import { FIST, type HandPose, RELAXED } from '../../body/shape/person/fingers';
import { closeHand, type HeldAt, STACK_Z } from './close-hand';
import { gripFrame, type HandGrip } from './grip';

/** 1 left, -1 right, as everywhere in the body. */
export type Side = 1 | -1;

export interface HandMesh {
  geo: BufferGeometry; // in the body's rest pose, on the hand's bone
  /** From the grip's frame to the hand's bone: its translation is the wrist. */
  bone: Matrix4;
}

/** Of a hand around the section of `held`, whose triangles are in the model's frame; `size`: m of the model in one of the hand's. */
export function handGeometry(held: Float32Array, grip: HandGrip, side: Side, size: number): HandMesh {
  const { pose, at } = closeHand(inHand(held, grip, side, size), grip.over, grip.points);
  return { geo: fingers(side, pose), bone: boneInGrip(side, at) };
}

/** Empty, at rest or as a fist. */
export function emptyHand(side: Side, fist: boolean): HandMesh {
  return { geo: fingers(side, fist ? FIST : RELAXED), bone: boneInGrip(side, { p: 0.02, q: 0.815 }) };
}

/** The held triangles with those of the fingers that hold them already. */
export function withHand(held: Float32Array, grip: HandGrip, { geo, bone }: HandMesh, size: number): Float32Array {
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
const REACH = 0.11; // m around the section that a hand could touch

const toGrip = new Matrix4();

function inHand(held: Float32Array, grip: HandGrip, side: Side, size: number): Float32Array {
  const e = gripFrame(grip, toGrip).invert().elements;
  const out: number[] = [];
  const corners = new Float32Array(9);
  for (let o = 0; o < held.length; o += 9) {
    let near = false;
    for (let k = 0; k < 9; k += 3) {
      const [x, y, z] = [held[o + k], held[o + k + 1], held[o + k + 2]];
      const [towardWrist, up, across] = [0, 1, 2].map(
        (r) => (e[r] * x + e[r + 4] * y + e[r + 8] * z + e[r + 12]) / size,
      );
      corners[k] = -side * across;
      corners[k + 1] = towardWrist;
      corners[k + 2] = up;
      near ||= Math.abs(up) < REACH;
    }
    // One long triangle may cross the hand with all its corners outside
    near ||= Math.min(corners[2], corners[5], corners[8]) < 0 && Math.max(corners[2], corners[5], corners[8]) > 0;
    if (near) out.push(...corners);
  }
  return Float32Array.from(out);
}

const SKIN = new Color();

function fingers(side: Side, pose: HandPose): BufferGeometry {
  const mesh = new MeshBuilder();
  buildPosedFingers(mesh, side, pose);
  const { geometry } = mesh.finish();
  const { count } = geometry.attributes.position;
  // What the people's skin reads besides
  geometry.setAttribute('aShade', new BufferAttribute(new Float32Array(count).fill(0.12), 1));
  geometry.setAttribute('color', new BufferAttribute(new Float32Array(3 * count).fill(1), 3));
  return geometry;
}

/** Everybody's hand has one colour. */
export function paintHand({ geo }: HandMesh, colour: Color): void {
  const { color } = geo.attributes;
  SKIN.copy(colour);
  for (let i = 0; i < color.count; i++) color.setXYZ(i, SKIN.r, SKIN.g, SKIN.b);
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
