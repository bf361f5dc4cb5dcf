// bone-space.ts: points and directions between the world, a skin bone's own frame and the rest pose, where skin,
// wounds and cuts are at home. People come in other sizes, so live frames carry a scale and the inverses undo it.

import type { BodyDef, SkinBone } from '../shape/body-def';
import { xformDir, xformDirInv, xformPoint } from '../skeleton/transform';
import type { Creature } from './creature';

type Vec = Float32Array; // of three numbers

export function worldToBone(c: Creature, bone: SkinBone, x: number, y: number, z: number, out: Vec): Vec {
  const { frames } = c.rag;
  const o = 16 * bone;
  xformDirInv(frames, o, x - frames[o + 12], y - frames[o + 13], z - frames[o + 14], out, 0);
  return out;
}

export function worldDirToBone(c: Creature, bone: SkinBone, x: number, y: number, z: number, out: Vec): Vec {
  xformDirInv(c.rag.frames, 16 * bone, x, y, z, out, 0);
  return out;
}

export function boneToRest(def: BodyDef, bone: SkinBone, p: Vec, out: Vec): Vec {
  xformPoint(def.REST_FRAMES, 16 * bone, p[0], p[1], p[2], out, 0);
  return out;
}

export function worldToRest(c: Creature, bone: SkinBone, x: number, y: number, z: number, out: Vec): Vec {
  return boneToRest(c.def, bone, worldToBone(c, bone, x, y, z, out), out);
}

export function worldDirToRest(c: Creature, bone: SkinBone, x: number, y: number, z: number, out: Vec): Vec {
  worldDirToBone(c, bone, x, y, z, out);
  xformDir(c.def.REST_FRAMES, 16 * bone, out[0], out[1], out[2], out, 0);
  return out;
}

export function restToWorld(c: Creature, bone: SkinBone, x: number, y: number, z: number, out: Vec): Vec {
  xformPoint(c.def.REST_INV, 16 * bone, x, y, z, out, 0);
  xformPoint(c.rag.frames, 16 * bone, out[0], out[1], out[2], out, 0);
  return out;
}

/** The skin bone whose origin lies nearest to a world point, the first of equals. */
export function nearestBone(c: Creature, x: number, y: number, z: number): SkinBone {
  const { frames } = c.rag;
  let best = 0;
  let least = Number.POSITIVE_INFINITY;
  for (let b = 0; b < c.def.NB; b++) {
    const o = 16 * b + 12;
    const d2 = (frames[o] - x) ** 2 + (frames[o + 1] - y) ** 2 + (frames[o + 2] - z) ** 2;
    if (d2 >= least) continue;
    least = d2;
    best = b;
  }
  return best;
}
