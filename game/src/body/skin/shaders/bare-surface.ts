// bare-surface.ts: skin, cloth, hair and leather before any mark: how even their colour is, how they fold and shine,
// and what light they catch at the body's edge. All surfaces share the calls of three
// noises, and none reads a texture: 30 people take as long to draw as with plain colours.

import { FUR_PARS } from './fur';

/**
 * `showBareSurface` is the entry. It needs baseReg, baseSeam, vRest and pixelSize set before it,
 * and resets the bare values first, so regions without a branch keep plain ones. The coarse noise
 * shifts where the fine one is read, which bends the pattern. One branch then tints the colour and
 * sets roughness, relief and fuzz; the belt comes after the cloth because it blends over the
 * cloth's values. `seen` fades detail before it gets too small for a pixel and flickers: pores of
 * 0.002 at a pixelSize of 0.001 keep about 0.35 of their relief, and none from 0.0014 on.
 */
export const BARE_FRAG_PARS = /* glsl */ `
float bareRough; // share of the material's roughness
float bareHeight; // m, relief
float bareScatter; // 1 where light goes through red flesh
vec3 bareFuzz; // light that down and fibres catch where the surface turns away
float bareGap; // how far it must face the eye to be seen: between hairs an outline is open

// 1 for details that large while a pixel is fine enough to show them.
float seen(float size) {
  return 1.0 - smoothstep(0.2, 0.7, pixelSize / size);
}

float ball(vec3 p, vec3 centre, float r) {
  return 1.0 - smoothstep(0.0, r, distance(p, centre));
}

// 1 on a band of that half width around 0.
float band(float at, float halfWidth) {
  float soft = max(0.5 * pixelSize, 0.0003);
  return 1.0 - smoothstep(halfWidth - soft, halfWidth + soft, abs(at));
}

// Blood shows through where a face is thin or warm: nose, cheeks and ears. Nostrils and ears are dark inside.
void showFace(inout vec3 colour) {
  if (vRest.y < 1.5) return;
  vec3 p = vec3(abs(vRest.x), vRest.yz);
  float blush = max(ball(p, vec3(0.0, 1.63, 0.125), 0.03),
    max(0.7 * ball(p, vec3(0.045, 1.625, 0.085), 0.055), ball(p, vec3(0.085, 1.65, 0.0), 0.045)));
  colour *= mix(vec3(1.0), vec3(1.05, 0.74, 0.68), 0.4 * blush);
  float hollow = max(ball(p, vec3(0.0065, 1.6165, 0.112), 0.006), ball(p, vec3(0.083, 1.645, 0.005), 0.009));
  // The groove inside an ear's rim, open to the front
  vec2 ear = (p.zy - vec2(0.001, 1.649)) / vec2(0.012, 0.021);
  float groove = step(0.079, p.x) * (1.0 - smoothstep(0.0, 0.28, abs(length(ear) - 0.85)));
  hollow = max(hollow, 0.7 * groove * smoothstep(0.7, 0.2, ear.x) * smoothstep(-1.0, -0.3, ear.y));
  colour *= mix(vec3(1.0), vec3(0.2, 0.1, 0.08), hollow);
}

void showSkin(inout vec3 colour, float blotches, float pores) {
  colour *= mix(vec3(1.06, 0.96, 0.93), vec3(0.95, 1.01, 1.03), blotches);
  showFace(colour);
  bareRough = 0.7;
  bareScatter = 1.0;
  bareHeight = 0.00007 * pores * seen(0.002);
  bareFuzz = 0.25 * colour;
}

// There is less light between folds.
void showCloth(inout vec3 colour, float folds, float wrinkles, float depth) {
  float fold = (folds - 0.5) * seen(0.02) + 0.2 * (wrinkles - 0.5) * seen(0.01);
  colour *= 1.0 + 0.1 * fold;
  bareRough = 1.1;
  bareHeight = depth * fold;
  bareFuzz = 0.8 * colour + 0.03;
}

void showBelt(inout vec3 colour) {
  float belt = smoothstep(-0.5, 0.5, (vRest.y - 1.016) / max(pixelSize, 0.0005));
  if (belt <= 0.0) return;
  float buckle = step(0.0, vRest.z) * band(vRest.x, 0.021);
  float hole = band(vRest.x, 0.015) * band(vRest.y - 1.03, 0.009);
  vec3 leather = mix(vec3(0.022, 0.015, 0.011), vec3(0.4, 0.38, 0.34), buckle * (1.0 - hole));
  colour = mix(colour, leather, belt);
  bareRough = mix(bareRough, mix(0.6, 0.35, buckle), belt);
  bareHeight = mix(bareHeight, 0.002 + 0.001 * buckle, belt);
  bareFuzz *= 1.0 - belt;
}

void showHair(inout vec3 colour, float locks, float strands) {
  // Brows are darker than fair hair. Pale ones look like eyes from afar.
  float brow = step(0.07, vRest.z) * (1.0 - smoothstep(1.699, 1.703, vRest.y));
  colour *= 1.0 - 0.65 * brow * smoothstep(0.03, 0.35, colour.g);
  colour *= 0.6 + 0.5 * mix(0.5, strands, seen(0.003)) + 0.3 * locks;
  bareRough = 0.65;
  bareHeight = 0.0005 * strands * seen(0.003) + 0.003 * locks * seen(0.02);
  bareFuzz = 0.5 * colour + 0.01;
}

// A light sole, laces over the tongue, and a seam around the toes.
void showShoe(inout vec3 colour) {
  vec2 p = vec2(abs(vRest.x) - 0.111, vRest.z); // from the middle of the shoe
  float sole = 1.0 - smoothstep(0.0, max(pixelSize, 0.001), vRest.y - 0.026 - 0.1 * max(vRest.z - 0.15, 0.0));
  float tongue = band(p.x, 0.017) * band(p.y - 0.075, 0.04) * (1.0 - sole);
  float lace = tongue * band(abs(fract(70.0 * p.y + 6.0 * abs(p.x)) - 0.5) / 70.0, 0.0026) * seen(0.01);
  float seam = band(p.y - 0.14 + 9.0 * p.x * p.x, 0.0012) * seen(0.006);
  colour *= 1.0 - 0.35 * max(tongue, seam);
  colour = mix(colour, vec3(0.5, 0.49, 0.46), max(0.85 * sole, lace));
  bareRough = mix(0.75, 1.1, max(sole, tongue));
  bareHeight = 0.002 * max(sole, lace) - 0.0008 * max(seam, tongue);
}

${FUR_PARS}
// Cells a metre of a surface's two noises.
struct Grain {
  vec3 coarse;
  vec3 fine;
};

Grain grainOf(float region) {
  if (region == REGION_HAIR) return Grain(vec3(90.0, 22.0, 90.0), vec3(420.0, 50.0, 420.0)); // locks, strands
  if (region == REGION_SHIRT) return Grain(vec3(6.0), vec3(24.0, 7.0, 24.0)); // long soft folds that lean ...
  if (region == REGION_PANTS) return Grain(vec3(6.0), vec3(20.0, 16.0, 20.0)); // ... one way and another
  return Grain(vec3(34.0), vec3(800.0)); // blotches, pores
}

// Hair runs outwards from the crown and down: around the head as on a ring, and along it by the way from there.
vec3 combed(vec3 rest) {
  vec2 fromCrown = rest.xz - vec2(0.0, -0.03);
  vec2 ring = 0.09 * normalize(fromCrown + 0.0001);
  return vec3(ring.x, rest.y - length(fromCrown), ring.y);
}

void showBareSurface(inout vec3 colour) {
  bool furred = uFur.x > 0.0 && baseReg < REGION_FLESH;
  bool cloth = !furred && (baseReg == REGION_SHIRT || baseReg == REGION_PANTS);
  Grain grain = grainOf(baseReg);
  if (furred) grain = Grain(vec3(80.0 / uFur.x), vec3(280.0)); // no choice between structures in GLSL
  vec3 at = furred ? groomed(vRest) : baseReg == REGION_HAIR ? combed(vRest) : vRest;
  float coarse = noise3(grain.coarse * at);
  vec3 p = grain.fine * at + (cloth ? vec3(2.0, 5.0, 2.0) * coarse : vec3(furred ? 1.5 * coarse : 0.0));
  float fine = noise3(p);
  float other = noise3(furred ? patchesAt(vRest, coarse) : 2.3 * p);

  bareRough = 1.0;
  bareHeight = bareScatter = bareGap = 0.0;
  bareFuzz = vec3(0.0);
  if (furred) {
    if (baseReg == REGION_EYES) showAnimalEye(colour);
    else if (baseReg != REGION_SHOES || vRest.y > PAD * uFur.x) showFur(colour, coarse, fine, other);
  } else if (baseReg == REGION_SKIN || baseReg == REGION_LIPS) showSkin(colour, coarse, fine);
  else if (baseReg == REGION_HAIR) showHair(colour, coarse, fine);
  else if (cloth) showCloth(colour, fine, other, baseReg == REGION_SHIRT ? 0.008 : 0.006);
  else if (baseReg == REGION_SHOES) showShoe(colour);
  else if (baseReg == REGION_EYES) bareRough = 0.15;
  if (cloth && baseReg == REGION_PANTS) showBelt(colour);
  bareHeight *= baseSeam;
  colour *= 0.75 + 0.25 * baseSeam;
}
`;

/** After the lights. The sky reaches less of what the body itself covers. */
export const BARE_LIGHT = /* glsl */ `
float open = 1.0 - vBase.y;
float edge = 1.0 - saturate(dot(normal, geometryViewDir));
reflectedLight.indirectDiffuse += irradiance * RECIPROCAL_PI * (1.0 - markWet) * edge * edge * edge * bareFuzz;
reflectedLight.indirectDiffuse *= open;
reflectedLight.indirectSpecular *= open;
reflectedLight.directDiffuse *= 0.5 + 0.5 * open;
// What light there is where flesh turns away from the sun has come through it
float turned = bareScatter * (1.0 - smoothstep(0.0, 0.5, dot(normal, directLight.direction)));
reflectedLight.directDiffuse *= mix(vec3(1.0), vec3(1.5, 0.95, 0.8), turned);
`;
