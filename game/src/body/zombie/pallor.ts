// pallor.ts: the colour leaves a body that turns: grey skin, milky eyes, faded clothes.

import { Vector3 } from 'three';
import type { Creature } from '../creature/creature';
import { REGION } from '../shape/regions';

const to = new Vector3(); // r, g, b
const FADED: ReadonlySet<number> = new Set([REGION.SHIRT, REGION.PANTS, REGION.SHOES, REGION.HAIR]);

const DUSTY = new Vector3(0.72, 0.74, 0.68);

const own = new WeakMap<Creature, Float32Array>(); // its colours in life

export function keepColours(c: Creature): void {
  const { color } = c.mesh.geometry.attributes;
  if (color) own.set(c, Float32Array.from(color.array));
}

/** k: 0 as in life .. 1. */
export function pale(c: Creature, k: number): void {
  const { color, aReg } = c.mesh.geometry.attributes;
  if (!color || !aReg) return;
  const known = own.get(c);
  if (!known || known.length !== color.array.length) keepColours(c); // a cut has given it another skin
  const from = own.get(c);
  if (!from) return;
  const person = c.def.kind === 'human';
  for (let v = 0; v < Math.min(aReg.count, color.count); v++) {
    const [r, g, b] = [from[3 * v], from[3 * v + 1], from[3 * v + 2]];
    if (!turns(Math.round(aReg.getX(v)), r, g, b, person)) continue;
    color.setXYZ(v, r + (to.x - r) * k, g + (to.y - g) * k, b + (to.z - b) * k);
  }
  color.needsUpdate = true;
}

/** Writes `to`. False: that part keeps its colour. */
function turns(region: number, r: number, g: number, b: number, person: boolean): boolean {
  const l = 0.3 * r + 0.55 * g + 0.15 * b;
  if (region === REGION.SKIN && person) to.set(0.62 * l + 0.05, 0.62 * l + 0.055, 0.66 * l + 0.07);
  else if (region === REGION.SKIN) to.set(0.62 * l + 0.015, 0.7 * l + 0.025, 0.6 * l + 0.015);
  else if (region === REGION.LIPS) to.set(0.07, 0.045, 0.07);
  else if (region === REGION.EYES) to.set(0.62, 0.63, 0.6);
  else if (FADED.has(region))
    to.set(r, g, b)
      .multiplyScalar(0.4)
      .addScalar(0.6 * l)
      .multiply(DUSTY);
  else return false;
  return true;
}
