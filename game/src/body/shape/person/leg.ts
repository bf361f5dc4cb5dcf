// leg.ts: one leg with its shoe.

import { smoothstep } from '../../../core/maths';
import { B } from '../../skeleton/bones';
import { LONG, P, restPoint } from '../../skeleton/particles';
import type { MeshBuilder, Ring, Weights } from '../mesh-builder';
import { REGION } from '../regions';
import { finer, mix, only, splitRings } from '../ring-tables';
import { normalize, type Vec3 } from '../vectors';
import { pelvisShare } from './hip';
import { boneAt, buildLimb, cutHeights, type Limb } from './limb';
import { LEG_R, SHOE_R } from './measures';

interface Leg extends Limb {
  side: 1 | -1; // 1 left, -1 right
  foot: number;
}

const SEG = 14;
/**
 * Rise per metre forward, reached at a height of 0.08 and below; above 0.2 the rings lie level.
 */
const HEM_RISE = 0.2; // slope of the hem, up over the instep

export function buildLeg(mesh: MeshBuilder, side: 1 | -1): void {
  const leg = legOf(side);
  // Two cut heights give the three segments that buildLimb expects. At each cut this callback runs
  // twice, so either side has a ring object of its own, which buildLimb can give its own weights.
  const segments = splitRings(finer(LEG_R, 0.046), cutHeights(leg), ([y, rx, rz, cz]) => {
    const bone = boneAt(leg, y);
    // Full radius up to 0.86, then down to 0.86 of it from 0.94 on: the row at 0.93 shrinks from
    // 0.084 to about 0.073.
    const flush = 1 - 0.14 * smoothstep(0.86, 0.94, y); // with the pelvis, or the thigh's top shows through it
    return {
      c: [bone[0] + 0.004 * side, y, bone[2] + cz],
      u: [1, 0, 0],
      v: normalize([0, HEM_RISE * smoothstep(0.2, 0.08, y), 1]),
      ru: flush * rx,
      rv: flush * rz,
    };
  }) as [Ring[], Ring[], Ring[]];
  buildLimb(mesh, leg, segments, legWeights(leg), () => REGION.PANTS);
  buildShoe(mesh, leg);
}

/**
 * Joints, bones and cuts run from the hip down: buildLimb pairs cut k with joints k and k + 1 and
 * with bones 2k and 2k + 1.
 */
function legOf(side: 1 | -1): Leg {
  const left = side > 0;
  const joints = left ? [P.HIP_L, P.KNEE_L, P.ANK_L] : [P.HIP_R, P.KNEE_R, P.ANK_R];
  return {
    side,
    joints: joints.map(restPoint) as [Vec3, Vec3, Vec3],
    bones: left
      ? [B.THIGH1_L, B.THIGH2_L, B.SHIN1_L, B.SHIN2_L]
      : [B.THIGH1_R, B.THIGH2_R, B.SHIN1_R, B.SHIN2_R],
    foot: left ? B.FOOT_L : B.FOOT_R,
    cuts: [
      { id: left ? LONG.FEMUR_L : LONG.FEMUR_R, boneR: 0.015, boneOff: [0.003 * side, 0, 0.005] },
      { id: left ? LONG.TIBIA_L : LONG.TIBIA_R, boneR: 0.013, boneOff: [0.002 * side, 0, 0.012] },
    ],
    seg: SEG,
  };
}

/** By height: hip, thigh, knee, shin and ankle. */
function legWeights(leg: Leg): (p: Vec3) => Weights {
  const [thigh1, thigh2, shin1, shin2] = leg.bones;
  const [femurCut, tibiaCut] = cutHeights(leg);
  return (p) => {
    const y = p[1];
    if (y > femurCut) return mix(thigh1, B.PELVIS, pelvisShare(p));
    if (y > 0.545) return only(thigh2);
    // Meets its neighbours without a jump: all thigh at 0.545, half and half at 0.5, all shin at
    // 0.455.
    if (y > 0.455) return mix(shin1, thigh2, smoothstep(0.455, 0.545, y));
    if (y > tibiaCut) return only(shin1);
    if (y > 0.12) return only(shin2);
    // The foot gets at most half, so the hem follows it only partly; at 0.078 its share is about
    // 0.47.
    return mix(shin2, leg.foot, 0.5 * smoothstep(0.12, 0.07, y));
  };
}

function buildShoe(mesh: MeshBuilder, { side, joints, bones, foot }: Leg): void {
  const ankle = joints[2];
  // Only x is taken from the ankle, with the outward shift mirrored by side; y and z are rest
  // coordinates as they stand in the table.
  const rings = SHOE_R.map(
    ([z, y, halfWidth, upper, lower, outward, e]): Ring => ({
      c: [ankle[0] + (0.002 + outward) * side, y, z],
      u: [1, 0, 0],
      v: [0, 1, 0],
      ru: halfWidth,
      rv: upper,
      rv2: lower,
      e,
    }),
  );
  // The shoe's collar gives a little with the shin.
  const collar: Weights = [
    [foot, 0.7],
    [bones[3], 0.3],
  ];
  const weights = ([, y]: Vec3) => (y > ankle[1] + 0.02 ? collar : only(foot));
  mesh.tube(rings, SEG, true, true, weights, () => REGION.SHOES);
}
