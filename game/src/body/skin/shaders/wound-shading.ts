// wound-shading.ts: the blood and the opening of each wound, shaded per pixel from the marks texture.
// Colours are linear. All points are rest coordinates, where a mark stays on its spot of skin in any pose.

import { WAXIS0 } from '../mark-texture';
import { DRESSINGS } from './dressing-shading';

/**
 * shadeWound fills Wound by position, so the order of the fields must match its constructor call.
 * Flow and dryness come from one signed number: -0.5 means flow 0.5 and dryness 0, which gives 3 +
 * floor(1.495) = 4 runs, and full flow gives 5. Each run takes 0.35 to 1 of the length, by seed
 * and k, so it keeps its place from frame to frame. shadeBlood leaves its result in w.cover, which
 * shadeEntry reads, and must therefore come before the opening. With uShowBlood off, cover stays
 * 0. On cloth runs are shorter and nothing is seen moving.
 */
const BLOOD = /* glsl */ `
struct Wound {
  vec3 o; // from its centre
  float d; // length of o
  vec2 uv; // m, across and along the run of blood
  vec2 at; // m, to the side and up the body
  float r; // m, of the opening; of a cut minus its half length
  float stain; // m
  float run; // m
  float seed;
  float dryness; // 0..1
  float flow; // 0..1
  float cover; // 0..1, of blood here
};

// Swells while the wound flows, is longer downhill and larger where cloth soaks it up.
float stainRadius(Wound w) {
  float ragged = 0.75 + 0.35 * abs(2.0 * fract(nz38 + 3.71 * w.seed) - 1.0) + 0.15 * nz150;
  float downhill = 1.0 + (0.6 + 1.1 * w.flow) * smoothstep(0.0, w.stain, w.uv.y);
  return w.stain * (onCloth ? 1.0 : 0.55) * ragged * downhill * (1.0 + 0.35 * w.flow);
}

// One run: x how much blood lies here, y how much of it is seen moving.
vec2 runOfBlood(Wound w, float k, float spread, float run) {
  float v = w.uv.y;
  float len = run * (0.35 + 0.65 * fract(3.71 * w.seed + 0.61 * k));
  if (v > len + 0.01) return vec2(0.0);
  float taper = 1.0 - 0.45 * clamp(v / max(len, 0.001), 0.0, 1.0);
  float width = (onCloth ? 0.0065 : 0.0028) * taper * (0.8 + 0.4 * fract(5.3 * w.seed + k)) * (1.0 + 0.9 * w.flow);
  float wobble = 0.0015 * sin(70.0 * v + 20.0 * w.seed + 3.0 * k) + 0.004 * (nz38 - 0.5);
  float a = abs(w.uv.x - (fract(7.13 * w.seed + 0.37 * k) - 0.5) * spread - wobble);
  float line = v < 0.0 ? 0.0 : ring(0.7 * width, width, a) * ring(len - 0.002, len, v);
  float drop = ring(1.3 * width, 1.9 * width, length(vec2(a, v - len)));
  if (w.flow <= 0.01 || onCloth) return vec2(max(line, drop), 0.0);

  // Always as often: with the speed that flow and length give, which change, beads would leap the more the older the body is.
  float bead = fract(0.7 * uSkinT + fract(9.1 * w.seed + 0.43 * k)) * len;
  float beads = ring(0.9 * width, 1.6 * width, length(vec2(a, 0.45 * (v - bead))));
  float waves = line * (0.35 + 0.25 * sin(160.0 * v - 9.0 * uSkinT + k));
  return vec2(max(line, drop), w.flow * max(beads, waves));
}

void shadeBlood(inout Wound w, float joined) {
  if (!uShowBlood) return;
  float stain = stainRadius(w);
  w.cover = ring(0.8 * stain, stain, w.d);
  float surge = w.flow > 0.01 ? 0.8 * w.flow * ring(0.25 * stain, 0.7 * stain, w.d) : 0.0;
  float run = w.run * (onCloth ? 0.35 : 1.0);
  if (run > 0.004 && w.uv.y > -0.004) {
    float runs = 3.0 + floor(2.99 * w.flow);
    float spread = 1.4 * max(stain, 3.0 * w.r);
    for (float k = 0.0; k < runs; k++) {
      vec2 blood = runOfBlood(w, k, spread, run);
      w.cover = max(w.cover, blood.x);
      surge = max(surge, blood.y);
    }
  }
  w.cover *= joined;
  surge *= joined;
  bleedOn(w.cover, w.dryness);
  if (onCloth) return;
  soil(vec3(0.42, 0.015, 0.012), 0.6 * surge);
  wetten(surge);
}
`;

/**
 * A cut has minus its half length in w.r, so t = -s / w.r goes from -1 to 1 along it, and half its
 * width shrinks with sqrt(1 - t * t): at t = 0.6 it is 0.8 of slit.w. Past the ends that width is
 * 0, and without the test on abs(t) the extra 0.3 mm would draw on as a thin line. The scratch
 * lies on the side of positive t only and fades out at t = 1.35. Where defects overlap,
 * shadeDefect keeps in cavD and cavKind the one whose edge is nearest, whatever order the wounds
 * come in.
 */
const OPENINGS = /* glsl */ `
// A small hole with a bruise and a scraped ring around it.
void shadeEntry(Wound w, vec2 jags) {
  float r = w.r * (0.94 + 0.12 * jags.x);
  if (onSkin) soil(skinCol * vec3(0.72, 0.55, 0.62), 0.55 * ring(1.9 * r, 4.5 * r, w.d) * (1.0 - w.cover));
  float scraped = ring(1.55 * r, 2.0 * r, w.d);
  soil(vec3(0.2, 0.055, 0.035), scraped * (onSkin ? 0.9 : 0.5));
  float hole = ring(0.85 * r, r, w.d);
  soil(vec3(0.025, 0.002, 0.002), hole);
  raise(0.0004, scraped);
  raise(-0.001, hole);
  wetten(0.7 * hole);
  dull(0.6 * scraped * (1.0 - hole) * w.dryness);
}

// Torn in two or three directions, with lips turned outward.
void shadeExit(Wound w, vec2 jags, float angle) {
  float tears = 2.0 + floor(2.0 * fract(11.0 * w.seed));
  float slit = max(0.0, sin(tears * angle + 6.28 * w.seed));
  float r = w.r * (0.5 + 0.55 * jags.x + 0.25 * jags.y + 0.55 * slit * slit * slit * slit * slit);
  float lip = ring(r, 1.3 * r + 0.0012, w.d);
  soil(vec3(0.36, 0.05, 0.045) * (0.8 + 0.4 * jags.y), 0.85 * lip);
  float hole = ring(0.72 * r, r, w.d);
  soil(mix(vec3(0.16, 0.01, 0.008), vec3(0.03, 0.0, 0.0), ring(0.0, 0.6 * r, r - w.d)), hole);
  raise(0.0018, lip);
  raise(-0.001, hole);
  wetten(max(0.8 * hole, 0.5 * lip));
}

void shadeFragment(Wound w, vec2 jags) {
  float r = w.r * (0.6 + 0.8 * jags.x);
  soil(vec3(0.22, 0.04, 0.03), 0.8 * ring(r, 1.6 * r, w.d));
  float hole = ring(0.75 * r, r, w.d);
  soil(vec3(0.04, 0.0, 0.0), hole);
  raise(-0.001, hole);
  wetten(0.8 * hole);
}

// A spindle, widest in the middle, with a scratch where the blade left the skin.
void shadeCut(Wound w, vec4 slit) {
  vec3 axis = slit.xyz - skinN * dot(slit.xyz, skinN);
  axis /= max(length(axis), 1e-5);
  float s = dot(w.o, axis);
  vec3 across = w.o - s * axis;
  float l = length(across - skinN * dot(across, skinN));
  float t = -s / w.r;
  float edge = slit.w * sqrt(max(0.0, 1.0 - t * t)) * (0.9 + 0.2 * nz150);
  float toEdge = l / max(edge, 1e-4);

  float cut = abs(t) > 1.0 ? 0.0 : ring(0.8 * edge, edge + 0.0003, l);
  float wall = cut * smoothstep(0.45, 0.95, toEdge) * smoothstep(0.0018, 0.0035, slit.w);
  float margin = abs(t) > 1.04 ? 0.0 : ring(edge + 0.0002, edge + 0.0011, l) * (1.0 - cut);
  float tail = t > 1.0 ? ring(0.00015, 0.0005, l) * max(0.0, 1.0 - (t - 1.0) / 0.35) : 0.0;
  soil(vec3(0.3, 0.035, 0.03), max(0.55 * margin, 0.75 * tail));
  soil(mix(vec3(0.05, 0.003, 0.003), vec3(0.2, 0.015, 0.012), smoothstep(0.0, 0.6, toEdge)), cut);
  if (onSkin) soil(vec3(0.5, 0.36, 0.16), 0.55 * wall); // fat
  wetten(max(0.9 * cut, 0.5 * margin));
  raise(0.0006, margin);
  raise(-0.001, cut);
}

// The skin is gone; flesh shows around the edge, at the head with chips of bone.
void shadeDefect(Wound w, vec2 jags, float kind) {
  float r = defectEdge(w.r, jags);
  if (w.d < r && (uOrgansDrawn || gl_FrontFacing)) discard;
  float rim = ring(r, 1.35 * r + 0.004, w.d);
  vec3 meat = vec3(0.36, 0.04, 0.035) * (0.7 + 0.5 * nz150);
  if (kind == WOUND_HEAD_DEFECT) meat = mix(meat, vec3(0.62, 0.55, 0.45) * (0.8 + 0.3 * jags.y), 0.85 * ring(r, r + 0.0045, w.d));
  soil(meat, rim);
  raise(0.002 * jags.y - 0.001, rim);
  wetten(0.85 * rim);
  if (w.d - r >= cavD) return;
  cavD = w.d - r;
  cavKind = kind;
}
`;

/** Needs the marks' state, the noise and uSkinT, the creature's clock. */
export const WOUND_PARS = /* glsl */ `
${BLOOD}${OPENINGS}${DRESSINGS}
// Stumps and spots that only bleed have none.
void shadeOpening(Wound w, float kind) {
  float angle = angleAround(w.at);
  vec2 jags = jagsAround(angle, w.seed);
  if (kind == WOUND_ENTRY) shadeEntry(w, jags);
  else if (kind == WOUND_EXIT) shadeExit(w, jags, angle);
  else if (kind == WOUND_FRAGMENT) shadeFragment(w, jags);
  else if (kind >= WOUND_DEFECT) shadeDefect(w, jags, kind);
}

// Fingers, chin and throat, or the upper arm and the ribs lie near each other without being one skin. A line that
// leaves the skin here crosses a gap.
bool acrossGap(vec3 o, float d) {
  float rise = -dot(o, skinN);
  return rise > 0.5 * sqrt(max(0.0, d * d - rise * rise)) + 0.015;
}

// How surely the skin runs on from a wound that faces facing to this point. Two points of one rounded surface see each
// other alike: the line between them meets both normals at one angle. Noses and ears are forgiven.
float sameSkin(vec3 o, float d, vec3 facing) {
  if (acrossGap(o, d)) return 0.0;
  return ring(0.3, 0.5, (abs(dot(o, skinN + facing)) - 0.03) / max(d, 0.02));
}

// More than a quarter around a limb, where the wound's plane is met once more.
bool farSide(vec3 o, float d) {
  float depth = dot(o, skinN);
  return depth > sqrt(max(0.0, d * d - depth * depth)) + 0.012;
}

// x across the run of blood, y along it, z how steep that is: 0 where the wound faces straight up.
vec3 alongRun(vec3 way, vec3 run, vec3 facing) {
  vec3 along = run - facing * dot(run, facing);
  float steep = length(along);
  along = steep < 1e-4 ? vec3(0.0, -1.0, 0.0) : along / steep;
  return vec3(dot(way, cross(facing, along)), dot(way, along), steep);
}

void shadeWound(int i) {
  vec4 a = mark(3 * i);
  vec3 o = vRest - a.xyz;
  float d2 = dot(o, o);
  vec4 c = mark(3 * i + 2);
  float reach = woundReach(a, c);
  bool beyond = d2 > reach * reach;
  if (beyond && d2 > 0.0081) return;
  vec4 b = mark(3 * i + 1);
  WoundKind is = woundKind(b.w);
  if (beyond && is.dressing == DRESSING_NONE) return;

  float d = sqrt(d2);
  vec4 extra = mark(${WAXIS0} + i);
  bool slit = is.kind == WOUND_SLIT;
  vec3 facing = slit ? skinN : extra.xyz; // the skin around a slit is followed from point to point
  vec3 way = unrolled(o, skinN, facing);
  vec3 uv = alongRun(way, b.xyz, facing);
  vec3 whole = skinCol;
  Wound w = Wound(o, d, uv.xy, onBody(way, facing), a.w, c.x, c.y, c.z, max(c.w, 0.0), max(-c.w, 0.0), 0.0);
  if (slit) {
    if (acrossGap(o, d)) return;
    bool behind = farSide(o, d);
    if (behind) w.run = 0.0;
    shadeBlood(w, 1.0);
    if (behind) return;
    shadeCut(w, extra);
  } else {
    float joined = sameSkin(o, d, facing);
    if (joined <= 0.0 && is.kind < WOUND_DEFECT) return;
    w.run *= smoothstep(0.05, 0.2, uv.z); // on level skin blood stays in a pool
    shadeBlood(w, joined);
    shadeOpening(w, is.kind);
  }
  hideFlesh(whole);
  if (is.dressing != DRESSING_NONE) shadeDressing(w, is.dressing == DRESSING_GAUZE, is.soak);
}

void shadeWounds() {
  for (int word = 0; word < 4; word++) {
    for (uint bits = vWounds[word]; bits != 0u; bits &= bits - 1u) shadeWound(32 * word + lowestBit(bits));
  }
}

// Blood of wounds too many to be drawn one by one.
void shadeFarBlood() {
  if (vNear.x > 0.01) bleedOn(vNear.x, vNear.y);
}
`;
