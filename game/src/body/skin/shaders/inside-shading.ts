// inside-shading.ts: flesh where there is no skin: the faces of a cut, the body's far side seen through a hole, what
// fire has left. Colours are linear.

import { P, restPoint } from '../../skeleton/particles';

/** Of a person at rest; no other head lies there. */
const HEAD = restPoint(P.HEAD)
  .map((value) => value.toFixed(3))
  .join(', ');

/**
 * These functions read skinReg, skinN, the shared noises, cavKind and cavD, so startMarks and
 * shareNoises must have run. With cavD still at its starting 1000, shadeInside shows no brain,
 * ribs or glow. It assigns cavGlow where shadeChar adds to it, so run later it would wipe out the
 * embers. inTrunk tests the rest pose, which does not change when an arm is raised; only the HANGS
 * bit tells that the arm has left the chest. In outFromHead the cube keeps the wide ellipse for
 * long: halfway down to the chin only an eighth of the narrow one is mixed in.
 */
const INSIDE = /* glsl */ `
// The torn faces of a cut: mostly under blood, bone less so.
void shadeCutFace() {
  if (skinReg < REGION_FLESH) return;
  markWet = 0.9;
  skinCol *= 0.7 + 0.45 * nz150;
  if (skinReg == REGION_FLESH) skinCol *= 0.8 + 0.3 * noise3(vec3(420.0, 60.0, 420.0) * vRest); // fibres
  if (skinReg == REGION_FAT) soil(skinCol * vec3(0.75, 0.45, 0.3), 0.5);
  float bone = skinReg == REGION_BONE ? 0.35 : 0.0;
  soil(vec3(0.2, 0.01, 0.008), 0.85 * smoothstep(0.3, 0.65, nz55 + 0.2 - bone));
  hideFlesh(vec3(1.0));
}

vec3 brainMatter() {
  vec3 brain = mix(vec3(0.52, 0.34, 0.33), vec3(0.62, 0.45, 0.43), nz150);
  return mix(brain, vec3(0.25, 0.02, 0.02), smoothstep(0.55, 0.8, nz55));
}

// The top of the neck stands inside the head. 1 on the skin of the usual head's lower half, 0 in its middle.
float outFromHead(vec3 p) {
  float down = (1.655 - p.y) / 0.11; // from the ears to the chin, where the head is narrow and lies in front
  vec3 shape = mix(vec3(0.079, 0.1, 0.006), vec3(0.034, 0.03, 0.07), down * down * down);
  return length(vec2(p.x, p.z - shape.z) / shape.xy);
}

// Of the usual man's chest. Women and thin people have less, and an arm that swings a little comes out of it.
const float SLIM = 0.86;

// Limbs begin within the trunk, with cloth on them. Of a leg this much stays there when it is raised, of an arm nothing.
bool inTrunk(vec3 p) {
  if ((vOthers.w & OF_LIMB) == 0u || p.y < 0.93 || p.y > 1.47) return false;
  if (p.y < 1.1) return length(p.xz / vec2(0.135, 0.085)) < 1.0;
  if ((vOthers.w & HANGS) == 0u) return false;
  float chest = smoothstep(1.1, 1.36, p.y) * (1.0 - 0.7 * smoothstep(1.4, 1.47, p.y));
  vec2 size = vec2(0.145, 0.101) + vec2(0.034, 0.016) * chest;
  return length((p.xz - vec2(0.0, 0.012 * chest)) / size) < SLIM;
}

// Ears and neck go on inside the head, with skin on them. The ears face its middle there.
bool buried() {
  if (skinReg >= REGION_FLESH) return false; // the face of a cut
  if (inTrunk(vRest)) return true;
  if (cavKind != WOUND_HEAD_DEFECT) return false;
  vec3 o = vRest - vec3(${HEAD});
  if (dot(o, o) < 0.0064 && dot(o, skinN) < 0.0) return true;
  // From 0.75 on the neck is seen from outside, beside the narrowest of chins
  return (vOthers.w & OF_NECK) != 0u && vRest.y > 1.548 && outFromHead(vRest) < 0.72;
}

// The body's far side, seen through a hole in the skin: wet muscle, ribs, at the head the brain.
void shadeInside() {
  vec3 P = vRest;
  float fibres = noise3(vec3(40.0, 300.0, 40.0) * P);
  vec3 inner = mix(vec3(0.12, 0.01, 0.008), vec3(0.45, 0.06, 0.05), 0.35 + 0.55 * nz150) * (0.8 + 0.35 * fibres);
  if (cavKind == WOUND_HEAD_DEFECT && cavD < 0.12) inner = mix(inner, brainMatter(), ring(0.06, 0.12, cavD));
  else if (cavKind == WOUND_DEFECT && cavD < 0.3 && P.y > 1.14 && P.y < 1.45) {
    float band = abs(fract(30.0 * P.y + 0.5 * sin(14.0 * P.x) + 0.15 * nz38) - 0.5);
    float rib = ring(0.07, 0.13, band) * ring(0.2, 0.3, cavD) * smoothstep(0.35, 0.6, noise3(18.0 * P + 2.0));
    inner = mix(inner, vec3(0.42, 0.32, 0.25) * (0.75 + 0.3 * nz150), 0.7 * rib);
  }
  if (!uShowBlood) inner = vec3(greyOf(inner));
  skinCol = 0.5 * inner; // the sky reaches in here through the hole alone
  cavGlow = 0.28 * inner * ring(0.1, 0.4, cavD);
  markWet = 0.85;
  markMatte = 0.0;
}
`;

/**
 * openBurnt must run before shadeChar, which takes the embers' place from burnThrough, and after
 * shareNoises. The noise frays the holes: at vNear.z = 0.8, noises of 0.5 leave 0.8 and the pixel
 * goes, noises of 0.25 give 0.69 and it stays. Without bones to show nothing is discarded and the
 * crust closes the body. shadeChar hands hideFlesh the colour from before the char, so that with
 * blood hidden the spot is a darker shade of what was there. Embers need vNear.w, and fade out as
 * vNear.z nears 1.
 */
const BURN_THROUGH = /* glsl */ `
float burnThrough; // above 0.7 nothing is left

void openBurnt() {
  burnThrough = 0.0;
  if (vNear.z <= 0.02) return;
  burnThrough = vNear.z + 0.45 * (0.6 * nz38 + 0.4 * nz150 - 0.5);
  if (uBonesDrawn && burnThrough > 0.7) discard;
}

// Charred flesh, with embers along the edges of its holes while it burns.
void shadeChar() {
  float burnt = vNear.z;
  if (burnt <= 0.02) return;
  float cover = smoothstep(0.02, 0.3, burnt);
  float crack = ring(0.02, 0.07, abs(nz55 - 0.5));
  vec3 flesh = mix(vec3(0.011, 0.009, 0.008), vec3(0.032, 0.022, 0.016), nz150);
  vec3 whole = skinCol;
  soil(mix(flesh, vec3(0.12, 0.028, 0.012), 0.3 * crack), cover);
  hideFlesh(whole);
  dull(cover);
  markWet *= 1.0 - cover;
  float ember = smoothstep(0.6, 0.7, burnThrough) * ring(0.7, 0.715, burnThrough) * vNear.w * ring(0.92, 1.0, burnt);
  cavGlow += vec3(1.0, 0.3, 0.06) * ember * (0.4 + 0.6 * noise3(200.0 * vRest + 2.0 * uWaterT)) * 0.5;
}
`;

/**
 * GLSL wants names declared before their use, so this text belongs after MARK_STATE, the noises,
 * the wound codes and the picked varyings. The two halves do not call each other, so their order
 * is free.
 */
export const INSIDE_PARS = `${INSIDE}${BURN_THROUGH}`;
