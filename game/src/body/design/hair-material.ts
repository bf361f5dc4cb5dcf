// hair-material.ts: how hair looks: strands with light and shade of their own, a sheen across them, and ends that are
// not all of one length.

import { DoubleSide, MeshStandardMaterial } from 'three';
import { after, patched } from '../../core/shader-steps';

const materials = new Map<number, MeshStandardMaterial>();

/** `aStrand`: m across the strands. `aEnd`: way to the free end, 0..1 where some strands have ended. */
const SHARED = 'varying float vShade;\nvarying float vStrand;\nvarying float vEnd;\nvarying float vHeight;\n';

/** Strands of a millimetre and locks of a centimetre, as far as a pixel can show them. */
const STRANDS = /* glsl */ `
float hairNoise(float x) {
  float i = floor(x);
  vec2 h = fract(sin(vec2(i, i + 1.0) * 127.1) * 43758.5453);
  return mix(h.x, h.y, smoothstep(0.0, 1.0, x - i)) - 0.5;
}
float fineStrands;
float locks;
// 1 on the inside of hair that hangs. On the head the inside is drawn like the outside: it glints through at outlines.
float inside;
vec3 acrossHair; // unit vector from one strand to the next, as the camera sees it
void combHair() {
  inside = gl_FrontFacing ? 0.0 : smoothstep(1.66, 1.62, vHeight);
  float pixel = fwidth(vStrand);
  fineStrands = hairNoise(vStrand * 800.0) * (1.0 - smoothstep(0.0004, 0.0012, pixel));
  locks = hairNoise(vStrand * 150.0) * (1.0 - smoothstep(0.002, 0.006, pixel));
  float ended = 0.5 + 0.9 * locks + 0.5 * hairNoise(vStrand * 500.0);
  if (vEnd < clamp(ended, 0.02, 1.0)) discard;
}
`;

const SHAPE = /* glsl */ `
if (!gl_FrontFacing && inside < 0.5) normal = -normal;
vec3 toRight = dFdx(-vViewPosition);
vec3 toTop = dFdy(-vViewPosition);
vec3 side = dFdx(vStrand) * cross(toTop, normal) + dFdy(vStrand) * cross(normal, toRight);
acrossHair = side * inversesqrt(max(dot(side, side), 1e-20));
normal = normalize(normal + (0.5 * fineStrands + 0.7 * locks) * acrossHair);
`;

/** Hair shines where light meets it square to its strands, whichever way their surface is turned. */
const SHEEN = /* glsl */ `
vec3 alongHair = cross(normal, acrossHair);
float lean = dot(alongHair, normalize(directLight.direction + geometryViewDir)) + 0.12 * locks;
float lit = saturate(dot(normal, directLight.direction) + 0.2);
reflectedLight.directSpecular += directLight.color * lit * (0.012 + 0.12 * diffuseColor.rgb) * exp(-14.0 * lean * lean);
`;

export function hairMaterial(color: number): MeshStandardMaterial {
  const known = materials.get(color);
  if (known) return known;
  const material = patched(
    new MeshStandardMaterial({ color, roughness: 0.82, metalness: 0, side: DoubleSide }),
    'yoxi-hair',
    (shader) => {
      const attributes = 'attribute float aShade;\nattribute float aStrand;\nattribute float aEnd;\n';
      shader.vertexShader = after(
        after(shader.vertexShader, 'common', attributes + SHARED),
        'begin_vertex',
        'vShade = aShade;\nvStrand = aStrand;\nvEnd = aEnd;\nvHeight = position.y;',
      );
      let code = after(shader.fragmentShader, 'common', SHARED + STRANDS);
      code = after(
        code,
        'color_fragment',
        'combHair();\ndiffuseColor.rgb *= vShade * (1.0 - 0.65 * inside) * (1.0 + 0.5 * fineStrands + 0.5 * locks);',
      );
      code = after(code, 'normal_fragment_maps', SHAPE);
      shader.fragmentShader = after(code, 'lights_fragment_end', SHEEN);
    },
  );
  materials.set(color, material);
  return material;
}
