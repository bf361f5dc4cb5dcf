// own-shade.ts: where a body keeps the sky's light from itself: between the legs, under the arms and the chin.
// Worked out once for a kind of body in its rest pose. A limb that is raised takes its faint shade along.

import { BufferAttribute } from 'three';
import { particleAtRest, restLength } from '../health/rest-places';
import type { BodyDef } from '../shape/body-def';

const DARKEST = 0.65; // light still comes from the ground and from other things

/** Gives the body's mesh its aShade, 0..1 of the sky hidden at each vertex. */
export function shadeBody(def: BodyDef): void {
  const { geometry, verts } = def.BODY;
  if (geometry.hasAttribute('aShade')) return;
  const shade = new Float32Array(verts);
  const { position, normal } = geometry.attributes;
  const balls = Array.from({ length: def.NP }, (_, i) => ({
    centre: particleAtRest(def, i),
    r: restLength(def, def.RADIUS[i]),
  }));
  for (let v = 0; v < verts; v++) {
    for (const { centre, r } of balls) {
      const x = centre.x - position.getX(v);
      const y = centre.y - position.getY(v);
      const z = centre.z - position.getZ(v);
      const away = Math.hypot(x, y, z);
      const facing = (x * normal.getX(v) + y * normal.getY(v) + z * normal.getZ(v)) / away;
      // A ball of radius r at distance d hides cos(angle) (r / d)^2 of the light of an even sky
      if (facing > 0) shade[v] += facing * Math.min(1, (r / away) ** 2);
    }
    shade[v] = Math.min(DARKEST, 0.8 * shade[v]);
  }
  geometry.setAttribute('aShade', new BufferAttribute(shade, 1));
}
