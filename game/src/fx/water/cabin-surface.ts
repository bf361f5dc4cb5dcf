// cabin-surface.ts: the water inside a flooding vehicle, cut off where its body ends, and foaming while more pours in.

import {
  DataTexture,
  DoubleSide,
  type IUniform,
  LinearFilter,
  type Matrix4,
  Mesh,
  MeshStandardMaterial,
  PlaneGeometry,
  RedFormat,
  UnsignedByteType,
  Vector2,
  Vector4,
} from 'three';
import { NOISE2 } from '../../core/shader-noise';
import { HNY, HNZ, HULL_FN, WATER_U } from '../../world/water/underwater';
import type { HullTable } from '../../world/world';
import { WATER_COLOR } from './surface';

const BEYOND = 1.2; // m: covers the cabin however the vehicle leans

export interface Flooded {
  readonly hull: HullTable;
  readonly inv: Matrix4;
  readonly spec: { readonly cab: { readonly hw: number } }; // m, half the cabin's width
}

/** The vehicle shows and places it, and writes `uniforms.uChurn`: 0..1, how hard water pours in. */
export class CabinWater extends Mesh<PlaneGeometry, MeshStandardMaterial> {
  readonly uniforms: Record<string, IUniform> & { uChurn: IUniform<number> };
  private drawnAt = 0; // s

  constructor({ hull, inv, spec }: Flooded) {
    const geometry = new PlaneGeometry(2 * spec.cab.hw + BEYOND, hull.z1 - hull.z0 + BEYOND);
    const material = new MeshStandardMaterial({
      color: WATER_COLOR,
      roughness: 0.08,
      transparent: true,
      opacity: 0.6,
      depthWrite: false,
      side: DoubleSide,
    });
    super(geometry.rotateX(-Math.PI / 2), material);
    this.uniforms = {
      uHT: { value: tableTexture(hull) },
      uHInv: { value: inv }, // the vehicle's own: it follows without a copy
      uHZ: { value: new Vector4(hull.z0, hull.z1, 0, 0) },
      uHY: { value: new Vector2(hull.y0, hull.y1) },
      uChurn: { value: 0 },
      uChurned: { value: 0 }, // s, times how hard it poured in: waves that took a share of the clock would leap
      uT: WATER_U.uWaterT,
    };
    patch(material, this.uniforms);
    this.visible = false;
    this.renderOrder = 5;
    this.frustumCulled = false;
  }

  override onBeforeRender = (): void => {
    const { uChurn, uChurned, uT } = this.uniforms;
    uChurned.value += uChurn.value * (uT.value - this.drawnAt);
    this.drawnAt = uT.value;
  };
}

export const cabinWaterMesh = (car: Flooded): CabinWater => new CabinWater(car);

function tableTexture({ data }: HullTable): DataTexture {
  const texture = new DataTexture(data, HNZ, HNY, RedFormat, UnsignedByteType);
  texture.magFilter = texture.minFilter = LinearFilter;
  texture.needsUpdate = true;
  return texture;
}

function patch(material: MeshStandardMaterial, uniforms: Record<string, IUniform>): void {
  material.customProgramCacheKey = () => 'cabin-water-v4';
  material.onBeforeCompile = (shader) => {
    Object.assign(shader.uniforms, uniforms);
    shader.vertexShader = shader.vertexShader
      .replace('void main() {', 'varying vec3 vAt;\nvoid main() {')
      .replace(
        '#include <begin_vertex>',
        '#include <begin_vertex>\nvAt = (modelMatrix * vec4(position, 1.0)).xyz;',
      );
    shader.fragmentShader = shader.fragmentShader
      .replace('void main() {', `${PARS}\nvoid main() {\n${CLIP}`)
      .replace('#include <color_fragment>', `#include <color_fragment>\n${FOAM}`)
      .replace('#include <normal_fragment_maps>', NORMAL);
  };
}

const PARS = /* glsl */ `
uniform sampler2D uHT;
uniform mat4 uHInv;
uniform vec4 uHZ;
uniform vec2 uHY;
uniform float uChurn;
uniform float uChurned;
uniform float uT;
varying vec3 vAt;
${HULL_FN}
${NOISE2}`;

const CLIP = `if (hullIn(uHT, ${HNY}.0, 0.0, (uHInv * vec4(vAt, 1.0)).xyz, uHZ, uHY) <= 0.0) discard;`;

// Froth in patches that tear and close again, down to single bubbles; the harder water pours in, the less of it is open.
const FOAM = /* glsl */ `
vec2 q = 7.0 * vAt.xz;
q += 1.2 * vec2(noise2(0.6 * q + 0.8 * uT), noise2(0.6 * q - 0.7 * uT + 9.0));
float froth = 0.5 * noise2(q + 0.5 * uT) + 0.3 * noise2(2.7 * q - 0.9 * uT) + 0.2 * noise2(8.3 * q + 1.4 * uT);
float foam = smoothstep(0.78 - 0.32 * uChurn, 0.95 - 0.3 * uChurn, froth);
diffuseColor.rgb = mix(diffuseColor.rgb, vec3(0.8, 0.86, 0.85), 0.75 * foam);
diffuseColor.a = mix(diffuseColor.a, 0.9, 0.7 * foam);`;

const NORMAL = /* glsl */ `
vec2 w = vAt.xz;
vec2 lean = (0.012 + 0.16 * uChurn) * vec2(
  cos(6.1 * w.x + 2.3 * w.y + 2.4 * uT) + 0.6 * cos(-11.0 * w.x + 7.3 * w.y + 3.0 * uT + 6.0 * uChurned),
  cos(-3.1 * w.x + 6.7 * w.y + 2.9 * uT) + 0.6 * cos(8.3 * w.x - 12.1 * w.y + 3.4 * uT + 7.0 * uChurned));
normal = normalize((viewMatrix * vec4(-lean.x, 1.0, -lean.y, 0.0)).xyz);`;
