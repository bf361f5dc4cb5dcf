// dressing-shading.ts: gauze and plasters on a wound, and the blood that soaks into them. Colours are linear.

export const DRESSINGS = /* glsl */ `
float roundedBox(vec2 p, vec2 halfSize, float corner) {
  vec2 q = abs(p) - halfSize + corner;
  return length(max(q, 0.0)) + min(max(q.x, q.y), 0.0) - corner;
}

struct Dressing {
  float inside; // 0..1, how much of this point it covers
  vec3 colour;
  vec2 soaked; // m, radius of the blood in it, from a dry one to a full one
  float matte; // 0..1
};

Dressing gauze(Wound w) {
  float r = abs(w.r);
  vec2 size = vec2(0.035 + 2.5 * r, 0.028 + 2.0 * r);
  float sdf = roundedBox(w.at, size, 0.006);
  float weave = 0.87 + 0.1 * sin(900.0 * w.at.x) * sin(900.0 * w.at.y) + 0.06 * nz150;
  vec3 colour = mix(vec3(0.86, 0.86, 0.83) * weave, vec3(0.9, 0.88, 0.82), smoothstep(-0.006, -0.004, sdf));
  return Dressing(ring(-0.0006, 0.0006, sdf), colour, vec2(1.5 * r, 1.25 * size.x), 0.8);
}

Dressing plaster(Wound w) {
  float sdf = roundedBox(w.at, vec2(0.036, 0.011), 0.009);
  float pores = step(0.72, sin(520.0 * w.at.x) * sin(520.0 * w.at.y + 1.2));
  vec3 colour = vec3(0.72, 0.52, 0.38) * (1.0 - 0.12 * pores);
  if (abs(w.at.x) <= 0.011 && abs(w.at.y) <= 0.0088) colour = vec3(0.9, 0.88, 0.86); // the pad
  return Dressing(ring(-0.0006, 0.0006, sdf), colour, vec2(1.2 * abs(w.r), 0.012), 0.4);
}

// Blood spreads from the middle, dark red, with a pale edge. Returns how much of it is here.
float soakInto(inout vec3 dressing, Wound w, float radius) {
  float ragged = 0.25 * (nz55 + nz150);
  float cover = ring(radius * (0.6 + ragged), radius * (0.9 + ragged) + 0.002, w.d);
  vec3 core = mix(vec3(0.45, 0.03, 0.03), vec3(0.2, 0.03, 0.02), w.dryness);
  vec3 blood = mix(core, vec3(0.62, 0.22, 0.2), 0.6 * smoothstep(0.4 * radius, radius, w.d));
  dressing = mix(dressing, blood, 0.92 * cover);
  return cover;
}

void shadeDressing(Wound w, bool isGauze, float soak) {
  Dressing on;
  if (isGauze) on = gauze(w);
  else on = plaster(w);
  if (on.inside <= 0.0) return;
  float soaked = soak < 0.001 || !uShowBlood ? 0.0 : soakInto(on.colour, w, mix(on.soaked.x, on.soaked.y, soak));
  soil(on.colour, on.inside);
  markWet = mix(markWet, 0.35 * soaked * (1.0 - w.dryness), on.inside);
  markMatte = mix(markMatte, on.matte, on.inside);
  raise(0.0012, on.inside);
}
`;
