// laser-drawing.ts: the beam of a laser sight and the dot where it ends.

import {
  AdditiveBlending,
  BufferGeometry,
  Color,
  DoubleSide,
  Float32BufferAttribute,
  Mesh,
  PlaneGeometry,
  ShaderMaterial,
} from 'three';

export type LaserMesh = Mesh<BufferGeometry, ShaderMaterial>;

const HALF = 0.0014; // m of the beam's width

const HUE = `
vec3 hue(float h) {
  return clamp(abs(mod(6.0 * h + vec3(0.0, 4.0, 2.0), 6.0) - 3.0) - 1.0, 0.0, 1.0);
}`;

/** Light that is added to the picture. */
function laserMaterial(vertexShader: string, fragmentShader: string): ShaderMaterial {
  return new ShaderMaterial({
    uniforms: {
      uK: { value: 1 }, // strength
      uCol: { value: new Color() },
      uRain: { value: 0 }, // 1: all colours
      uLen: { value: 1 }, // m
      uT: { value: 0 }, // s
    },
    blending: AdditiveBlending,
    transparent: true,
    depthWrite: false,
    side: DoubleSide,
    toneMapped: false,
    vertexShader,
    fragmentShader: `
uniform float uK, uRain, uLen, uT;
uniform vec3 uCol;
varying vec2 vAt;
${HUE}
${fragmentShader}`,
  });
}

const VERTEX = `
varying vec2 vAt;
void main() {
  vAt = uv;
  gl_Position = projectionMatrix * modelViewMatrix * vec4(position, 1.0);
}`;

/** A white core in a coloured halo, 1 m wide. */
export function dotMesh(): LaserMesh {
  const fragment = `
void main() {
  vec2 p = 2.0 * vAt - 1.0;
  float r = length(p);
  float core = exp(-25.0 * r * r);
  float halo = 0.75 * exp(-4.0 * r * r) * (1.0 - min(1.0, r));
  vec3 c = mix(uCol, hue(1.6 * r + 0.159 * atan(p.y, p.x) - 0.6 * uT), uRain);
  gl_FragColor = vec4(c * (halo + core) + 0.55 * core, 1.0);
}`;
  return unculled(new Mesh(new PlaneGeometry(), laserMaterial(VERTEX, fragment)), 5);
}

/** Two crossed strips along +Z, 1 m long, so that it has a width from every side. */
export function beamStrips(): LaserMesh {
  const fragment = `
void main() {
  float core = 1.0 - abs(vAt.x);
  float k = uK * smoothstep(0.0, 0.015, vAt.y) * (1.0 - 0.35 * vAt.y);
  vec3 c = mix(uCol, hue(0.45 * vAt.x + 0.9 * vAt.y * uLen - 0.8 * uT), uRain);
  gl_FragColor = vec4((c * (0.3 + core * core) + 0.35 * core * core * core) * k, 1.0);
}`;
  const strips = new BufferGeometry();
  const [h, n] = [HALF, -HALF];
  const position = [n, 0, 0, h, 0, 0, h, 0, 1, n, 0, 1, 0, n, 0, 0, h, 0, 0, h, 1, 0, n, 1];
  const uv = [-1, 0, 1, 0, 1, 1, -1, 1];
  strips.setAttribute('position', new Float32BufferAttribute(position, 3));
  strips.setAttribute('uv', new Float32BufferAttribute([...uv, ...uv], 2));
  strips.setIndex([0, 1, 2, 0, 2, 3, 4, 5, 6, 4, 6, 7]);
  return unculled(new Mesh(strips, laserMaterial(VERTEX, fragment)), 4);
}

function unculled(mesh: LaserMesh, order: number): LaserMesh {
  mesh.renderOrder = order;
  mesh.frustumCulled = false;
  mesh.visible = false;
  return mesh;
}
