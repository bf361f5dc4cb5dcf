// surface-regions.ts: what each vertex of an avatar shows: skin, cloth, hair or an eye. Its materials' names tell, and
// where they don't, the colour of its picture.

import type { BufferGeometry, Material, Mesh } from 'three';
import { REGION } from '../shape/regions';
import { materialsOf } from './parse';
import { texSampler, textureIn } from './textures';

/** The first that a name contains counts. */
const WORDS: readonly (readonly [region: number, words: RegExp])[] = [
  [REGION.HAIR, /hair|kami|髪/i],
  [REGION.EYES, /eye|iris|brow|lash|mouth|tooth|teeth|tongue|highlight/i],
  [
    REGION.SHIRT,
    /cloth|tops|bottom|shoe|skirt|shirt|pant|coat|jacket|dress|sock|boot|glove|acc|wear|uniform|hood/i,
  ],
  [REGION.SKIN, /skin|face|body|hada|肌|顔/i],
];

/** Outlines are materials of their own, drawn over the same vertices. */
export const isOutline = (material: Material): boolean => Reflect.get(material, 'isOutline') === true;

export function regionsOf(mesh: Mesh): Float32Array {
  const { geometry } = mesh;
  const materials = materialsOf(mesh);
  const painted = materials.map((material) => painter(material, geometry));
  const own = materialOfVertices(geometry, materials);
  return Float32Array.from(own, (material, v) => painted[material](v));
}

function materialOfVertices(
  { attributes, groups, index }: BufferGeometry,
  materials: Material[],
): Uint8Array {
  const own = new Uint8Array(attributes.position.count);
  if (!index) return own;
  for (const { start, count, materialIndex = 0 } of groups) {
    if (!materials[materialIndex] || isOutline(materials[materialIndex])) continue;
    const end = Math.min(index.count, start + count);
    for (let i = start; i < end; i++) own[index.getX(i)] = materialIndex;
  }
  return own;
}

function painter(material: Material, { attributes: { uv } }: BufferGeometry): (v: number) => number {
  const named = WORDS.find(([, words]) => words.test(material.name));
  if (named) return () => named[0];
  const picture = textureIn(material, 'map');
  const sampler = uv && picture ? texSampler(picture) : null;
  if (!sampler) return () => REGION.SHIRT;
  return (v) => (isSkin(...sampler(uv.getX(v), uv.getY(v))) ? REGION.SKIN : REGION.SHIRT);
}

/** Warm, and neither dark nor strong: from pale to brown. */
const isSkin = (r: number, g: number, b: number): boolean =>
  r > 0.42 && r >= g && g >= 0.92 * b && r - b > 0.06 && (r - b) / r < 0.55;
