// fur.ts: an animal's coat: strands that run from the nose to the tail and down the legs, in locks, with patches that
// no other animal has and an outline of hairs. It shares the noises of the other surfaces.

export const FUR_PARS = /* glsl */ `
const float STRAND = 0.16; // width against length
const float PAD = 0.012; // m under a paw of an animal 1 m high
float parting; // 0 where strands of two ways meet: no relief, or the step between them would flash

// Turns the coat so that strands lie along z, and squeezes it until they are as short as they are wide. m
vec3 groomed(vec3 rest) {
  vec3 p = rest / uFur.x;
  vec3 facing = normalize(cross(dFdx(rest), dFdy(rest)));
  // Down the breast and the rump. The two ways meet in tufts, not at a line
  float tufts = 0.04 * (sin(70.0 * p.y + 25.0 * p.x) + sin(113.0 * p.y));
  float down = abs(facing.z) - 0.74 - tufts - smoothstep(0.68, 0.8, p.z);
  parting = smoothstep(0.0, 0.12, abs(down));
  if (down > 0.0) return rest * vec3(1.0, STRAND, 1.0);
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
  colour *= 0.75 + (0.1 + uFur.y) * smoothstep(0.45, 1.1, vRest.y / uFur.x); // bleached on top, some more
  colour *= 0.4 + 0.7 * mix(0.5, strands, close) + 0.5 * locks;
  // A slope is taken between neighbouring pixels: what is but a few of them wide would show as a chequer
  float relief = 0.0009 * (strands - 0.5) * seen(0.0025) + 0.003 * uFur.x * (locks - 0.5) * seen(0.005 * uFur.x);
  bareHeight = parting * relief;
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
