// stain-shading.ts: stains, burns and soot on the skin, the inside seen through holes in it, and how all marks
// change its gloss. It works on the marks' state of wound-shading.ts. Colours are linear.

import { P, REST } from '../skeleton/particles';
import { DRAWN } from './insides';
import { PART0, SPLAT0 } from './mark-texture';

/**
 * Layers are painted in order of depth, each soil going over the one before, so reordering them
 * would bury the deep burn under the reddening. As second rises, the noise threshold for peeling
 * falls: at heat 0.425 second is 0.5, and peeling sets in between 0.445 and 0.525 instead of 0.62
 * and 0.7, at half strength. The rim uses a lower threshold minus the peeled part; max(second,
 * 0.001) prevents a division by zero on skin that is merely red. shadePart takes heat and soot
 * from the second texel that writeBurns fills, and reads it only once the point is within reach.
 */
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

/**
 * Each splat has two texels, as writeSplat puts them, and one bit in a mask: vOthers.x holds slots
 * 0 to 31, vOthers.y 32 to 63. The loops clear the lowest set bit each round, so mask 10 shades
 * slots 1 and 3, then stops. Types are whole numbers in floats, hence the comparisons at halves; 5
 * and 6 share vomitSplat, 6 being bloody. A burn gets b.x as its heat and a cover without b.x, or
 * intensity would count twice. The early exit lies at about 1.304 r, just beyond the widest ragged
 * edge of 1.3 r while nz150 stays within 1.
 */
const SPLATS = /* glsl */ `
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
  if (b.y < 0.5) bloodSplat(f, b.z);
  else if (b.y < 1.5) burnShade(b.x, ring(0.4 * edge, edge, d), b.w);
  else if (b.y < 2.5) sootSplat(f);
  else if (b.y < 3.5) urineSplat(f);
  else if (b.y < 4.5) faecesSplat(f, b.w);
  else vomitSplat(f, b.w, b.y > 5.5);
}

void shadeSplats() {
  for (uint bits = vOthers.x; bits != 0u; bits &= bits - 1u) shadeSplat(lowestBit(bits));
  for (uint bits = vOthers.y; bits != 0u; bits &= bits - 1u) shadeSplat(32 + lowestBit(bits));
}
`;

/** Of a person at rest; no other head lies there. */
const HEAD = [0, 1, 2].map((k) => REST[3 * P.HEAD + k].toFixed(3)).join(', ');

/**
 * Region and cavity kinds are whole numbers in floats, so each test lies half a step off. Region
 * 8, bone, subtracts 0.35 before the blood threshold: where the noise is 0.5, other torn faces get
 * the full 0.85 of blood, bone about 0.05. In outFromHead the cube keeps the wide upper shape for
 * long: at y 1.6 down is 0.5, and just an eighth of the way to the chin's shape is gone. The
 * height limits in buried keep down between 0 and 1. The rib bands repeat every 1/30 m of height.
 * shadeInside assigns skinCol, cavGlow, markWet and markMatte outright, so whatever they held
 * before is lost.
 */
const INSIDE = /* glsl */ `
// The torn faces of a cut: mostly under blood, bone less so.
void shadeCutFace() {
  if (skinReg < 6.5) return;
  markWet = 0.9;
  skinCol *= 0.7 + 0.45 * vnoise(180.0 * vRest);
  if (skinReg < 7.5) skinCol *= 0.8 + 0.3 * vnoise(vec3(420.0, 60.0, 420.0) * vRest); // fibres
  if (skinReg > 9.5) soil(skinCol * vec3(0.75, 0.45, 0.3), 0.5); // fat
  float bone = skinReg > 7.5 && skinReg < 8.5 ? 0.35 : 0.0;
  soil(vec3(0.2, 0.01, 0.008), 0.85 * smoothstep(0.3, 0.65, vnoise(55.0 * vRest + 3.0) + 0.2 - bone));
}

vec3 brainMatter() {
  vec3 brain = mix(vec3(0.52, 0.34, 0.33), vec3(0.62, 0.45, 0.43), vnoise(220.0 * vRest));
  return mix(brain, vec3(0.25, 0.02, 0.02), smoothstep(0.55, 0.8, vnoise(70.0 * vRest + 5.0)));
}

// The top of the neck stands inside the head. 1 on the skin of the head's lower half, 0 in its middle.
float outFromHead(vec3 p) {
  float down = (1.655 - p.y) / 0.11; // from the ears to the chin, where the head is narrow and lies in front
  vec3 shape = mix(vec3(0.079, 0.1, 0.006), vec3(0.034, 0.03, 0.07), down * down * down);
  return length(vec2(p.x, p.z - shape.z) / shape.xy);
}

// Ears and neck go on inside the head, with skin on them. The ears face its middle there.
bool buried() {
  if (cavKind < 6.5) return false;
  vec3 o = vRest - vec3(${HEAD});
  if (dot(o, o) < 0.0064 && dot(o, skinN) < 0.0) return true;
  return vRest.y > 1.548 && vRest.y < 1.64 && outFromHead(vRest) < 0.9;
}

// The body's far side, seen through a hole in the skin: wet muscle, ribs, at the head the brain.
void shadeInside() {
  vec3 P = vRest;
  float f1 = vnoise(120.0 * P);
  float fibres = vnoise(vec3(40.0, 300.0, 40.0) * P);
  vec3 inner = mix(vec3(0.12, 0.01, 0.008), vec3(0.45, 0.06, 0.05), 0.35 + 0.55 * f1) * (0.8 + 0.35 * fibres);
  if (cavKind > 6.5 && cavD < 0.12) inner = mix(inner, brainMatter(), ring(0.06, 0.12, cavD));
  else if (cavKind > 5.5 && cavKind < 6.5 && cavD < 0.3 && P.y > 1.14 && P.y < 1.45) {
    float band = abs(fract(30.0 * P.y + 0.5 * sin(14.0 * P.x) + 0.15 * vnoise(25.0 * P)) - 0.5);
    float rib = ring(0.07, 0.13, band) * ring(0.2, 0.3, cavD) * smoothstep(0.35, 0.6, vnoise(18.0 * P + 2.0));
    inner = mix(inner, vec3(0.42, 0.32, 0.25) * (0.75 + 0.3 * f1), 0.7 * rib);
  }
  skinCol = 0.5 * inner; // the sky reaches in here through the hole alone
  cavGlow = 0.28 * inner * ring(0.1, 0.4, cavD);
  markWet = 0.85;
  markMatte = 0.0;
}
`;

/**
 * openBurnt has to run before shadeChar, which finds the edges of the holes in the burnThrough it
 * leaves. Noise shifts the burn by up to 0.225 either way if it spans 0 to 1, so flesh goes in
 * patches: at vNear.z 0.6, noise of 0.8 gives 0.735 and a hole, noise of 0.7 gives 0.69 and a
 * glowing edge. The discard is compiled in or left out when this module loads; changing
 * DRAWN.charredFlesh later has no effect on the string. Char must lower markWet as well as dull
 * the skin, because wetness wins in MARK_ROUGHNESS. Embers add to cavGlow, so an assignment after
 * them would put them out.
 */
const BURN_THROUGH = /* glsl */ `
float burnThrough; // above 0.7 nothing is left

void openBurnt() {
  burnThrough = 0.0;
  if (vNear.z <= 0.02) return;
  burnThrough = vNear.z + 0.45 * (0.6 * vnoise(32.0 * vRest) + 0.4 * vnoise(110.0 * vRest) - 0.5);
  ${DRAWN.charredFlesh ? 'if (burnThrough > 0.7) discard;' : ''}
}

// Charred flesh, with embers along the edges of its holes while it burns.
void shadeChar() {
  float burnt = vNear.z;
  if (burnt <= 0.02) return;
  float cover = smoothstep(0.02, 0.3, burnt);
  float crack = ring(0.02, 0.07, abs(vnoise(70.0 * vRest) - 0.5));
  vec3 flesh = mix(vec3(0.011, 0.009, 0.008), vec3(0.032, 0.022, 0.016), vnoise(150.0 * vRest));
  soil(mix(flesh, vec3(0.12, 0.028, 0.012), 0.3 * crack), cover);
  dull(cover);
  markWet *= 1.0 - cover;
  float ember = smoothstep(0.6, 0.7, burnThrough) * ring(0.7, 0.715, burnThrough) * vNear.w * ring(0.92, 1.0, burnt);
  cavGlow += vec3(1.0, 0.3, 0.06) * ember * (0.4 + 0.6 * vnoise(200.0 * vRest + 2.0 * uWaterT)) * 0.5;
}
`;

/**
 * GLSL wants names declared before use, so BURNS has to precede SPLATS, which calls burnShade and
 * reads SOOT. For the same reason the helpers and state used throughout, such as soil, dull,
 * wetten, vnoise, ring, mark and markWet, must be declared ahead of this string in the shader.
 * PART0, SPLAT0 and the head's place are already plain numbers in it.
 */
export const STAIN_PARS = /* glsl */ `${BURNS}${SPLATS}${INSIDE}${BURN_THROUGH}`;

/** Wet blood shines, dried and charred skin is rough. Where both apply, wetness wins. */
export const MARK_ROUGHNESS = /* glsl */ `
roughnessFactor = mix(roughnessFactor, 0.16, markWet);
roughnessFactor = mix(roughnessFactor, 0.95, markMatte * (1.0 - markWet));
`;
