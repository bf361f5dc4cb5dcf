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
 * Layers that run along the gun with a slow wobble, and fine streaks in them. `at` is the place in the gun's frame
 * in metres, so the grain needs no texture and goes on from part to part.
 */
export const WOOD_GRAIN = `
float woodGrain(vec3 at) {
  float layer = 0.5 + 0.5 * sin(190.0 * at.y + 2.2 * sin(55.0 * at.z) + 1.6 * sin(9.0 * at.x + 30.0 * at.y));
  float streak = 0.5 + 0.5 * sin(900.0 * at.y + 40.0 * at.z);
  return 0.66 + 0.3 * layer * layer + 0.1 * streak;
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
      'if (vWood > 0.5) diffuseColor.rgb *= woodGrain(vWoodAt);',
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
