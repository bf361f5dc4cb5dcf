// warm-up.ts: makes ready what burning, falling and newly put on armour is drawn with.

import { Group, Matrix4, Mesh, SkinnedMesh } from 'three';
import type { Game } from '../../game';
import { armorBurnPrewarm } from './burning';

/** Once worn, once loose. */
export function* warmUpArmor({ blood, creatures }: Game): Generator<Group> {
  const [somebody] = creatures;
  const reflections = blood.surf.envRT?.texture ?? null;
  for (const [geometry, material] of armorBurnPrewarm(reflections)) {
    const worn = new SkinnedMesh(geometry, material);
    if (somebody) worn.bind(somebody.mesh.skeleton, new Matrix4());
    worn.castShadow = true;
    yield new Group().add(worn, new Mesh(geometry, material));
  }
}
