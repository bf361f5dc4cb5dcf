// budget.ts: how heavy a pack's model is for the game. The report says so; nothing is taken away.

import { type Material, MeshBasicMaterial, MeshStandardMaterial, type Texture } from 'three';
import { TEX_MAX } from '../format';
import type { PackReport } from '../report';
import type { PackModel } from './load';

/**
 * With no textures px is 0, which passes textureCheck.
 */
export interface Weight {
  tris: number;
  px: number; // the longest side of any texture
}

/** As the file has it, before any material is swapped. */
export function weigh({ nodes }: PackModel): Weight {
  const meshes = nodes.flatMap((node) => node.meshes);
  // An indexed geometry shares its vertices, so the index tells how many corners are drawn: a box
  // with 36 entries has 12 triangles. Without an index every three positions make one.
  const corners = meshes.map(({ geometry: { index, attributes } }) => index ?? attributes.position);
  // A mesh has one material or a list of them; the first flatMap evens that out.
  const textures = meshes.flatMap(({ material }) => material).flatMap(texturesOf);
  // Rounded after the sum, because thirds can leave a fraction.
  return {
    tris: Math.round(corners.reduce((sum, { count }) => sum + count / 3, 0)),
    px: textures.reduce((most, { width, height }) => Math.max(most, width, height), 0),
  };
}

/**
 * Both limits are inclusive. With a cap of 1000, 1000 is fine, 2000 still warns and 2001 is an
 * error.
 */
export function triCheck(tris: number, cap: number, report: PackReport, where: string): void {
  if (tris > 2 * cap) {
    report.err(
      `${where} 有 ${tris} 個三角形，超過上限 ${cap} 的兩倍，不能載入`,
      `${where} has ${tris} triangles, over twice the ${cap} cap; rejected`,
    );
  } else if (tris > cap) {
    report.warn(
      `${where} 有 ${tris} 個三角形，超過建議上限 ${cap}`,
      `${where} has ${tris} triangles, over the ${cap} budget`,
    );
  } else report.ok(`${where}：${tris} 個三角形`, `${where}: ${tris} triangles`);
}

export function textureCheck(px: number, report: PackReport, where: string): void {
  if (px <= TEX_MAX) return;
  report.warn(
    `${where} 的貼圖邊長 ${px}，超過 ${TEX_MAX} 會被縮小`,
    `${where} texture is ${px}px; over ${TEX_MAX} is downscaled`,
  );
}

/**
 * MeshPhysicalMaterial extends the standard one and is covered by it. Empty places are null and
 * are filtered out.
 */
function texturesOf(material: Material): Texture[] {
  if (material instanceof MeshBasicMaterial) return material.map ? [material.map] : [];
  if (!(material instanceof MeshStandardMaterial)) return [];
  const { map, normalMap, roughnessMap, metalnessMap } = material;
  return [map, normalMap, roughnessMap, metalnessMap].filter((texture) => texture !== null);
}
