// ground.ts: asphalt and pavement of the street maps, worked out for every pixel from its place, so that a street looks
// the same at every visit. What is finer than a pixel gives way to its mean. The road runs along z.

/** With GROUND_FX. `ground` follows the floor's own colour; GROUND_HWY is a road with lanes on both sides of a median. */
export const GROUND_FS = /* glsl */ `
#ifdef GROUND_FX
uniform vec4 uRoad; // m: |x| of the road's edge, of the pavement's edges, height of its top
#ifdef GROUND_HWY
uniform vec4 uLane; // m: |x| where the lanes begin, their width, |x| where they end
#endif

float groundRough = -1.0; // -1: the material's own

// What the wear of a road is mixed from.
vec3 tar;
float stones; // share of light aggregate that shows
float rough;

void worn(float lane, float off, vec2 p) {
  float track = lane * (1.0 - smoothstep(0.16, 0.42, abs(abs(off) - 0.82)))
    * (0.75 + 0.25 * lookNoise(p * vec2(2.0, 0.2)));
  float oil = lane > 0.5
    ? (1.0 - smoothstep(0.12, 0.5, abs(off))) * (0.45 + 0.55 * lookNoise(p * vec2(3.0, 0.35)))
    : 0.8 * smoothstep(0.62, 0.8, lookNoise(0.9 * p + 11.0)); // under parked cars
  tar *= (1.0 + 0.24 * track) * (1.0 - 0.3 * oil);
  stones *= 1.0 + 1.1 * track;
  rough = 0.93 - 0.1 * track - 0.12 * oil;
}

// Now and then a rectangle was cut out and filled again, its seam sealed.
void mended(vec2 p, float pixel) {
  vec2 cell = floor((p + vec2(10.6, 0.0)) / vec2(3.53, 6.0));
  if (lookHash(cell + 0.37) >= 0.22) return;
  float chance = lookHash(cell + 1.91);
  float place = lookHash(cell + 5.77);
  vec2 size = vec2(0.45 + 1.1 * chance, 0.5 + 2.0 * lookHash(cell + 3.13)); // half
  vec2 corner = cell * vec2(3.53, 6.0) - vec2(10.6, 0.0);
  vec2 room = vec2(3.33, 5.7) - 2.0 * size;
  vec2 centre = corner + size + vec2(0.1, 0.15) + room * vec2(place, fract(7.3 * place));
  vec2 off = abs(p - centre) - size;
  float d = max(off.x, off.y);
  float inside = 1.0 - smoothstep(-pixel, pixel, d);
  bool newer = chance >= 0.45; // darker and finer
  tar *= mix(1.0, (newer ? 0.66 : 1.18) * (0.92 + 0.16 * lookNoise(3.0 * p)), inside);
  stones *= mix(1.0, newer ? 0.35 : 0.9, inside);
  float seam = 1.0 - smoothstep(0.018, 0.018 + 1.5 * pixel, abs(d));
  tar = mix(tar, vec3(0.022, 0.022, 0.024), 0.85 * seam);
  rough = mix(rough, 0.5, seam);
}

// Beside the lane joints, coming and going, and now and then across the road; some sealed with tar.
void cracked(vec2 p, float pixel) {
  float nearest = 9.0; // m
  float width = 0.0;
  bool sealed = false;
  for (int i = 0; i < 3; i++) {
    float c = float(i);
    float joint = i == 0 ? -3.18 : i == 1 ? 3.82 : -6.7;
    float wander = 0.55 * (lookNoise(vec2(13.0 * c, 0.45 * p.y)) - 0.5)
      + 0.06 * (lookNoise(vec2(7.0 * c, 3.1 * p.y)) - 0.5);
    float d = abs(p.x - joint - wander);
    float open = smoothstep(0.45, 0.55, lookNoise(vec2(0.06 * p.y, 3.7 * c)));
    if (open <= 0.0 || d >= nearest) continue;
    nearest = d;
    sealed = lookHash(vec2(floor(p.y / 11.0), c)) >= 0.4;
    width = (sealed ? 0.022 : 0.004) * open;
  }
  float t = floor(p.y / 9.0);
  float chance = lookHash(vec2(t, 2.1));
  if (chance < 0.55) {
    float place = lookHash(vec2(t, 4.3));
    float from = -10.0 + 12.0 * lookHash(vec2(t, 8.9));
    float to = from + 3.0 + 12.0 * chance;
    float wander = 0.5 * (lookNoise(vec2(0.6 * p.x, t)) - 0.5) + 0.05 * (lookNoise(vec2(4.0 * p.x, t + 3.0)) - 0.5);
    float d = abs(p.y - (9.0 * t + 1.0 + 7.0 * place) - wander) + 4.0 * max(0.0, max(from - p.x, p.x - to));
    if (d < nearest) {
      nearest = d;
      sealed = place >= 0.3;
      width = sealed ? 0.02 : 0.004;
    }
  }
  if (width <= 0.0) return;
  float dark = (1.0 - smoothstep(width, width + pixel, nearest)) * min(1.0, (2.0 * width + 0.002) / pixel);
  tar = mix(tar, sealed ? vec3(0.02, 0.02, 0.022) : vec3(0.012), 0.9 * dark);
  stones *= 1.0 - dark;
  rough = mix(rough, sealed ? 0.42 : 0.95, dark);
}

// Where nobody drives, old asphalt breaks into small plates.
void crumbled(vec2 p, float pixel) {
  float zone = smoothstep(0.6, 0.72, lookNoise(0.085 * p + 2.0));
  if (zone <= 0.0 || pixel >= 0.02) return;
  vec2 g = p / 0.16;
  vec2 nearest = vec2(9.0);
  for (int y = -1; y <= 1; y++)
    for (int x = -1; x <= 1; x++) {
      vec2 cell = floor(g) + vec2(x, y);
      float d = distance(g, cell + 0.8 * lookHash2(cell) + 0.1);
      nearest = d < nearest.x ? vec2(d, nearest.x) : vec2(nearest.x, min(nearest.y, d));
    }
  float gap = 1.0 - smoothstep(0.003, 0.003 + pixel, 0.16 * (nearest.y - nearest.x));
  tar = mix(tar, vec3(0.014), 0.85 * gap * zone * (1.0 - smoothstep(0.006, 0.02, pixel)));
  tar *= 1.0 - 0.12 * zone;
}

vec3 road(vec2 p, float pixel) {
  float wide = 0.6 * lookNoise(0.07 * p) + 0.4 * lookNoise(0.23 * p + 5.1);
  float fine = 0.5 * lookNoise(1.7 * p + 2.3) + 0.5 * lookNoise(4.3 * p - 1.7);
  tar = vec3(0.046, 0.047, 0.05) * (0.8 + 0.4 * wide) * (0.9 + 0.2 * fine);
  vec2 grain = floor(p / 0.006);
  float stone = step(0.86, lookHash(grain)) * (0.45 + 0.55 * lookHash(grain + 7.3));
  stones = mix(0.14 * 0.72, stone, 1.0 - smoothstep(0.0025, 0.008, pixel));

  float side = abs(p.x);
#ifdef GROUND_HWY
  float lane = side >= uLane.x && side < uLane.z ? 1.0 : 0.0;
  float off = mod(side - uLane.x, uLane.y) - 0.5 * uLane.y; // m from the lane's middle
#else
  float lane = side < 7.0 ? 1.0 : 0.0; // four of 3.5 m; beside them cars park
  float off = mod(p.x + 7.0, 3.5) - 1.75;
#endif
  worn(lane, off, p);
  mended(p, pixel);
  cracked(p, pixel);
  if (lane < 0.5 && side < uRoad.x - 0.5) crumbled(p, pixel);
  groundRough = rough;
  return mix(tar, vec3(0.15, 0.15, 0.145), 0.55 * stones);
}

// Slabs of 1.5 m; the joints themselves are the map's.
vec3 pavement(vec2 p, float pixel) {
  float slab = floor((p.y + 300.0) / 1.5);
  float tone = lookHash(vec2(slab, sign(p.x)));
  vec3 colour = vec3(0.47, 0.48, 0.48) * (0.9 + 0.13 * tone) * (0.9 + 0.12 * lookNoise(0.8 * p + 9.0 * tone))
    * (0.95 + 0.07 * lookNoise(7.0 * p));
  float toJoint = abs(mod(p.y + 300.0, 1.5) - 0.75);
  colour *= 1.0 - 0.16 * smoothstep(0.66, 0.749, toJoint); // dirt
  colour *= 1.0 - 0.13 * smoothstep(0.58, 0.75, lookNoise(0.45 * p + 30.0)); // water
  vec2 cell = floor(p / 0.3);
  if (lookHash(cell + 41.0) >= 0.975) {
    float away = distance(p, 0.3 * (cell + 0.2 + 0.6 * lookHash2(cell + 9.0)));
    float gum = (1.0 - smoothstep(0.008, 0.008 + pixel, away)) * min(1.0, 0.02 / pixel);
    colour = mix(colour, vec3(0.16, 0.16, 0.155), 0.8 * gum);
  }
  colour *= 1.0 + 0.1 * (lookHash(floor(p / 0.004)) - 0.5) * (1.0 - smoothstep(0.002, 0.006, pixel));
  groundRough = 0.9;
  return colour;
}

vec3 ground(vec3 base, vec3 at, float up) {
  float pixel = max(length(fwidth(at.xz)), 0.0001); // m
  float side = abs(at.x);
  if (up <= 0.5) return base;
  if (abs(at.y) < 0.003 && side < uRoad.x) return road(at.xz, pixel);
  if (abs(at.y - uRoad.w) < 0.003 && side > uRoad.y && side < uRoad.z) return pavement(at.xz, pixel);
  return base;
}
#endif
`;
