// flame-material.ts: how flames are drawn. Each particle is a soft tongue, drawn out along its way. One field of noise,
// which rises through all of them, tears them up: so many tongues together are one fire and not a heap of balls.

import {
  AddEquation,
  CustomBlending,
  OneFactor,
  OneMinusSrcAlphaFactor,
  ShaderMaterial,
  UniformsLib,
  UniformsUtils,
} from 'three';
import { turbulence } from './sprite-pictures';

export function createFlameMaterial(): ShaderMaterial {
  return new ShaderMaterial({
    uniforms: {
      ...UniformsUtils.clone(UniformsLib.fog),
      map: { value: turbulence() },
      time: { value: 0 }, // s of the world
    },
    vertexShader: VERTEX,
    fragmentShader: FRAGMENT,
    transparent: true,
    depthWrite: false,
    fog: true,
    // Light is added, but a hot flame also hides what is behind it: by day it would be white otherwise.
    blending: CustomBlending,
    blendEquation: AddEquation,
    blendSrc: OneFactor,
    blendDst: OneMinusSrcAlphaFactor,
  });
}

const VERTEX = /* glsl */ `
attribute vec4 aP; // place and size, m
attribute vec4 aC;
attribute float aR;
attribute vec4 aV; // m/s, and age 0..1
varying vec2 vTongue; // -1..1 across and along
varying vec3 vPlace; // m, in the world
varying vec4 vColor;
varying float vAge;
#include <fog_pars_vertex>

void main() {
  vec4 centre = viewMatrix * vec4(aP.xyz, 1.0);
  // What is hardly thrown stands upright
  vec3 rise = vec3(0.0, 1.5 / (1.0 + 0.2 * dot(aV.xyz, aV.xyz)), 0.0);
  vec3 way = (viewMatrix * vec4(aV.xyz + rise, 0.0)).xyz;
  float speed = length(way.xy) + 1e-4;
  // It turns to the eye about its own way only: leaning back with the eye's plane, it would be cut off along the wall on
  // which it burns. What comes straight at the eye is still seen from one side
  vec3 up = normalize(vec3(way.xy, clamp(way.z, -1.5 * speed, 1.5 * speed)));
  vec3 side = normalize(cross(centre.xyz, up));
  float c = cos(aR);
  float s = sin(aR);
  up = c * up + s * side;
  side = normalize(cross(centre.xyz, up));
  vec2 corner = 2.0 * position.xy;
  float r = 0.6 * aP.w;
  vec3 offset = side * corner.x * r + up * (corner.y + 0.4) * (r + 0.045 * min(speed, 12.0));
  centre.xyz += offset;
  centre.z += min(0.5 * r, 0.06); // licks round what it burns on
  gl_Position = projectionMatrix * centre;
  mat3 turn = mat3(viewMatrix);
  vPlace = aP.xyz + offset * turn;
  vTongue = corner;
  vColor = aC;
  float clear = smoothstep(0.25, 1.0, -centre.z); // one right before the eye would be all that it sees
  vColor.a *= clear * clear;
  vAge = aV.w;
  vec4 mvPosition = centre;
  #include <fog_vertex>
}`;

// Without tone mapping: a flame may burn out to white.
const FRAGMENT = /* glsl */ `
uniform sampler2D map;
uniform float time;
varying vec2 vTongue;
varying vec3 vPlace;
varying vec4 vColor;
varying float vAge;
#include <fog_pars_fragment>

void main() {
  float width = mix(1.0, 0.45, smoothstep(-0.3, 1.0, vTongue.y));
  float body = 1.0 - length(vec2(vTongue.x / width, vTongue.y));
  if (body <= 0.0) discard;
  // Two slices of a field of upright billows: no view sees both edge on
  float wide = texture2D(map, vec2(vPlace.x + 0.37 * vPlace.z, 0.5 * vPlace.y - 0.8 * time) * 0.6).a;
  float fine = texture2D(map, vec2(vPlace.z - 0.41 * vPlace.x, 0.5 * vPlace.y - 1.2 * time) * 1.5).a;
  float torn = clamp(1.7 * (0.55 * wide + 0.45 * fine) - 0.35, 0.0, 1.0);
  float dense = smoothstep(0.0, 0.6, 1.5 * body - torn * (0.6 + 0.9 * vAge));
  float alpha = sqrt(vColor.a) * dense;
  // Thin flame is red, and so is one that only just shows: alone beside the fire it would be a pale patch
  float hot = dense * (1.0 - 0.75 * torn) * smoothstep(0.0, 0.16, vAge);
  vec3 glow = vColor.rgb * vec3(1.0, mix(0.2, 0.8, hot), mix(0.1, 1.6, hot * hot));
  gl_FragColor = vec4(glow, 1.0);
  #include <colorspace_fragment>
  // It hides as much as it adds of green, so that fire before fire keeps its colour and no tongue has an outline.
  vec4 flame = vec4(gl_FragColor.rgb, min(1.0, 1.05 * gl_FragColor.g)) * alpha;
  gl_FragColor = flame;
  #include <fog_fragment>
  #ifdef USE_FOG
    // Fog only in place of what it hides: a hundred tongues together would outshine the fog
    gl_FragColor.rgb = mix(flame.rgb, flame.a * fogColor, fogFactor);
  #endif
}`;
