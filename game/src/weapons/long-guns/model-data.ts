// model-data.ts: what a gun's model tells those who hold it, fire it and hang things on it. All points are in the
// gun's own frame: metres, the muzzle towards -Z, +Y up, +X to the gun's right, the origin just above the grip.

import {
  type Box3,
  type BufferGeometry,
  Group,
  type Material,
  type Mesh,
  type Object3D,
  type ShaderMaterial,
  type Vector3,
} from 'three';
import type { ModGun } from '../attachments/offer';
import type { UglParts } from '../under-barrel/types';

/** A gun as it is held: its meshes, and its record as `userData`. */
export class GunModel extends Group {
  declare userData: GunModelData;

  constructor(name: string, data: GunModelData) {
    super();
    this.name = name;
    this.userData = data;
  }
}

export interface GunModelData extends MovingParts {
  muzzle: Vector3; // moved forward by what is screwed on
  sightRear: Vector3 | null; // or the eye point of a mounted optic
  sightFront: Vector3 | null;

  glb?: true; // made from a model file
  aimBack?: number; // m from the eye to the rear sight while aiming
  hip?: readonly [x: number, y: number, z: number]; // of the origin, seen from the eye
  handgun?: true; // held at arm's length
  support?: Vector3; // where the other hand holds it

  // Where attachments clamp on: an optic's foot, a lamp under the front, a lamp at the left side.
  optSlot?: Vector3 | null;
  optLift?: number; // m between `optSlot` and the foot, for a gun without a rail
  underPt?: Vector3 | null;
  sidePt?: Vector3 | null;

  // Written by the attachments
  noFlash?: boolean; // a suppressor is mounted
  optLens?: Lens; // of the mounted optic
  optMask?: Mesh<BufferGeometry, Material>; // hides in its eyepiece what is behind it
  ugl?: UglParts; // the launcher under the barrel
  zooms?: readonly [least: number, most: number]; // x, in the lens alone
  zoom?: number; // x, of the whole view
  light?: Object3D; // it shines from its origin along its -Z
  laser?: Object3D;
  att?: Object3D[]; // all that is mounted
  muzzle0?: Vector3; // as the factory made them
  sightRear0?: Vector3 | null;
  sightFront0?: Vector3 | null;
  aimBack0?: number;
  mag0?: BufferGeometry;

  mod?: ModGun; // what a pack's gun says of itself

  cyc?: readonly CyclingPart[]; // bolts and slides of a mod gun
  points?: Record<string, Vector3>; // marked by the model itself
  ranges?: Record<string, PartRange>; // by the part's name
  boxes?: Record<string, Box3>; // by the part's name, everything at rest
}

/** Blocks that somebody moves, hides or repaints. All others belong to the fixed body. */
export interface MovingParts {
  mag?: MovingBlock;
  pump?: MovingBlock; // fore-end that slides back and forth
  barrel?: MovingBlock; // recoils into the receiver
  bolt?: MovingMesh; // handle that is pulled on reload
  cyl?: MovingMesh; // a revolver's cylinder
  trigger?: MovingMesh;
  hammer?: MovingMesh;
  iron?: MovingMesh; // rear sight that comes off under an optic
  dot?: Lens; // of a red dot sight
  screen?: MovingMesh; // a display
  cart?: MovingMesh; // a taser's cartridge
  tank?: MovingMesh; // of fuel
  rgb?: MovingMesh; // a strip of light
}

/** It flies back at the shot and comes home. */
export interface CyclingPart {
  obj: Object3D;
  home: Vector3;
  dir: Vector3; // unit vector, the way back
  travel: number; // m
}

/** A mesh, or the group that holds a pack's meshes. Without `home` its user knows where it rests. */
export interface MovingBlock extends Object3D {
  userData: {
    home?: Vector3; // its place in the gun: the middle of its box
  };
}

/** A part with a mesh of its own. */
export interface MovingMesh extends Mesh {
  userData: {
    home?: Vector3;
    r?: number; // m, half the height of its box
    rounds?: Mesh; // what is seen in a cylinder's chambers
  };
}

/** Its mark lies where the gun points: `uFwd` is the gun's forward direction as the camera sees it. */
export type Lens = Mesh<BufferGeometry, ShaderMaterial>;

/** The vertices of one part in the mesh that holds it. */
export interface PartRange {
  mesh: Mesh;
  start: number;
  count: number;
}
