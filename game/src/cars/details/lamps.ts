// lamps.ts: a car's eight lamps, as its body shows them and as its damage finds them.

import { Box3, Vector3 } from 'three';
import type { Lamp } from '../parts';
import type { DetailPart, LampPart, SurfaceParts } from '../shell/merge';

export const lampsOf = ({ lights }: SurfaceParts): Lamp[] =>
  lights.map(({ type, geo, seq }) => {
    const box = new Box3().setFromArray(geo.attributes.position.array);
    const c = box.getCenter(new Vector3());
    const size = box.getSize(new Vector3());
    return {
      type,
      x: c.x,
      y: c.y,
      z: c.z,
      sx: size.x,
      sy: size.y,
      sz: size.z,
      seq: seq !== null,
      c,
      broken: false,
    };
  });

/** In the body's mesh. Each vertex knows its lamp, and how late it lights in a sweep. */
export const lampPart = ({ geo, seq }: LampPart, lamp: number): DetailPart =>
  seq ? { geo, lit: seq.map((at) => lamp + 0.05 + 0.9 * at) } : { geo, light: lamp };
