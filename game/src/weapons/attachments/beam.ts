// beam.ts: how a weapon light shines: the pattern that it throws, and the cone that is seen in the air at night.

import {
  AdditiveBlending,
  Color,
  CylinderGeometry,
  DataTexture,
  DoubleSide,
  LinearFilter,
  Mesh,
  ShaderMaterial,
  SRGBColorSpace,
} from 'three';
import { smoothstep } from '../../core/maths';

export const LIGHT_COLOUR = 0xf1f4ff;
export const LIGHT_ANGLE = 0.5; // rad from the axis to the edge

const TEXELS = 128;
const SIDES = 28;
// Radii of the cone, for a length of 1. It is scaled: a wider start would be a ring around the lamp.
const GLASS = 0.0008;
const WIDE = Math.tan(0.55 * LIGHT_ANGLE);

/** Brightness at r, 0 in the middle and 1 at the edge: a hot spot, the reflector's ring, and what spills. */
function profile(r: number): number {
  const hot = Math.exp(-((r / 0.2) ** 2));
  const ring = 0.13 * Math.exp(-(((r - 0.31) / 0.045) ** 2));
  return Math.min(1, hot + ring + 0.26 * (1 - smoothstep(0.7, 1, r)));
}

export function beamMap(): DataTexture {
  const data = new Uint8Array(4 * TEXELS * TEXELS);
  for (let i = 0; i < TEXELS * TEXELS; i++) {
    const x = (2 * ((i % TEXELS) + 0.5)) / TEXELS - 1;
    const y = (2 * (Math.floor(i / TEXELS) + 0.5)) / TEXELS - 1;
    const r = Math.hypot(x, y);
    const a = Math.atan2(y, x);
    const streak = 1 + 0.05 * Math.sin(7 * a + 1.3) * Math.sin(3 * a) * smoothstep(0.25, 0.6, r);
    const v = profile(r) * streak;
    // The spill's edge is a little yellow.
    data.set(
      [
        255 * Math.min(1, v),
        255 * Math.min(1, v * (1 - 0.04 * r)),
        255 * Math.min(1, v * (1 - 0.12 * r)),
        255,
      ],
      4 * i,
    );
  }
  const map = new DataTexture(data, TEXELS, TEXELS);
  map.colorSpace = SRGBColorSpace;
  map.magFilter = map.minFilter = LinearFilter;
  map.needsUpdate = true;
  return map;
}

export type Beam = Mesh<CylinderGeometry, ShaderMaterial>;

/** From the glass along +Z, 1 m long: it is scaled to the wall ahead. */
export function beamMesh(): Beam {
  const cone = new CylinderGeometry(WIDE, GLASS, 1, SIDES, 1, true).translate(0, 0.5, 0).rotateX(Math.PI / 2);
  const mesh = new Mesh(
    cone,
    new ShaderMaterial({
      uniforms: {
        uK: { value: 0 }, // strength
        uLen: { value: 1 }, // m
        uCol: { value: new Color(LIGHT_COLOUR) },
      },
      blending: AdditiveBlending,
      transparent: true,
      depthWrite: false,
      side: DoubleSide,
      toneMapped: false,
      vertexShader: `
varying vec3 vAt;
varying vec3 vView;
void main() {
  vec4 view = modelViewMatrix * vec4(position, 1.0);
  vAt = position;
  vView = view.xyz;
  gl_Position = projectionMatrix * view;
}`,
      fragmentShader: `
uniform float uK;
uniform float uLen;
uniform vec3 uCol;
uniform mat3 normalMatrix;
varying vec3 vAt;
varying vec3 vView;
void main() {
  // The sides' own normals would show as rays.
  vec3 normal = normalMatrix * vec3(normalize(vAt.xy), ${(GLASS - WIDE).toFixed(4)});
  float edge = pow(abs(dot(normalize(normal), normalize(vView))), 1.4);
  float far = vAt.z * uLen; // m
  float k = uK * edge * smoothstep(0.0, 0.15, far) * exp(-0.22 * far);
  k *= 1.0 - smoothstep(0.3 * uLen, uLen, far); // it fades long before its open end, which would show as a ring
  gl_FragColor = vec4(uCol * k, 1.0);
}`,
    }),
  );
  mesh.renderOrder = 4;
  mesh.frustumCulled = false;
  mesh.visible = false;
  return mesh;
}
