// drive.ts: keeps an avatar on its body, frame by frame, and takes it off.

import { DoubleSide } from 'three';
import { disposeVRM } from './parse';
import { Springs } from './springs';
import type { VRMSkin } from './vrm-skin';

/** For the debug menu. `mode`: which body is drawn. */
export const VRM_DBG = {
  mode: 'vrm' as 'vrm' | 'native' | 'both',
  spring: true, // hair and skirts swing
  face: true, // it shows what the body feels
};

/**
 * The skin itself hangs on the game's own bones. The avatar's nodes only carry what swings, what keeps it off the body,
 * and what is worn without being part of the skin, such as glasses.
 */
export function sync(skin: VRMSkin, dt: number): void {
  const { c, root } = skin;
  showOwnBody(skin, VRM_DBG.mode !== 'vrm');
  root.visible = c.mesh.visible && VRM_DBG.mode !== 'native';
  if (!root.visible) return;
  skin._setGhost(c.game.xray?.enabled ?? false);
  if (c.mats.normal.side === DoubleSide) skin._setDS();
  if (VRM_DBG.face) skin.face(dt);
  follow(skin);
  if (skin.first) settle(skin);
  if (VRM_DBG.spring) skin.springs?.advance(dt);
  hang(skin);
}

/** Hair would swing in from the middle of the world. */
function settle(skin: VRMSkin): void {
  skin.first = false;
  skin.root.updateMatrixWorld(true);
  skin.springs = new Springs(skin.vrm);
  skin.springs.reset();
}

/** Where the body is. */
function follow({ c, drive }: VRMSkin): void {
  for (const { node, bone, K } of drive) {
    node.matrixWorld.fromArray(c.rag.frames, 16 * bone).multiply(K);
    node.matrixWorldNeedsUpdate = true; // of what hangs on it
  }
}

/**
 * Where the body is drawn: eaten, crushed flat, upside down, or out of the eyes of who looks out of this head. Hair must not
 * swing by that: it would fly about when the head comes back.
 */
function hang({ c, drive }: VRMSkin): void {
  const { bones } = c.mesh.skeleton;
  for (const { node, bone, K } of drive) {
    node.matrixWorld.multiplyMatrices(bones[bone].matrixWorld, K);
    node.matrixWorldNeedsUpdate = true;
  }
}

/** Not its mesh: the insides and the censor's bars follow that. */
function showOwnBody({ c: { mats } }: VRMSkin, on: boolean): void {
  mats.normal.visible = mats.xray.visible = on;
}

/** A build that still goes on ends by itself. */
export function dispose(skin: VRMSkin): void {
  if (skin.dead) return;
  skin.dead = true;
  skin.root.removeFromParent();
  if (skin.meshes.length > 0) skin._setGhost(false);
  disposeVRM(skin.vrm);
  for (const material of [skin.ghost, skin.hidden, skin.depth]) material?.dispose();
  const { vrm } = skin.c;
  if (!vrm || vrm === skin) showOwnBody(skin, true);
}
