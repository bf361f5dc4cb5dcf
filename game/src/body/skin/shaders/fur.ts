// fur.ts: an animal's coat: strands that run from the nose to the tail and down the legs, in locks, with patches that
// no other animal has and an outline of hairs. It shares the noises of the other surfaces.

export const FUR_PARS = /* glsl */ `
const float STRAND = 0.16; // width against length

// Turns the coat so that strands lie along z, and squeezes it until they are as short as they are wide. m
vec3 groomed(vec3 rest) {
  vec3 p = rest / uFur.x;
  vec3 facing = normalize(cross(dFdx(rest), dFdy(rest)));
  if (abs(facing.z) > 0.75 && p.z < 0.75) return rest * vec3(1.0, STRAND, 1.0); // down the breast and the rump
  float across = p.y - 0.12 * p.z - 0.3 * smoothstep(0.5, 0.92, p.z); // the neck rises
  float inLeg = 1.0 - smoothstep(0.42, 0.6, p.y);
  float leg = p.z - (p.z > 0.0 ? 0.48 : -0.5);
  return uFur.x * vec3(
    p.x,
    max(across, 0.5) + STRAND * min(across - 0.5, 0.0),
    STRAND * p.z + (1.0 - STRAND) * inLeg * leg);
}

// Aslant, or the noise's cells would show as squares.
vec3 patchesAt(vec3 rest, float locks) {
  vec3 p = rest / uFur.x;
  return vec3(p.x + p.y, p.y - p.x + 0.7 * p.z, p.z - 0.5 * p.y) * 4.5 + 0.7 * locks + 31.0 * uFur.y;
}

void showFur(inout vec3 colour, float locks, float strands, float patches) {
  float close = seen(0.005);
  float dark = uFur.z * smoothstep(0.5, 0.66, patches + 0.15 * (strands - 0.5));
  colour *= mix(1.15 - 0.3 * patches, 0.25, dark);
  colour *= 0.8 + 0.35 * smoothstep(0.45, 1.1, vRest.y / uFur.x); // bleached on top
  colour *= 0.4 + 0.7 * mix(0.5, strands, close) + 0.5 * locks;
  bareHeight = 0.0009 * strands * close + 0.003 * uFur.x * locks * seen(0.008 * uFur.x);
  bareFuzz = 1.2 * colour + 0.01;
  bareGap = 0.7 * max(strands - 0.2, 0.0) * close;
}

// An amber eye with a dark pupil looks ahead and a little to its side. The nose has none.
void showAnimalEye(inout vec3 colour) {
  vec3 p = vec3(abs(vRest.x), vRest.yz) - uEye;
  float off = 1.0 - dot(normalize(p), normalize(vec3(0.75, 0.1, 0.65)));
  float iris = smoothstep(0.06, 0.1, off) * (1.0 - smoothstep(0.3, 0.42, off));
  bool nose = length(p) > 0.04 * uFur.x;
  colour = nose ? colour : mix(vec3(0.005, 0.004, 0.003), vec3(0.055, 0.023, 0.008), iris);
  bareRough = nose ? 0.7 : 0.1;
}
`;
