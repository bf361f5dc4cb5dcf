// reticle.ts: the mark in an optic. It is drawn by direction, not by place: a point of the glass lights where the line of
// sight through it runs as the barrel does. So the mark lies on what the gun points at, from wherever one looks.

import { DoubleSide, ShaderMaterial, Vector2, Vector3, Vector4 } from 'three';

export const RED_DOT = 0;
export const HOLOGRAPHIC = 1;
export const FOUR_POWER = 2;

/** Who poses the gun writes `uFwd`; the picture in the lens and all that belongs to it come from scope-pip.ts. */
export function reticleMaterial(mode: number): ShaderMaterial {
  return new ShaderMaterial({
    uniforms: {
      uMode: { value: mode },
      uFwd: { value: new Vector3(0, 0, -1) }, // where the gun points, as the camera sees it
      uRad: { value: 0 }, // radius of the lens, in its own units
      uRef: { value: 0 }, // rad under which it is meant to be seen; 0: the mark keeps its size
      uR: { value: 0.19 }, // rad, radius of the eyepiece
      uPip: { value: 0 }, // the magnified picture is there
      uTex: { value: null },
      uOff: { value: new Vector2() },
      uRes: { value: new Vector2(1, 1) }, // px
      uWin: { value: new Vector4(1, 1, 0, 0) },
    },
    transparent: true,
    depthWrite: false,
    side: DoubleSide,
    toneMapped: false,
    vertexShader: VERTEX,
    fragmentShader: FRAGMENT,
  });
}

const VERTEX = `
uniform float uRad;
varying vec3 vView;
varying float vWide;
void main() {
  vec4 view = modelViewMatrix * vec4(position, 1.0);
  vView = view.xyz;
  vWide = uRad * length(modelViewMatrix[0].xyz) / max(0.0001, length(modelViewMatrix[3].xyz));
  gl_Position = projectionMatrix * view;
}`;

const FRAGMENT = `
uniform float uMode, uRef, uR, uPip;
uniform vec3 uFwd;
uniform sampler2D uTex;
uniform vec2 uOff, uRes;
uniform vec4 uWin;
varying vec3 vView;
varying float vWide;

const vec3 GLASS = 0.3 * vec3(0.06, 0.1, 0.08);

/** 1 from the middle out to the radius, then softly to 0. */
float within(float radius, float soft, float d) {
  return 1.0 - smoothstep(radius, radius + soft, d);
}

float line(vec2 p, vec2 a, vec2 b, float halfWide, float px) {
  vec2 ab = b - a;
  float along = clamp(dot(p - a, ab) / dot(ab, ab), 0.0, 1.0);
  return within(halfWide, px, distance(p, a + along * ab));
}

/** Seen from farther away, the window is smaller, and so is the mark; it never gets thinner than a pixel. */
vec4 dotSight(float d, float px) {
  float sc = uRef > 0.0 ? clamp(vWide / uRef, 0.25, 1.6) : 1.0;
  float mark;
  if (uMode < 0.5) mark = within(max(0.0022 * sc, 0.8 * px), max(0.0012 * sc, px), d);
  else {
    float ring = within(max(0.0007 * sc, 0.5 * px), max(0.0007 * sc, px), abs(d - 0.019 * sc));
    mark = max(ring, within(max(0.0014 * sc, 0.6 * px), max(0.001 * sc, px), d));
  }
  float glow = 0.18 * within(0.0, 0.009 * sc, d);
  return vec4(GLASS + vec3(1.0, 0.07, 0.04) * (1.6 * mark + glow), 0.1 + 0.9 * mark + 0.4 * glow);
}

/** q: 1 at the rim of the eyepiece. The chevron's tip is the aim point. */
vec4 fourPower(vec2 q, float px) {
  const float W = 0.0045;
  vec2 m = vec2(abs(q.x), q.y);
  float black = line(m, vec2(0.22, 0.0), vec2(0.55, 0.0), W, px);
  black = max(black, line(m, vec2(0.22, -0.035), vec2(0.22, 0.035), W, px));
  black = max(black, line(m, vec2(0.55, -0.035), vec2(0.55, 0.035), W, px));
  black = max(black, line(m, vec2(0.33, -0.028), vec2(0.33, 0.028), W, px));
  black = max(black, line(m, vec2(0.44, -0.018), vec2(0.44, 0.018), W, px));
  black = max(black, line(m, vec2(0.0, -0.13), vec2(0.0, -0.19), W, px));
  black = max(black, line(m, vec2(0.0, -0.19), vec2(0.016, -0.19), W, px));
  float red = line(m, vec2(0.0), vec2(0.024, -0.026), W, px);
  red = max(red, line(m, vec2(0.0, -0.03), vec2(0.0, -0.13), 0.85 * W, px));
  red = max(red, line(m, vec2(0.0, -0.055), vec2(0.018, -0.055), 0.85 * W, px));
  red = max(red, line(m, vec2(0.0, -0.08), vec2(0.013, -0.08), 0.85 * W, px));
  red = max(red, line(m, vec2(0.0, -0.105), vec2(0.01, -0.105), 0.85 * W, px));
  const vec3 RED = vec3(1.0, 0.16, 0.06);
  if (uPip < 0.5) return vec4(GLASS * (1.0 - black) + 1.4 * red * RED, 0.1 + max(0.8 * black, 0.9 * red));
  vec2 p = 2.0 * gl_FragCoord.xy / uRes - 1.0;
  vec3 seen = sRGBTransferEOTF(texture2D(uTex, (0.5 + 0.5 * (p + uOff)) * uWin.xy + uWin.zw)).rgb;
  seen = linearToOutputTexel(vec4(seen, 1.0)).rgb; // the marks' own colours are meant as they are
  seen *= 0.96 * (1.0 - smoothstep(0.78, 0.98, length(q)));
  return vec4(mix(mix(seen, vec3(0.02), 0.9 * black), RED, red), 1.0);
}

void main() {
  vec3 f = normalize(uFwd);
  vec3 right = normalize(cross(f, vec3(0.0, 1.0, 0.0)));
  vec3 up = cross(right, f);
  vec3 v = normalize(vView);
  vec2 a = vec2(dot(v, right), dot(v, up)) / max(0.0001, dot(v, f));
  float px = length(dFdx(a));
  gl_FragColor = uMode > 1.5 ? fourPower(a / uR, max(0.0001, px / uR)) : dotSight(length(a), max(0.00001, px));
}`;
