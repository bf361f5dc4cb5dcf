// brush.ts: what each kind of brush leaves in the atlases, worked out for every texel from the brush's seed, so that no
// two drops are alike; and how a tile moves from one atlas to the other. A texel holds blood in mm, density of mist,
// soot or holes (powder below zero), and the time at which it was last wetted.
//
// Both programs draw the square -1..1 once for every instance. Nothing reads the atlas that it draws into: marks meet
// by blending alone.

import { codes } from '../../../body/skin/shaders/glsl';
import { INNER, INNER_C, SLOT_C } from '../atlas';
import { BR, CHIPS, TILE, TREAD } from '../brushes';
import { BRUSH_NOISE } from './noise';

/** Instances: iRect the slot, iC centre and half sizes of the square, iS radii and direction, iP and iQ the brush. */
export const PAINT_VS = /* glsl */ `
attribute vec4 iRect;
attribute vec4 iC;
attribute vec4 iS;
attribute vec4 iP;
attribute vec4 iQ;
uniform float uAtl; // px, side of the atlas that is drawn into
varying vec2 vOff; // px from the brush's centre
flat varying float vTexel; // m
flat varying vec4 vShape;
flat varying vec4 vBrush;
flat varying vec4 vMore;

void main() {
  // Never beyond the slot: there lies another tile
  vec2 p = clamp(iC.xy + position.xy * iC.zw, iRect.xy, iRect.zw);
  vOff = p - iC.xy;
  vTexel = iRect.z - iRect.x > ${2 * SLOT_C}.0 ? ${TILE / INNER} : ${TILE / INNER_C};
  vShape = iS;
  vBrush = iP;
  vMore = iQ;
  gl_Position = vec4(2.0 * p / uAtl - 1.0, 0.0, 1.0);
}`;

/**
 * Declares what every brush function reads: `main` in PAINT_FS fills q, n, r, way, amt and seed
 * before it calls any of them, so this piece has to come first in the joined text. `around`
 * samples noise on a circle of radius k, so the pattern closes without a seam after a full turn;
 * different `s` shift it to another part of the noise. `dome` is 1 at the centre, 0.8 at e = 0.6
 * and 0 from 1 on, where `max` keeps the root from a negative number.
 */
const SHAPE = /* glsl */ `
uniform sampler2D uStamp;
varying vec2 vOff;
flat varying float vTexel;
flat varying vec4 vShape;
flat varying vec4 vBrush;
flat varying vec4 vMore;

${codes('BR', BR)}
${BRUSH_NOISE}

// Here along and across the brush's direction: px, and in radii of the brush.
vec2 q;
vec2 n;
float r;
vec2 way; // unit vector from the centre

float amt;
float seed;

// Bumps around the centre, about k of them a turn.
float around(float s, float k) {
  return brushNoise(k * way + 37.0 * s);
}

float dome(float e) {
  return sqrt(max(0.0, 1.0 - e * e));
}
`;

/**
 * The fourth power leaves only the peaks of the noise as spikes, at full length in front and at
 * 0.35 of it behind. Up to 0.35 radii ahead, or without a tail, the body is the whole answer, so a
 * thrown drop needs a tail too. With a tail of 2, that tail ends at 2.35 radii and the thrown drop
 * has its centre at 0.35 + 2.24 = 2.59. The parts are joined by `max`, not added, or the drop
 * would be thicker where its tail leaves the body.
 */
const DROP = /* glsl */ `
// Spikes grow where the drop flew to. A fast one leaves a tail, and may throw a small drop beyond its end.
float drop(float spikes, float tail, float tailWidth, float thrown) {
  float fwd = 0.5 + 0.5 * way.x;
  float spike = pow(around(seed, 4.0), 4.0) * spikes * (0.35 + 0.65 * fwd * fwd);
  float edge = 1.0 + 0.1 * (around(seed + 3.1, 7.0) - 0.5) + 1.4 * spike;
  float h = amt * dome(r / edge);
  if (tail <= 0.0 || n.x <= 0.35) return h;
  float t = (n.x - 0.35) / tail;
  if (t < 1.0) {
    float w = tailWidth * pow(1.0 - t, 1.3) * (0.85 + 0.3 * brushNoise(vec2(6.0 * t, 9.0 * seed)));
    float l = abs(n.y + 0.15 * (brushNoise(vec2(3.0 * t, 5.0 * seed)) - 0.5));
    if (l < w) h = max(h, 0.6 * amt * sqrt(1.0 - l / w) * (1.0 - 0.4 * t));
  }
  if (thrown > 0.5) {
    float away = length(vec2(n.x - 0.35 - 1.12 * tail, n.y)) / (1.3 * tailWidth);
    h = max(h, 0.7 * amt * dome(away));
  }
  return h;
}
`;

/**
 * Mist thins out as a bell curve, to about 0.11 at r = 1, and is cut to nothing between 1.2 and
 * 1.5, so that it ends within a bounded square. The larger drops lie in cells of 1 / 0.45, about
 * 2.2 px, of which those with a hash of 0.985 or more hold one. Its dome reaches 0 half a cell
 * from the middle, so a dot is never cut off by the next cell, which knows nothing of it.
 */
const MIST = /* glsl */ `
// x: blood of the few larger drops, too fine for the coarse atlas; y: mist.
vec2 mist() {
  float fall = exp(-2.2 * r * r) * (1.0 - smoothstep(1.2, 1.5, r));
  float density = 0.55 + 0.9 * brushNoise(3.0 * n + 11.0 * seed) * brushNoise(7.0 * n - 5.0 * seed);
  vec2 cell = floor(0.45 * q);
  float big = vTexel < 0.01 ? step(0.985, brushHash(cell + 17.0 * seed)) : 0.0;
  return fall * amt * vec2(0.4 * big * dome(2.0 * distance(0.45 * q, cell + 0.5)), density);
}
`;

/**
 * `along` counts metres from the start of the whole smear, so the noise runs on from piece to
 * piece. With a half length of 50 px and an overlap of 5, `half_` is 45 and `cap` falls from 1 at
 * 40 px through 0.5 at 45 to 0 at 50: two pieces that meet there add up to 1. `pressure` is also a
 * switch: beyond the midpoint of 1 and TREAD it prints a tyre. At pressure 1 a load of 0.11 gives
 * a cover of 0.5, so streaks survive where `gaps` passes about 0.52 to 0.6. The minimum of 0.5 px
 * keeps `half_` from dividing by zero.
 */
const SMEAR = /* glsl */ `
// Five ribs of a tyre, slit into blocks. They print sharply, but the less blood is left, the fewer patches of it.
float tread(float along, float load) {
  float rib = 2.5 * n.y + 2.5;
  float groove = smoothstep(0.34, 0.46, abs(fract(rib) - 0.5));
  float slit = smoothstep(0.38, 0.48, abs(fract(20.0 * along + 0.4 * floor(rib) + 1.5 * abs(n.y)) - 0.5));
  float rubber = vTexel < 0.01 ? (1.0 - groove) * (1.0 - 0.8 * slit) : 0.65; // too fine for the coarse atlas
  float patches = 0.6 * brushNoise(vec2(9.0 * along, 2.5 * n.y + 9.0 * seed))
    + 0.4 * brushNoise(vec2(46.0 * along, 9.0 * n.y + 5.0 * seed));
  float bare = 0.75 - 0.7 * clamp(load / 0.3, 0.0, 1.0);
  return load * rubber * smoothstep(bare - 0.1, bare + 0.35, patches) * (0.2 + 0.8 * patches);
}

// One piece of a smear, the start of which lies \`before\` m back. \`left\`: what it still gives at its end. Less and
// less blood breaks up into streaks, as under a dry brush. Where two pieces overlap, each fades as the other begins.
float smear(float before, float left, float pressure, float overlap) {
  if (abs(n.x) > 1.0) return 0.0;
  float o = overlap / vTexel;
  float half_ = max(vShape.x - o, 0.5);
  float along = before + (q.x + half_) * vTexel; // m
  float across = q.y * vTexel;
  float cap = o > 0.0 ? clamp((vShape.x - abs(q.x)) / (2.0 * o), 0.0, 1.0) : 1.0;
  float load = amt * mix(1.0, left, clamp((q.x + half_) / (2.0 * half_), 0.0, 1.0));
  if (pressure > ${(TREAD + 1) / 2}) return abs(n.y) < 1.0 ? tread(along, load) * cap : 0.0;

  float width = 0.72 + 0.38 * brushNoise(vec2(7.0 * along, 7.0 * seed))
    + 0.1 * brushNoise(vec2(31.0 * along, 2.0 * seed));
  float frayed = brushNoise(vec2(55.0 * along, 3.0 * seed + 5.0 * sign(n.y)));
  // Round where the smear begins; a patch that no other goes on from is round at both ends
  float toTip = overlap <= 0.0 ? vShape.x - abs(q.x) : before < 0.0001 ? vShape.x + q.x : vShape.y;
  float tip = max(0.0, 1.0 - toTip / vShape.y);
  float e = length(vec2(n.y / width, tip)) + 0.3 * (frayed - 0.5);
  if (e >= 1.0) return 0.0;
  float fibres = 0.6 * brushNoise(vec2(380.0 * across, 13.0 * seed))
    + 0.4 * brushNoise(vec2(950.0 * across, 7.0 * seed));
  float gaps = 0.5 * brushNoise(vec2(14.0 * along, 240.0 * across + 9.0 * seed))
    + 0.3 * brushNoise(vec2(60.0 * along, 620.0 * across + seed)) + 0.2 * fibres;
  float cover = clamp(load / 0.22, 0.0, 1.0) * (0.55 + 0.45 * pressure);
  float keep = smoothstep(1.02 - cover, 1.1 - cover, gaps + 0.12 * (1.0 - e));
  return load * (1.0 - e * e * e) * keep * (0.5 + 0.5 * fibres) * cap;
}
`;

/**
 * The texture holds four prints side by side: print 2 at inside.x = 0.5 is read at 2.5 / 4 =
 * 0.625. `inside` is clamped so that a bent hand can't read its neighbour's picture, while `rim`
 * uses the unclamped place and turns negative out there, which makes the grey 0. Subtracting 0.02
 * drops the faintest greys. Only print 0 is a hand, which may be mirrored, is bent by noise and
 * goes through `press`; the others print evenly but for blotches.
 */
const STAMP = /* glsl */ `
// A hand never presses evenly: often only one side of it prints, with bare patches.
float press() {
  float lean = 37.7 * seed;
  float tilt = dot(n, vec2(cos(lean), sin(lean))) * (0.4 + 0.9 * fract(7.13 * seed));
  float held = smoothstep(-0.35, 0.45, tilt + 0.45 + 0.7 * (brushNoise(2.2 * n + 5.0 * seed) - 0.5));
  float spots = 0.6 * brushNoise(0.09 * q + 7.0 * seed) + 0.4 * brushNoise(0.33 * q + 3.0 * seed);
  return held * mix(0.25, 1.1, smoothstep(0.28, 0.62, spots));
}

float stamp(float print, float mirrored) {
  bool hand = print < 0.5;
  vec2 at = 0.5 * n + 0.5;
  if (hand) {
    if (mirrored > 0.5) at.y = 1.0 - at.y;
    vec2 bent = vec2(brushNoise(1.6 * n + 11.0 * seed), brushNoise(1.6 * n + 23.0 * seed + 5.0));
    at += 0.08 * (bent - 0.5);
  }
  vec2 inside = clamp(at, 0.0, 1.0);
  float grey = textureLod(uStamp, vec2((print + inside.x) / 4.0, inside.y), 0.0).r;
  vec2 rim = min(at, 1.0 - at);
  grey = max(0.0, grey * smoothstep(0.0, 0.04, min(rim.x, rim.y)) - 0.02);
  float blotches = 0.75 + 0.5 * brushNoise(0.25 * q + 3.0 * seed);
  return amt * grey * blotches * (hand ? press() : 1.0);
}
`;

/**
 * In `pool`, (edge - r) * vShape.x is roughly the distance from the rim in px, so the rim is
 * equally steep at any size. At r = 0.95 of a pool of 40 px with its edge at 1, that is 2 px and
 * about 0.86 of the full depth. `run` measures the distance to a line of half length vShape.x,
 * which rounds both ends; they reach beyond that length, and the drawn square must have room for
 * them. As in a smear, `before` keeps the width's noise continuous over the pieces, and wider
 * places are also thicker.
 */
const POOL_AND_RUN = /* glsl */ `
float pool() {
  float edge = 1.0 + 0.16 * (around(seed, 1.6) - 0.5) + 0.07 * (around(seed + 7.0, 4.5) - 0.5)
    + 0.025 * (around(seed + 2.0, 14.0) - 0.5);
  return amt * smoothstep(0.0, 2.6, (edge - r) * vShape.x); // a steep rim, which catches the light
}

// A piece of what runs down a wall, \`before\` m from where it began.
float run(float before) {
  float along = before + (q.x + vShape.x) * vTexel;
  float width = 0.7 + 0.55 * brushNoise(vec2(38.0 * along, 9.0 * seed))
    + 0.15 * brushNoise(vec2(140.0 * along, 3.0 * seed));
  float off = length(vec2(max(0.0, abs(q.x) - vShape.x), q.y)) / (vShape.y * width);
  return amt * (0.75 + 0.35 * width) * dome(off);
}
`;

/**
 * All three return one signed number for the same channel: soot and the hole's black are positive,
 * powder and chips negative, so overlapping marks can cancel. In `hole`, multiplying by length(q)
 * / r turns radii into px along that ray, which keeps the chipped ring sensible around a slanting
 * hole. For one of 20 by 10 px with its edge at 1, r = 1.5 lies 10 px out on the long axis, `away`
 * = 1, but 5 px out on the short one, `away` = 0.5. The lower bound on r prevents a division by
 * zero at the centre.
 */
const SOOT_AND_HOLES = /* glsl */ `
float soot(float rays) {
  float black = 1.0 - smoothstep(0.25, 1.0, r * (0.85 + 0.3 * brushNoise(2.5 * n + 7.0 * seed)));
  float ray = pow(around(seed, 11.0), 3.0) * (1.0 - smoothstep(0.35, 1.25, r)) * smoothstep(0.1, 0.35, r);
  return amt * (black + rays * ray);
}

float powder() {
  float grain = 0.6 * brushNoise(0.9 * q + 13.0 * seed) + 0.4 * brushNoise(2.3 * q - 7.0 * seed);
  float cover = 1.0 - smoothstep(0.2, 1.0, r * (0.8 + 0.4 * brushNoise(2.2 * n + 5.0 * seed)));
  return -amt * cover * (0.55 + 0.6 * grain);
}

// Around it the surface has chipped off: what it is made of is paler, like powder. Less pale in all than the hole is
// black, or many in one place would add up to white. The coarse atlas can't tell the two apart.
float hole() {
  float edge = 1.0 + 0.35 * (around(seed, 3.0) - 0.5);
  float away = (r - edge) * length(q) / (max(r, 0.01) * min(vShape.x, vShape.y)); // in half widths of the hole
  float chipped = ${CHIPS.toFixed(1)} * (0.2 + 0.55 * around(seed + 5.0, 1.2) + 0.25 * around(seed + 9.0, 5.0));
  float chips = (1.0 - smoothstep(0.8 * chipped, chipped, away)) * (0.2 + 0.25 * brushNoise(2.0 * n + seed));
  return amt * mix(vTexel < 0.01 ? -chips : 0.0, 1.4, 1.0 - smoothstep(-0.15, 0.1, away));
}
`;

/**
 * Returns a factor, not an amount: 1 where the mop doesn't reach, and factors of several strokes
 * multiply as if their strengths were added. With amt = 2 in the middle, exp(-2) = 0.14 stays
 * under a strand and exp(-1.2) = 0.30 between two. `w` takes the unturned offset, since the
 * surface's noise must not turn with the mop, whereas the strands follow `q` and are drawn out
 * along the stroke.
 */
const ERASE = /* glsl */ `
// The share that a mop leaves: less under its strands. Its ragged edge belongs to the surface, at the mop's place
// \`centre\` on the face: noise that moved with the mop would average out to a straight line.
float erased(vec2 centre) {
  vec2 g = q * vTexel;
  vec2 w = vOff * vTexel + centre;
  float f = 1.0 - smoothstep(0.6, 1.0, r * (0.8 + 0.35 * brushNoise(5.0 * w) + 0.12 * brushNoise(23.0 * w)));
  float strands = 0.7 * brushNoise(vec2(4.0 * g.x + seed, 160.0 * g.y + 13.0 * seed))
    + 0.3 * brushNoise(vec2(11.0 * g.x, 420.0 * g.y + 5.0 * seed));
  return exp(-amt * f * mix(0.6, 1.0, smoothstep(0.2, 0.75, strands)));
}
`;

/**
 * Turns the offset into the brush's frame: with the direction (0, 1), an offset of (0, 10) becomes
 * q = (10, 0). The direction must have length 1 and both radii must not be 0. Erasing returns
 * first, with one factor for all three channels and alpha 1, and never meets the `discard`. Any
 * kind without a branch of its own is drawn as a hole, so a new one needs its branch before the
 * last `else`. Soot and holes write 0 as their time, for they wet nothing; `abs` keeps powder,
 * which is negative, from being discarded.
 */
export const PAINT_FS = /* glsl */ `
${SHAPE}${DROP}${MIST}${SMEAR}${STAMP}${POOL_AND_RUN}${SOOT_AND_HOLES}${ERASE}
void main() {
  q = vec2(dot(vOff, vShape.zw), dot(vOff, vec2(-vShape.w, vShape.z)));
  n = q / vShape.xy;
  r = length(n);
  way = r > 0.0 ? n / r : vec2(1.0, 0.0);
  amt = vBrush.y;
  seed = vBrush.z;

  float kind = floor(vBrush.x + 0.5);
  if (kind == BR_ERASE) {
    gl_FragColor = vec4(vec3(erased(vMore.xy)), 1.0);
    return;
  }
  vec3 mark = vec3(0.0); // blood, mist, soot
  if (kind == BR_DROP) mark.x = drop(vBrush.w, vMore.x, vMore.y, vMore.z);
  else if (kind == BR_MIST) mark.xy = mist();
  else if (kind == BR_SMEAR) mark.x = smear(vBrush.w, vMore.x, vMore.y, vMore.z);
  else if (kind == BR_STAMP) mark.x = stamp(vMore.x, vMore.y);
  else if (kind == BR_POOL) mark.x = pool();
  else if (kind == BR_RUN) mark.x = run(vBrush.w);
  else if (kind == BR_SOOT) mark.z = soot(vBrush.w);
  else if (kind == BR_POWDER) mark.z = powder();
  else mark.z = hole();

  const float LEAST = 0.0001; // fainter outskirts must not wet old blood again
  float wet = mark.x + mark.y;
  if (wet + abs(mark.z) < LEAST) discard;
  gl_FragColor = vec4(mark, wet > LEAST ? vMore.w : 0.0);
}`;

// ---- tiles that change the atlas

/** Instances: iDst the slot, iDI its inside (corner, side), iSrc the inside to copy and one texel, as shares of its atlas. */
export const COPY_VS = /* glsl */ `
attribute vec4 iDst;
attribute vec4 iDI;
attribute vec4 iSrc;
uniform float uAtl;
varying vec2 vAt; // px
flat varying vec3 vInside;
flat varying vec4 vFrom;

void main() {
  vAt = mix(iDst.xy, iDst.zw, 0.5 * position.xy + 0.5);
  vInside = iDI.xyz;
  vFrom = iSrc;
  gl_Position = vec4(2.0 * vAt / uAtl - 1.0, 0.0, 1.0);
}`;

/** uTaps 2 shrinks a tile, 1 enlarges it. */
export const COPY_FS = /* glsl */ `
uniform sampler2D uSrc;
uniform float uTaps;
varying vec2 vAt;
flat varying vec3 vInside;
flat varying vec4 vFrom;

vec3 marks(vec2 at) {
  float texel = vFrom.w;
  return textureLod(uSrc, clamp(at, vFrom.xy + 0.5 * texel, vFrom.xy + vFrom.z - 0.5 * texel), 0.0).rgb;
}

// The latest of the texels that \`marks\` mixes. Mixed with the zeros of clean texels, a fresh mark's time would lie
// in the past.
float lastWetted(vec2 at) {
  ivec2 first = ivec2(floor(vFrom.xy / vFrom.w + 0.5));
  ivec2 last = first + int(vFrom.z / vFrom.w + 0.5) - 1;
  int reach = int(uTaps + 0.5); // 2 x 2 texels, or 4 x 4
  ivec2 corner = ivec2(floor(at / vFrom.w + 0.5)) - reach;
  float time = 0.0;
  for (int y = 0; y < 2 * reach; y++)
    for (int x = 0; x < 2 * reach; x++)
      time = max(time, texelFetch(uSrc, clamp(corner + ivec2(x, y), first, last), 0).a);
  return time;
}

void main() {
  vec2 at = vFrom.xy + vFrom.z * clamp((vAt - vInside.xy) / vInside.z, 0.0, 1.0);
  vec3 sum = marks(at);
  if (uTaps > 1.5) {
    vec2 d = vec2(vFrom.w, -vFrom.w);
    sum = 0.25 * (marks(at + d.xx) + marks(at + d.xy) + marks(at + d.yx) + marks(at + d.yy));
  }
  gl_FragColor = vec4(sum, lastWetted(at));
}`;
