// models.ts: the model files of what the player holds. They arrive while the game already runs.

import { GLTFLoader } from 'three/addons/loaders/GLTFLoader.js';
import { nextFrame } from '../core/waiting';
import type { Game } from '../game';
import { buildGlbGun } from '../weapons/long-guns/build-gun';
import { GLB_GUNS, type GlbGunId } from '../weapons/long-guns/gun-table';
import type { LongGunView } from '../weapons/long-guns/long-gun-view';

const PISTOL = 'Varnet.glb';

/** Until its model is there the pistol is neither drawn nor fired. Resolves when it has arrived or failed. */
export async function loadModels({ vm }: Pick<Game, 'vm'>): Promise<void> {
  try {
    vm.setWeapon((await new GLTFLoader().loadAsync(`models/${PISTOL}`)).scene);
  } catch (error) {
    console.error(PISTOL, error);
  }
}

/** The others have stand-ins. One is made a frame, so that play never waits for two. */
export async function loadLongGuns({ longGuns }: { longGuns: Pick<LongGunView, 'setModel'> }): Promise<void> {
  for (const id of Object.keys(GLB_GUNS) as GlbGunId[]) {
    const { file } = GLB_GUNS[id];
    try {
      const { scene } = await new GLTFLoader().loadAsync(file);
      await nextFrame();
      longGuns.setModel(id, buildGlbGun(id, scene));
    } catch (error) {
      console.error(file, error);
    }
  }
}
