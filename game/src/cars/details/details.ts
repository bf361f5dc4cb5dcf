// details.ts: everything small on a car's outside. It is merged into the body's mesh, dents with it, and turns with the
// door in whose outline it lies.

import { Color } from 'three';
import { Kit, type KitColor } from '../../world/kit';
import type { SurfaceParts } from '../shell/merge';
import { windowTrim } from '../shell/trims';
import { TRIM } from '../specs/colours';
import type { CarSpec } from '../specs/spec';
import { busFittings } from './bus-fittings';
import { carFittings, doorGaps, pillars } from './car-fittings';
import { numberPlate } from './number-plate';
import { SEAL } from './surface-parts';

/** Whatever is painted is a shade of the body's colour: a new paint finds it by that. */
export interface Shades {
  readonly base: KitColor;
  readonly mid: KitColor;
  readonly dark: KitColor;
}

const CAR_FRAME = [0.035, 0.012, 0.02] as const; // m: depth, seal outside, strip inside
const BUS_FRAME = [0.045, 0.03, 0.035] as const;

export function details(spec: CarSpec, color: number, { frames, plate }: SurfaceParts): Kit {
  const kit = new Kit();
  const paint = new Color(color);
  const shade = (k: number) => paint.clone().multiplyScalar(k);
  const shades: Shades = { base: shade(1), mid: shade(0.8), dark: shade(0.55) };
  for (const { g, rgb } of frames.parts) kit.parts.push({ g, rgb });
  const [depth, seal, strip] = spec.bus ? BUS_FRAME : CAR_FRAME;
  for (const window of spec.windows) windowTrim(kit, window, depth, seal, strip, SEAL, TRIM);
  numberPlate(kit, plate, shades);
  if (spec.bus) {
    busFittings(kit, spec, shades);
    return kit;
  }
  pillars(kit, spec);
  doorGaps(kit, spec, shades);
  carFittings(kit, spec, shades);
  return kit;
}
