// loose.ts: limbs that nothing holds. A limp body comes to rest as a whole, but an arm over an edge or a leg in the air still
// has to fall: the rules that calm the body would hold it up, and asleep it would stay there. So has a trunk that sits.

import type { Ragdoll } from './ragdoll';

/** Whether a limb that touches nothing hangs more than `most` m lower than it did at the positions `since`. */
export function isSinking(r: Ragdoll, since: Float32Array, most: number): boolean {
  const { x, contact, touchP } = r;
  const { props } = r.prep; // what can be cut off is what can hang
  for (let c = 0; c < props.length; c++) {
    const piece = props[c];
    let deepest = 0;
    for (let k = 0; k < piece.length; k++) {
      const i = piece[k];
      if (contact[i] || touchP[i]) {
        deepest = 0;
        break;
      }
      deepest = Math.max(deepest, since[i * 3 + 1] - x[i * 3 + 1]);
    }
    if (deepest > most) return true;
  }
  return false;
}
