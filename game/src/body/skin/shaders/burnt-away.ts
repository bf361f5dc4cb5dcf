// burnt-away.ts: how much flesh is gone around a point of the rest pose, for what is drawn besides the skin itself.

import { PART0 } from '../mark-texture';
import { ONE_SKIN } from '../one-skin';
import { MARK_TEXEL, MAX_BONES } from './glsl';

/** burntAway: 0..1. Weighs the particles as the skin does, so that all burn through in the same place. */
export const BURNT_AWAY = /* glsl */ `
uniform int uNP;
uniform int uLimb[${MAX_BONES}]; // of each bone
${MARK_TEXEL}${ONE_SKIN}
#ifdef USE_SKINNING
float burntAway(vec3 p) {
  int limb = uLimb[int(skinIndex.x)];
  float weights = 0.0;
  float burnt = 0.0;
  for (int k = 0; k < uNP; k++) {
    vec4 a = mark(${PART0} + 2 * k);
    if (!oneSkin(int(a.w / 10.0), limb)) continue;
    float w = max(0.0, 1.0 - distance(p, a.xyz) / (2.6 * markRadius(a) + 0.08));
    weights += w * w;
    burnt += w * w * mark(${PART0} + 2 * k + 1).z;
  }
  return weights > 1e-4 ? burnt / weights : 0.0;
}
#endif
`;
