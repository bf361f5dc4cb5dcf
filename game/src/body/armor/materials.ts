// materials.ts: what armour is made of. Six materials serve all pieces of all wearers.

import { MeshStandardMaterial, type MeshStandardMaterialParameters, type Texture } from 'three';

export type ArmorKind = 'fabric' | 'plastic' | 'paint' | 'metal' | 'voxel' | 'visor';

const LOOKS: Readonly<Record<ArmorKind, MeshStandardMaterialParameters>> = {
  fabric: { roughness: 0.9, metalness: 0 },
  plastic: { roughness: 0.55, metalness: 0 },
  paint: { roughness: 0.62, metalness: 0.25 },
  metal: { roughness: 0.36, metalness: 0.7 },
  voxel: { roughness: 0.7, metalness: 0.05, flatShading: true },
  visor: {
    roughness: 0.08,
    metalness: 0.3,
    transparent: true,
    opacity: 0.55,
    depthWrite: false,
    color: 0x4a5761,
  },
};

const REFLECTS = 0.2; // metalness from which the surroundings show

const made = new Map<ArmorKind, MeshStandardMaterial>();

/** The first request decides for all whether its kind reflects the surroundings: always hand over the map. */
export function armorMaterial(kind: ArmorKind, envMap: Texture | null = null): MeshStandardMaterial {
  const known = made.get(kind);
  if (known) return known;
  const look = LOOKS[kind];
  const material = new MeshStandardMaterial({ ...look, vertexColors: kind !== 'visor' });
  if (envMap && (look.metalness ?? 0) > REFLECTS) {
    material.envMap = envMap;
    material.envMapIntensity = 0.8;
  }
  made.set(kind, material);
  return material;
}
