// mirrored-sky.ts: what shines on a car mirrors a plain sky over the ground, in the light of the map and its hour. A
// picture of the surroundings would show a hall's lamps as streaks, and by night the day.

import { after, type Shader } from '../core/shader-steps';

/** `mirroredSky`: what a surface with that roughness shows of it along a direction of the world. */
const SKY_GLSL = /* glsl */ `
vec3 mirroredSky(vec3 away, float rough) {
  #if NUM_HEMI_LIGHTS > 0
    float up = away.y;
    float soft = 0.03 + 0.5 * rough;
    vec3 sky = hemisphereLights[0].skyColor * mix(0.52, 0.3, smoothstep(0.0, 0.9, up)); // brightest over the horizon
    vec3 ground = hemisphereLights[0].groundColor * mix(0.35, 0.6, smoothstep(0.0, 0.8, -up));
    return mix(ground, sky, smoothstep(-soft, soft, up - 0.02));
  #else
    return vec3(0.0);
  #endif
}
`;

/**
 * For lit materials. `coat`: shader code for how much clear lacquer lies on the surface, 0..1; what is under it mirrors as
 * its own roughness and metalness say.
 */
export function mirrorSky(shader: Shader, coat = '0.0'): void {
  const code = after(shader.fragmentShader, 'lights_pars_begin', SKY_GLSL);
  shader.fragmentShader = after(
    code,
    'lights_fragment_maps',
    `{
      vec3 away = inverseTransformDirection(reflect(-geometryViewDir, geometryNormal), viewMatrix);
      radiance += mirroredSky(away, material.roughness);
      float lacquer = ${coat};
      if (lacquer > 0.0) {
        float facing = saturate(dot(geometryNormal, geometryViewDir));
        float share = lacquer * (0.05 + 0.95 * pow(1.0 - facing, 5.0));
        reflectedLight.indirectSpecular += share * mirroredSky(away, 0.02);
      }
    }`,
  );
}
