// picture.ts: the last pass of the body camera: a cheap wide lens with dirt on it before a small, noisy sensor.

import { type Texture, Vector2 } from 'three';
import { map, Pass } from '../pass';

/**
 * The held things are laid over the world as world * (1 - a) + held, which is right only for
 * premultiplied colour; otherwise their edges would come out too bright. At uAim 0 the world is
 * sharp and the gun 65% soft, at 1 the world is 85% soft and the gun sharp. uTurn is a share of
 * the picture, not pixels: the soft samples of the world spread from -0.5 to +0.5 of it. uTime
 * only stirs the grain. FRAGMENT may stand further down because it is read when this is called,
 * not when the module loads.
 */
export const picturePass = (dirt: Texture | null) =>
  new Pass(
    {
      uWorld: map(),
      uHeld: map(), // what the player holds, premultiplied
      uSoftWorld: map(),
      uSoftHeld: map(),
      uExposure: map(),
      uDirt: { value: dirt },
      uTexel: { value: new Vector2() }, // of the soft pictures
      uTurn: { value: new Vector2() }, // how far the picture is smeared
      uAspect: { value: 1 },
      uAim: { value: 0 }, // 0..1: the focus goes from the world to the gun
      uTime: { value: 0 }, // s
    },
    FRAGMENT,
  );

/**
 * The order in main matters: the scene is made linear, glare and streaks are added as light, then
 * comes exposure, and only sensor() goes back to display values. A measured brightness of 0.44
 * gives an exposure of 0.5; 0.01 would give 22 and is cut to 4.5. With an aspect of 1.6 fisheye
 * scales the middle by 1 / (1 + 0.13 * 3.56) = 0.68, so it looks about 1.46 times larger, while
 * the corners keep a factor of 1. Red and blue bend slightly differently, so colour fringes vanish
 * at the middle and in the corners. The final darkening leaves such corners 18%.
 */
const FRAGMENT = `
uniform sampler2D uWorld;
uniform sampler2D uHeld;
uniform sampler2D uSoftWorld;
uniform sampler2D uSoftHeld;
uniform sampler2D uExposure;
uniform sampler2D uDirt;
uniform vec2 uTexel;
uniform vec2 uTurn;
uniform float uAspect;
uniform float uAim;
uniform float uTime;

const float BEND = 0.13;

float lum(vec3 c) {
  return dot(c, vec3(0.299, 0.587, 0.114));
}

// The corners stay, the middle grows.
vec2 fisheye(float k) {
  vec2 c = (2.0 * vUv - 1.0) * vec2(uAspect, 1.0);
  c *= (1.0 + k * dot(c, c)) / (1.0 + k * (uAspect * uAspect + 1.0));
  c.x /= uAspect;
  return 0.5 + 0.5 * c;
}

float hash(vec2 p) {
  p = fract(p * vec2(0.1031, 0.1030));
  p += dot(p, p.yx + 33.33);
  return fract((p.x + p.y) * p.x);
}

float over(vec2 at, float level) {
  return max(lum(texture(uWorld, at).rgb) - level, 0.0);
}

vec3 scene(vec2 at) {
  vec3 softWorld = vec3(0.0);
  vec4 softHeld = vec4(0.0);
  for (int i = 0; i < 4; i++) {
    vec2 o = 0.75 * uTexel * vec2(i == 0 || i == 3 ? 1.0 : -1.0, i < 2 ? 1.0 : -1.0);
    softWorld += 0.25 * texture(uSoftWorld, at + o + uTurn * (float(i) / 3.0 - 0.5)).rgb;
    softHeld += 0.25 * texture(uSoftHeld, at + o);
  }
  vec3 world = mix(texture(uWorld, at - 0.5 * uTurn).rgb, softWorld, clamp(0.85 * uAim, 0.0, 1.0));
  vec4 held = mix(texture(uHeld, at), softHeld, clamp(0.65 * (1.0 - uAim), 0.0, 1.0));
  world.r = mix(world.r, texture(uWorld, fisheye(1.06 * BEND)).r, 0.3);
  world.b = mix(world.b, texture(uWorld, fisheye(0.94 * BEND)).b, 0.3);
  return world * (1.0 - held.a) + held.rgb;
}

// Bright places light up the dirt.
vec3 glare(vec2 at) {
  float sum = 0.0;
  for (int i = 0; i < 6; i++) {
    float a = 1.0472 * float(i) + 0.5;
    vec2 d = vec2(cos(a), sin(a) * uAspect);
    sum += over(at + 0.05 * d, 0.93) + 0.7 * over(at + 0.13 * d, 0.93);
  }
  return vec3(1.0, 0.95, 0.88) * sum * (0.04 + 0.25 * texture(uDirt, vUv).r);
}

vec3 streaks(vec2 at) {
  float sum = 0.0;
  for (int i = 1; i <= 5; i++) {
    vec2 o = vec2(0.012 * float(i * i), 0.0);
    sum += pow(over(at + o, 0.86), 1.5) + pow(over(at - o, 0.86), 1.5);
  }
  return vec3(0.75, 0.85, 1.0) * 0.15 * sum;
}

// Crushed blacks, clipped whites.
vec3 sensor(vec3 light) {
  vec3 v = pow(clamp((light - 0.018) / 0.86, 0.0, 1.0), vec3(1.0 / 2.2));
  return mix(v, v * v * (3.0 - 2.0 * v), 0.35);
}

// Grows in the dark. Small numbers keep the hash steady.
vec3 grain(float dark) {
  vec2 n = mod(gl_FragCoord.xy, 256.0);
  float t = 0.37 * fract(13.7 * uTime);
  vec3 tint = vec3(hash(1.3 * n + 31.0 * t), hash(0.7 * n + 57.0 * t), hash(1.9 * n + 13.0 * t)) - 0.5;
  return (hash(n + 97.0 * t) - 0.5) * (0.035 + 0.13 * dark * dark) + 0.05 * dark * dark * tint;
}

void main() {
  vec2 at = fisheye(BEND);
  float exposure = clamp(0.22 / max(texture(uExposure, vec2(0.5)).r, 0.001), 0.45, 4.5);
  vec3 light = pow(scene(at), vec3(2.2)) + glare(at) + streaks(at);
  vec3 v = sensor(light * exposure);
  float bright = lum(v);
  v = mix(vec3(bright), v, 0.78) * vec3(0.97, 1.0, 1.02); // little colour, a cool cast
  v += grain(1.0 - bright);
  vec2 q = (2.0 * vUv - 1.0) * vec2(0.62 * uAspect, 1.0);
  v *= 1.0 - 0.82 * smoothstep(0.62, 1.35, length(q));
  colour = vec4(clamp(v, 0.0, 1.0), 1.0);
}`;
