// inspection.ts: what the game has recognised in a pack's models. Places are in the model's own axes, in metres, after
// its scaling: +X towards the muzzle or the tip, +Y up. Every object of a named node bears its name, without a copy's
// number, as `userData.quvName`; also the pieces of a mesh with several materials, and the group that holds them.

import type { Box3, Group, Object3D, Vector3 } from 'three';
import type { Block, MountKey, PointKind } from '../format';

/** A gun or an attachment. */
export interface ModelInspection {
  scene: Group; // scaled, with the game's materials where the author asked for them
  blocks: ReadonlyMap<Block, readonly string[]>; // names of meshes, unknown ones under `body` too
  points: Partial<Record<PointKind, Vector3>>;
  pointNames: Partial<Record<PointKind, string>>;
  allPoints: ReadonlyMap<string, Vector3>; // by full name
  slots: Partial<Record<MountKey, Mount>>;
  vars: ReadonlyMap<string, readonly string[]>; // names of meshes, by the variant's id
  unknown: readonly string[];
  names: readonly string[]; // of all meshes that aren't points
  tris: number;
  size: Vector3; // x is the length
  scale: number; // by which the file's model was multiplied
}

export interface Mount {
  origin: Vector3;
  size: Vector3 | null; // the room that it offers; null for an empty node
  obj: Object3D;
  name: string;
}

export interface MeleeInspection {
  scene: Group;
  melee: true;
  handle: Vector3 | null; // where it is held
  handleName: string;
  tip: Vector3 | null;
  names: readonly string[];
  tris: number;
  size: Vector3;
  box: Box3;
  reach: number; // m from the grip to the front
  blood: readonly string[]; // names of the meshes that take blood
}
