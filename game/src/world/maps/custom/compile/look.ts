// look.ts: colours and glass, as the model's materials have them.

import { Color, type Material, type Mesh, type MeshStandardMaterial } from 'three';
import type { Look } from '../format';

/** Of the first mesh. `name` is the node under which its picture is found again. */
export function lookOf(meshes: readonly Mesh[], name: string): Look | null {
  const material = materialOf(meshes);
  if (!material) return null;
  const { transparent, opacity } = material;
  return {
    color: colourOf(material) ?? 0xcfe3ea,
    opacity: transparent || opacity < 1 ? opacity : 1,
    tex: material.map ? name : null,
  };
}

type Dressed = Material & Partial<Pick<MeshStandardMaterial, 'color' | 'map'>>;

export function materialOf([first]: readonly Mesh[]): Dressed | null {
  const [material = null] = first ? [first.material].flat() : [];
  return material;
}

/** As it is seen, 0xRRGGBB. */
export const colourOf = (material: Dressed | null): number | undefined =>
  material?.color instanceof Color ? material.color.getHex() : undefined;
