// hooks.ts: lets the materials of the world and of moving things show the paint that lies on them.

import {
  BufferAttribute,
  type BufferGeometry,
  Color,
  type IUniform,
  Material,
  type Mesh,
  MeshStandardMaterial,
  PMREMGenerator,
  Vector3,
  Vector4,
  type WebGLRenderer,
} from 'three';
import { after, before, type Shader } from '../../core/shader-steps';
import type { World } from '../../world/world';
import type { BloodSurface } from './blood-surface';
import type { BloodBody } from './bodies';
import { planeUV, type SurfaceFace } from './faces';
import {
  BLOOD_FS_CORE,
  BODY_FS_COLOR,
  BODY_FS_PARS,
  BODY_VS,
  BODY_VS_PARS,
  STATIC_FS_PARS,
  STATIC_VS,
  STATIC_VS_PARS,
  WORLD_FS_COLOR,
  WORLD_FS_ENV,
  WORLD_FS_NORMAL,
  WORLD_FS_PARS,
  WORLD_FS_ROUGH,
  WORLD_FS_SHINE,
  WORLD_VS,
  WORLD_VS_PARS,
} from './shaders/look';
import { skyEnv } from './sky-env';

/** What a material needs to show paint. */
interface Hook {
  uniforms: Record<string, IUniform>;
  vsPars: string;
  vs: string;
  fsPars: string;
  color: string;
  key(own: string): string; // of its program; `own` is what the material had, if it did something of its own
}

/** What each material did of its own. Pieces of a broken door may share one that is hooked already. */
const originals = new WeakMap<Material, { own: string; patch: Material['onBeforeCompile'] }>();

/** After everything the material does already, in its own draw. */
function hook(surf: BloodSurface, material: Material, { key, ...h }: Hook): void {
  const original = originals.get(material) ?? originalOf(material);
  originals.set(material, original);
  material.onBeforeCompile = (shader, renderer) => {
    original.patch.call(material, shader, renderer);
    showPaint(shader, { ...surf.uniforms, ...h.uniforms }, h);
  };
  material.customProgramCacheKey = () => key(original.own);
  if (surf.envRT && material instanceof MeshStandardMaterial) {
    material.envMap = surf.envRT.texture;
    material.envMapIntensity = 1;
  }
  material.needsUpdate = true;
}

function originalOf(material: Material) {
  const patch = material.onBeforeCompile;
  return { patch, own: patch === Material.prototype.onBeforeCompile ? '' : material.customProgramCacheKey() };
}

function showPaint(shader: Shader, uniforms: Hook['uniforms'], h: Omit<Hook, 'key'>): void {
  Object.assign(shader.uniforms, uniforms);
  shader.vertexShader = after(after(shader.vertexShader, 'common', h.vsPars), 'begin_vertex', h.vs);
  let code = after(shader.fragmentShader, 'common', h.fsPars);
  code = after(code, 'color_fragment', h.color);
  const has = (step: string) => code.includes(`#include <${step}>`); // plainer materials lack some
  if (has('roughnessmap_fragment')) code = after(code, 'roughnessmap_fragment', WORLD_FS_ROUGH);
  if (has('normal_fragment_maps')) code = after(code, 'normal_fragment_maps', WORLD_FS_NORMAL);
  if (has('lights_physical_fragment')) code = after(code, 'lights_physical_fragment', WORLD_FS_SHINE);
  if (has('lights_fragment_maps')) code = before(code, 'lights_fragment_maps', WORLD_FS_ENV);
  shader.fragmentShader = code;
}

// ---- floor and boxes

export function hookWorld(surf: BloodSurface, renderer: WebGLRenderer): void {
  const { world } = surf;
  const { geometry, material } = world.mesh;
  const pages = new Pages(world.quadFace.length * 6);
  world.quadFace.forEach((face, quad) => {
    for (let v = 6 * quad; v < 6 * quad + 6; v++) pages.put(v, surf.faces[face]);
  });
  geometry.setAttribute('aPage', pages.page);
  geometry.setAttribute('aPageN', pages.tiles);

  const ground = streetOf(world);
  material.defines = { ...material.defines, ...ground.defines };
  hook(surf, material, {
    uniforms: ground.uniforms,
    vsPars: WORLD_VS_PARS,
    vs: WORLD_VS,
    fsPars: WORLD_FS_PARS,
    color: WORLD_FS_COLOR,
    key: () => `world-blood-v4${ground.key}`,
  });
  if (world.seaExt) takeSky(world, renderer);
  world.visual?.traverse((thing) => {
    if ('isMesh' in thing) hookStatic(surf, thing as Mesh);
  });
}

/** Where a face has its tiles, for every vertex; zeros where it has none. */
class Pages {
  readonly page: BufferAttribute;
  readonly tiles: BufferAttribute;

  constructor(vertices: number) {
    this.page = new BufferAttribute(new Float32Array(4 * vertices), 4);
    this.tiles = new BufferAttribute(new Float32Array(2 * vertices), 2);
  }

  put(v: number, f: SurfaceFace | undefined): void {
    if (!f || f.np) return;
    this.page.setXYZW(v, f.px, f.py, f.u0, f.v0);
    this.tiles.setXY(v, f.nu, f.nv);
  }
}

/** Where the page's map has asphalt and pavement, for their shaders: see GROUND_FS. */
export const street = { value: new Vector4() };

/** What the ground's look needs on a street. */
export function streetOf({ groundFx }: World): { key: string; defines: object; uniforms: Hook['uniforms'] } {
  if (!groundFx) return { key: '', defines: {}, uniforms: {} };
  const { road, walk0, walk1, walkY, lanes } = groundFx;
  street.value.set(road, walk0, walk1, walkY);
  if (!lanes) return { key: '-ground', defines: { GROUND_FX: '' }, uniforms: { uRoad: street } };
  return {
    key: '-hwy',
    defines: { GROUND_FX: '', GROUND_HWY: '' },
    uniforms: { uRoad: street, uLane: { value: new Vector4(...lanes, 0) } },
  };
}

const SEA = 0x123c44;

/** For the water: seen from the ground, walls and lamps would be bright streaks on a wide sea. */
function takeSky(world: World, renderer: WebGLRenderer): void {
  const { background } = world.scene;
  try {
    const generator = new PMREMGenerator(renderer);
    const sky = background instanceof Color ? background : new Color();
    world.skyEnv = skyEnv(generator, sky, new Color(world.waterTint ?? SEA));
    generator.dispose();
  } catch (error) {
    console.warn('env map', error);
  }
}

// ---- modelled scenery

const OFF = 0.2; // m between a model and its collision boxes

/** Paint lies on the invisible collision boxes; the model shows that of the boxes its triangles lie on. */
export function hookStatic(surf: BloodSurface, mesh: Mesh): void {
  const { geometry, material } = mesh;
  if (!geometry.hasAttribute('normal') || Array.isArray(material)) return;
  if (!matchFaces(surf, mesh)) {
    reflect(surf, material);
    return;
  }
  const own = material.clone(); // the same one may serve a thing that moves
  own.defines = { ...material.defines, BLOOD_STRICT: '' }; // a copy begins without them
  mesh.material = own;
  hook(surf, own, {
    uniforms: {},
    vsPars: STATIC_VS_PARS,
    vs: STATIC_VS,
    fsPars: STATIC_FS_PARS,
    color: BLOOD_FS_CORE,
    key: () => `static-blood-v1-${own.type}`,
  });
}

/** Metal that takes no paint. */
function reflect({ envRT }: BloodSurface, material: Material): void {
  if (!envRT || !(material instanceof MeshStandardMaterial)) return;
  if (material.defines && 'REFLECTS' in material.defines) material.envMap = envRT.texture;
}

const UNKNOWN = -2;

/** Writes every vertex's face into the geometry. False when no triangle lies on one that takes paint. */
function matchFaces(surf: BloodSurface, mesh: Mesh): boolean {
  const { geometry } = mesh;
  const { index } = geometry;
  const position = geometry.getAttribute('position');
  const pages = new Pages(position.count);
  const planes = new BufferAttribute(new Float32Array(2 * position.count), 2);
  const faces = new Int32Array(position.count).fill(UNKNOWN);
  let matched = false;
  for (let i = 0; i + 2 < (index?.count ?? position.count); i += 3) {
    const corners = [i, i + 1, i + 2].map((k) => (index ? index.getX(k) : k));
    const face = faceOfTriangle(surf, geometry, corners);
    if (face >= 0) matched = true;
    for (const v of corners) {
      if (faces[v] === face) continue;
      if (faces[v] !== UNKNOWN) {
        // Two triangles round a smooth edge share it, and lie on different faces
        mesh.geometry = geometry.toNonIndexed();
        return matchFaces(surf, mesh);
      }
      faces[v] = face;
      if (face < 0) continue;
      pages.put(v, surf.faces[face]);
      planeUV(surf.faces[face], position.getX(v), position.getY(v), position.getZ(v), at);
      planes.setXY(v, at[0], at[1]);
    }
  }
  if (!matched) return false;
  geometry.setAttribute('aPage', pages.page);
  geometry.setAttribute('aPageN', pages.tiles);
  geometry.setAttribute('aBPlane', planes);
  return true;
}

const [a, b, c, middle, normal] = Array.from({ length: 5 }, () => new Vector3());
const at = [0, 0];

/** The face on which a triangle lies; -1: none that takes paint. */
function faceOfTriangle(surf: BloodSurface, { attributes }: BufferGeometry, [p, q, r]: number[]): number {
  const { position } = attributes;
  a.fromBufferAttribute(position, p);
  b.fromBufferAttribute(position, q);
  c.fromBufferAttribute(position, r);
  middle.copy(a).add(b).add(c).divideScalar(3);
  normal.copy(b.sub(a)).cross(c.sub(a));
  if (normal.lengthSq() < 1e-12) return -1;
  if (normal.dot(c.fromBufferAttribute(attributes.normal, p)) < 0) normal.negate();
  normal.normalize();
  const face = surf.faceAt(middle.x, middle.y, middle.z, normal.x, normal.y, normal.z, OFF);
  return face >= 0 && !surf.faces[face].np ? face : -1;
}

// ---- moving bodies

export function patchBody(surf: BloodSurface, material: Material, body: BloodBody): void {
  hook(surf, material, {
    uniforms: { uBPage: { value: body.pages }, uBN: { value: body.ns } },
    vsPars: BODY_VS_PARS,
    vs: BODY_VS,
    fsPars: BODY_FS_PARS,
    color: BODY_FS_COLOR,
    // Two bodies that do different things of their own must not share a program
    key: (own) => `body-blood-v3${own}${material.userData.progKey ?? ''}`,
  });
}
