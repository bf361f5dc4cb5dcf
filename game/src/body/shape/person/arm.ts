// arm.ts: one arm down to the palm; the fingers have a file of their own.

import { smoothstep } from '../../../core/maths';
import { B } from '../../skeleton/bones';
import { LONG, P, restPoint } from '../../skeleton/particles';
import type { MeshBuilder, Ring, VertexRange, Weights } from '../mesh-builder';
import { REGION } from '../regions';
import { finer, mix, only, splitRings } from '../ring-tables';
import type { Vec3 } from '../vectors';
import { buildFingers, type HandPose } from './fingers';
import { boneAt, buildLimb, cutHeights, type Limb, pointAt } from './limb';
import { ARM_R, PALM_R } from './measures';
import { chestShare } from './shoulder';

interface Arm extends Limb {
  side: 1 | -1; // 1 left, -1 right
  hand: number;
  /** The middle of the hand at the height y, from the wrist to the fingertips. */
  handAt(y: number): Vec3;
}

const SEG = 14;
const SHOULDER = 1.425; // m

export function buildArm(mesh: MeshBuilder, side: 1 | -1): { arm: VertexRange; fingers: VertexRange } {
  const arm = armOf(side);
  const forearmCut = cutHeights(arm)[1];
  const segments = splitRings(finer(ARM_R, 0.02), cutHeights(arm), ([y, rx, rz, sleeve]) => {
    const bone = boneAt(arm, y);
    // Low and toward the neck, so that the top lies inside the trunk and not on it like a puffed sleeve.
    const top = y - 0.4 * Math.max(y - SHOULDER, 0);
    const lean = 0.7 * Math.max(y - 1.4, 0);
    // Round where the forearm's halves turn against each other, or a step runs round the skin there.
    const round = 0.5 * Math.exp(-(((y - forearmCut) / 0.05) ** 2)) * (rz - rx);
    const region = sleeve > 0.5 ? REGION.SHIRT : REGION.SKIN;
    return ring([bone[0] - side * lean, top, bone[2]], rx + round, rz - round, region);
  }) as [Ring[], Ring[], Ring[]];
  segments[2].push(...palmRings(arm));
  return {
    arm: mesh.part(() => buildLimb(mesh, arm, segments, armWeights(arm), (_, r) => r.reg!)),
    fingers: mesh.part(() => buildFingers(mesh, side, arm.hand, arm.handAt)),
  };
}

/** Of a hand that does something else: the same vertices as in the arm, or rounder with `seg` of them around a finger. */
export function buildPosedFingers(
  mesh: MeshBuilder,
  side: 1 | -1,
  pose: HandPose,
  seg?: number,
): VertexRange {
  const { hand, handAt } = armOf(side);
  return buildFingers(mesh, side, hand, handAt, pose, seg);
}

function armOf(side: 1 | -1): Arm {
  const left = side > 0;
  const joints = left ? [P.SHO_L, P.ELB_L, P.WRI_L] : [P.SHO_R, P.ELB_R, P.WRI_R];
  const wrist = restPoint(left ? P.WRI_L : P.WRI_R);
  const fingertip = restPoint(left ? P.HAND_L : P.HAND_R);
  return {
    side,
    joints: joints.map(restPoint) as [Vec3, Vec3, Vec3],
    bones: left
      ? [B.UPARM1_L, B.UPARM2_L, B.FORE1_L, B.FORE2_L]
      : [B.UPARM1_R, B.UPARM2_R, B.FORE1_R, B.FORE2_R],
    hand: left ? B.HAND_L : B.HAND_R,
    handAt: (y) => pointAt(wrist, fingertip, y),
    cuts: [
      { id: left ? LONG.HUMERUS_L : LONG.HUMERUS_R, boneR: 0.0115, boneOff: [0, 0, -0.01] },
      { id: left ? LONG.FOREARM_L : LONG.FOREARM_R, boneR: 0.012, boneOff: [0, 0, 0] },
    ],
    seg: SEG,
  };
}

/** The rings that carry the forearm on into the hand, flat and with the palm toward the body. */
const palmRings = ({ side, handAt }: Arm): Ring[] =>
  PALM_R.map(([y, thickness, width, toPalm, toThumb]) => {
    const [x, , z] = handAt(y);
    const knuckles = 1 - 0.45 * smoothstep(0.845, 0.8, y); // thinner than the fingers that begin there
    return ring([x - side * toPalm, y, z + toThumb], knuckles * thickness, width, REGION.SKIN);
  });

const ring = (c: Vec3, ru: number, rv: number, reg: number): Ring => ({
  c,
  u: [1, 0, 0],
  v: [0, 0, 1],
  ru,
  rv,
  reg,
});

/** By height: shoulder, upper arm, elbow, forearm and wrist. */
function armWeights(arm: Arm): (p: Vec3) => Weights {
  const [upper1, upper2, fore1, fore2] = arm.bones;
  const [humerusCut, forearmCut] = cutHeights(arm);
  return (p) => {
    const y = p[1];
    if (y > humerusCut) return mix(upper1, B.CHEST, chestShare(p));
    if (y > 1.165) return only(upper2);
    if (y > 1.105) return mix(fore1, upper2, smoothstep(1.105, 1.165, y));
    if (y > forearmCut) return only(fore1);
    if (y > 0.912) return only(fore2);
    return mix(arm.hand, fore2, smoothstep(0.862, 0.912, y));
  };
}
