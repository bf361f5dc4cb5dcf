// ballistics.ts: what a bullet, splinter, blade or spike does on its way through a posed body: where it crosses the
// skin, what it meets inside, and how far its strength carries it. It changes nothing: that is the creature's part.

import { S } from '../../core/settings';
import { type AnatomyStruct, KIND } from '../anatomy/structures';
import type { SkinBone } from '../shape/body-def';
import type { TracedBody } from './posed-skin';
import { traceSkin } from './skin-crossings';
import { traceStructs } from './struct-crossings';

export { invertRigid as invRigid } from '../skeleton/transform';
export { newBallisticsFrame, type TracedBody } from './posed-skin';
export { traceSkin };

/** One crossing of the skin. */
export interface SkinHit {
  t: number; // m along the ray
  entry: boolean;
  bone: SkinBone;
  nx: number; // outward normal
  ny: number;
  nz: number;
  rest?: Float32Array; // its place in the rest pose, m: several bones may carry the skin there
}

/** One anatomical structure on the path. */
export interface StructHit {
  s: AnatomyStruct;
  t: number; // m along the ray
  close: number; // 1 through the middle .. 0 grazing
  u: number; // 0..1 along the structure
  chord: number; // m inside it
}

export interface ShotTrace {
  skin: SkinHit[]; // entry, exit, entry, exit ...
  hits: StructHit[]; // in the order met
  stopT: number; // m
  exited: boolean;
  budgetLeft: number; // cm of soft tissue
  t0: number; // m, first crossing
  t1: number; // m, last crossing
}

/**
 * Follows a ray through a body, d a unit vector; null where it meets no skin within maxT m.
 * @param budget cm of soft tissue that it can pass
 * @param boneCost what a long bone takes from that
 */
export function traceShot(
  c: TracedBody,
  ox: number,
  oy: number,
  oz: number,
  dx: number,
  dy: number,
  dz: number,
  maxT: number,
  budget: number,
  boneCost = S.weapon.boneCostCm,
): ShotTrace | null {
  const skin = traceSkin(c, ox, oy, oz, dx, dy, dz, maxT);
  if (skin.length === 0) return null;
  const t0 = skin[0].t;
  const t1 = skin[skin.length - 1].t;
  const met = traceStructs(c, ox + dx * t0, oy + dy * t0, oz + dz * t0, dx, dy, dz, t0, t1);
  return spend(budget, boneCost, skin, met);
}

const GRAZE = 0.35; // share of a bone's cost that a grazing hit takes
const LODGED = 0.005; // m that a stopped projectile goes into the bone

function spend(budget: number, boneCost: number, skin: SkinHit[], met: StructHit[]): ShotTrace {
  const t0 = skin[0].t;
  const t1 = skin[skin.length - 1].t;
  const stopped = (reached: number, stopT: number): ShotTrace => {
    return { skin, hits: met.slice(0, reached), stopT, exited: false, budgetLeft: 0, t0, t1 };
  };
  let left = budget;
  let at = t0;
  for (let i = 0; i < met.length; i++) {
    const { s, t, close } = met[i];
    left -= 100 * flesh(skin, at, t);
    at = t;
    if (left <= 0) return stopped(i, t);
    if (s.kind !== KIND.BONE && s.kind !== KIND.SHELL) continue;
    const square = s.kind === KIND.SHELL ? 1 : GRAZE + (1 - GRAZE) * close;
    left -= boneCost * (s.cost || 1) * square;
    if (left <= 0) return stopped(i + 1, t + LODGED);
  }
  left -= 100 * flesh(skin, at, t1);
  if (left <= 0) return stopped(met.length, t1 + left / 100);
  return { skin, hits: met, stopT: t1, exited: true, budgetLeft: left, t0, t1 };
}

/** Metres of the stretch that lie in the body; the air between an arm and the chest is free. */
function flesh(skin: readonly SkinHit[], from: number, to: number): number {
  let sum = 0;
  for (let i = 1; i < skin.length; i += 2) {
    sum += Math.max(0, Math.min(to, skin[i].t) - Math.max(from, skin[i - 1].t));
  }
  return sum;
}
