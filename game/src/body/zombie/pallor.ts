// pallor.ts: the colour leaves a body that turns: grey skin, milky eyes, faded clothes.

import type { Creature } from '../creature/creature';
import { REGION } from '../shape/regions';

type Colour = readonly [r: number, g: number, b: number];

const grey = (l: number): Colour => [0.62 * l + 0.05, 0.62 * l + 0.055, 0.66 * l + 0.07];
const fur = (l: number): Colour => [0.62 * l + 0.015, 0.7 * l + 0.025, 0.6 * l + 0.015];
const LIPS: Colour = [0.07, 0.045, 0.07];
const EYES: Colour = [0.62, 0.63, 0.6];
const FADED: ReadonlySet<number> = new Set([REGION.SHIRT, REGION.PANTS, REGION.SHOES, REGION.HAIR]);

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
    const l = 0.3 * r + 0.55 * g + 0.15 * b;
    const to = target(Math.round(aReg.getX(v)), r, g, b, l, person);
    if (to) color.setXYZ(v, r + (to[0] - r) * k, g + (to[1] - g) * k, b + (to[2] - b) * k);
  }
  color.needsUpdate = true;
}

function target(region: number, r: number, g: number, b: number, l: number, person: boolean): Colour | null {
  if (region === REGION.SKIN) return person ? grey(l) : fur(l);
  if (region === REGION.LIPS) return LIPS;
  if (region === REGION.EYES) return EYES;
  if (!FADED.has(region)) return null;
  const fade = (x: number, by: number) => (0.4 * x + 0.6 * l) * by;
  return [fade(r, 0.72), fade(g, 0.74), fade(b, 0.68)];
}
