// blood.ts: lays blood over the parts of a pack's weapon that its author has named. It begins at the tip and creeps to
// the grip, as on the game's own blades.

import {
  type BufferGeometry,
  Float32BufferAttribute,
  type Material,
  Mesh,
  MeshStandardMaterial,
  type Object3D,
  Vector3,
} from 'three';
import { clamp01 } from '../../core/maths';
import { copyPatched } from '../../core/shader-steps';
import { type BladeLook, bloodied, cleanBlade } from '../melee/blade-look';

const COVER = '1.25 * uBlood - 0.9 * (1.0 - vModel.x) + 0.35 * (noise2(vModel.yz) - 0.5)';

/** While the model still lies as in its file, the grip at x = `grip`. `long`: m from there to its front end. */
export function takeBlood(scene: Object3D, names: readonly string[], grip: number, long: number): BladeLook {
  const look = cleanBlade();
  const copies = new Map<Material, Material>();
  const stained = (material: Material) => {
    if (!(material instanceof MeshStandardMaterial)) return material; // what glows by itself stays clean
    const copy = copies.get(material) ?? stain(material, look);
    copies.set(material, copy);
    return copy;
  };
  scene.updateWorldMatrix(true, true);
  scene.traverse((part) => {
    if (!(part instanceof Mesh) || !names.includes(part.userData.quvName)) return;
    const { material }: { material: Material | Material[] } = part;
    part.material = Array.isArray(material) ? material.map(stained) : stained(material);
    part.geometry = withPlaces(part, grip, long);
  });
  return look;
}

const stain = (material: MeshStandardMaterial, look: BladeLook) =>
  bloodied(copyPatched(material), 'modm-blood-v1', look, { cover: COVER, from: 'aBlade' });

const at = new Vector3();

/**
 * `aBlade` of each corner: 0 at the grip .. 1 at the front end, then its place in the border's pattern. Both are measured
 * in the whole weapon: nodes may stretch their shapes, and share them.
 */
function withPlaces({ geometry, matrixWorld }: Mesh, grip: number, long: number): BufferGeometry {
  const shape = geometry.clone();
  const { position } = shape.attributes;
  const places: number[] = [];
  for (let i = 0; i < position.count; i++) {
    const { x, y, z } = at.fromBufferAttribute(position, i).applyMatrix4(matrixWorld);
    places.push(clamp01((x - grip) / long), 90 * x + 60 * z, 160 * y);
  }
  return shape.setAttribute('aBlade', new Float32BufferAttribute(places, 3));
}
