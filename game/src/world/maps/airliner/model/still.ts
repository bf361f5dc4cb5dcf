// still.ts: all of the cabin that never moves, in as few meshes as its materials allow.

import { type BufferGeometry, DoubleSide, Group, type Material, Mesh, MeshStandardMaterial } from 'three';
import { type Keep, merged, piece } from '../../../model/merge';
import { fixed } from '../../blocks';
import type { Sorted } from './nodes';

/**
 * One mesh in the making. `key` decides which pieces may share it; `keep`, `material`, `shadow`
 * and `outside` then hold for all of them alike.
 */
interface Merging {
  key: string;
  outside: boolean;
  keep: Keep;
  material: Material;
  shadow: boolean; // throws one
  pieces: BufferGeometry[];
}

export interface StillCabin {
  group: Group;
  glowMats: MeshStandardMaterial[];
}

/**
 * Three draws opaque objects before transparent ones and sorts by this number within each list, so
 * glass still comes after the sky dome, though that has 50.
 */
export const GLASS_TURN = 4; // in the order of drawing: after all that is opaque

export const glassMaterial = (): MeshStandardMaterial =>
  new MeshStandardMaterial({
    color: 0xcfe3ea,
    transparent: true,
    opacity: 0.12,
    roughness: 0.05,
    metalness: 0.3,
    depthWrite: false,
    side: DoubleSide,
  });

/**
 * Gathers the meshes by key, then makes one mesh of each set. It reads `matrixWorld` as it stands,
 * so the world matrices must be up to date before the call.
 */
export function stillCabin(still: Sorted['still']): StillCabin {
  const sets = new Map<string, Merging>();
  for (const { mesh, outside } of still) {
    // A mesh with several materials has no single key, so it is left out of the result.
    if (Array.isArray(mesh.material)) continue;
    const key = keyOf(mesh.material, outside);
    const set = sets.get(key) ?? newSet(key, mesh.material, outside);
    sets.set(key, set);
    set.pieces.push(piece(mesh, mesh.matrixWorld, set.keep));
  }
  const group = new Group();
  group.name = 'airbus-visual';
  const glowMats: MeshStandardMaterial[] = [];
  for (const set of sets.values()) {
    const mesh = meshOf(set);
    if (mesh) group.add(mesh);
    // This material belongs to the merged mesh, not to the model: changing it changes all that
    // glows at once.
    if (mesh && set.key === 'glow' && set.material instanceof MeshStandardMaterial)
      glowMats.push(set.material);
  }
  return { group: fixed(group), glowMats };
}

/**
 * The name's start is tested first, so glow and glass merge across inside and outside; the first
 * mesh met then sets `outside` for the whole set. A textured material shares with nobody but
 * itself, since its coordinates suit its own map. The rest share by finish: roughness 0.68 and
 * 0.72 both give 0.7.
 */
function keyOf(material: Material, outside: boolean): string {
  const name = material.name.toLowerCase();
  if (name.startsWith('glow')) return 'glow';
  if (name.startsWith('glass')) return 'glass';
  const where = outside ? 'outside' : 'inside';
  if (isTextured(material)) return `${where} ${material.uuid}`;
  const { roughness, metalness } = finish(material);
  return `${where} ${roughness} ${metalness}`;
}

const isTextured = (material: Material) => material instanceof MeshStandardMaterial && material.map !== null;

/** To one decimal: small differences aren't worth a mesh. */
function finish(material: Material): { roughness: number; metalness: number } {
  const { roughness, metalness } =
    material instanceof MeshStandardMaterial ? material : { roughness: 0.7, metalness: 0 };
  return { roughness: Math.round(10 * roughness) / 10, metalness: Math.round(10 * metalness) / 10 };
}

function newSet(key: string, like: Material, outside: boolean): Merging {
  const set = { key, outside, pieces: [] };
  if (key === 'glow') {
    const material = new MeshStandardMaterial({ emissive: 0xffffff, roughness: 0.5 });
    return { ...set, keep: null, material, shadow: false };
  }
  if (key === 'glass') return { ...set, keep: null, material: glassMaterial(), shadow: false };
  if (isTextured(like)) return { ...set, keep: 'uv', material: like, shadow: !outside };
  // Colour comes from the vertices, so differently painted things can share this material.
  const material = new MeshStandardMaterial({ vertexColors: true, ...finish(like) });
  return { ...set, keep: 'color', material, shadow: !outside };
}

function meshOf({ key, outside, material, shadow, pieces }: Merging): Mesh | null {
  const shape = merged(pieces);
  if (!shape) {
    console.warn('[airbus] 合併失敗', key);
    return null;
  }
  const mesh = fixed(new Mesh(shape, material));
  mesh.castShadow = shadow;
  mesh.receiveShadow = !outside;
  if (key === 'glass') mesh.renderOrder = GLASS_TURN;
  return mesh;
}
