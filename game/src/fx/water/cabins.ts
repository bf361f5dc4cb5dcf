// cabins.ts: up to two flooding vehicles hold water at a level of their own. Where they are is told to everything that is
// drawn in or through water.

import { HNY, HNZ, WATER_U } from '../../world/water/underwater';
import type { WorldCar } from '../../world/world';

const SLOTS = 2;
const shown: (object | null)[] = [null, null]; // the table that each slot has copied

/** Once a frame. True while there is one. */
export function showCabins(cars: readonly WorldCar[] | null): boolean {
  const { uCabM, uCabA, uCabZ, uCabT } = WATER_U;
  let n = 0;
  for (let i = 0; cars && i < cars.length && n < SLOTS; i++) {
    if (!cars[i].cabAir) continue; // as nearly all
    const { hull, inv, cabWY } = cars[i];
    if (!hull || !inv || cabWY === undefined) continue;
    uCabM.value[n].copy(inv);
    uCabA.value[n].set(cabWY, hull.y0, hull.y1, 0);
    uCabZ.value[n].set(hull.z0, hull.z1, 1, 0);
    if (shown[n] !== hull) {
      shown[n] = hull;
      uCabT.value.image.data?.set(hull.data, n * HNZ * HNY);
      uCabT.value.needsUpdate = true;
    }
    n++;
  }
  for (let i = n; i < SLOTS; i++) uCabZ.value[i].z = 0;
  return n > 0;
}
