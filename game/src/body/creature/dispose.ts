// dispose.ts: takes a body and everything that hangs on it out of the scene.

import type { Object3D } from 'three';
import { removeArmor } from '../armor/wear';
import { disposeShards } from '../health/trauma';
import type { Creature } from './creature';

/**
 * Optional parts are set to null or emptied once gone; the mesh and its materials stay set on the
 * body.
 */
export function dispose(c: Creature): void {
  const { scene } = c.world;
  const remove = (o: Object3D | null | undefined) => {
    if (o) scene.remove(o);
  };
  removeArmor(c);
  remove(c.yoxiHair);
  remove(c.yoxiMask);
  remove(c.band);
  c.yoxiHair = c.yoxiMask = c.band = null;
  dropCuffMeshes(c);
  c._bandGeo?.dispose();
  c._bandGeo = null;
  for (const loop of c.viscera) loop.dispose();
  // Emptied in place, so whoever holds this same array sees it empty too.
  c.viscera.length = 0;
  disposeShards(c);
  c.vrm?.dispose();
  c.vrm = null;

  // Leaving the scene does not free GPU memory in three.js, so geometry and textures are disposed
  // one by one.
  remove(c.mesh);
  c.mesh.geometry.dispose();
  c.mesh.skeleton.dispose();
  const { tex, normal, xray, depth } = c.mats;
  for (const resource of [tex, normal, xray, depth]) resource.dispose();
  c.cavView?.dispose();
  c.charView?.dispose();
  c.cavView = c.charView = null;
}

/**
 * Does nothing without cuffs, as after an earlier call.
 */
function dropCuffMeshes(c: Creature): void {
  const { _cuffs: set, world } = c;
  if (!set) return;
  world.scene.remove(...set.rings, set.chain);
  for (const ring of set.rings) ring.geometry.dispose();
  c._cuffs = null;
}
