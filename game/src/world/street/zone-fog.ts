// zone-fog.ts: a wall of fog across a street that hides where it ends. It is part of how every material takes fog, and so
// of all programs of the page; maps that don't ask for it keep theirs.

import { ShaderChunk } from 'three';

const BLOBS = 2.5; // m by which the wall's edge comes and goes
const LIFT = { by: 3, upTo: 8 }; // m: it begins so much earlier at the ground, and less and less up to that height

let installed = false;

/**
 * The wall begins at |z| = a and is opaque from b on, m. Whoever stands in it sees little: from |z| = c0 up to c1 the fog
 * round the camera itself thickens. To be called before any material is compiled; the first call holds for the page.
 */
export function installZoneFog(a: number, b: number, c0: number, c1: number): void {
  if (installed) return;
  installed = true;
  ShaderChunk.fog_pars_vertex += ifFog('varying vec3 vFogW; // m, in the world');
  // Out of the view back into the world: also right for what is skinned or drawn many times
  ShaderChunk.fog_vertex += ifFog('vFogW = (mvPosition.xyz - viewMatrix[3].xyz) * mat3(viewMatrix);');
  ShaderChunk.fog_pars_fragment += ifFog(`varying vec3 vFogW;\n${zoneFog(a, b, c0, c1)}`);
  ShaderChunk.fog_fragment = ShaderChunk.fog_fragment.replace(
    MIX,
    (mix) => `fogFactor = zoneFog(fogFactor);\n${mix}`,
  );
}

const MIX = 'gl_FragColor.rgb = mix(';

const ifFog = (code: string): string => `\n#ifdef USE_FOG\n${code}\n#endif\n`;

const zoneFog = (a: number, b: number, c0: number, c1: number): string => /* glsl */ `
float zoneFog(float fog) {
  float noise = sin(0.23 * vFogW.x + 1.6 * sin(0.41 * vFogW.y)) * sin(0.31 * vFogW.y + 0.07 * vFogW.x + 0.05 * vFogW.z);
  float lift = ${glsl(LIFT.by)} * (1.0 - smoothstep(0.0, ${glsl(LIFT.upTo)}, vFogW.y));
  float wall = smoothstep(${glsl(a)}, ${glsl(b)}, abs(vFogW.z) + ${glsl(BLOBS)} * noise + lift);
  float away = distance(vFogW, cameraPosition);
  fog = max(fog, wall * (1.0 - exp(-0.14 * away * away))); // whoever stands in it sees their own feet, and 4 m far
  float inside = smoothstep(${glsl(c0)}, ${glsl(c1)}, abs(cameraPosition.z));
  if (inside > 0.0) {
    float thick = 0.03 + 0.55 * inside * inside; // 1/m
    float near = (1.0 - exp(-away * thick)) * smoothstep(0.0, 0.3, inside);
    fog = max(fog, near);
  }
  return fog;
}`;

const glsl = (value: number): string => value.toFixed(1);
