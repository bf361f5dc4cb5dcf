// damage.ts: writes what has happened to each structure of a body where the anatomy's materials read it: one texel a
// structure. See AnatomyMaterials for the four channels.

import type { AnatomyMaterials } from '../../body/anatomy/materials';
import type { AnatomyGeometry } from '../../body/anatomy/shapes/geometry';
import { type AnatomyStruct, KIND } from '../../body/anatomy/structures';
import type { Creature } from '../../body/creature/creature';
import type { RestPoint } from '../../body/shape/body-def';

const ORGAN = 0; // channels
const FRACTURE = 1;
const BLEEDING = 2;
const NERVE = 3;

const GONE = -1; // in the fracture's channel
const GRAZED = 0.35; // a long bone that was hit and still holds
const UNKNOWN_HEALTH = 0.5; // of an organ that the physiology does not follow
const FLASH = 0.8;
const TORN = 0.4; // how dark a vessel turns

export function writeDamage(
  c: Creature,
  { data, tex }: Pick<AnatomyMaterials, 'data' | 'tex'>,
  cross: AnatomyGeometry['cross'],
): void {
  const { def, rag } = c;
  data.fill(0);
  for (const i of c.hitStructs) writeHit(c, def.STRUCTS[i], data);
  for (let ci = 0; ci < def.CUTS.length; ci++) {
    if (!rag.severed[ci]) continue;
    const { long } = def.CUTS[ci];
    if (long >= 0) redden(def.STRUCTS, long, data);
  }
  // Last, whatever else has happened to them
  for (const s of def.STRUCTS) {
    if (cross[s.index] & c.cutMask && isCutThrough(c, s, cross[s.index])) data[4 * s.index + FRACTURE] = GONE;
  }
  tex.needsUpdate = true;
}

/**
 * Vessels, nerves and organs that a cut goes through are gone. `cross` tells which lie between the two half-bones that it
 * parts. Those meet at mid-shaft, yet most cuts have a plane of their own, which may pass far from there.
 */
function isCutThrough({ rag, mats }: Creature, { a, b }: AnatomyStruct, cross: number): boolean {
  const { uCutPlanes, uCutEnds } = mats.u;
  for (let ci = 0; ci < rag.severed.length; ci++) {
    if (!rag.severed[ci] || (cross & (1 << ci)) === 0) continue;
    const hasPlane = uCutEnds.value[4 * ci + 3] !== 0;
    const plane = uCutPlanes.value[ci];
    const isBeyond = ([x, y, z]: RestPoint) => plane.x * x + plane.y * y + plane.z * z + plane.w > 0;
    if (!hasPlane || !b || isBeyond(a) !== isBeyond(b)) return true;
  }
  return false;
}

function writeHit({ phys, rag }: Creature, s: AnatomyStruct, data: Float32Array): void {
  const o = 4 * s.index;
  switch (s.kind) {
    case KIND.BONE:
    case KIND.SHELL:
      data[o + FRACTURE] = s.longBone === undefined || rag.fractured[s.longBone] ? 1 : GRAZED;
      break;
    case KIND.ORGAN: {
      const health = (s.organ === undefined ? undefined : phys.organ[s.organ]) ?? UNKNOWN_HEALTH;
      data[o + ORGAN] = 1 - 0.6 * Math.max(0, health);
      break;
    }
    case KIND.ARTERY:
    case KIND.VEIN:
      data[o + BLEEDING] = phys.cardiacArrest ? 0 : FLASH;
      data[o + ORGAN] = TORN;
      break;
    default:
      data[o + NERVE] = 1;
  }
}

/** Both halves of a long bone that was cut, whether or not anything else has hit them. */
function redden(structs: readonly AnatomyStruct[], long: number, data: Float32Array): void {
  for (const s of structs) if (s.longBone === long) data[4 * s.index + FRACTURE] = 1;
}
