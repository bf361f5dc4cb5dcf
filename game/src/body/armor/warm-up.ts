// warm-up.ts: makes ready what burning, falling and newly put on armour is drawn with.

import { Group, Matrix4, Mesh, SkinnedMesh } from 'three';
import type { Game } from '../../game';
import { armorBurnPrewarm } from './burning';
import { armorMaterial } from './materials';
import { armorPiece } from './pieces';

/** Once worn, once loose. */
export function* warmUpArmor({ blood, creatures }: Game): Generator<Group> {
  const [somebody] = creatures;
  const reflections = blood.surf.envRT?.texture ?? null;
  const pieces = armorBurnPrewarm(reflections);
  const blocks = armorPiece('diamond'); // flat faces, which never burn
  if (blocks) pieces.push([blocks.geo, armorMaterial(blocks.mat, reflections).clone()]);
  for (const [geometry, material] of pieces) {
    const worn = new SkinnedMesh(geometry, material);
    if (somebody) worn.bind(somebody.mesh.skeleton, new Matrix4());
    worn.castShadow = true;
    yield new Group().add(worn, new Mesh(geometry, material));
  }
}
