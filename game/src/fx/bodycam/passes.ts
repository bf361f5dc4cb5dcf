// passes.ts: what the body camera makes of its picture before it is shown.

import { Vector2 } from 'three';
import { map, Pass } from '../pass';

/** A quarter of the size per side: four taps between texels cover about 4 x 4 of them. */
export const shrinkPass = () =>
  new Pass(
    { uMap: map(), uTexel: { value: new Vector2() } },
    `
uniform sampler2D uMap;
uniform vec2 uTexel;
void main() {
  vec2 o = 1.5 * uTexel;
  colour = 0.25 * (texture(uMap, vUv + o) + texture(uMap, vUv - o)
    + texture(uMap, vUv + vec2(-o.x, o.y)) + texture(uMap, vUv + vec2(o.x, -o.y)));
}`,
  );

/** The brightness that the camera has got used to. Into bright light it takes longer, and is blinded for a moment. */
export const exposurePass = () =>
  new Pass(
    {
      uWorld: map(),
      uBefore: map(),
      uDt: { value: 0 }, // s
      uAnew: { value: true }, // it has got used to this picture already
    },
    `
uniform sampler2D uWorld;
uniform sampler2D uBefore;
uniform float uDt;
uniform bool uAnew;
void main() {
  float sum = 0.0;
  for (int i = 0; i < 64; i++) {
    vec2 cell = (vec2(i % 8, i / 8) + 0.5) / 8.0;
    vec3 seen = pow(texture(uWorld, 0.1 + 0.8 * cell).rgb, vec3(2.2)); // the lens pushes the edges out
    sum += log(dot(seen, vec3(0.2126, 0.7152, 0.0722)) + 0.002);
  }
  float bright = exp(sum / 64.0);
  float before = uAnew ? bright : texture(uBefore, vec2(0.5)).r;
  float rate = bright > before ? 1.1 : 2.4; // 1/s
  colour = vec4(before + (bright - before) * (1.0 - exp(-uDt * rate)), 0.0, 0.0, 1.0);
}`,
  );
