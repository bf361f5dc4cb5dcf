// gun-materials.ts: what guns are made of: one material a kind for the whole page, colours lie in the vertices.

import { MeshStandardMaterial } from 'three';
import { after, patched } from '../../core/shader-steps';
import type { Kind } from './gun-models';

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
