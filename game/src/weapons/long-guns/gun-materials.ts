// gun-materials.ts: what guns are made of: one material a kind for the whole page, colours lie in the vertices.

import { Color, DoubleSide, MeshStandardMaterial, ShaderMaterial, Vector3 } from 'three';
import { after, patched } from '../../core/shader-steps';
import type { Kind } from './gun-table';

export const MATS: Readonly<Record<Kind, { roughness: number; metalness: number }>> = {
  metal: { roughness: 0.4, metalness: 0.35 },
  wood: { roughness: 0.62, metalness: 0 },
  poly: { roughness: 0.78, metalness: 0.05 }, // and rubber
  paint: { roughness: 0.5, metalness: 0.25 },
};

const shared = new Map<Kind, MeshStandardMaterial>();

export function sharedMat(kind: Kind): MeshStandardMaterial {
  const known = shared.get(kind);
  if (known) return known;
  const material = new MeshStandardMaterial({ vertexColors: true, ...MATS[kind] });
  shared.set(kind, kind === 'wood' ? woodify(material) : material);
  return material;
}

/**
 * The rings of a trunk that was sawn nearly along its middle, and fibres between them. `at` is the place in the gun's
 * frame in metres, so the grain needs no texture and goes on from part to part. Rings finer than a pixel fade.
 */
export const WOOD_GRAIN = `
float woodHash(vec3 cell) {
  cell = fract(cell * vec3(0.1031, 0.1030, 0.0973));
  cell += dot(cell, cell.yzx + 33.33);
  return fract((cell.x + cell.y) * cell.z);
}
float woodNoise(vec3 at) {
  vec3 cell = floor(at);
  vec3 k = smoothstep(0.0, 1.0, at - cell);
  vec2 o = vec2(0.0, 1.0);
  vec4 near = vec4(woodHash(cell), woodHash(cell + o.yxx), woodHash(cell + o.xyx), woodHash(cell + o.yyx));
  vec4 far = vec4(woodHash(cell + o.xxy), woodHash(cell + o.yxy), woodHash(cell + o.xyy), woodHash(cell + o.yyy));
  vec4 four = mix(near, far, k.z);
  vec2 two = mix(four.xz, four.yw, k.x);
  return mix(two.x, two.y, k.y);
}
float woodGrain(vec3 at) {
  vec2 fromPith = vec2(at.x + 0.035, at.y + 0.13 - 0.14 * at.z);
  float rings = length(fromPith) / 0.0046 + 2.2 * woodNoise(vec3(at.xy * 22.0, at.z * 8.0) + 40.0);
  float ring = fract(rings);
  float year = 0.5 + woodHash(vec3(floor(rings), 3.0, 7.0));
  float late = year * smoothstep(0.2, 0.9, ring) * (1.0 - smoothstep(0.9, 1.0, ring));
  float fibre = woodNoise(vec3(at.xy * 1300.0, at.z * 50.0) + 400.0);
  float seen = clamp(1.5 - 2.0 * fwidth(rings), 0.0, 1.0);
  return 0.9 + seen * (0.14 * (fibre - 0.5) - 0.15 * (late - 0.35));
}
`;

/** Grain wherever the vertices say `aWood`: a part that is painted over loses it. */
function woodify(material: MeshStandardMaterial): MeshStandardMaterial {
  return patched(material, 'quv-wood', (shader) => {
    shader.vertexShader = `attribute float aWood;\nvarying float vWood;\nvarying vec3 vWoodAt;\n${after(
      shader.vertexShader,
      'begin_vertex',
      'vWood = aWood;\nvWoodAt = position;',
    )}`;
    shader.fragmentShader = `varying float vWood;\nvarying vec3 vWoodAt;\n${WOOD_GRAIN}${after(
      shader.fragmentShader,
      'color_fragment',
      'diffuseColor.rgb *= mix(1.0, woodGrain(vWoodAt), step(0.5, vWood));',
    )}`;
  });
}

/**
 * The lens of a red dot sight. The dot lights where the line of sight runs parallel to the barrel, so it marks what
 * the gun points at for every eye that can see it. Who poses the gun writes `uFwd`, its forward direction in the
 * camera's frame.
 */
export function dotMaterial(): ShaderMaterial {
  return new ShaderMaterial({
    uniforms: {
      uFwd: { value: new Vector3(0, 0, -1) },
      uSize: { value: 0.0032 }, // rad
      uGlass: { value: new Color(0.1, 0.16, 0.13) },
      uDot: { value: new Color(1, 0.08, 0.05) },
    },
    transparent: true,
    depthWrite: false,
    side: DoubleSide,
    toneMapped: false,
    vertexShader: `
varying vec3 vView;
void main() {
  vec4 view = modelViewMatrix * vec4(position, 1.0);
  vView = view.xyz;
  gl_Position = projectionMatrix * view;
}`,
    fragmentShader: `
uniform vec3 uFwd;
uniform float uSize;
uniform vec3 uGlass;
uniform vec3 uDot;
varying vec3 vView;
void main() {
  // The sine: so near to the middle the cosine has no digits left.
  vec3 ray = normalize(vView);
  float angle = dot(ray, uFwd) > 0.0 ? length(cross(ray, uFwd)) : 1.0;
  float mark = 1.0 - smoothstep(0.6 * uSize, uSize, angle);
  float glow = 0.35 * (1.0 - smoothstep(uSize, 3.5 * uSize, angle));
  gl_FragColor = vec4(0.25 * uGlass + uDot * (1.6 * mark + glow), 0.16 + 0.84 * mark + 0.5 * glow);
  #include <colorspace_fragment>
}`,
  });
}
