// mark-state.ts: what all marks work on, pixel by pixel: colour, gloss and height of the skin. And what the material
// makes of it. Colours are linear.

/** The results that all marks work on, and the blood that they share. */
export const MARK_STATE = /* glsl */ `
vec3 skinCol;
float skinReg; // region code
float markWet; // 0..1, gloss
float markMatte; // 0..1
float markHeight; // m above the skin
vec3 cavGlow; // light that the inside gives off
bool onCloth; // hair and fur too
bool onSkin; // bare
vec3 skinN; // in the rest pose
float nz38; // shared noises, named after their cells a metre
float nz55;
float nz150;
float cavD; // m to the edge of the nearest hole in the skin ...
float cavKind; // ... and its kind

const vec3 FRESH = vec3(0.32, 0.012, 0.01);
const vec3 DRIED = vec3(0.075, 0.022, 0.016);

void soil(vec3 colour, float amount) {
  skinCol = mix(skinCol, colour, amount);
}

void wetten(float amount) {
  markWet = max(markWet, amount);
}

void dull(float amount) {
  markMatte = max(markMatte, amount);
}

void raise(float height, float amount) {
  markHeight = mix(markHeight, height, amount);
}

float ring(float inner, float outer, float d) {
  return 1.0 - smoothstep(inner, outer, d);
}

float greyOf(vec3 colour) {
  return dot(colour, vec3(0.3, 0.55, 0.15));
}

// While no blood is shown, open flesh is no more than a dark spot in the colour that was whole there.
void hideFlesh(vec3 whole) {
  if (!uShowBlood) skinCol = whole * min(1.0, greyOf(skinCol) / max(greyOf(whole), 0.0001));
}

// Blood dyes cloth and lies on skin.
void bleedOn(float cover, float dryness) {
  if (!uShowBlood) return;
  vec3 blood = mix(FRESH, DRIED, dryness);
  if (!onCloth) raise(0.0005 - 0.0003 * dryness, cover);
  if (onCloth) {
    soil(skinCol * vec3(0.2, 0.05, 0.045) + 0.42 * blood, 0.95 * cover);
    wetten(0.55 * cover * (1.0 - dryness));
  } else {
    soil(blood, 0.92 * cover);
    wetten(cover * (1.0 - dryness));
  }
}

void startMarks(vec3 colour, float region) {
  skinCol = colour;
  skinReg = floor(region + 0.5); // interpolated codes are never quite whole
  markWet = markMatte = markHeight = cavKind = 0.0;
  cavGlow = vec3(0.0);
  cavD = 1000.0;
  skinN = normalize(vRestN);
  onCloth = skinReg >= REGION_SHIRT && skinReg <= REGION_HAIR;
  onSkin = skinReg == REGION_SKIN || skinReg == REGION_LIPS;
}

bool isMarked() {
  uvec4 marks = vWounds | vOthers;
  return (marks.x | marks.y | marks.z | marks.w) != 0u || vNear.x > 0.01 || vNear.z > 0.02 || skinReg >= REGION_FLESH;
}

// What needs a grain of about such a size takes one of these.
void shareNoises() {
  nz38 = noise3(38.0 * vRest);
  nz55 = noise3(55.0 * vRest);
  nz150 = noise3(150.0 * vRest);
}
`;

/** Wet blood shines, dried and charred skin is rough. Where both apply, wetness wins. */
export const MARK_ROUGHNESS = /* glsl */ `
roughnessFactor = mix(roughnessFactor, 0.16, markWet);
roughnessFactor = mix(roughnessFactor, 0.95, markMatte * (1.0 - markWet));
`;

/** Blood stands on the skin and openings lie in it: that bends the light, as far as a pixel is fine enough. */
export const MARK_RELIEF = /* glsl */ `
float height = bareHeight + markHeight * seen(0.003);
vec2 slope = vec2(dFdx(height), dFdy(height));
if (slope != vec2(0.0)) {
  vec3 right = dFdx(-vViewPosition);
  vec3 up = dFdy(-vViewPosition);
  vec3 alongX = cross(up, normal);
  vec3 alongY = cross(normal, right);
  float area = dot(right, alongX) * faceDirection;
  vec3 bend = sign(area) * (slope.x * alongX + slope.y * alongY);
  // A step within one pixel is no wall, least of all where the surface is seen from the side
  float steepest = min(0.7, 2.0 * abs(dot(normal, normalize(vViewPosition))));
  bend *= min(1.0, steepest * abs(area) / length(bend));
  normal = normalize(abs(area) * normal - bend);
}
`;
