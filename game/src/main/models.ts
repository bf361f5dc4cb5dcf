// models.ts: the model files of what the player holds. They arrive while the game already runs.

import { GLTFLoader } from 'three/addons/loaders/GLTFLoader.js';
import { nextFrame } from '../core/waiting';
import type { Game } from '../game';
import type { ToolModels } from '../weapons/hand-models/tool-models';
import type { ItemGun } from '../weapons/item-gun/item-gun';
import { buildGlbGun } from '../weapons/long-guns/build-gun';
import { GLB_GUNS, type GlbGunId } from '../weapons/long-guns/gun-models';
import type { LongGunView } from '../weapons/long-guns/long-gun-view';
import type { GunModel } from '../weapons/long-guns/model-data';
import type { Launcher } from '../weapons/rocket/launcher';
import type { Taser } from '../weapons/taser/taser';

const PISTOL = 'Varnet.glb';

/** Until its model is there the pistol is neither drawn nor fired. Resolves when it has arrived or failed. */
export async function loadModels({ vm }: Pick<Game, 'vm'>): Promise<void> {
  try {
    vm.setWeapon((await new GLTFLoader().loadAsync(`models/${PISTOL}`)).scene);
  } catch (error) {
    console.error(PISTOL, error);
  }
}

/** Whoever draws a model that is no long gun. */
const TAKERS: Partial<Record<GlbGunId, (game: Holders, model: GunModel) => void>> = {
  firegun: ({ viewTool }, model) => viewTool.setFlamerModel(model),
  taser: ({ taser }, model) => taser.setModel(model),
  rocket: ({ launcher }, model) => launcher.setModel(model),
  itemgun: ({ itemGun }, model) => itemGun.setModel(model),
};

interface Holders {
  longGuns: Pick<LongGunView, 'setModel'>;
  viewTool: Pick<ToolModels, 'setFlamerModel'>;
  taser: Pick<Taser, 'setModel'>;
  launcher: Pick<Launcher, 'setModel'>;
  itemGun: Pick<ItemGun, 'setModel'>;
}

/** The others have stand-ins. One is made a frame, so that play never waits for two. */
export async function loadLongGuns(game: Holders): Promise<void> {
  for (const id of Object.keys(GLB_GUNS) as GlbGunId[]) {
    const { file } = GLB_GUNS[id];
    try {
      const { scene } = await new GLTFLoader().loadAsync(file);
      await nextFrame();
      const model = buildGlbGun(id, scene);
      const take = TAKERS[id];
      if (take) take(game, model);
      else game.longGuns.setModel(id, model);
    } catch (error) {
      console.error(file, error);
    }
  }
}
