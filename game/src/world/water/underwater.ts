// underwater.ts: how surfaces look through water. Every material that can lie below the surface includes
// this one snippet and binds these very uniforms, so that the water writes them once for all.
//
// To take it into a material: Object.assign(shader.uniforms, WATER_U), put WATER_GLSL before the fragment
// shader's main, and replace the base colour by underwater(colour, worldPoint) after all other colour work
// and before lighting. Bind all of them: a sampler left unbound reads the shadow map, and nothing is drawn.

import * as THREE from 'three';

/** Columns (along z) and rows (along y) of a vehicle's hull table. */
export const HNZ = 64;
export const HNY = 32;

const SLOTS = 2; // flooding cabins shown with a water level of their own

const off = () => new THREE.Vector4(0, 0, 0, 1);

export const WATER_U = {
  uWaterY: { value: -0.12 }, // m, surface of all pools
  uWaterRect: { value: new THREE.Vector4(-8, -2, 7, 12) }, // x0 x1 z0 z1 of the main pool
  uWaterRect2: { value: new THREE.Vector4(900, 901, 900, 901) }, // of a second one; off the field: none
  uWaterT: { value: 0 }, // s of world time: waves, ripples, light patterns
  uCabM: { value: [new THREE.Matrix4(), new THREE.Matrix4()] }, // world to vehicle
  uCabA: { value: [off(), off()] }, // cabin water level, hull table y0, y1
  uCabZ: { value: [off(), off()] }, // hull table z0, z1, 1 while the slot is in use
  uCabT: { value: hullTexture() },
};

/** Both slots' hull tables, one below the other. */
function hullTexture(): THREE.DataTexture {
  const texture = new THREE.DataTexture(
    new Uint8Array(HNZ * HNY * SLOTS),
    HNZ,
    HNY * SLOTS,
    THREE.RedFormat,
    THREE.UnsignedByteType,
  );
  texture.magFilter = THREE.LinearFilter;
  texture.minFilter = THREE.LinearFilter;
  texture.needsUpdate = true;
  return texture;
}

/** hullIn: m from a point in vehicle coordinates to the cabin's wall, negative outside. */
export const HULL_FN = /* glsl */ `
float hullIn(sampler2D table, float rows, float row0, vec3 l, vec4 z, vec2 y) {
  if (l.y < y.x || l.y > y.y || l.z < z.x || l.z > z.y) return -1.0;
  float u = (0.5 + (l.z - z.x) / (z.y - z.x) * ${HNZ - 1}.0) / ${HNZ}.0;
  float v = (row0 + 0.5 + (l.y - y.x) / (y.y - y.x) * ${HNY - 1}.0) / rows;
  return texture2D(table, vec2(u, v)).r * 2.0 - abs(l.x);
}`;

export const WATER_GLSL = /* glsl */ `
uniform float uWaterY;
uniform vec4 uWaterRect;
uniform vec4 uWaterRect2;
uniform float uWaterT;
uniform mat4 uCabM[${SLOTS}];
uniform vec4 uCabA[${SLOTS}];
uniform vec4 uCabZ[${SLOTS}];
uniform sampler2D uCabT;
${HULL_FN}

// Depth below the water in the cabin around p, negative in its air; 1e9 outside flooding cabins.
float cabDepth(vec3 p) {
  for (int i = 0; i < ${SLOTS}; i++) {
    if (uCabZ[i].z < 0.5) continue;
    vec3 l = (uCabM[i] * vec4(p, 1.0)).xyz;
    if (hullIn(uCabT, ${HNY * SLOTS}.0, float(i * ${HNY}), l, uCabZ[i], uCabA[i].yz) > 0.0) return uCabA[i].x - p.y;
  }
  return 1e9;
}

bool inRect(vec2 p, vec4 r) {
  return p.x > r.x && p.x < r.y && p.y > r.z && p.y < r.w;
}

// Light that the waves gather on what lies below them.
float caustics(vec2 q, float t) {
  float a = abs(sin(q.x + sin(1.3 * q.y + 1.1 * t)) + sin(0.9 * q.y + sin(1.7 * q.x - 0.9 * t)));
  float b = abs(sin(1.9 * q.x - 0.7 * t + sin(2.1 * q.y)) + sin(1.6 * q.y + 0.8 * t));
  return pow(max(0.0, 1.0 - 0.55 * min(a, b)), 6.0);
}

vec3 underwater(vec3 c, vec3 p) {
  float d = uCabZ[0].z + uCabZ[1].z > 0.5 ? cabDepth(p) : 1e9;
  if (d > 1e8) {
    // The pool's walls lie exactly on its edge: without a margin rounding would speckle them
    vec4 margin = vec4(-0.005, 0.005, -0.005, 0.005);
    bool inPool = inRect(p.xz, uWaterRect + margin) || inRect(p.xz, uWaterRect2 + margin);
    if (p.y > uWaterY || !inPool) return c;
    d = uWaterY - p.y;
  }
  if (d < 0.0) return c;
  float reach = exp(-0.6 * d) - 0.015; // none comes down to the bottom of the sea
  float light = reach > 0.0 ? caustics(3.2 * p.xz, uWaterT) * reach : 0.0;
  vec3 kept = exp(-vec3(0.45, 0.09, 0.07) * (1.5 * d + 0.4)); // red fades first
  return c * kept * vec3(0.75, 0.95, 1.0)
    + vec3(0.02, 0.07, 0.08) * (1.0 - exp(-0.8 * d))
    + light * vec3(0.35, 0.45, 0.42);
}`;
