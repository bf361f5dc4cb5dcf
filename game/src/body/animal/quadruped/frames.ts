// frames.ts: the matrices of an animal's 26 skin bones, from nothing but the positions of its particles.
//
// A leg's particles fix only the axes of its bones. Its joints are hinges that bend fore and aft, so each bone takes
// its left side over from the one above it, and the first from the trunk: skin never wrings, however far a leg folds.
// A broken or severed half is free of that, and carries its twist over from the call before, kept in `zt`.

import type { ComputeFrames, Particle, SkinBone } from '../../shape/body-def';
import {
  fromXY,
  fromYX,
  fromYZ,
  originAmid,
  originAt,
  setOrigin,
  transport,
  write,
} from '../../skeleton/frame-builder';
import { between, load, normalize, plusBetween, vec } from '../../skeleton/vec';
import { CUT_NECK, CUTS, LEGB, QB } from './bones';
import { LEG_LONG, LEGS, Q, type QuadPose } from './particles';

type Flags = Uint8Array | null;

const BROKEN_TWIST = 1; // rad against the near half
const PULL = 0.12; // of a broken half's twist towards the near half's, each call
const FREE = -1; // no twist limit

/** One half of a long bone. In the order their frames are computed: a reference stands in an earlier row. */
interface LegHalf {
  bone: SkinBone;
  long: number;
  distal: boolean;
  reference: SkinBone;
}

const HALVES: readonly LegHalf[] = LEG_LONG.flatMap(([upper, lower], leg): LegHalf[] => {
  const girdle = leg < 2 ? QB.CHEST : QB.PELVIS;
  const [b0, b1, b2, b3] = [0, 1, 2, 3].map((k) => LEGB(leg, k));
  return [
    { bone: b0, long: upper, distal: false, reference: girdle },
    { bone: b1, long: upper, distal: true, reference: b0 },
    { bone: b2, long: lower, distal: false, reference: b1 },
    { bone: b3, long: lower, distal: true, reference: b2 },
  ];
});

const u = vec();
const v = vec();

/** The frames of one size of animal. It has no palms to turn. */
export function quadFrames({ LONG_BONES, LONG_LEN }: QuadPose): ComputeFrames {
  return (x, frames, zt, fractured = null, severed = null, _palm = null, size = 1) => {
    trunk(x, frames, severed);
    for (let i = 0; i < HALVES.length; i++) {
      const { bone, long, distal, reference } = HALVES[i];
      const { prox, mid, dist } = LONG_BONES[long];
      const cut = severed?.[long] === 1;
      if (!distal) {
        between(u, x, prox, mid);
        originAt(x, prox);
      } else {
        // The mid particle stays on the stump: a severed half lines up with the next segment instead.
        if (cut) between(u, x, dist, CUTS[long].child[0]);
        else between(u, x, mid, dist);
        originAbove(x, dist, 0.5 * size * LONG_LEN[long]);
      }
      if (distal && cut) transport(frames, zt, bone, reference, u, FREE, 0);
      else if (distal && fractured?.[long]) transport(frames, zt, bone, reference, u, BROKEN_TWIST, PULL);
      else {
        fromYX(u, load(v, frames, 16 * reference));
        write(frames, bone);
      }
      for (let k = 0; k < 3; k++) zt[3 * bone + k] = frames[16 * bone + 8 + k];
    }
    for (let leg = 0; leg < LEGS.length; leg++) paw(leg, x, frames);
  };
}

function trunk(x: Float32Array, frames: Float32Array, severed: Flags): void {
  between(u, x, Q.HIP_L, Q.HIP_R);
  plusBetween(between(v, x, Q.PELVIS, Q.HIP_L), x, Q.PELVIS, Q.HIP_R);
  fromXY(u, v);
  originAmid(x, Q.HIP_L, Q.HIP_R, Q.PELVIS);
  write(frames, QB.PELVIS);

  between(u, x, Q.CHEST, Q.PELVIS);
  plusBetween(between(v, x, Q.HIP_L, Q.HIP_R), x, Q.SHO_L, Q.SHO_R);
  fromYX(u, v);
  originAt(x, Q.LUMBAR);
  write(frames, QB.SPINE);

  between(u, x, Q.NECK, Q.LUMBAR);
  between(v, x, Q.SHO_L, Q.SHO_R);
  fromYX(u, v);
  originAt(x, Q.CHEST);
  write(frames, QB.CHEST);

  if (severed?.[CUT_NECK]) {
    load(u, frames, 16 * QB.CHEST + 4);
    load(v, frames, 16 * QB.CHEST);
  } else {
    between(u, x, Q.HEAD, Q.NECK);
    between(v, x, Q.SHO_L, Q.SHO_R);
  }
  fromYX(u, v);
  originAt(x, Q.NECK);
  write(frames, QB.NECK);

  fromYZ(between(u, x, Q.CROWN, Q.HEAD), between(v, x, Q.SNOUT, Q.HEAD));
  originAt(x, Q.HEAD);
  write(frames, QB.HEAD);

  fromYX(between(u, x, Q.PELVIS, Q.TAIL), between(v, x, Q.HIP_L, Q.HIP_R));
  originAt(x, Q.PELVIS);
  write(frames, QB.TAIL);
}

/** The origin `up` metres from a bone's distal end along the axis u, which becomes a unit vector. */
function originAbove(x: Float32Array, dist: Particle, up: number): void {
  normalize(u);
  setOrigin(x[3 * dist] + up * u[0], x[3 * dist + 1] + up * u[1], x[3 * dist + 2] + up * u[2]);
}

function paw(leg: number, x: Float32Array, frames: Float32Array): void {
  const wrist = LEGS[leg][4];
  fromYX(between(u, x, wrist, LEGS[leg][5]), load(v, frames, 16 * LEGB(leg, 3)));
  originAt(x, wrist);
  write(frames, LEGB(leg, 4));
}
