// model.ts: the pistol out of its model file: two meshes, one that stays and one that slides, which share
// a material. Every pistol in the game, also those of other people, is made from the same two geometries.

import {
  type BufferGeometry,
  Color,
  type ColorRepresentation,
  Group,
  Matrix4,
  Mesh,
  MeshStandardMaterial,
  type Object3D,
  Vector3,
} from 'three';
import { boxOf, type Chunk, flatten, makeGeometry, topCentre } from '../baked-geometry';

/** One pistol, in the units of its model: the barrel along +X, +Y up, 3.14 units long. */
export interface PistolParts {
  root: Group;
  lower: Mesh<BufferGeometry, MeshStandardMaterial>;
  slide: Mesh<BufferGeometry, MeshStandardMaterial>;
  slideHome: Vector3;
  muzzle: Vector3;
  sightRear: Vector3; // middle of the sight's top
  sightFront: Vector3;
}

export interface GunAssets {
  lower: BufferGeometry;
  slide: BufferGeometry;
  material: MeshStandardMaterial;
  muzzle: Vector3;
  sightRear: Vector3;
  sightFront: Vector3;
}

const FRAME = 0x3a3d42; // black polymer
const SLIDE = 0x565b63; // steel
const BARE = new Color(0x8b8f94); // where the slide's finish has worn off
const DARK = 0x202226;
const ACCENT = 0x60646b;

/** By the beginning of a part's name; the first that fits holds, and what has no entry is frame. */
const PART_COLOR: readonly [start: string, color: number][] = [
  ['varnet_top', SLIDE],
  ['sight', DARK],
  ['shot_point', DARK],
  ['dec', ACCENT],
  ['bj', DARK],
  ['varnet_btm', FRAME],
];
const SLIDE_RE = /^(varnet_top|sight|sight_far)$/;

let assets: GunAssets | null = null; // for the life of the page

/** A pistol of its own. Only the first call reads the file's scene. */
export function createGunModel(gltfScene: Object3D): PistolParts {
  const { lower, slide, material, muzzle, sightRear, sightFront } = buildGunAssets(gltfScene);
  const root = new Group();
  root.name = 'varnet';
  const parts: PistolParts = {
    root,
    lower: new Mesh(lower, material),
    slide: new Mesh(slide, material),
    slideHome: new Vector3(),
    muzzle: muzzle.clone(),
    sightRear: sightRear.clone(),
    sightFront: sightFront.clone(),
  };
  root.add(parts.lower, parts.slide);
  return parts;
}

/** Paints the frame of one pistol, or gives it back its factory colour with null. */
export function tintLower({ lower }: PistolParts, hex: ColorRepresentation | null): void {
  if (!lower.userData.own) {
    lower.geometry = lower.geometry.clone();
    lower.userData.own = true;
  }
  const { geometry } = lower;
  const color = geometry.getAttribute('color');
  // The name by which other people's pistols find the factory colours.
  geometry.userData.col0 ??= Float32Array.from(color.array);
  const factory: Float32Array = geometry.userData.col0;
  const frame = new Color(FRAME);
  const paint = hex === null ? null : new Color(hex);
  for (let i = 0; i < color.count; i++) {
    const [r = 0, g = 0, b = 0] = factory.subarray(i * 3, i * 3 + 3);
    if (paint && isColor(frame, r, g, b)) color.setXYZ(i, paint.r, paint.g, paint.b);
    else color.setXYZ(i, r, g, b);
  }
  color.needsUpdate = true;
}

function isColor(color: Color, r: number, g: number, b: number): boolean {
  return Math.max(Math.abs(color.r - r), Math.abs(color.g - g), Math.abs(color.b - b)) < 1e-4;
}

/** The name without the numbers that modelling tools and loaders hang on it: "bj.001" is "bj". */
export function baseName(name: string | undefined): string {
  let base = (name ?? '').toLowerCase();
  for (let i = 0; i < 3; i++) {
    const shorter = base.replace(/[._]?\d+$/, '');
    if (shorter === base || shorter === '') break;
    base = shorter;
  }
  return base.replace(/^varnuet/, 'varnet'); // the file's own spelling
}

function buildGunAssets(gltfScene: Object3D): GunAssets {
  assets ??= bake(gltfScene);
  return assets;
}

function bake(gltfScene: Object3D): GunAssets {
  const lower: Chunk[] = [];
  const slide: Chunk[] = [];
  const muzzle = new Vector3(1.4, 0.89, 0);
  const sightRear = new Vector3(-1.24, 1.12, 0);
  const sightFront = new Vector3(1.3, 1.12, 0);
  gltfScene.updateWorldMatrix(true, true);
  const toRoot = gltfScene.matrixWorld.clone().invert();
  gltfScene.traverse((part) => {
    if (!(part instanceof Mesh)) return;
    const name = baseName(part.name);
    const matrix = new Matrix4().multiplyMatrices(toRoot, part.matrixWorld);
    const chunk = flatten(part.geometry, matrix, colorOf(name), BARE);
    (SLIDE_RE.test(name) ? slide : lower).push(chunk);
    const box = boxOf(part.geometry, matrix);
    if (name === 'shot_point') box.getCenter(muzzle);
    else if (name === 'sight') topCentre(box, sightRear);
    else if (name === 'sight_far') topCentre(box, sightFront);
  });
  const material = new MeshStandardMaterial({
    vertexColors: true,
    flatShading: true,
    roughness: 0.5,
    metalness: 0.25,
  });
  return {
    lower: makeGeometry(lower),
    slide: makeGeometry(slide),
    material,
    muzzle,
    sightRear,
    sightFront,
  };
}

function colorOf(name: string): Color {
  return new Color(PART_COLOR.find(([start]) => name.startsWith(start))?.[1] ?? FRAME);
}
