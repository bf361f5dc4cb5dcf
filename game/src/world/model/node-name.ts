// node-name.ts: the names that a model's author gave to its nodes.

import type { Object3D } from 'three';
import type { GLTF } from 'three/addons/loaders/GLTFLoader.js';

/**
 * As it stands in the file; the loader drops dots and numbers names that come twice. Empty for what has no node of its
 * own: a mesh with two materials arrives as a group, and its pieces belong to the group's node.
 */
export function nodeName({ parser }: Pick<GLTF, 'parser'>, object: Object3D): string {
  const node = parser.associations.get(object)?.nodes;
  const name: unknown = node === undefined ? '' : parser.json.nodes[node].name;
  return typeof name === 'string' ? name : '';
}

/** Without the number that modelling programs put behind a copy's name: "seat.001". */
export const withoutNumber = (name: string): string => name.replace(/\.\d+$/, '');
