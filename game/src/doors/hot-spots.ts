// hot-spots.ts: where a leaf glows, and the black rims of holes that were burnt or melted into it.

import { type IUniform, MeshStandardMaterial, Vector4 } from 'three';
import { after } from '../core/shader-steps';
import { patchedToo } from './sheet/shader';

const SLOTS = 4;

/** u, v, radius of the hole in m (below 0 if it was melted), glow 0..1 of each spot; all of a door's materials share it. */
export type HotUniform = IUniform<Vector4[]>;

export const hotUniform = (): HotUniform => ({
  value: Array.from({ length: SLOTS }, () => new Vector4(0, 0, 0, 0)),
});

/** Of the faces along which anything breaks. */
export const EDGE_MAT = brokenEdge();

/** The same for a door that can glow. */
export const edgeMat = (hotU: HotUniform): MeshStandardMaterial => patchHot(brokenEdge(), hotU, '0.0');

function brokenEdge(): MeshStandardMaterial {
  return new MeshStandardMaterial({ vertexColors: true, roughness: 0.85, metalness: 0.05 });
}

/** `toBurn`: m to where fire has taken the panel, in the shader. */
export function patchHot(
  material: MeshStandardMaterial,
  hotU: HotUniform,
  toBurn = 'toBurn',
): MeshStandardMaterial {
  return patchedToo(material, 'hot', (shader) => {
    shader.uniforms.uHot = hotU;
    shader.vertexShader = after(
      after(shader.vertexShader, 'common', 'varying vec2 vHot;'),
      'begin_vertex',
      'vHot = position.xy;',
    );
    const pars = `varying vec2 vHot;\nuniform vec4 uHot[${SLOTS}];`;
    shader.fragmentShader = after(
      after(shader.fragmentShader, 'common', pars),
      'emissivemap_fragment',
      glow(toBurn),
    );
  });
}

// The glow is light of its own: dark red, orange, then nearly white. The rim stays black when it has cooled. Steel has
// flowed there: it has set in a bead round the hole, and in runs below.
const glow = (toBurn: string) => /* glsl */ `
{
  vec2 lean = vec2(0.0);
  for (int i = 0; i < ${SLOTS}; i++) {
    vec4 spot = uHot[i];
    float R = abs(spot.z);
    if (R + spot.w <= 0.0) continue;
    vec2 p = vHot - spot.xy;
    float off = max(0.0, length(p) - R);
    float d = spot.z > 0.0 ? ${toBurn} + max(0.0, off - 0.4 * R) : off; // fire leaves no round holes
    if (spot.z < 0.0) {
      vec2 ridge = p * (1.0 - (R + 0.005) / max(0.001, length(p)));
      for (float k = -1.0; k < 1.5; k++) {
        float x = R * (0.55 * k + 0.2 * sin(9.0 * k + 70.0 * spot.x));
        float top = -sqrt(R * R - x * x);
        float end = top - R * (0.5 + 0.35 * sin(5.0 * k + 40.0 * spot.y));
        vec2 run = p - vec2(x, clamp(p.y, end, top));
        if (length(run) < length(ridge)) ridge = run;
      }
      d = min(d, max(0.0, length(ridge) - 0.005));
      lean += 170.0 * ridge * exp(-dot(ridge, ridge) / 0.00004);
      diffuseColor.rgb *= 1.0 - 0.4 * exp(-d / 0.025);
    }
    float g = spot.w * exp(-d / (0.012 + 0.045 * spot.w));
    float g2 = g * g;
    totalEmissiveRadiance += vec3(1.0, 0.12 + 0.7 * g2, 0.02 + 0.45 * g2 * g2) * g2 * 7.0;
    diffuseColor.rgb *= 1.0 - 0.6 * g;
  }
  // The panel's axes as the eye sees them
  vec2 hx = dFdx(vHot);
  vec2 hy = dFdy(vHot);
  vec3 across = hx.y * dFdy(vViewPosition) - hy.y * dFdx(vViewPosition);
  vec3 up = hy.x * dFdx(vViewPosition) - hx.x * dFdy(vViewPosition);
  float area = hx.x * hy.y - hx.y * hy.x;
  if (dot(lean, lean) > 0.0001 && abs(area) > 1e-12) normal = normalize(normal + (lean.x * across + lean.y * up) / area);
}
`;
