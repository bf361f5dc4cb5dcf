// units.ts: the objects of a model that have a task, each with all that hangs on it and has none of its own.

import type { Mesh, Object3D } from 'three';
import type { GLTF } from 'three/addons/loaders/GLTFLoader.js';
import type { Fields } from '../../../../core/fields';
import { nodeName } from '../../../model/node-name';
import { baseName, listedRole, prefixRole, type Registry, roleOf } from '../names';
import { hasCorners } from '../triangles';

export interface Unit {
  object: Object3D;
  name: string; // without a copy's number
  role: string;
  meshes: Mesh[];
  reg: Fields; // what the map's own list says of it
}

/** In the order of the model's tree. */
export function unitsOf(root: Object3D, parser: GLTF['parser'], registry: Registry): Unit[] {
  const units: Unit[] = [];
  const visit = (object: Object3D, above: Unit | null): void => {
    const name = nodeName({ parser }, object);
    const hasRole = listedRole(name, registry) || prefixRole(name);
    const unit = above && !hasRole ? above : unitOf(object, name, registry);
    if (unit !== above) units.push(unit);
    if (hasCorners(object)) unit.meshes.push(object);
    for (const child of object.children) visit(child, unit);
  };
  for (const child of root.children) visit(child, null);
  return units;
}

function unitOf(object: Object3D, name: string, registry: Registry): Unit {
  const base = baseName(name);
  return {
    object,
    name: base || object.uuid,
    role: roleOf(name, registry),
    meshes: [],
    reg: registry.get(base) ?? {},
  };
}
