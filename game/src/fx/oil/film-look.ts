// film-look.ts: a film of fuel on water: a torn edge, faint rainbows where it is thin, brown where it is thick, charred and
// glowing where it burns. Its colour goes out as it is worked out, without light or tone mapping.

import { type DataTexture, ShaderMaterial, Vector4 } from 'three';
import { NOISE2 } from '../../core/shader-noise';
import type { Pool } from '../../world/course';
import { daylight } from '../../world/daylight';
import { WATER_U } from '../../world/water/underwater';
import { CABIN_HOLES, CABIN_PARS } from '../water/surface';

/** The texture holds fuel, fire, char and fading. */
export function createFilmMaterial({ x0, x1, z0, z1 }: Pool, film: DataTexture): ShaderMaterial {
  const { uCabM, uCabA, uCabZ, uCabT } = WATER_U;
  return new ShaderMaterial({
    uniforms: {
      uTex: { value: film },
      uT: { value: 0 }, // s
      uRect: { value: new Vector4(x0, x1, z0, z1) },
      uCabM,
      uCabA,
      uCabZ,
      uCabT,
      daylight,
    },
    vertexShader: /* glsl */ `
varying vec3 vAt;
void main() {
  vec4 at = modelMatrix * vec4(position, 1.0);
  vAt = at.xyz;
  gl_Position = projectionMatrix * viewMatrix * at;
}`,
    fragmentShader: FRAGMENT,
    transparent: true,
    depthWrite: false,
    toneMapped: false,
  });
}

const FRAGMENT = /* glsl */ `
uniform sampler2D uTex;
uniform float uT;
uniform vec4 uRect;
uniform float daylight;
varying vec3 vAt;
${CABIN_PARS}
${NOISE2}

float cloudy(vec2 q) {
  return 0.5 * noise2(q) + 0.3 * noise2(2.3 * q + 7.1) + 0.2 * noise2(5.1 * q - 3.3);
}

void main() {
  vec3 p = vAt;
  ${CABIN_HOLES}
  vec4 s = texture2D(uTex, (p.xz - uRect.xz) / (uRect.yw - uRect.xz));
  float n = cloudy(5.0 * p.xz + vec2(0.03, -0.02) * uT);
  float w = cloudy(13.0 * p.xz - 0.05 * uT);
  float thick = s.r * (0.55 + 0.9 * n) + 0.08 * (w - 0.5);
  float mask = smoothstep(0.04, 0.16, thick);
  if (mask < 0.01 && s.g < 0.01) discard;

  float up = normalize(cameraPosition - p).y;
  float flatness = pow(1.0 - clamp(up, 0.0, 1.0), 3.0);
  float phase = 2.6 * thick + 0.9 * (1.0 - up) + 0.4 * w;
  vec3 rainbow = 0.5 + 0.5 * cos(6.2832 * (phase + vec3(0.0, 0.33, 0.67)));
  rainbow = mix(vec3(dot(rainbow, vec3(1.0 / 3.0))), rainbow, 0.55);
  vec3 fuel = vec3(0.13, 0.10, 0.05);
  float brown = smoothstep(0.35, 0.9, thick);
  vec3 color = mix(fuel + rainbow * (0.10 + 0.22 * flatness), 0.8 * fuel, brown) + 0.18 * flatness;
  float alpha = mask * mix(0.22, 0.6, max(brown, flatness));

  float burn = s.g * (0.55 + 0.45 * w);
  color = mix(color, vec3(0.04, 0.03, 0.02), 0.8 * s.b) * daylight + 1.4 * burn * vec3(1.0, 0.42, 0.08);
  gl_FragColor = vec4(color, max(alpha, 0.7 * burn) * s.a);
}`;
