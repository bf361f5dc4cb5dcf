// charred-view.ts: what fire leaves of a body, behind the holes that it burns into the skin: blackened bones and organs.
// Wherever the skin is still whole it hides them.

import type { SkinnedMesh } from 'three';
import { S } from '../../core/settings';
import { readyAnatomy } from '../anatomy/shapes/geometry';
import type { Creature } from '../creature/creature';
import { showMarks } from '../skin/marked';
import { charDepth, charMaterial } from './char-material';
import { fittedAnatomy } from './fitted-anatomy';
import { followSkin, onSkeleton } from './on-skeleton';

const SLIM = { weight: 0, sex: 0 }; // avatars often are, and the spine would stand out of their backs

export class CharredView {
  /** None while the anatomy of its kind is still being built, and with less gore: then burnt skin stays as a crust. */
  readonly meshes: SkinnedMesh[] = [];

  constructor(readonly c: Creature) {}

  /** Once a frame, after the bones have moved. */
  sync(xrayOn: boolean): void {
    const { c, meshes } = this;
    const { cavity } = S.fx;
    if (cavity && meshes.length === 0) this.appear();
    for (const mesh of meshes) followSkin(mesh, c.mesh, cavity && !xrayOn);
    c.mats.u.uBonesDrawn.value = cavity && meshes.length > 0;
  }

  dispose(): void {
    for (const mesh of this.meshes) mesh.removeFromParent();
    const [first] = this.meshes;
    if (!first) return;
    for (const material of [first.material, first.customDepthMaterial].flat()) material?.dispose();
    this.meshes.length = 0;
    this.c.mats.u.uBonesDrawn.value = false;
  }

  private appear(): void {
    const { def, mesh: skin, mats, world, vrm, yoxiData } = this.c;
    const anatomy = readyAnatomy(def);
    if (!anatomy) return;
    const material = charMaterial(mats.u, Boolean(vrm));
    const depth = charDepth(mats.u);
    for (const geometry of fittedAnatomy(anatomy, vrm ? SLIM : yoxiData)) {
      const mesh = onSkeleton(skin, geometry, material);
      mesh.customDepthMaterial = depth;
      mesh.castShadow = skin.castShadow;
      world.scene.add(mesh);
      this.meshes.push(mesh);
    }
    showMarks(mats.normal, true); // one looks through a hole at the far side's skin
  }
}
