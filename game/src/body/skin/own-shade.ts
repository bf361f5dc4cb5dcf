// own-shade.ts: where a body keeps the sky's light from itself: between the legs, under the arms and the chin.
// Worked out once for a kind of body in its rest pose. A limb that is raised takes its faint shade along.

import { BufferAttribute } from 'three';
import type { BodyDef } from '../shape/body-def';

const DARKEST = 0.65; // light still comes from the ground and from other things

/** Gives the body's mesh its aShade, 0..1 of the sky hidden at each vertex. */
export function shadeBody({ BODY: { geometry, verts }, NP, REST, RADIUS }: BodyDef): void {
  if (geometry.hasAttribute('aShade')) return;
  const shade = new Float32Array(verts);
  const { position, normal } = geometry.attributes;
  for (let v = 0; v < verts; v++) {
    for (let i = 0; i < NP; i++) {
      const x = REST[3 * i] - position.getX(v);
      const y = REST[3 * i + 1] - position.getY(v);
      const z = REST[3 * i + 2] - position.getZ(v);
      const away = Math.hypot(x, y, z);
      const facing = (x * normal.getX(v) + y * normal.getY(v) + z * normal.getZ(v)) / away;
      // A ball of radius r at distance d hides cos(angle) (r / d)^2 of the light of an even sky
      if (facing > 0) shade[v] += facing * Math.min(1, (RADIUS[i] / away) ** 2);
    }
    shade[v] = Math.min(DARKEST, 0.8 * shade[v]);
  }
  geometry.setAttribute('aShade', new BufferAttribute(shade, 1));
}
