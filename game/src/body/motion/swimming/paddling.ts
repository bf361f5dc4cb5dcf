// paddling.ts: the dog paddle. Diagonal legs go together as in a trot, the head is held high.

import type { BodyDef } from '../../shape/body-def';

const { cos, sin, PI } = Math;

const HEAD_UP = { animal_l: -0.2, animal_s: 0.45 }; // rad: a heavy one carries it on a level with its back
const REAR_LOW = -0.22; // rad

/** Bends the legs of the rest pose into the stroke, or over an edge. Returns how far the body leans forward, rad. */
export function animalLimbs(def: BodyDef, phase: number, L: Float32Array, climbs = false): number {
  const H = def.height;
  def.SWIM_LEGS?.forEach(([root, middle, lower, paw, fore], leg) => {
    const a = phase + (leg === 0 || leg === 3 ? 0 : PI);
    const reach = (fore ? 0.55 : 0.6) * H;
    const x = L[3 * root];
    const y = L[3 * root + 1];
    const z = L[3 * root + 2];
    let pawY = y - reach * (0.72 - 0.18 * sin(a));
    let pawZ = z + reach * (fore ? 0.35 * cos(a) + 0.15 : -0.05 * cos(a) - 0.2);
    if (climbs) {
      // Forelegs on the land, hind legs under the belly.
      pawY = y - reach * (fore ? 0.5 : 0.4 + 0.12 * sin(a));
      pawZ = z + reach * (fore ? 0.45 + 0.1 * cos(a) : 0.35);
    }
    put(L, paw, x, pawY, pawZ);
    put(L, lower, x, pawY + 0.2 * reach, pawZ + (fore ? -0.04 : 0.05) * H);
    put(L, middle, x, (y + pawY) / 2 + 0.05 * reach, (z + pawZ) / 2 + (fore ? -0.06 : 0.08) * H);
  });

  const neck = 3 * def.NECK;
  const headUp = def.kind === 'animal_l' ? HEAD_UP.animal_l : HEAD_UP.animal_s;
  for (const i of def.HEAD_PTS ?? []) {
    const dy = L[3 * i + 1] - L[neck + 1];
    const dz = L[3 * i + 2] - L[neck + 2];
    L[3 * i + 1] = L[neck + 1] + dy * cos(headUp) + dz * sin(headUp);
    L[3 * i + 2] = L[neck + 2] + dz * cos(headUp) - dy * sin(headUp);
  }
  return REAR_LOW;
}

function put(L: Float32Array, i: number, x: number, y: number, z: number): void {
  L[3 * i] = x;
  L[3 * i + 1] = y;
  L[3 * i + 2] = z;
}
