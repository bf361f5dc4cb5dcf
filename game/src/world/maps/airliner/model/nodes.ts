// nodes.ts: sorts the model's nodes by their names: "seat__12C" is the seat 12C.

import { Box3, Group, Mesh, type Object3D, type Scene } from 'three';
import type { GLTF } from 'three/addons/loaders/GLTFLoader.js';
import { nodeName, withoutNumber } from '../../../model/node-name';

const MARKS = ['seat', 'crew', 'spawn', 'lamp'] as const; // places; what hangs from them is part of the cabin
const FEATURES = [
  ...(['win', 'windshield', 'door', 'exit', 'bin', 'psu', 'mask', 'stick', 'lever', 'btn'] as const),
  ...(['screen', 'label', 'cockpitdoor', 'nacelle', 'fan', 'item'] as const),
];
const COLLIDER = 'col';
const OUTSIDE = 'ext';

export type Mark = (typeof MARKS)[number];
export type Feature = (typeof FEATURES)[number];

/** A node with a task, and the feature that it is part of. */
export interface Part {
  id: string;
  node: Object3D;
  within: Part | null;
}

export interface Sorted {
  colliders: Object3D[];
  still: { mesh: Mesh; outside: boolean }[]; // what never moves
  parts: Record<Mark | Feature, Part[]>; // in the file's order
}

export function sortNodes(model: GLTF): Sorted {
  const marks = { seat: [], crew: [], spawn: [], lamp: [] };
  const openings = { win: [], windshield: [], door: [], exit: [], bin: [], psu: [], mask: [] };
  const cockpit = { stick: [], lever: [], btn: [], screen: [], label: [], cockpitdoor: [] };
  const parts: Sorted['parts'] = { ...marks, ...openings, ...cockpit, nacelle: [], fan: [], item: [] };
  const sorted: Sorted = { colliders: [], still: [], parts };
  const visit = (node: Object3D, within: Part | null, outside: boolean): void => {
    const [role, id] = roleOf(withoutNumber(nodeName(model, node)));
    if (role === COLLIDER) {
      sorted.colliders.push(node);
      return;
    }
    const part = { id, node, within };
    if (isMark(role) || isFeature(role)) parts[role].push(part);
    const owner = isFeature(role) ? part : within;
    const out = outside || role === OUTSIDE;
    if (node instanceof Mesh && !owner) sorted.still.push({ mesh: node, outside: out });
    for (const child of node.children) visit(child, owner, out);
  };
  model.scene.updateMatrixWorld(true);
  visit(model.scene, null, false);
  return sorted;
}

function roleOf(name: string): [role: string, id: string] {
  const cut = name.indexOf('__');
  return cut < 0 ? ['', ''] : [name.slice(0, cut), name.slice(cut + 2)];
}

const isMark = (role: string): role is Mark => MARKS.some((mark) => mark === role);
const isFeature = (role: string): role is Feature => FEATURES.some((feature) => feature === role);

/** Around a node and all below it, in the world; empty without a mesh. */
export const boxOf = (node: Object3D): Box3 => new Box3().setFromObject(node);

/** Puts a part into a group that turns about the part's own origin, and returns it. */
export function pivotize(scene: Scene, { node, within }: Part): Group {
  const parent = within?.node ?? scene;
  const pivot = new Group();
  node.updateWorldMatrix(true, false);
  parent.updateWorldMatrix(true, false);
  parent.matrixWorld
    .clone()
    .invert()
    .multiply(node.matrixWorld)
    .decompose(pivot.position, pivot.quaternion, pivot.scale);
  node.position.set(0, 0, 0);
  node.quaternion.identity();
  node.scale.set(1, 1, 1);
  parent.add(pivot);
  pivot.add(node);
  pivot.updateMatrixWorld(true);
  return pivot;
}
