// near-marks.ts: each vertex picks the marks that can reach the skin around it, so that a pixel visits only those:
// a body has some thousand vertices, and shot to pieces it may fill the screen.

import { FACE_RANGES } from '../../shape/human-mesh';
import { B } from '../../skeleton/bones';
import { PART0, SPLAT0 } from '../mark-texture';
import { ONE_SKIN } from '../one-skin';
import { MAX_BONES } from './glsl';

/**
 * What there is to be seen behind skin that is gone, and what the vertices pick, for both stages. While nothing is drawn
 * there, the skin itself closes the view: flesh on its far side fills a hole, and burnt skin stays as a black crust.
 */
const PICKED = /* glsl */ `
uniform bool uOrgansDrawn;
uniform bool uBonesDrawn;
flat varying uvec4 vWounds; // one bit a wound slot
flat varying uvec4 vOthers; // splats (2 words), particles, then near a hole in the skin 1 and where on a limb
varying vec4 vNear; // blood of wounds that were not picked, its dryness; burnt through, burning
const uint OF_LIMB = 2u; // on its first segment, which begins within the trunk
const uint HANGS = 4u; // and that hangs down along the trunk, as at rest
const uint OF_NECK = 8u; // on the trunk, whose neck goes on into the head`;

/**
 * The masks are flat, so one vertex picks for its whole triangle; hence MARGIN must exceed any
 * triangle. Slot 37 becomes bit 5 of the second word. crowdLimit takes the widest step that holds
 * ten wounds at most: with 8 within 0.035 m and 11 within 0.05 m it returns 0.035. Below 0.02 it
 * cannot go, and PICKED_MOST caps the rest. Wounds left out still stain through vNear.xy.
 * pickMarks clears the varyings first, as the pickers only add to most of them. At burnt 0.8 a
 * vertex sinks 0.72 of the way inward with bones drawn, else 0.056.
 */
export const VERT_NEAR_PARS = /* glsl */ `
uniform int uNW;
uniform int uNS;
uniform int uNP;
uniform int uLimb[${MAX_BONES}]; // of each bone
${PICKED}${ONE_SKIN}

// Word and place of bit i in four words.
uvec4 maskBit(int i) {
  return uvec4(equal(ivec4(i >> 5), ivec4(0, 1, 2, 3))) << (i & 31);
}

struct NearWound {
  vec4 c; // its third texel
  float d; // to its centre
  float beyond; // outside its reach; negative within
  bool inside; // a hole in the skin, near enough for the inside to be seen
  bool always; // holes and dressings: a missing one would show
  int limb;
};

// m from a hole. One looks from the crown down into the pelvis, and must not see the floor there.
const float SEEN_INSIDE = 1.0;

NearWound nearWound(int i, vec3 p) {
  vec4 a = mark(3 * i);
  vec4 c = mark(3 * i + 2);
  WoundKind is = woundKind(mark(3 * i + 1).w);
  bool dressed = is.dressing != DRESSING_NONE;
  bool hole = is.kind >= WOUND_DEFECT;
  float d = distance(p, a.xyz);
  float beyond = d - max(woundReach(a, c), dressed ? 0.3 : 0.09);
  return NearWound(c, d, beyond, hole && d < abs(a.w) + SEEN_INSIDE, hole || dressed, is.limb);
}

const float MARGIN = 0.15; // m, larger than any triangle
const int PICKED_MOST = 12;

// The distance within which ten wounds or fewer lie, in steps.
float crowdLimit(vec3 p, int limb) {
  const vec4 NEAR = vec4(0.02, 0.035, 0.05, 0.07);
  const vec4 FAR = vec4(0.1, 0.14, 0.2, 1000.0);
  ivec4 near = ivec4(0);
  ivec4 far = ivec4(0);
  for (int i = 0; i < uNW; i++) {
    NearWound w = nearWound(i, p);
    if (w.always || w.beyond > MARGIN || !oneSkin(w.limb, limb)) continue;
    near += ivec4(lessThan(vec4(w.d), NEAR));
    far += ivec4(lessThan(vec4(w.d), FAR));
  }
  if (near.y > 10) return NEAR.x;
  if (near.z > 10) return NEAR.y;
  if (near.w > 10) return NEAR.z;
  if (far.x > 10) return NEAR.w;
  if (far.y > 10) return FAR.x;
  if (far.z > 10) return FAR.y;
  return far.w > 10 ? FAR.z : FAR.w;
}

void pickWounds(vec3 p, bool cloth, int limb) {
  if (uNW == 0) return;
  float limit = crowdLimit(p, limb);
  int picked = 0;
  for (int i = 0; i < uNW; i++) {
    NearWound w = nearWound(i, p);
    if (w.inside) vOthers.w = 1u | uint(limb & 1) * OF_LIMB;
    if (!oneSkin(w.limb, limb)) continue;
    if (w.always) vWounds |= maskBit(i);
    else if (picked < PICKED_MOST && w.beyond < MARGIN && w.d < limit) {
      vWounds |= maskBit(i);
      picked++;
    } else if (w.beyond < 0.0) {
      float stain = w.c.x * (cloth ? 0.9 : 0.495);
      float cover = 1.0 - smoothstep(0.7 * stain, stain, w.d);
      if (cover > vNear.x) vNear.xy = vec2(cover, max(w.c.w, 0.0));
    }
  }
}

void pickSplats(vec3 p, int limb) {
  uvec4 bits = uvec4(0u);
  for (int j = 0; j < uNS; j++) {
    vec4 a = mark(${SPLAT0} + 2 * j);
    float r = markRadius(a);
    if (distance(p, a.xyz) < 1.31 * r + MARGIN && oneSkin(int(a.w / 10.0), limb)) bits |= maskBit(j);
  }
  vOthers.xy = bits.xy;
}

// Returns the way that the skin sinks in where the flesh has burnt away, m: toward the limb's axis, as along its normals
// noses and ears would turn inside out.
vec3 pickParts(vec3 p, int limb) {
  float weights = 0.0;
  float burnt = 0.0;
  vec3 middle = vec3(0.0);
  for (int k = 0; k < uNP; k++) {
    vec4 a = mark(${PART0} + 2 * k);
    if (!oneSkin(int(a.w / 10.0), limb)) continue;
    a.w = markRadius(a);
    vec4 b = mark(${PART0} + 2 * k + 1);
    float d = distance(p, a.xyz);
    if (b.x + b.y > 0.01 && d < partReach(a.w) + MARGIN) vOthers.z |= 1u << k;
    float w = max(0.0, 1.0 - d / (2.6 * a.w + 0.08));
    w *= w;
    weights += w;
    burnt += w * b.z;
    middle += w * a.xyz;
    if (b.w > 0.5) vNear.w = max(vNear.w, 1.0 - smoothstep(1.2 * a.w, 2.4 * a.w, d));
  }
  if (weights <= 1e-4 || burnt <= 1e-4) return vec3(0.0);
  vNear.z = burnt / weights;
  // At last it clings to the bones. A crust that has to close the body keeps wrists and ears whole.
  float sinks = uBonesDrawn ? mix(0.05, 0.9, smoothstep(0.35, 0.8, vNear.z)) : 0.07;
  return vNear.z * sinks * (middle / weights - p);
}

vec3 pickMarks(vec3 p, float region, int limb) {
  vWounds = uvec4(0u);
  vOthers = uvec4(0u);
  vNear = vec4(0.0);
  pickWounds(p, region >= REGION_SHIRT && region <= REGION_HAIR, limb);
  pickSplats(p, limb);
  return pickParts(p, limb);
}
`;

/** The limb that a vertex belongs to. An avatar has other bones. */
export const OWN_LIMB = 'uLimb[int(skinIndex.x)]';

/**
 * Marks lie in the rest pose, so the shift is added to transformed before the bones move it, and
 * vRest must be set by then. vOthers.w exceeds OF_LIMB only if both the hole bit and the limb bit
 * are set, 1 + 2 = 3, which spares other vertices the matrix work. The second column of a bone's
 * matrix shows where the body's upward axis has turned; a cosine above 0.97 means that limb and
 * chest agree within about 14 degrees. VERT_NECK has to come after this, since pickMarks clears
 * vOthers and would take its bit away again.
 */
export const VERT_NEAR = /* glsl */ `
transformed += pickMarks(vRest, aReg, ${OWN_LIMB});
#ifdef USE_SKINNING
if (vOthers.w > OF_LIMB) {
  vec3 along = normalize(boneMatX[1].xyz);
  if (dot(along, normalize(getBoneMatrix(${B.CHEST}.0)[1].xyz)) > 0.97) vOthers.w |= HANGS;
}
#endif
`;

/** For the body's own mesh alone, which begins with the trunk. */
export const VERT_NECK = `if (vOthers.w != 0u && gl_VertexID < ${FACE_RANGES.head[0]}) vOthers.w |= OF_NECK;\n`;

/**
 * Both stages include the same PICKED text, so that their varyings match. In lowestBit, bits &
 * (~bits + 1u) leaves the lowest bit alone: 40 becomes 8, whose float exponent is stored as 130,
 * and 130 - 127 = 3. A single bit converts to float exactly, even bit 31. For 0 the result is
 * -127, so a caller must test for an empty word first. The place counts within one word; the
 * second word of a mask starts at slot 32. The argument is not changed, so a walk over the marks
 * has to clear each bit itself.
 */
export const FRAG_NEAR_PARS = /* glsl */ `
${PICKED}

// The place of the lowest bit set, from the exponent of its value as a float.
int lowestBit(uint bits) {
  return (floatBitsToInt(float(bits & (~bits + 1u))) >> 23) - 127;
}
`;
