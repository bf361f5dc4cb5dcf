// look.ts: how surfaces show the paint on them, within their own materials and their own draw. An atlas holds numbers;
// here thick blood turns dark and thin blood lets the surface shine through, edges dry first and thick middles crack.
//
// The chunks follow the renderer's own steps: _VS after `begin_vertex`, COLOR after `color_fragment`, ROUGH after
// `roughnessmap_fragment`, NORMAL after `normal_fragment_maps`, SHINE after `lights_physical_fragment`. Only ENV stands
// before its step, `lights_fragment_maps`. All PARS follow `common`.

import { ATLAS, ATLAS_C, FADE, INNER, INNER_C, NSLOT, PAD, PAD_C, SLOT, SLOT_C, SPR, SPR_C } from '../atlas';
import { TILE } from '../brushes';
import { GROUND_FS } from './ground';
import { LOOK_NOISE } from './noise';

// ---- where a fragment lies on its face

const AXIS = /* glsl */ `
// Of the largest component: 0 y, 1 z, 2 x.
float axisOf(vec3 n) {
  vec3 a = abs(n);
  return a.y >= a.x && a.y >= a.z ? 0.0 : a.z >= a.x ? 1.0 : 2.0;
}
`;

/**
 * Both stages include this text, so their declarations always match. The flat values are taken
 * from a single vertex of each triangle and not interpolated, which would yield rows and counts
 * between two faces. Therefore all corners of a face must carry the same page data; only vPlane
 * may differ from corner to corner.
 */
const FACE = /* glsl */ `
flat varying vec4 vPage; // column and row of the face's first tile in the page table, and its corner, m
flat varying vec3 vTiles; // along both plane axes, and the face's own axis
varying vec2 vPlane; // m
`;

/**
 * `plane` is a GLSL expression that is pasted into the shader, not a value. The normal is read as
 * the geometry holds it, before any matrix, and its largest component decides the axis; the
 * fragment stage gets that as vTiles.z, which later tells along which axes the blood's slope is
 * measured.
 */
const faceVertex = (plane: string) => /* glsl */ `
vPage = aPage;
vTiles = vec3(aPageN, axisOf(normal));
vPlane = ${plane};
`;

/**
 * AXIS is included because `faceVertex` calls `axisOf` in this stage. A face whose aPageN is 0
 * along the first axis has no tiles: `findTile` then gives up before it looks into the page table,
 * so aPage may hold anything there.
 */
const FACE_VS_PARS = /* glsl */ `
attribute vec4 aPage;
attribute vec2 aPageN;
${FACE}${AXIS}`;

/** Floor and boxes: their texture coordinates are the plane's. */
export const WORLD_VS_PARS = FACE_VS_PARS;
/**
 * These coordinates have to be in metres, not shares of a texture: `painted` subtracts the face's
 * corner from them and divides by the side of a tile.
 */
export const WORLD_VS = faceVertex('uv');

/** Modelled scenery, matched to the faces of its collision boxes. */
export const STATIC_VS_PARS = `attribute vec2 aBPlane;${FACE_VS_PARS}`;
/**
 * The geometry has to bring aBPlane, also in metres, along with the page attributes. It is
 * separate from `uv`, which stays free for the mesh's own use.
 */
export const STATIC_VS = faceVertex('aBPlane');

/**
 * Unlike FACE it carries no page: a mesh with rounded corners has no single face for each
 * triangle, so the fragment stage chooses one from vRestN at every pixel. The axes are flat
 * because they are the same for the whole mesh and need no interpolation.
 */
const BODY = /* glsl */ `
varying vec3 vRest; // the unbent mesh: paint stays on a dent
varying vec3 vRestN;
flat varying mat3 vBodyAxes; // as the eye sees them
`;

/**
 * Whoever bends the mesh may change its positions and normals, but must leave these two alone. If
 * they followed a dent, the paint would slide over the surface and could even change to another
 * face.
 */
export const BODY_VS_PARS = /* glsl */ `
attribute vec3 aRest;
attribute vec3 aRestN;
${BODY}`;
/**
 * The columns of the matrix are the mesh's own axes in view space, as long as its scale. Dividing
 * that out matters because the slope is added along them to a normal of length 1: at scale 2,
 * blood would otherwise seem to lean twice as much. vRest itself stays in the mesh's own space,
 * where its tiles are laid out.
 */
export const BODY_VS = /* glsl */ `
vRest = aRest;
vRestN = aRestN;
vBodyAxes = mat3(normalize(modelViewMatrix[0].xyz), normalize(modelViewMatrix[1].xyz), normalize(modelViewMatrix[2].xyz));
`;

// ---- reading the atlases

const TABLES = /* glsl */ `
uniform sampler2D uBlood;
uniform sampler2D uBloodC;
uniform highp sampler2D uPageT; // slot or -1, and since when it fades
uniform float uBTime; // s
uniform float uBDry; // x, how fast blood dries
uniform float uRain;
uniform bool uShowBlood;

// What the later steps need of the paint here; all 0 on a clean surface
float bCov = 0.0; // share that blood covers
float bWet = 0.0; // 1 fresh .. 0 dry
float bRough = 0.0;
vec2 bSlope = vec2(0.0); // of its surface along the plane's axes
float bAxis = 0.0;
`;

/**
 * `findTile` must have returned true before anything else here is called, for it sets the slot,
 * corner and sizes that the others read. At t = (2.3, 0.5) it takes tile (2, 0) and the point
 * (0.3, 0.5) of its inside. Slots from NSLOT on belong to the coarse atlas. In `texelAt`, one
 * texel left of the inside becomes the last column of the left neighbour. Without paint there it
 * is 0; if the neighbour lies in the other atlas, the own edge repeats. At the end of the face
 * `next` is the tile itself, and the slot's border is read as it is.
 */
const READING = /* glsl */ `
// The tile and its place in its atlas
vec4 bPage;
vec2 bTiles;
vec2 bTile;
bool bCoarse;
vec2 bCorner; // px, of the slot's inside
float bInner; // px
float bSide; // px, of the atlas
vec2 bAt; // px, in the atlas
float bKept; // 1, less while the tile fades

bool isCoarse(float slot) {
  return slot > ${NSLOT - 0.5};
}

// px, of a slot's inside
vec2 cornerOf(float slot) {
  int n = int(slot + 0.5);
  return isCoarse(slot)
    ? vec2((n - ${NSLOT}) % ${SPR_C}, (n - ${NSLOT}) / ${SPR_C}) * ${SLOT_C}.0 + ${PAD_C}.0
    : vec2(n % ${SPR}, n / ${SPR}) * ${SLOT}.0 + ${PAD}.0;
}

// Slot, and since when it fades.
vec2 pageEntry(vec2 tile) {
  return texelFetch(uPageT, ivec2(bPage.xy + tile + 0.5), 0).rg;
}

// The tile under a point of the plane; false where there is no paint.
bool findTile(vec2 t, vec4 page, vec2 tiles) {
#ifdef BLOOD_STRICT
  if (any(lessThan(t, vec2(-0.01))) || any(greaterThan(t, tiles + 0.01))) return false;
#endif
  if (tiles.x < 0.5) return false;
  bPage = page;
  bTiles = tiles;
  bTile = clamp(floor(t), vec2(0.0), tiles - 1.0);
  vec2 entry = pageEntry(bTile);
  if (entry.x < 0.0) return false;
  bKept = entry.y > 0.0 ? 1.0 - clamp((uBTime - entry.y) / ${FADE.toFixed(1)}, 0.0, 1.0) : 1.0;
  bCoarse = isCoarse(entry.x);
  bCorner = cornerOf(entry.x);
  bInner = bCoarse ? ${INNER_C}.0 : ${INNER}.0;
  bSide = bCoarse ? ${ATLAS_C}.0 : ${ATLAS}.0;
  bAt = bCorner + clamp(t - bTile, 0.0, 1.0) * bInner;
  return true;
}

// Filtered, from the tile's own inside: its border holds only what was painted across the edge.
vec4 paintAt(vec2 px, float level) {
  px = clamp(px, bCorner + 0.5, bCorner + bInner - 0.5);
  return bCoarse ? textureLod(uBloodC, px / bSide, 0.0) : textureLod(uBlood, px / bSide, level);
}

// One texel; beyond the tile's edge it is the next tile's, so that no edge shows.
vec4 texelAt(ivec2 px) {
  ivec2 first = ivec2(bCorner);
  ivec2 last = first + int(bInner) - 1;
  ivec2 away = ivec2(greaterThan(px, last)) - ivec2(lessThan(px, first));
  if (away != ivec2(0)) {
    vec2 next = clamp(bTile + vec2(away), vec2(0.0), bTiles - 1.0);
    float slot = pageEntry(next).x;
    if (slot < 0.0) return vec4(0.0);
    if (isCoarse(slot) == bCoarse) px += ivec2(cornerOf(slot)) - first - int(bInner) * ivec2(next - bTile);
    else px = clamp(px, first, last);
  }
  return bCoarse ? texelFetch(uBloodC, px, 0) : texelFetch(uBlood, px, 0);
}

// A cubic B-spline keeps small dots round. Four reads between texels give it ...
vec4 smoothPaint() {
  vec2 st = bAt - 0.5;
  vec2 i = floor(st);
  vec2 f = st - i;
  vec2 g = 1.0 - f;
  vec2 w0 = g * g * g / 6.0;
  vec2 w1 = (3.0 * f * f * f - 6.0 * f * f + 4.0) / 6.0;
  vec2 w3 = f * f * f / 6.0;
  vec2 near = w0 + w1;
  vec2 a = i - 0.5 + w1 / near;
  vec2 b = i + 1.5 + w3 / (1.0 - near);
  return mix(
    mix(paintAt(b, 0.0), paintAt(vec2(a.x, b.y), 0.0), near.x),
    mix(paintAt(vec2(b.x, a.y), 0.0), paintAt(a, 0.0), near.x),
    near.y);
}

// ... and beside an edge sixteen texels. \`rise\`: of the blood over two texels, mm.
vec4 smoothAcross(out vec2 rise) {
  vec2 st = bAt - 0.5;
  vec2 f = fract(st);
  vec2 g = 1.0 - f;
  vec4 sum = vec4(0.0);
  rise = vec2(0.0);
  for (int y = -1; y <= 2; y++)
    for (int x = -1; x <= 2; x++) {
      vec2 off = vec2(x, y) - f;
      vec2 d = abs(off);
      vec2 far = max(vec2(0.0), 2.0 - d);
      vec2 near = max(vec2(0.0), 1.0 - d);
      vec2 w = (far * far * far - 4.0 * near * near * near) / 6.0;
      vec2 ahead = max(vec2(0.0), 1.0 - abs(off - 1.0)) - max(vec2(0.0), 1.0 - abs(off + 1.0));
      vec4 paint = texelAt(ivec2(floor(st)) + ivec2(x, y));
      sum += w.x * w.y * paint;
      rise += vec2(ahead.x * near.y, near.x * ahead.y) * paint.r;
    }
  return sum;
}

// A texel's time of wetting is never mixed with another's: half of now and half of a clean texel's 0 lies long ago,
// and small fresh drops would be born dry. Each texel around has its own wetness, and counts as much as it holds blood.
float wetness(float slowness) {
  vec2 st = bAt - 0.5;
  vec2 sum = vec2(0.0);
  for (int reach = 1; reach <= 2 && sum.y < 0.0001; reach++) // 2 x 2, beside the stain 4 x 4
    for (int y = 1 - reach; y <= reach; y++)
      for (int x = 1 - reach; x <= reach; x++) {
        vec2 near = max(vec2(0.0), 1.0 - abs(vec2(x, y) - fract(st)) / float(reach));
        vec4 paint = texelAt(ivec2(floor(st)) + ivec2(x, y));
        float age = max(0.0, uBTime - paint.a) * uBDry;
        sum += near.x * near.y * (paint.r + paint.g) * vec2(exp(-age / slowness), 1.0);
      }
  return sum.x / max(sum.y, 0.0001);
}
`;

// ---- its look

const DETAILS = /* glsl */ `
// Mist is dots of less than a millimetre; from afar, their mean. \`pixel\` in mm.
float speckles(vec2 p, float mist, float pixel) {
  vec2 g = p / 0.0016;
  float dots = 0.0;
  for (int y = -1; y <= 1; y++)
    for (int x = -1; x <= 1; x++) {
      vec2 cell = floor(g) + vec2(x, y);
      vec2 chance = lookHash2(cell);
      if (chance.x > 0.85 * mist) continue;
      float r = 0.12 + 0.32 * chance.y * chance.y;
      float away = distance(g, cell + 0.2 + 0.6 * lookHash2(cell + 3.7));
      dots = max(dots, 1.0 - smoothstep(r - 0.08 - 0.4 * pixel, r + 0.4 * pixel, away));
    }
  return mix(dots, 0.22 * min(1.0, 0.85 * mist), smoothstep(0.8, 2.5, pixel));
}

// Between the flakes into which thick blood dries: 1 in the middle of a crack.
float crack(vec2 p, float pixel) {
  vec2 g = p / 0.011;
  vec2 nearest = vec2(9.0);
  for (int y = -1; y <= 1; y++)
    for (int x = -1; x <= 1; x++) {
      vec2 cell = floor(g) + vec2(x, y);
      float d = distance(g, cell + lookHash2(cell));
      nearest = d < nearest.x ? vec2(d, nearest.x) : vec2(nearest.x, min(nearest.y, d));
    }
  // Narrower than a pixel it would glitter: as wide as one, and fainter
  float width = 0.035 + 0.015 * pixel;
  float seen = max(width, 0.1 * pixel);
  return width / seen * (1.0 - smoothstep(0.0, seen, nearest.y - nearest.x));
}

// Below 0 it is powder. Two layers of chance, of which one bends the other: alone, each would show its square cells.
vec3 sooted(vec3 base, vec2 p, float soot) {
  if (abs(soot) <= 0.002) return base;
  vec2 askew = vec2(0.8 * p.x - 0.6 * p.y, 0.6 * p.x + 0.8 * p.y);
  float clouds = lookNoise(24.0 * askew);
  float grain = lookNoise((soot > 0.0 ? 110.0 : 260.0) * p + 3.0 * clouds);
  if (soot < 0.0) return mix(base, vec3(0.82, 0.82, 0.79) * (0.82 + 0.18 * grain), 0.9 * min(1.0, -soot));
  // Thin soot is a veil; thick soot is black whatever it lies on, also in the light of the fire
  float cover = 1.0 - exp(-soot * (0.7 + 1.9 * soot) * (0.65 + 0.5 * clouds + 0.2 * grain));
  return mix(base, vec3(0.016, 0.015, 0.015) * (0.85 + 0.3 * grain), cover);
}

vec3 scattered(float brown) {
  return mix(vec3(0.065, 0.0022, 0.0018), vec3(0.021, 0.0058, 0.0042), brown);
}

// Light crosses the layer twice: a film is a pink veil, 2 mm are nearly black. \`brown\`: 0 wet .. 1 dry.
vec3 throughBlood(vec3 base, float h, float brown) {
  vec3 absorbed = mix(vec3(0.9, 11.0, 12.5), vec3(3.2, 9.5, 11.5), brown); // 1/mm
  return base * exp(-2.0 * h * absorbed) + scattered(brown) * (1.0 - exp(-2.0 * h * absorbed.g));
}

vec3 rainbow(vec3 base, vec2 p, float h, float brown) {
  vec3 hue = 0.5 + 0.5 * cos(6.2832 * (dot(p, vec2(1.3, 0.9)) + vec3(0.0, 0.33, 0.67)));
  return mix(base, 0.55 * hue * hue, 1.0 - exp(-6.0 * h)) * (1.0 - 0.4 * brown);
}

// mm over two texels of the main atlas's copy \`level\`.
vec2 riseAt(float level) {
  float texel = exp2(level);
  vec2 lo = max(bAt - texel, bCorner + 0.5);
  vec2 hi = min(bAt + texel, bCorner + bInner - 0.5);
  vec2 rise = vec2(
    paintAt(vec2(hi.x, bAt.y), level).r - paintAt(vec2(lo.x, bAt.y), level).r,
    paintAt(vec2(bAt.x, hi.y), level).r - paintAt(vec2(bAt.x, lo.y), level).r);
  return rise * 2.0 * texel / max(hi - lo, 0.001);
}

// How the surface of the blood leans. Dried blood is flat, half dried it wrinkles.
vec2 slope(vec2 p, vec2 rise, float h, float level, float dry) {
  float metres = 2.0 * exp2(level) * ${TILE} / bInner;
  vec2 lean = 0.001 * rise / metres * (1.0 - 0.75 * smoothstep(0.2, 0.9, dry));
  float wrinkled = smoothstep(0.15, 0.45, dry) * (1.0 - smoothstep(0.6, 0.9, dry)) * min(1.0, h);
  if (wrinkled > 0.0) lean += 0.06 * wrinkled * (vec2(lookNoise(700.0 * p), lookNoise(700.0 * p + 13.0)) - 0.5);
  return lean;
}
`;

/**
 * Besides the colour it leaves bCov, bWet, bRough, bSlope and bAxis for the later steps; returning
 * early keeps bCov at 0, which they take as clean. A pixel as wide as two texels gives level 0.5 *
 * log2(4) = 1, the highest allowed. Smooth reads fade out between levels 0.3 and 0.6; within 1.5
 * texels of an edge they cross into the neighbour. Soot goes on before blood, so blood lies over
 * it. Thick blood dries more slowly: 1 mm is down to 37 % wetness after 180 s at speed 1, while
 * from 3 mm on it takes 480 s.
 */
const PAINTED = /* glsl */ `
// The surface's colour with the paint on it. Whatever looks at neighbouring pixels stands outside of all conditions.
vec3 painted(vec3 base, vec2 p, vec4 page, vec3 tiles) {
  vec2 t = (p - page.zw) / ${TILE};
  vec2 dx = dFdx(t);
  vec2 dy = dFdy(t);
  float pixel = 1000.0 * length(fwidth(p)); // mm
  vec4 paint = vec4(0.0);
  float level = 0.0; // of the main atlas's smaller copies; one further a read would reach the next slot
  bool beside = false; // an edge, and close up
  vec2 rise = vec2(0.0);
  bool found = findTile(t, page, tiles.xy);
  if (found) {
    if (!bCoarse) level = clamp(0.5 * log2(bInner * bInner * max(dot(dx, dx), dot(dy, dy))), 0.0, 1.0);
    paint = paintAt(bAt, level);
    float closeUp = 1.0 - smoothstep(0.3, 0.6, level);
    vec2 inside = min(bAt - bCorner, bCorner + bInner - bAt);
    beside = closeUp > 0.0 && min(inside.x, inside.y) < 1.5;
    if (beside) paint = mix(paint, smoothAcross(rise), closeUp);
    else if (closeUp > 0.0) paint = mix(paint, smoothPaint(), closeUp);
    paint.b *= bKept;
    if (paint.g > 0.004) paint.r = max(paint.r, 0.22 * speckles(p, paint.g, pixel));
  }
  float h = uShowBlood ? paint.r : 0.0; // mm
  float change = fwidth(h);
  if (!found) return base;

  base = sooted(base, p, min(1.2, paint.b));
  if (h <= 0.002) return base;
  float edge = 0.012 + 0.035 * lookNoise(420.0 * p); // ragged, not blurred
  float soft = 0.6 * change + 0.002;
  bCov = bKept * smoothstep(edge - soft, edge + soft, h); // thinner and thinner, an old stain would turn red again
  if (bCov <= 0.0) return base;

  bAxis = tiles.z;
  bWet = wetness(30.0 + 150.0 * min(h, 3.0));
  float dry = 1.0 - bWet;
  float brown = smoothstep(0.2, 0.9, dry);
  float shrunk = h * (1.0 - 0.35 * smoothstep(0.1, 1.0, dry));
  vec3 colour = uRain > 0.5 ? rainbow(base, p, shrunk, brown) : throughBlood(base, shrunk, brown);
  colour *= 1.0 - 0.3 * (1.0 - smoothstep(0.0, 0.3, h)) * smoothstep(0.3, 0.9, dry); // the rim that dries first
  if (h > 0.8 && dry > 0.8) {
    float open = crack(p, pixel) * smoothstep(0.8, 0.98, dry) * smoothstep(0.8, 1.6, h);
    colour = mix(colour, 0.45 * base + scattered(brown), 0.7 * open);
  }
  bRough = mix(0.035, mix(0.8, 0.55, smoothstep(0.3, 1.2, h)), smoothstep(0.08, 0.75, dry));
  // A film is as rough as what it wets. A drop mirrors the sun in one point: from where that is less than a pixel, it
  // shines faintly all over. As smooth as a pool, both would be white paint
  float film = 1.0 - smoothstep(0.05, 0.25, h);
  float drop = (1.0 - smoothstep(0.6, 1.6, h)) * smoothstep(0.3, 1.2, pixel);
  bRough = max(bRough, 0.75 * max(film, drop));
  if (bCov > 0.01) bSlope = slope(p, beside ? rise * exp2(level) : riseAt(level), h, level, dry);
  return mix(base, colour, bCov);
}
`;

/**
 * GLSL knows only what stands above, so the order is fixed: uniforms and results, noise, reading,
 * details, and `painted`, which uses them all. DETAILS needs READING, since `riseAt` calls
 * `paintAt` and uses the place that `findTile` found. A floor shader that is appended after this
 * can use the same noise.
 */
const PAINT_FS_PARS = `${TABLES}${LOOK_NOISE}${READING}${DETAILS}${PAINTED}`;

// ---- the chunks of the fragment stage

const ON_FACE = 'diffuseColor.rgb = painted(diffuseColor.rgb, vPlane, vPage, vTiles);\n';

/**
 * The view matrix alone holds the world's axes as the camera sees them, so this suits only faces
 * that lie along those axes; a mesh that turns needs the axes of BODY. NORMAL reads them through
 * the macro, which lets one chunk serve both. A directive must begin its own line, hence the line
 * break around it.
 */
export const STATIC_FS_PARS = `${FACE}#define BLOOD_AXES mat3(viewMatrix)\n${PAINT_FS_PARS}`;
/**
 * Has to run once, before the steps for roughness, normal and shine, since the call also computes
 * what they read. The colour passed in must already be the surface's finished one: thin blood is
 * tinted from it.
 */
export const BLOOD_FS_CORE = ON_FACE;

/** With GROUND_FX the world's floor is a street, under all paint. */
export const WORLD_FS_PARS = `${STATIC_FS_PARS}${GROUND_FS}`;
/**
 * The street comes first and replaces the floor's colour, so that paint is mixed with asphalt and
 * not with what lies beneath. `ground` also leaves its roughness in groundRough for ROUGH. A
 * material that defines GROUND_FX has to supply vWorldPoint, in metres, and vUp.
 */
export const WORLD_FS_COLOR = /* glsl */ `
#ifdef GROUND_FX
diffuseColor.rgb = ground(diffuseColor.rgb, vWorldPoint, vUp);
#endif
${ON_FACE}`;

/**
 * The pages are uniforms here, one for each of six faces, instead of attributes. Their order must
 * match the index that COLOR computes, twice the axis plus 1 for the negative side; filled in
 * another order, a mark would turn up on another side of the body. AXIS is needed in this stage
 * because the face is chosen here.
 */
export const BODY_FS_PARS = /* glsl */ `
uniform vec4 uBPage[6]; // of its faces: +y -y +z -z +x -x
uniform vec2 uBN[6];
${BODY}${AXIS}#define BLOOD_AXES vBodyAxes
${PAINT_FS_PARS}`;
/**
 * For a rest normal of (-0.9, 0.3, 0.1) the axis is 2, `along` is -0.9 and the face 2 * 2 + 1 = 5,
 * which is -x. Its plane is then z and y, in this order. NORMAL picks its two axes in the same
 * order from bAxis, and whoever paints must lay out the plane alike, or marks would be mirrored or
 * lean the wrong way. The braces keep these names apart from the renderer's own in `main`.
 */
export const BODY_FS_COLOR = /* glsl */ `
{
  float axis = axisOf(vRestN);
  float along = axis < 0.5 ? vRestN.y : axis < 1.5 ? vRestN.z : vRestN.x;
  int face = 2 * int(axis) + (along > 0.0 ? 0 : 1);
  vec2 plane = axis < 0.5 ? vRest.xz : axis < 1.5 ? vRest.xy : vRest.zy;
  diffuseColor.rgb = painted(diffuseColor.rgb, plane, uBPage[face], vec3(uBN[face], axis));
}
`;

/**
 * The street's roughness goes in first, so that blood is mixed over it. A negative groundRough
 * means that `ground` returned the floor unchanged, and the material's own value stays. Half
 * covered by fresh blood of 0.035, a road of 0.93 gets 0.48. On a clean surface bCov is 0 and
 * nothing changes.
 */
export const WORLD_FS_ROUGH = /* glsl */ `
#ifdef GROUND_FX
if (groundRough >= 0.0) roughnessFactor = groundRough;
#endif
roughnessFactor = mix(roughnessFactor, bRough, bCov);
`;

/**
 * Where the blood rises along an axis, the normal leans back from it: a slope of 0.1 along x turns
 * a floor's normal to (-0.1, 1, 0), nearly 6 degrees. The same sign holds on opposite faces, since
 * the slope lies in the plane and height is counted outwards on both. Axes and normal are all in
 * view space. The limit of 0.01 is the one above which `painted` works out a slope, and weighting
 * by bCov lets the relief fade out with the stain's edge.
 */
export const WORLD_FS_NORMAL = /* glsl */ `
if (bCov > 0.01) {
  mat3 axes = BLOOD_AXES;
  vec3 u = bAxis > 1.5 ? axes[2] : axes[0];
  vec3 v = bAxis < 0.5 ? axes[2] : axes[1];
  normal = normalize(normal - (bSlope.x * u + bSlope.y * v) * bCov);
}
`;

/**
 * A still mirror would show a third of the sky at a flat angle, and tacky blood would shine like varnish: from many
 * sides it would be pink.
 */
export const WORLD_FS_SHINE = /* glsl */ `
{
  // A small drop leans every way within one pixel. That shows the mean of them all, or each would be a white glint
  vec3 across = dFdx(normal);
  vec3 down = dFdy(normal);
  float uneven = bCov * min(0.18, 0.5 * (dot(across, across) + dot(down, down)));
  material.roughness = sqrt(sqrt(pow4(material.roughness) + uneven));
  float shine = mix(1.0, 0.35, bCov * smoothstep(0.08, 0.4, 1.0 - bWet));
  material.specularColor *= shine;
  material.specularColorBlended *= shine;
  material.specularF90 *= shine * mix(1.0, 0.16, bCov);
}
`;

/**
 * Only wet blood reflects the surroundings, which give no other light: a clean surface never reads their picture. With
 * REFLECTS metal does, too, and would be black without them.
 */
export const WORLD_FS_ENV = /* glsl */ `
#if defined( STANDARD ) && defined( USE_ENVMAP )
{
  float mirror = bCov * smoothstep(0.25, 0.8, bWet);
  #ifdef REFLECTS
  mirror = max(mirror, metalnessFactor);
  #endif
  if (mirror > 0.0) radiance += mirror * getIBLRadiance(geometryViewDir, geometryNormal, material.roughness);
}
#undef USE_ENVMAP
#endif
`;
