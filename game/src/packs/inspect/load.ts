// load.ts: reads a pack's model and lists its nodes under the names that their author gave them.

import type { Group, Mesh, Object3D } from 'three';
import { Light, Mesh as MeshObject } from 'three';
import { type GLTF, GLTFLoader } from 'three/addons/loaders/GLTFLoader.js';
import { modelFault } from '../../core/model-check';
import { nodeName } from '../../world/model/node-name';
import type { PackReport } from '../report';

export interface PackModel {
  scene: Group;
  nodes: readonly PackNode[]; // from the root down, in the file's order
}

export interface PackNode {
  name: string; // empty when it has none
  object: Object3D;
  meshes: readonly Mesh[]; // its own: one for each material
}

/** Null when it can't be read. */
export async function loadModel(
  glb: Uint8Array,
  report: PackReport,
  where: string,
): Promise<PackModel | null> {
  try {
    const fault = modelFault(glb);
    if (fault) throw new Error(fault);
    const model = await new GLTFLoader().parseAsync(glb.slice().buffer, '');
    if (!model.scene) throw new Error('the model has no scene');
    return sorted(model);
  } catch (error) {
    const said = error instanceof Error ? error.message : String(error);
    report.err(`${where} 讀不出來：${said}`, `${where} could not be read: ${said}`);
    return null;
  }
}

/** Programs number the copies of a name: "blade__.001". */
export const baseName = (name = ''): string => name.replace(/\.\d{3}$/, '');

function sorted(model: GLTF): PackModel {
  const { scene } = model;
  const nodes: PackNode[] = [];
  const lights: Light[] = [];
  scene.traverse((object) => {
    if (object instanceof Light) lights.push(object);
    if (object === scene || isPiece(model, object)) return;
    const name = baseName(nodeName(model, object));
    const pieces = object.children.filter((child) => isPiece(model, child));
    const own = [object, ...pieces];
    const meshes = own.filter((part) => part instanceof MeshObject);
    if (meshes.some(({ geometry }) => !geometry.hasAttribute('position')))
      throw new Error('a part has no corners');
    for (const part of own) part.userData = name ? { quvName: name } : {}; // not what the file says of itself
    nodes.push({ name, object, meshes });
  });
  for (const light of lights) light.removeFromParent(); // each would make the game rebuild its shaders
  return { scene, nodes };
}

/** A mesh with several materials arrives as a group of one for each. */
const isPiece = ({ parser }: GLTF, object: Object3D) => parser.associations.get(object)?.nodes === undefined;
