// blades.ts: knives and axes in a body: slits in the skin and what the blade meets beneath.

import { Vector3 } from 'three';
import { chance, uniform } from '../../core/random';
import type { ShotTrace } from '../health/ballistics';
import type { SkinBone } from '../shape/body-def';
import { worldDirToRest } from './bone-space';
import type { Creature } from './creature';
import { hitsPiece, ownParts, pushBone, regionHit, type ShotFx } from './shots';
import { WOUND, type Wound } from './wounds';

/** One line through the blade, traced as far as it reaches. */
export interface BladeRay {
  res: ShotTrace;
  o: Vector3;
  d: Vector3;
}

export interface BladeOptions {
  axis: Vector3; // along the cut, world
  halfLen: number; // m
  gape: number; // m
  J: number; // N s
  dir: Vector3; // of the push
  stab?: boolean;
  chop?: number; // J, energy of an axe blow
}

const SPILLS = 0.035; // m, half length from which a slash may open the belly

/** One stab, slash or blow. The first ray places the wound. */
export function applyBlade(
  c: Creature,
  list: readonly BladeRay[],
  opts: BladeOptions,
): { fx: ShotFx; w: Wound } {
  const { axis, halfLen, gape, J, dir, stab = false, chop = 0 } = opts;
  const { o, d, res } = list[0];
  const p0 = res.skin[0];
  const entry = new Vector3().copy(o).addScaledVector(d, p0.t);
  const entryN = new Vector3(p0.nx, p0.ny, p0.nz);
  const piece = hitsPiece(c, res.skin);

  const w = gash(c, p0.bone, entry.x, entry.y, entry.z, p0.nx, p0.ny, p0.nz, axis, halfLen, gape);
  if (p0.rest) w.rp = p0.rest;
  const fx: ShotFx = { entry, entryN, exit: null, head: false, frag: false, blade: true, piece };
  pushBone(c, p0.bone, dir, J);
  c.game.lastTouched = c;
  c.rag.wake();
  if (piece) return { fx, w };

  c.lastHitT = c.time;
  c.phys.addBleed('tissue', 'a.muscle', stab ? 0.7 : 0.25 + 14 * halfLen, false, w, 0.25);
  const seen = new Set<string>(); // a vessel that several rays of one sweep cross is cut once
  for (const ray of list)
    c._structHits(ownParts(c, ray.res.hits), () => w, stab ? 1 : 0.85, false, true, fx, seen);
  c.structVer++;

  c.flinch = Math.max(c.flinch, uniform(0.3, 0.45));
  c.flinchRegion = regionHit(c, p0.bone);
  c.onShot(p0, fx, dir, J, c.flinchRegion);
  c.phys.scare(0.8);

  if (!stab && halfLen > SPILLS && chance(0.75)) c.eviscerate(w, 0.45 + 6 * halfLen);
  if (chop > 0 && !w.detached) hack(c, w, chop, dir);
  return { fx, w };
}

/** Blows on one spot add up: the cut opens wider until the limb is off. */
function hack(c: Creature, w: Wound, energy: number, dir: Vector3): void {
  const k = c._limbHit(w, energy, dir, false);
  if (k <= 0.2 || w.detached) return;
  c.addCavity(w, w.bone === c.def.HEAD_BONE, Math.min(0.05, 0.012 + 0.04 * k));
}

export function gash(
  c: Creature,
  bone: SkinBone,
  px: number,
  py: number,
  pz: number,
  nx: number,
  ny: number,
  nz: number,
  axisW: Vector3,
  halfLen: number,
  gape: number,
): Wound {
  const w = c.addWound(bone, px, py, pz, nx, ny, nz, WOUND.SLIT, gape);
  w.axis = unit(worldDirToRest(c, bone, axisW.x, axisW.y, axisW.z, new Float32Array(3)));
  w.slitL = halfLen;
  w.size = halfLen;
  return w;
}

/** Bones of a larger or smaller person are scaled, and directions with them. */
function unit(v: Float32Array): Float32Array {
  const length = Math.hypot(v[0], v[1], v[2]) || 1;
  return v.map((part) => part / length);
}
