// surface.ts: the water of every pool, and of the open sea: clear straight down, a mirror at a flat angle.

import {
  Color,
  DoubleSide,
  type IUniform,
  Mesh,
  MeshStandardMaterial,
  PlaneGeometry,
  type Scene,
  type Texture,
} from 'three';
import { clamp } from '../../core/maths';
import type { Rect } from '../../world/course';
import { daylight } from '../../world/daylight';
import { HNY, HULL_FN, WATER_U } from '../../world/water/underwater';
import type { World } from '../../world/world';
import { WAVE_HEIGHT, WAVE_SLOPE, type Waves } from './waves';

export const WATER_COLOR = 0x1d5a63;
const SEA_BED = 0x4f4b40;

export function createSurfaces(world: World, waves: Waves, reflections: Texture | null): Mesh[] {
  const { scene, pools, waterLook, seaExt } = world;
  const material = new MeshStandardMaterial({
    color: waterLook?.color ?? WATER_COLOR,
    opacity: waterLook?.opacity ?? 0.6,
    roughness: 0.05,
    transparent: true,
    depthWrite: false,
    side: DoubleSide,
    forceSinglePass: true, // its two faces never lie behind each other
    envMap: world.skyEnv ?? reflections,
  });
  patch(material, { uRip: { value: waves.slots }, uRings: waves.running, uT: WATER_U.uWaterT });

  // Fine enough for the big waves to bend it
  const surfaces = pools.map((pool, i) =>
    i === 0
      ? plane(scene, material, pool, pool.water, 0.08, 96, 96)
      : plane(scene, material, pool, pool.water, 0.16, 160, 64),
  );
  if (seaExt) addSea(world, material, seaExt);
  return surfaces;
}

/** `cell`: m, with at most nx by nz of them. */
function plane(
  scene: Scene,
  material: MeshStandardMaterial,
  { x0, x1, z0, z1 }: Rect,
  y: number,
  cell: number,
  nx = 1,
  nz = 1,
): Mesh {
  const cells = (size: number, most: number) => clamp(Math.ceil(size / cell), 1, most);
  const geometry = new PlaneGeometry(x1 - x0, z1 - z0, cells(x1 - x0, nx), cells(z1 - z0, nz));
  const mesh = new Mesh(geometry.rotateX(-Math.PI / 2), material);
  mesh.position.set((x0 + x1) / 2, y, (z0 + z1) / 2);
  mesh.renderOrder = 5;
  scene.add(mesh);
  return mesh;
}

function addSea(world: World, material: MeshStandardMaterial, areas: NonNullable<World['seaExt']>): void {
  const { water, floor } = world.pool;
  const color = throughWater(new Color(world.seaBed ?? SEA_BED), water - floor);
  const bed = new MeshStandardMaterial({ color, roughness: 0.92 });
  for (const [x0, x1, z0, z1] of areas) {
    const area = { x0, x1, z0, z1 };
    plane(world.scene, material, area, water, Number.POSITIVE_INFINITY);
    const ground = plane(world.scene, bed, area, floor, Number.POSITIVE_INFINITY);
    ground.renderOrder = 0;
    ground.receiveShadow = true;
  }
}

/** The bed of the open sea isn't shaded as lying under water: it gets the colour that it would have there. */
function throughWater(c: Color, depth: number): Color {
  const k = 1.5 * depth + 0.4;
  const haze = 1 - Math.exp(-0.8 * depth);
  return c.setRGB(
    c.r * Math.exp(-0.45 * k) * 0.75 + 0.02 * haze,
    c.g * Math.exp(-0.09 * k) * 0.95 + 0.07 * haze,
    c.b * Math.exp(-0.07 * k) + 0.08 * haze,
  );
}

/** Leaves out what lies inside a flooding cabin, which has a surface of its own. `p`: the point in the world. */
export const CABIN_HOLES = /* glsl */ `
for (int i = 0; i < 2; i++) {
  if (uCabZ[i].z < 0.5) continue;
  vec3 l = (uCabM[i] * vec4(p, 1.0)).xyz;
  if (hullIn(uCabT, ${2 * HNY}.0, float(i * ${HNY}), l, uCabZ[i], uCabA[i].yz) > 0.0) discard;
}`;

export const CABIN_PARS = /* glsl */ `
uniform mat4 uCabM[2];
uniform vec4 uCabA[2];
uniform vec4 uCabZ[2];
uniform sampler2D uCabT;
${HULL_FN}`;

function patch(material: MeshStandardMaterial, uniforms: Record<string, IUniform>): void {
  const { uCabM, uCabA, uCabZ, uCabT } = WATER_U;
  material.customProgramCacheKey = () => 'water-surface-v7';
  material.onBeforeCompile = (shader) => {
    Object.assign(shader.uniforms, uniforms, { daylight, uCabM, uCabA, uCabZ, uCabT });
    shader.vertexShader = shader.vertexShader
      .replace('void main() {', `${WAVE_HEIGHT}\nvarying vec3 vAt;\nvoid main() {`)
      .replace(
        '#include <begin_vertex>',
        `#include <begin_vertex>
        transformed.y += waveHeight((modelMatrix * vec4(position, 1.0)).xz);
        vAt = (modelMatrix * vec4(transformed, 1.0)).xyz;`,
      );
    shader.fragmentShader = shader.fragmentShader
      .replace(
        'void main() {',
        `uniform float uT;\nuniform float daylight;\n${WAVE_SLOPE}\n${CABIN_PARS}\nvarying vec3 vAt;\nvoid main() {\nvec3 p = vAt;${CABIN_HOLES}`,
      )
      // The picture of the sky was taken by day
      .replace(
        '#include <lights_fragment_maps>',
        '#include <lights_fragment_maps>\nradiance *= daylight;\niblIrradiance *= daylight;',
      )
      .replace(
        '#include <normal_fragment_maps>',
        // Far off a pixel spans several ripples and would flicker
        `vec3 eye = cameraPosition - vAt;
        vec2 lean = waveSlope(vAt.xz) / (1.0 + 0.025 * length(eye));
        vec3 up = normalize(vec3(-lean.x, 1.0, -lean.y));
        normal = normalize((viewMatrix * vec4(up, 0.0)).xyz);
        eye = normalize(eye);
        if (gl_FrontFacing) {
          float steep = 1.0 - clamp(eye.y, 0.0, 1.0);
          diffuseColor.a = 0.42 + 0.5 * steep * steep * steep * steep;
        } else {
          // From below one looks out through a round window only; beyond it the surface mirrors the deep
          normal = -normal;
          float window = smoothstep(0.6, 0.72, -dot(up, eye));
          diffuseColor.rgb = mix(vec3(0.03, 0.16, 0.18), vec3(0.3, 0.5, 0.5), window);
          diffuseColor.a = mix(0.88, 0.2, window);
        }`,
      );
  };
}
