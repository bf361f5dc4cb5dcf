// glass.ts: the windows of the street. There is nothing behind them but wall: rooms, and the houses across the road that
// they mirror, are worked out for every pixel, and shift as one walks by.

import { ShaderMaterial, UniformsLib, UniformsUtils } from 'three';
import { GROUND, STOREY } from './facade';
import { FACADE, WALK } from './site';

/** Unlit: its shader is ready in no time, and the first picture needs it. */
export function windowGlass(): ShaderMaterial {
  // With fog on, three.js writes the scene's fog into these uniforms, so they have to be there;
  // the clone keeps them this material's own. vertexColors declares the attribute `color` that the
  // vertex shader reads as the tint, so geometry for this material must bring colours.
  return new ShaderMaterial({
    uniforms: UniformsUtils.clone(UniformsLib.fog),
    vertexShader: VERTEX,
    fragmentShader: FRAGMENT,
    vertexColors: true,
    fog: true,
  });
}

/**
 * Position and normal go on as they are, without the model matrix, and the fragment shader takes
 * them for world values: it finds floors by y and the side of the road by the sign of x. A mesh
 * that was moved or turned would show its rooms in the wrong place. The fog comes last because it
 * needs the view position from project_vertex.
 */
const VERTEX = /* glsl */ `
#include <common>
#include <fog_pars_vertex>
varying vec3 vAt; // m, in the world
varying vec3 vOut; // normal
varying vec3 vTint;
void main() {
  #include <begin_vertex>
  #include <project_vertex>
  vAt = transformed; // it never moves
  vOut = normal;
  vTint = color;
  #include <fog_vertex>
}`;

/**
 * Writes 3 as 3.00, since GLSL wants a decimal point in a float. Anything finer than a centimetre
 * is rounded off. It has to stand above FRAGMENT, which calls it as the module loads.
 */
const glsl = (value: number): string => value.toFixed(2);

/**
 * The ray from the eye goes on past the pane: room() takes whichever it meets first, back wall or
 * floor or ceiling, while mirrored() follows the reflected ray to the fronts opposite. The two are
 * mixed by angle: seen straight on the mirror has 0.08, at 60 degrees 0.08 + 0.92 * 0.5^5, about
 * 0.11, and edge on 1. Small lower limits on the ray's parts keep divisions from zero. Patterns go
 * through stripe(), which fades to their mean as a pixel covers more of them; without that,
 * distant shelves and windows would flicker.
 */
const FRAGMENT = /* glsl */ `
#include <common>
#include <fog_pars_fragment>
varying vec3 vAt;
varying vec3 vOut;
varying vec3 vTint;

const vec3 SKY = vec3(0.5, 0.56, 0.62);

float chance(vec2 cell) {
  vec3 p = fract(vec3(cell.xyx) * 0.1031);
  p += dot(p, p.yzx + 33.33);
  return fract((p.x + p.y) * p.z);
}

/** 1 between a and b of each period, soft where a pixel covers more than its edge; from afar the mean. */
float stripe(float at, float a, float b, float soft) {
  float t = fract(at);
  float sharp = smoothstep(a - soft, a + soft, t) * (1.0 - smoothstep(b - soft, b + soft, t));
  return mix(sharp, b - a, smoothstep(0.15, 0.5, soft));
}

/** A shop with shelves along its back wall and lamps in rows; over it dim rooms. */
vec3 room(vec3 way, float side) {
  bool shop = vAt.y < ${glsl(GROUND)};
  float floorY = shop ? ${glsl(WALK)} : ${glsl(GROUND)} + ${glsl(STOREY)} * floor((vAt.y - ${glsl(GROUND)}) / ${glsl(STOREY)});
  float ceiling = floorY + (shop ? 3.1 : 2.7);
  float deep = shop ? 4.5 : 3.5;
  float toBack = deep / max(way.x * side, 0.02);
  float toLevel = way.y > 0.0 ? (ceiling - vAt.y) / max(way.y, 0.001) : (floorY - vAt.y) / min(way.y, -0.001);
  bool back = toBack < toLevel;
  vec3 at = vAt + way * min(toBack, toLevel);
  float from = abs(at.x - vAt.x); // the window
  float pixel = length(fwidth(vAt)) * (1.0 + from) * 1.5;
  float day = 0.16 * exp(-0.55 * from); // that falls in
  if (!shop) return vec3(0.3, 0.29, 0.27) * (0.06 + day) * (back ? 1.0 : way.y > 0.0 ? 1.3 : 0.5);
  if (!back && way.y > 0.0) {
    float lamps = stripe(from / 1.5, 0.42, 0.56, pixel / 1.5) * stripe(at.z / 2.2, 0.2, 0.8, pixel / 2.2);
    return vec3(0.09, 0.086, 0.08) + vec3(0.8, 0.76, 0.68) * lamps;
  }
  if (!back) return vec3(0.075, 0.062, 0.05) * (0.4 + 3.0 * day);
  // Boxes of different widths and heights, in the few colours of one shelf
  float row = floor(at.y / 0.42);
  float along = at.z / 0.3 + 0.7 * sin(2.1 * at.z + 5.0 * row);
  vec2 cell = vec2(floor(along), row);
  float kind = chance(vec2(floor(at.z / 1.8), row));
  vec3 goods = vec3(0.5, 0.45, 0.38) + 0.17 * cos(6.283 * (kind + vec3(0.0, 0.35, 0.6)) + 0.8 * chance(cell));
  float seen = 1.0 - smoothstep(0.06, 0.25, pixel);
  goods = mix(vec3(0.5, 0.47, 0.42), goods * (0.55 + 0.7 * chance(cell + 3.7)), seen);
  float box = stripe(along, 0.08, 0.94, pixel / 0.3) * stripe(at.y / 0.42, 0.1, 0.45 + 0.4 * chance(cell + 1.3) * seen, pixel / 0.42);
  return at.y > 2.2 ? vec3(0.06, 0.057, 0.052) : goods * (0.015 + 0.1 * box);
}

/** What lies across the road: fronts with rows of windows, and the sky. */
vec3 mirrored(vec3 way, float side) {
  vec3 at = vAt + way * min(${glsl(2 * FACADE)} / max(abs(way.x), 0.01), 300.0);
  float pixel = length(fwidth(vAt)) * 4.0 + 0.05;
  float house = floor(at.z / 11.0);
  float top = 4.4 + 3.0 * floor(4.0 * chance(vec2(house, side)));
  vec3 wall = vec3(0.5, 0.49, 0.46) * (side > 0.0 ? 1.0 : 0.45) * (0.8 + 0.3 * chance(vec2(house, side + 5.0)));
  float upper = step(${glsl(GROUND)}, at.y);
  float panes = stripe(at.z / 2.3, 0.28, 0.72, pixel / 2.3) * stripe((at.y - 3.6) / 3.0, 0.27, 0.76, pixel / 3.0);
  wall *= 1.0 - 0.8 * mix(0.9 * step(0.6, at.y) * step(at.y, 2.6), panes, upper);
  wall = mix(vec3(0.07), wall, smoothstep(-pixel, pixel, at.y));
  float sky = max(smoothstep(top - pixel, top + pixel, at.y), smoothstep(34.0, 56.0, abs(at.z)));
  return mix(wall, SKY, sky);
}

void main() {
  vec3 way = normalize(vAt - cameraPosition);
  vec3 facing = normalize(vOut);
  float side = sign(vAt.x);
  float mirror = 0.08 + 0.92 * pow(1.0 - clamp(-dot(way, facing), 0.0, 1.0), 5.0);
  vec3 colour = 0.15 * vTint + mix(room(way, side), mirrored(reflect(way, facing), side), mirror);
  gl_FragColor = vec4(colour, 1.0);
  #include <tonemapping_fragment>
  #include <colorspace_fragment>
  #include <fog_fragment>
}`;
