// build.ts: fits an avatar to its wearer, in short slices of time, while the game's own body is still drawn.

import { uniform } from '../../core/random';
import { precompile } from './compile';
import { repeatCuts } from './cuts';
import { materialsOf } from './parse';
import { rebind } from './rebind';
import { depthMaterial, ghostMaterial, hiddenMaterial, inject } from './shading';
import { Measured, takeStance } from './stance';
import { TEX_SLOTS, textureIn } from './textures';
import type { VRMSkin } from './vrm-skin';

export async function build(skin: VRMSkin): Promise<void> {
  const { vrm, c } = skin;
  skin._t = performance.now();
  skin.scale = takeStance(vrm, skin.root, c.world.scene);
  await rebind(skin, new Measured(vrm));
  shade(skin);
  repeatCuts(skin); // before its programs are made: a cut asks for others
  await uploadTextures(skin);
  await precompile(skin);
  repeatCuts(skin); // what was cut off meanwhile
}

function shade(skin: VRMSkin): void {
  for (const mesh of skin.meshes) for (const material of materialsOf(mesh)) skin.mats.add(material);
  for (const material of skin.mats) inject(skin, material);
  skin.ghost = ghostMaterial(skin);
  skin.hidden = hiddenMaterial();
  skin.depth = depthMaterial(skin);
  skin.em = skin.vrm.expressionManager ?? null;
  skin.blinkT = uniform(2, 5);
}

/** One at a time: the first frame would take them all at once. */
async function uploadTextures(skin: VRMSkin): Promise<void> {
  const { renderer } = skin.c.game;
  if (!renderer) return;
  const textures = [...skin.mats].flatMap((material) => TEX_SLOTS.map((slot) => textureIn(material, slot)));
  for (const texture of new Set(textures)) {
    if (!texture) continue;
    renderer.initTexture(texture);
    await skin._yield();
  }
}
