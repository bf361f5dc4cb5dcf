// wall-tissue.ts: what the body's wall is made of, seen where it is cut through and from within: skin, fat, muscle and
// ribs, at the head scalp and skull. Colours are linear.

export const TISSUE = /* glsl */ `
uniform float uRib;

float f1; // shared noises
float f2;
float f3;
vec3 muscle;

const vec3 DERMIS = vec3(0.42, 0.12, 0.1);
const vec3 FASCIA = vec3(0.45, 0.3, 0.27);
const vec3 CLOT = vec3(0.2, 0.008, 0.006);

void shareTissue() {
  vec3 P = vRest;
  f1 = noise3(150.0 * P);
  f2 = noise3(vec3(40.0, 320.0, 40.0) * P);
  f3 = noise3(60.0 * P + 7.0);
  muscle = mix(vec3(0.2, 0.012, 0.01), vec3(0.46, 0.06, 0.05), 0.4 + 0.5 * f1) * (0.8 + 0.3 * f2);
}

vec3 fat(float lobules) {
  vec3 P = vRest;
  float edge = 1.0 - smoothstep(0.0, 0.08, abs(noise3(420.0 * P) - 0.5));
  vec3 clean = mix(vec3(0.56, 0.38, 0.14), vec3(0.66, 0.48, 0.2), noise3(160.0 * P)) * (1.0 - lobules * edge);
  return mix(clean, vec3(0.5, 0.1, 0.05), 0.25 + 0.45 * smoothstep(0.35, 0.8, f3)); // soaked in blood
}

bool atRibs() {
  return uRib > 0.5 && vRest.y > 1.14 && vRest.y < 1.45;
}

float ribBand(float uneven) {
  return abs(fract(30.0 * vRest.y + 0.5 * sin(14.0 * vRest.x) + uneven) - 0.5);
}

bool ribCut(float depth) {
  return atRibs() && depth > 0.0 && ribBand(0.0) < 0.06 && f1 > 0.45;
}

vec3 skullBone() {
  return vec3(0.8, 0.74, 0.62) * (0.85 + 0.2 * f1);
}

// The cut face of the wall, f from the skin (0) to its bottom (1).
vec3 headLayer(float f) {
  if (f < 0.06) return vec3(0.66, 0.45, 0.4);
  if (f < 0.3) return mix(vec3(0.42, 0.08, 0.07), vec3(0.3, 0.04, 0.04), f1);
  if (f < 0.48) return skullBone();
  if (f < 0.72) return mix(vec3(0.55, 0.22, 0.16), vec3(0.32, 0.07, 0.05), noise3(500.0 * vRest)); // spongy
  if (f < 0.88) return 0.95 * skullBone();
  return vec3(0.58, 0.4, 0.4) * (0.85 + 0.2 * f1); // dura
}

vec3 bodyLayer(float f) {
  if (ribCut(f - 0.6)) return vec3(0.55, 0.42, 0.36) * (0.8 + 0.2 * f1);
  if (f < 0.05) return DERMIS;
  if (f < 0.26) return fat(0.25);
  if (f < 0.29) return FASCIA;
  float bundles = sin(380.0 * vRest.x + 700.0 * vRest.y + 380.0 * vRest.z + 14.0 * noise3(40.0 * vRest));
  return muscle * (0.85 + 0.15 * bundles * f1);
}

vec3 cutFace(bool head, float f) {
  vec3 P = vRest;
  float wavy = f + 0.07 * (noise3(160.0 * P) - 0.5) + 0.05 * (f2 - 0.5);
  vec3 col = head ? headLayer(wavy) : bodyLayer(wavy);
  float streaks = smoothstep(0.55, 0.85, noise3(vec3(260.0, 40.0, 260.0) * P));
  col = mix(col, vec3(0.2, 0.008, 0.006), 0.6 * streaks + 0.5 * smoothstep(0.55, 0.85, f3));
  return max(col, 0.0) * (1.0 - 0.7 * smoothstep(0.1, 1.0, f)); // less light the deeper it lies
}

vec3 innerSide(bool head) {
  if (head) return mix(vec3(0.55, 0.36, 0.36), vec3(0.35, 0.08, 0.07), smoothstep(0.4, 0.8, f3));
  vec3 col = 0.55 * muscle;
  if (atRibs()) {
    float rib = 1.0 - smoothstep(0.07, 0.13, ribBand(0.15 * noise3(25.0 * vRest)));
    col = mix(col, vec3(0.42, 0.3, 0.25) * (0.75 + 0.3 * f1), 0.6 * rib);
  }
  return mix(col, vec3(0.1, 0.005, 0.004), 0.75 * smoothstep(0.45, 0.85, f3));
}
`;
