// base-colour.ts: the body's colours as its vertices carry them, drawn sharper than the vertices stand. Left to
// themselves the colours of shirt and trousers, of skin and hair flow into each other over a triangle's width, and
// an eye is one dark spot.

import { ABOVE_HAIRLINE } from '../../shape/person/hairline';
import { EYE } from '../../shape/person/measures';

/**
 * Being flat, vCorner reaches a triangle's pixels unblended, from a single vertex. Were it
 * blended, its region would equal vReg, sharpColour would find no difference and would return the
 * blurred colour everywhere.
 */
export const BASE_VERT_PARS = /* glsl */ `
attribute float aShade;
flat varying vec4 vCorner; // colour and region of one corner of the triangle
varying vec2 vBase; // square of the region; 0..1 of the sky that the body hides
`;

/**
 * The region is squared here, before blending, as the square of a blended region would tell
 * nothing new. Halfway between regions 1 and 3 the pixel gets region 2 and square 5; (5 - 1) / (2
 * - 1) - 1 = 3 gives the other region back.
 */
export const BASE_VERT = /* glsl */ `
vCorner = vec4(color, aReg);
vBase = vec2(aReg * aReg, aShade);
`;

/**
 * sharpColour has to run before eyeColour, which reads the baseReg it sets. With p = 1, q = 3 and
 * a blended region of 1.5, t is 0.25 and border -0.25, so a near pixel keeps the corner's colour.
 * The other colour is extrapolated from the blend; t is held at 0.02 or more there, as a tiny
 * share would blow up rounding errors. fwidth stands before the early return because derivatives
 * are undefined after a branch that neighbouring pixels may not share.
 */
export const BASE_FRAG_PARS = /* glsl */ `
uniform vec3 uEye; // the left one, at rest
uniform vec3 uFur; // of an animal: height of its back, m; its own seed; how patched it is, 0..1. 0 for people
flat varying vec4 vCorner;
varying vec2 vBase;
float baseReg; // region at this point, always a whole number
float baseSeam; // 0 where two regions meet, 1 away from there
float pixelSize; // m of the body that one pixel covers
${ABOVE_HAIRLINE}

// Hair ends in strands, cloth in a seam.
float strands() {
  return 0.6 * (noise3(vec3(500.0, 140.0, 500.0) * vRest) - 0.5);
}

// Along the ragged hairline relief would be far too steep. Ears, which it runs across, keep theirs.
float besideHairline(float above) {
  return smoothstep(0.0, abs(vRest.z) > 0.03 ? 0.015 : 0.005, abs(above));
}

// A border triangle joins two regions: p at this corner, and q. With the share t of q the interpolated region is
// p + t (q - p) and its square p2 + t (q2 - p2), so that the ratio of the two differences is p + q.
vec3 sharpColour(vec3 blended) {
  float p = vCorner.w;
  float off = vReg - p;
  float pixel = fwidth(vReg);
  baseReg = p;
  bool head = uFur.x == 0.0 && vRest.y > 1.57;
  baseSeam = head && abs(vRest.z) > 0.03 ? besideHairline(aboveHairline(vRest)) : 1.0;
  if (abs(off) < 0.001) return blended;
  float q = floor((vBase.x - p * p) / off - p + 0.5);
  float t = off / (q - p); // at a triangle's rim a pixel's middle may lie outside of it
  float border = t - 0.5;
  float soft = max(0.7 * pixel / abs(q - p), 1e-4);
  float ragged = strands();
  float seam;
  if (max(p, q) == REGION_HAIR && min(p, q) == REGION_SKIN && head) {
    float above = aboveHairline(vRest);
    border = 100.0 * (q > p ? above : -above) + ragged;
    soft = max(0.15, 70.0 * pixelSize);
    seam = besideHairline(above);
  } else {
    seam = smoothstep(0.0, 0.4, abs(border));
  }
  if (uFur.x > 0.0) {
    bool eyelid = max(p, q) == REGION_EYES;
    border += eyelid ? 0.0 : ragged;
    soft = eyelid ? soft : 0.4;
  }
  baseSeam = uFur.x > 0.0 ? 1.0 : seam;
  float share = smoothstep(-soft, soft, border);
  if (share > 0.5) baseReg = q;
  vec3 other = clamp(vCorner.rgb + (blended - vCorner.rgb) / max(t, 0.02), 0.0, 1.0);
  return mix(vCorner.rgb, other, share);
}

// A person's eye looks straight ahead. Its vertices give the iris its colour.
vec3 eyeColour(vec3 colour) {
  vec2 o = vec2(abs(vRest.x) - uEye.x, vRest.y - uEye.y);
  float r = length(o);
  float soft = max(fwidth(r), 0.0003);
  if (baseReg != REGION_EYES || r > 0.015 || abs(vRest.z - uEye.z) > 0.01) return colour;
  vec3 white = vec3(0.62, 0.58, 0.54) * (1.0 - 0.5 * smoothstep(0.0015, 0.0065, o.y)); // under the lid
  white *= 1.0 - 0.7 * smoothstep(0.001, 0.004, soft); // from afar an eye is dark
  // Lashes along the upper lid
  white *= 1.0 - 0.9 * smoothstep(0.7, 0.9, length(o / vec2(${EYE.r[0]}, 0.0055))) * step(-0.0005, o.y);
  vec3 iris = colour * mix(9.0, 3.0, smoothstep(0.0035, 0.0052, r));
  return mix(mix(colour, iris, smoothstep(-soft, soft, r - 0.0022)), white, smoothstep(-soft, soft, r - 0.0052));
}
`;

/**
 * pixelSize comes first, since the hairline in sharpColour takes its softness from it. The colour
 * is assigned, not multiplied, so a vertex colour already applied does not count twice. The last
 * line thins out surfaces seen edge-on: a bareGap of 0.3 drops pixels whose normal is more than
 * about 72 degrees off the view, 0 drops none.
 */
export const BASE_FRAG = /* glsl */ `
pixelSize = length(fwidth(vRest));
diffuseColor.rgb = diffuse * eyeColour(sharpColour(vColor.rgb));
showBareSurface(diffuseColor.rgb);
if (abs(dot(normalize(vNormal), normalize(vViewPosition))) < bareGap) discard;
`;
