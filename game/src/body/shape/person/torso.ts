// torso.ts: the trunk from the top of the neck to the crotch, which the neck's cut divides.

import { smoothstep } from '../../../core/maths';
import { B, CUT_NECK } from '../../skeleton/bones';
import type { MeshBuilder, Ring, Weights } from '../mesh-builder';
import { REGION } from '../regions';
import { finer, mix, only, share, splitRings } from '../ring-tables';
import type { Vec3 } from '../vectors';
import { thighShare } from './hip';
import { TORSO_R } from './measures';
import { armShare } from './shoulder';
import { shapeTrunk } from './trunk-relief';

const SEG = 28;
const NECK_CUT_Y = 1.565;

/** The neck ends round inside the head: a flat end would show as a step under the back of the skull. */
const NECK_TOP = [
  [1.605, 0.02, 0.02, 0.012, REGION.SKIN],
  [1.598, 0.036, 0.038, 0.006, REGION.SKIN],
  [1.588, 0.046, 0.048, -0.004, REGION.SKIN],
];

export function buildTorso(mesh: MeshBuilder): void {
  const [top, rest] = splitRings(finer([...NECK_TOP, ...TORSO_R], 0.025), [NECK_CUT_Y], torsoRing) as [
    Ring[],
    Ring[],
  ];
  const [above, below] = [top.at(-1)!, rest[0]];
  above.w = only(B.HEAD);
  below.w = only(B.NECK);
  const region = (_: Vec3, ring: Ring) => ring.reg!;
  const headSide = mesh.tube(top, SEG, true, false, torsoWeights, region);
  const neckSide = mesh.tube(rest, SEG, false, true, torsoWeights, region);
  shapeTrunk(mesh, neckSide.base);
  mesh.cutJoint(
    CUT_NECK,
    above,
    below,
    SEG,
    headSide.starts.at(-1)!,
    neckSide.base,
    headSide.flip,
    B.HEAD,
    B.NECK,
    [0, -1, 0],
    0.017,
    [0, NECK_CUT_Y, -0.028],
  );
}

const torsoRing = ([y, rx, rz, cz, region]: number[]): Ring => ({
  c: [0, y, cz],
  u: [1, 0, 0],
  v: [0, 0, 1],
  ru: rx,
  rv: rz,
  reg: Math.round(region),
});

/** The spine's bones by height, with the outer shoulder following the arm and the outer hip the thigh. */
function torsoWeights(p: Vec3): Weights {
  const [x, y] = p;
  const withArm = share(spineWeights(y), x >= 0 ? B.UPARM1_L : B.UPARM1_R, armShare(p));
  return share(withArm, x >= 0 ? B.THIGH1_L : B.THIGH1_R, thighShare(p));
}

function spineWeights(y: number): Weights {
  if (y < 0.99) return only(B.PELVIS);
  if (y < 1.08) return mix(B.PELVIS, B.SPINE, smoothstep(0.99, 1.08, y));
  if (y < 1.12) return only(B.SPINE);
  if (y < 1.22) return mix(B.SPINE, B.CHEST, smoothstep(1.12, 1.22, y));
  if (y < 1.445) return only(B.CHEST);
  if (y < 1.5) return mix(B.CHEST, B.NECK, smoothstep(1.445, 1.5, y));
  if (y <= NECK_CUT_Y + 1e-6) return only(B.NECK);
  return only(B.HEAD);
}
