// bare-copy.ts: a gun as it left the factory, for other people's hands: without what the player has mounted or painted.

import { type BufferGeometry, Mesh, type Object3D } from 'three';
import { GunModel, type GunModelData, type MovingParts } from './model-data';

const MOVING = ['mag', 'pump', 'barrel', 'bolt', 'cyl', 'trigger', 'hammer', 'iron'] as const;

/** Nested groups, which is how attachments hang on a gun, stay behind. Materials are shared. */
export function bareCopy(gun: GunModel): GunModel {
  const copies = new Map<Mesh, Mesh>();
  for (const part of gun.children) if (part instanceof Mesh) copies.set(part, copyMesh(part));
  const bare = new GunModel(gun.name, factoryData(gun.userData, copies));
  for (const part of copies.values()) bare.add(part);
  return bare;
}

// Not Mesh.clone(): that sends the userData, with all meshes in it, through JSON.
function copyMesh(part: Mesh): Mesh {
  const copy = new Mesh(factoryLook(part.geometry), part.material);
  copy.name = part.name;
  copy.position.copy(part.userData.home ?? part.position);
  copy.quaternion.copy(part.quaternion);
  copy.scale.copy(part.scale);
  copy.renderOrder = part.renderOrder;
  copy.userData = { ...part.userData };
  return copy;
}

function factoryLook(painted: BufferGeometry): BufferGeometry {
  const geometry = painted.clone();
  const { col0, wood0 } = painted.userData;
  if (col0) geometry.getAttribute('color').array.set(col0);
  if (wood0) geometry.getAttribute('aWood').array.set(wood0);
  geometry.userData = {}; // the clone's is the original's own
  return geometry;
}

function factoryData(data: GunModelData, copies: ReadonlyMap<Mesh, Mesh>): GunModelData {
  const { att, light, laser, ranges, noFlash, optLens, optMask, zooms, zoom, ugl, mag0, ...plain } = data;
  const { muzzle0, sightRear0, sightFront0, aimBack0, ...rest } = plain;
  const { muzzle, sightRear, sightFront, aimBack } = rest;
  return {
    ...rest,
    ...movingParts(rest, copies),
    muzzle: (muzzle0 ?? muzzle).clone(),
    sightRear: (sightRear0 ?? sightRear)?.clone() ?? null,
    sightFront: (sightFront0 ?? sightFront)?.clone() ?? null,
    aimBack: aimBack0 ?? aimBack,
  };
}

/** The copy moves its own magazine, not the player's. */
function movingParts(data: MovingParts, copies: ReadonlyMap<Object3D, Mesh>): MovingParts {
  const own: MovingParts = {};
  for (const part of MOVING) {
    const mesh = data[part];
    if (mesh) Object.assign(own, { [part]: copies.get(mesh) ?? mesh });
  }
  return own;
}
