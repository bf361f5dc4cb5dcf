// stain-shading.ts: stains, burns and soot on the skin. Colours are linear.

import { PART0, SPLAT0 } from '../mark-texture';
import { STAIN } from '../marks';
import { codes } from './glsl';

/**
 * A burn keeps one heat across its whole mark: partScorch passes b.x on unfaded and lets distance
 * thin only the cover, so the degree stays the same up to the edge. In burnSkin, heat 0.5 gives
 * first 1, second about 0.9 and third 0, so patches above about 0.39 are peeled and none is
 * leather yet; at 0.2 there is only redness. Dividing peel by second takes out the factor it
 * already holds, leaving a plain mask for the rim; the 0.001 avoids dividing by zero. whole must
 * be taken before the first soil, because hideFlesh needs the colour from before the burn.
 */
const BURNS = /* glsl */ `
const vec3 SOOT = vec3(0.035, 0.033, 0.03);

void scorchCloth(float heat, float cover) {
  vec3 scorched = mix(skinCol * vec3(0.55, 0.42, 0.3), vec3(0.03, 0.025, 0.022), smoothstep(0.25, 0.75, heat));
  soil(scorched, cover * smoothstep(0.05, 0.35, heat));
  dull(cover * heat);
}

// heat 0..1: from 0.3 second degree, from 0.6 third
void burnSkin(float heat, float cover, float seed) {
  vec3 P = vRest;
  vec3 whole = skinCol;
  float first = smoothstep(0.02, 0.3, heat);
  float second = smoothstep(0.3, 0.55, heat);
  float third = smoothstep(0.6, 0.85, heat);
  soil(skinCol * vec3(1.15, 0.66, 0.58), cover * first * (0.7 + 0.3 * nz38));

  // Skin peels in patches, each with a rim of curled dead skin
  float coarse = noise3(70.0 * P + 5.0 * seed);
  float patches = 0.65 * coarse + 0.35 * nz150;
  float peel = smoothstep(0.62 - 0.35 * second, 0.7 - 0.35 * second, patches) * second;
  float rim = smoothstep(0.5 - 0.35 * second, 0.62 - 0.35 * second, patches)
    * (1.0 - peel / max(second, 0.001)) * second;
  soil(skinCol * vec3(0.92, 0.82, 0.66) + vec3(0.02, 0.018, 0.012), 0.8 * cover * rim);
  soil(mix(vec3(0.46, 0.09, 0.075), vec3(0.62, 0.2, 0.16), nz38), cover * peel * (1.0 - third));
  float blister = smoothstep(0.78, 0.84, noise3(260.0 * P + 11.0 * seed)) * second * (1.0 - peel) * (1.0 - third);
  soil(skinCol * vec3(1.05, 0.92, 0.7), 0.6 * cover * blister);
  wetten(cover * max(0.8 * peel, blister) * (1.0 - third));

  // Leather with cracks
  float crack = ring(0.02, 0.06, abs(coarse - 0.5));
  vec3 leather = mix(vec3(0.09, 0.055, 0.04), vec3(0.02, 0.015, 0.012), smoothstep(0.85, 1.0, heat));
  soil(mix(leather, vec3(0.3, 0.05, 0.02), 0.6 * crack), cover * third);
  dull(cover * third);
  hideFlesh(whole);
}

// What fire and smoke have left, of a particle or a splat.
struct Scorch {
  float heat; // 0..1
  float burnt; // 0..1, how much of the heat reaches this point
  float soot; // 0..1, here
  float seed;
};

const Scorch UNSCORCHED = Scorch(0.0, 0.0, 0.0, 0.0);

void shadeScorch(Scorch s) {
  if (s.heat > 0.01) {
    if (onCloth) scorchCloth(s.heat, s.burnt);
    else burnSkin(s.heat, s.burnt, s.seed);
  }
  soil(SOOT, 0.8 * s.soot * (0.55 + 0.45 * nz55));
  dull(0.5 * s.soot);
}

Scorch partScorch(int k) {
  vec4 a = mark(${PART0} + 2 * k);
  vec3 o = vRest - a.xyz;
  float reach = partReach(markRadius(a));
  float d2 = dot(o, o);
  if (d2 > reach * reach) return UNSCORCHED;
  vec4 b = mark(${PART0} + 2 * k + 1);
  float edge = reach * (0.8 + 0.35 * nz38);
  float cover = ring(0.55 * edge, edge, sqrt(d2));
  return Scorch(b.x, cover, cover * min(1.0, b.y), 0.37 * float(k));
}
`;

/**
 * shadeSplat lays blood, urine and thick stains itself, but hands burns and soot back as a Scorch,
 * so that shadeStains can shade them with its one call. The first test drops points beyond about
 * 1.3 r before the second texel is read. The ragged edge reaches 0.7 + 0.4 + 0.2 = 1.3 r when
 * nz150 is 1, so that test doesn't clip it. A burn takes its intensity as heat and a wider fade of
 * its own; soot has heat 0 and so skips the burning. Types are compared as exact floats, and one
 * that no branch names ends in thickSplat with the colours of vomit.
 */
const SPLATS = /* glsl */ `
${codes('STAIN', STAIN)}
void urineSplat(float f) {
  if (onCloth) soil(skinCol * vec3(0.52, 0.48, 0.36) + vec3(0.03, 0.025, 0.0), 0.85 * f);
  else soil(skinCol * vec3(0.95, 0.9, 0.75), 0.4 * f);
  wetten(0.5 * f);
}

void thickSplat(float f, float type, float seed) {
  bool faeces = type == STAIN_FAECES;
  float grain = noise3((faeces ? 120.0 : 260.0) * vRest + 3.0 * seed);
  float chunks = step(0.7, grain);
  vec3 colour = mix(vec3(0.17, 0.1, 0.035), vec3(0.28, 0.18, 0.06), chunks);
  if (faeces) colour = mix(vec3(0.16, 0.09, 0.03), vec3(0.3, 0.19, 0.07), grain);
  else if (type == STAIN_BLOODY_VOMIT && uShowBlood) colour = mix(vec3(0.1, 0.012, 0.006), vec3(0.03, 0.012, 0.006), chunks);
  soil(onCloth ? mix(skinCol, colour, 0.7) : colour, 0.9 * f);
  wetten((faeces ? 0.25 : 0.7) * f);
}

// Returns the splat's burn or soot.
Scorch shadeSplat(int j) {
  vec4 a = mark(${SPLAT0} + 2 * j);
  vec3 o = vRest - a.xyz;
  float r = markRadius(a);
  float d2 = dot(o, o);
  if (d2 > 1.7 * r * r) return UNSCORCHED;
  vec4 b = mark(${SPLAT0} + 2 * j + 1); // intensity, type, dryness, seed
  float d = sqrt(d2);
  float edge = r * (0.7 + 0.4 * abs(2.0 * fract(nz38 + 5.13 * b.w) - 1.0) + 0.2 * nz150);
  float f = ring(0.8 * edge, edge, d) * b.x;
  if (b.y == STAIN_BURN) return Scorch(b.x, ring(0.4 * edge, edge, d), 0.0, b.w);
  if (b.y == STAIN_SOOT) return Scorch(0.0, 0.0, f, b.w);
  if (b.y == STAIN_BLOOD) bleedOn(f, b.z);
  else if (b.y == STAIN_URINE) urineSplat(f);
  else thickSplat(f, b.y, b.w);
  return UNSCORCHED;
}
`;

/** The drivers compile every call in place: splats and particles share the one call that shades a burn. */
export const STAIN_PARS = /* glsl */ `
${BURNS}${SPLATS}
void shadeStains() {
  for (int word = 0; word < 3; word++) {
    for (uint bits = vOthers[word]; bits != 0u; bits &= bits - 1u) {
      int i = lowestBit(bits);
      Scorch scorch;
      if (word == 2) scorch = partScorch(i);
      else scorch = shadeSplat(32 * word + i);
      shadeScorch(scorch);
    }
  }
}
`;
