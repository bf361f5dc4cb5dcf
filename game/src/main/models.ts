// models.ts: the model files of what the player holds. They arrive while the game already runs.

import { GLTFLoader } from 'three/addons/loaders/GLTFLoader.js';
import type { Game } from '../game';

const PISTOL = 'Varnet.glb';

/** Until its model is there the pistol is neither drawn nor fired. Resolves when all have arrived or failed. */
export async function loadModels({ vm }: Game): Promise<void> {
  try {
    vm.setWeapon((await new GLTFLoader().loadAsync(`models/${PISTOL}`)).scene);
  } catch (error) {
    console.error(PISTOL, error);
  }
}
