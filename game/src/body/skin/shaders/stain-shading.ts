// stain-shading.ts: stains, burns and soot on the skin. Colours are linear.

import { PART0, SPLAT0 } from '../mark-texture';
import { STAIN } from '../marks';
import { codes } from './glsl';

const BURNS = /* glsl */ `
const vec3 SOOT = vec3(0.035, 0.033, 0.03);

// heat 0..1: from 0.3 second degree, from 0.6 third; cover: how much of it reaches this point
void burnShade(float heat, float cover, float seed) {
  if (onCloth) {
    vec3 scorched = mix(skinCol * vec3(0.55, 0.42, 0.3), vec3(0.03, 0.025, 0.022), smoothstep(0.25, 0.75, heat));
    soil(scorched, cover * smoothstep(0.05, 0.35, heat));
    dull(cover * heat);
    return;
  }
  vec3 P = vRest;
  float first = smoothstep(0.02, 0.3, heat);
  float second = smoothstep(0.3, 0.55, heat);
  float third = smoothstep(0.6, 0.85, heat);

  float mottle = vnoise(45.0 * P + 3.0 * seed);
  soil(skinCol * vec3(1.15, 0.66, 0.58), cover * first * (0.7 + 0.3 * mottle));

  // Skin peels in patches, each with a rim of curled dead skin
  float patches = 0.65 * vnoise(70.0 * P + 5.0 * seed) + 0.35 * vnoise(210.0 * P + seed);
  float peel = smoothstep(0.62 - 0.35 * second, 0.7 - 0.35 * second, patches) * second;
  float rim = smoothstep(0.5 - 0.35 * second, 0.62 - 0.35 * second, patches)
    * (1.0 - peel / max(second, 0.001)) * second;
  soil(skinCol * vec3(0.92, 0.82, 0.66) + vec3(0.02, 0.018, 0.012), 0.8 * cover * rim);
  soil(mix(vec3(0.46, 0.09, 0.075), vec3(0.62, 0.2, 0.16), mottle), cover * peel * (1.0 - third));
  float blister = smoothstep(0.78, 0.84, vnoise(260.0 * P + 11.0 * seed)) * second * (1.0 - peel) * (1.0 - third);
  soil(skinCol * vec3(1.05, 0.92, 0.7), 0.6 * cover * blister);
  wetten(cover * max(0.8 * peel, blister) * (1.0 - third));

  // Leather with cracks
  float crack = ring(0.02, 0.06, abs(vnoise(90.0 * P + seed) - 0.5));
  vec3 leather = mix(vec3(0.09, 0.055, 0.04), vec3(0.02, 0.015, 0.012), smoothstep(0.85, 1.0, heat));
  soil(mix(leather, vec3(0.3, 0.05, 0.02), 0.6 * crack), cover * third);
  dull(cover * third);
}

void shadePart(int k) {
  vec4 a = mark(${PART0} + 2 * k);
  vec3 o = vRest - a.xyz;
  float reach = partReach(a.w);
  float d2 = dot(o, o);
  if (d2 > reach * reach) return;
  vec4 b = mark(${PART0} + 2 * k + 1);
  if (b.x + b.y < 0.01) return;
  float edge = reach * (0.8 + 0.35 * vnoise(30.0 * vRest + float(k)));
  float cover = ring(0.55 * edge, edge, sqrt(d2));
  if (b.x > 0.01) burnShade(b.x, cover, 0.37 * float(k));
  if (b.y <= 0.01) return;
  float soot = cover * min(1.0, b.y);
  soil(SOOT, soot * 0.8 * (0.55 + 0.45 * nz));
  dull(0.5 * soot);
}

void shadeParts() {
  for (uint bits = vOthers.z; bits != 0u; bits &= bits - 1u) shadePart(lowestBit(bits));
}
`;

const SPLATS = /* glsl */ `
${codes('STAIN', STAIN)}
void bloodSplat(float f, float dryness) {
  vec3 blood = mix(vec3(0.3, 0.012, 0.01), DRIED, dryness);
  if (onCloth) soil(skinCol * vec3(0.2, 0.05, 0.045) + 0.42 * blood, 0.95 * f);
  else soil(blood, 0.9 * f);
  wetten(f * (1.0 - dryness) * (onCloth ? 0.55 : 1.0));
}

void sootSplat(float f) {
  soil(SOOT, 0.75 * f * (0.6 + 0.4 * nz));
  dull(0.5 * f);
}

void urineSplat(float f) {
  if (onCloth) soil(skinCol * vec3(0.52, 0.48, 0.36) + vec3(0.03, 0.025, 0.0), 0.85 * f);
  else soil(skinCol * vec3(0.95, 0.9, 0.75), 0.4 * f);
  wetten(0.5 * f);
}

void faecesSplat(float f, float seed) {
  vec3 brown = mix(vec3(0.16, 0.09, 0.03), vec3(0.3, 0.19, 0.07), vnoise(120.0 * vRest + seed));
  soil(onCloth ? 0.25 * skinCol + 0.75 * brown : brown, 0.9 * f);
  wetten(0.25 * f);
}

void vomitSplat(float f, float seed, bool bloody) {
  float chunks = step(0.7, vnoise(260.0 * vRest + 3.0 * seed));
  vec3 colour = bloody
    ? mix(vec3(0.1, 0.012, 0.006), vec3(0.03, 0.012, 0.006), chunks)
    : mix(vec3(0.17, 0.1, 0.035), vec3(0.28, 0.18, 0.06), chunks);
  soil(onCloth ? 0.3 * skinCol + 0.7 * colour : colour, 0.9 * f);
  wetten(0.7 * f);
}

void shadeSplat(int j) {
  vec4 a = mark(${SPLAT0} + 2 * j);
  vec3 o = vRest - a.xyz;
  float r = splatRadius(a);
  float d2 = dot(o, o);
  if (d2 > 1.7 * r * r) return;
  vec4 b = mark(${SPLAT0} + 2 * j + 1); // intensity, type, dryness, seed
  float d = sqrt(d2);
  float edge = r * (0.7 + 0.4 * abs(2.0 * fract(nz38 + 5.13 * b.w) - 1.0) + 0.2 * nz150);
  float f = ring(0.8 * edge, edge, d) * b.x;
  if (f <= 0.001) return;
  if (b.y == STAIN_BLOOD) bloodSplat(f, b.z);
  else if (b.y == STAIN_BURN) burnShade(b.x, ring(0.4 * edge, edge, d), b.w);
  else if (b.y == STAIN_SOOT) sootSplat(f);
  else if (b.y == STAIN_URINE) urineSplat(f);
  else if (b.y == STAIN_FAECES) faecesSplat(f, b.w);
  else vomitSplat(f, b.w, b.y == STAIN_BLOODY_VOMIT);
}

void shadeSplats() {
  for (uint bits = vOthers.x; bits != 0u; bits &= bits - 1u) shadeSplat(lowestBit(bits));
  for (uint bits = vOthers.y; bits != 0u; bits &= bits - 1u) shadeSplat(32 + lowestBit(bits));
}
`;

export const STAIN_PARS = `${BURNS}${SPLATS}`;
