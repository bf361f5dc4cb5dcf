// hot-spots.ts: where a leaf glows, and the black rims of holes that were burnt or melted into it.

import { type IUniform, MeshStandardMaterial, Vector4 } from 'three';
import { after } from '../core/shader-steps';
import { patchedToo } from './sheet/shader';

const SLOTS = 4;

/** u, v, radius of the hole in m, glow 0..1 of each spot; all of a door's materials share it. */
export type HotUniform = IUniform<Vector4[]>;

export const hotUniform = (): HotUniform => ({
  value: Array.from({ length: SLOTS }, () => new Vector4(0, 0, 0, 0)),
});

/** Of the faces along which anything breaks. */
export const EDGE_MAT = brokenEdge();

/** The same for a door that can glow. */
export const edgeMat = (hotU: HotUniform): MeshStandardMaterial => patchHot(brokenEdge(), hotU);

function brokenEdge(): MeshStandardMaterial {
  return new MeshStandardMaterial({ vertexColors: true, roughness: 0.85, metalness: 0.05 });
}

export function patchHot(material: MeshStandardMaterial, hotU: HotUniform): MeshStandardMaterial {
  return patchedToo(material, 'hot', (shader) => {
    shader.uniforms.uHot = hotU;
    shader.vertexShader = after(
      after(shader.vertexShader, 'common', 'varying vec2 vHot;'),
      'begin_vertex',
      'vHot = position.xy;',
    );
    const pars = `varying vec2 vHot;\nuniform vec4 uHot[${SLOTS}];`;
    shader.fragmentShader = after(after(shader.fragmentShader, 'common', pars), 'emissivemap_fragment', GLOW);
  });
}

// The glow is light of its own: dark red, orange, then nearly white. The rim stays black when it has cooled.
const GLOW = /* glsl */ `
for (int i = 0; i < ${SLOTS}; i++) {
  vec4 spot = uHot[i];
  if (spot.z + spot.w <= 0.0) continue;
  float d = max(0.0, distance(vHot, spot.xy) - spot.z);
  if (spot.z > 0.0) diffuseColor.rgb *= 1.0 - 0.82 * exp(-d / 0.025);
  float g = spot.w * exp(-d / (0.012 + 0.045 * spot.w));
  float g2 = g * g;
  totalEmissiveRadiance += vec3(1.0, 0.12 + 0.7 * g2, 0.02 + 0.45 * g2 * g2) * g2 * 7.0;
  diffuseColor.rgb *= 1.0 - 0.6 * g;
}
`;
