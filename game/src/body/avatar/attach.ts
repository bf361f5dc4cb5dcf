// attach.ts: puts an avatar on a person, and takes it off again.

import { removeArmor } from '../armor/wear';
import { yoxiHairOn } from '../design/wear-hair';
import type { Human } from '../human/human';
import type { Avatar } from './parse';
import { VRMSkin } from './vrm-skin';

/** Those that are being fitted to somebody: at most one of them will be worn. */
const fitting = new WeakMap<Human, Set<VRMSkin>>();

/**
 * The avatar belongs to the binding from now on and is freed with it. Null: the person has left, or another avatar was
 * asked for meanwhile.
 */
export async function attachVRM(h: Human, avatar: Avatar): Promise<VRMSkin | null> {
  const skin = new VRMSkin(h, avatar);
  const rivals = fitting.get(h) ?? new Set();
  fitting.set(h, rivals);
  for (const earlier of rivals) earlier.dispose();
  rivals.add(skin);
  h.vrmBinding = true;
  try {
    await skin.build();
  } catch (error) {
    const givenUp = skin.dead;
    skin.dispose();
    if (givenUp) return null;
    throw error;
  } finally {
    rivals.delete(skin);
    h.vrmBinding = rivals.size > 0;
  }
  if (skin.dead || !h.game.creatures.includes(h)) {
    skin.dispose();
    return null;
  }
  wear(skin);
  void skin.precompileVariants().catch(() => {}); // then they are compiled when they are first drawn
  return skin;
}

function wear(skin: VRMSkin): void {
  const { c: h } = skin;
  h.vrm?.dispose();
  h.vrm = skin;
  removeArmor(h);
  yoxiHairOn(h); // none beside the avatar's
  skin.sync(0);
  h._shadowSync();
}

/** The person is seen as before. */
export function takeOffAvatar(h: Human): void {
  h.vrm?.dispose();
  h.vrm = null;
  h.voice = undefined;
  yoxiHairOn(h);
}
