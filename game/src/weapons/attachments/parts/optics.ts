// optics.ts: the three sights that can be mounted. Each is read once from its model file; what is measured on it then
// decides where it sits.

import {
  type BufferGeometry,
  Color,
  DoubleSide,
  Group,
  Matrix4,
  Mesh,
  MeshBasicMaterial,
  type Object3D,
  Vector3,
} from 'three';
import { GLTFLoader } from 'three/addons/loaders/GLTFLoader.js';
import { Kit } from '../../../world/kit';
import { type Chunk, flatten, makeGeometry } from '../../baked-geometry';
import type { Lens } from '../../long-guns/model-data';
import { DARK, MID, partMaterial, partMesh } from './part-mesh';
import { FOUR_POWER, HOLOGRAPHIC, RED_DOT, reticleMaterial } from './reticle';

interface OpticSpec {
  file: string;
  mode: number;
  eye: number; // m from the lens to the aiming eye
  zooms?: readonly [least: number, most: number]; // x, in the lens alone; such an optic is a tube
}

const OPTICS: Readonly<Record<string, OpticSpec>> = {
  reddot: { file: 'models/scope/reddot.glb', mode: RED_DOT, eye: 0.24 },
  holo: { file: 'models/scope/holo.glb', mode: HOLOGRAPHIC, eye: 0.22 },
  prism: { file: 'models/scope/x4.glb', mode: FOUR_POWER, eye: 0.055, zooms: [2, 4] },
};

/** Metres. The origin is the middle of the lens. */
interface Baked {
  body: BufferGeometry;
  lens: BufferGeometry;
  base: number; // down to the foot
  front: number; // Z of its ends
  back: number;
  rad: number; // of the lens
}

export interface OpticMount {
  obj: Group;
  lens: Lens;
  mask: Mesh<BufferGeometry, MeshBasicMaterial> | null;
  base: number;
  front: number;
  back: number;
  eye: number; // 0: the gun's own distance
  vari: readonly [number, number] | null;
}

const PISTOL_K = 0.56; // a pistol's slide takes a small one
const LENS_ORDER = 3;
const MASK_ORDER = -1;

const baked = new Map<string, Baked>();
let loading: Promise<void> | null = null;

/** The first call starts it. One that fails is never mounted; the gun keeps its own sights. */
export function loadOptics(): Promise<void> {
  loading ??= Promise.all(
    Object.entries(OPTICS).map(async ([id, { file }]) => {
      if (baked.has(id)) return;
      try {
        takeOptic(id, (await new GLTFLoader().loadAsync(file)).scene);
      } catch (error) {
        console.error(file, error);
      }
    }),
  ).then(() => undefined);
  return loading;
}

/** From the file, whose front is +X, to the gun, which points along -Z. */
export function takeOptic(id: string, scene: Object3D): void {
  const parts: Chunk[] = [];
  const glass: Chunk[] = [];
  const toGun = new Matrix4().makeRotationY(Math.PI / 2);
  scene.updateMatrixWorld(true);
  scene.traverse((part) => {
    if (!(part instanceof Mesh)) return;
    const isLens = part.name.startsWith('sight_part');
    const tone = new Color(part.name === 'fittings' ? MID : DARK);
    const chunk = flatten(part.geometry, toGun.clone().multiply(part.matrixWorld), tone);
    (isLens ? glass : parts).push(chunk);
  });
  if (glass.length === 0) throw new Error('no sight_part');
  const [body, lens] = [makeGeometry(parts), makeGeometry(glass)];
  const middle = boundsOf(lens).getCenter(new Vector3());
  for (const shape of [body, lens]) shape.translate(-middle.x, -middle.y, -middle.z);
  const { min, max } = boundsOf(body);
  const size = boundsOf(lens).getSize(new Vector3());
  baked.set(id, {
    body,
    lens,
    base: -min.y,
    front: min.z,
    back: max.z,
    rad: Math.min(size.x, size.y) / 2,
  });
}

function boundsOf(shape: BufferGeometry) {
  shape.computeBoundingBox();
  if (!shape.boundingBox) throw new Error('an empty shape');
  return shape.boundingBox;
}

/** Null until its file has been read. `small`: for a pistol's slide. */
export function buildOptic(id: string, small = false): OpticMount | null {
  const shape = baked.get(id);
  if (!shape) return null;
  const { mode, eye, zooms } = OPTICS[id];
  const { body, base, front, back, rad } = shape;
  const s = small ? PISTOL_K : 1;
  const lens: Lens = new Mesh(shape.lens, reticleMaterial(mode));
  lens.renderOrder = LENS_ORDER;
  const { uRad, uRef, uR } = lens.material.uniforms;
  if (zooms) uR.value = (rad * s) / eye;
  else {
    uRad.value = rad;
    uRef.value = rad / eye;
  }
  const obj = new Group().add(new Mesh(body, partMaterial()), lens);
  const mask = zooms ? new Mesh(shape.lens, maskMaterial()) : null;
  if (mask) {
    mask.renderOrder = MASK_ORDER;
    obj.add(mask);
  }
  obj.scale.setScalar(s);
  return {
    obj,
    lens,
    mask,
    base: base * s,
    front: front * s,
    back: back * s,
    eye: small ? 0 : eye,
    vari: zooms ?? null,
  };
}

let unseen: MeshBasicMaterial | null = null;

/** Drawn before all else, it keeps the inside of the tube out of the eyepiece. */
export function maskMaterial(): MeshBasicMaterial {
  unseen ??= new MeshBasicMaterial({ colorWrite: false, side: DoubleSide });
  return unseen;
}

/** A block of the height h that carries the optic where the gun has no rail, or a low one. */
export function opticRiser({ base, front, back }: OpticMount, h: number): Mesh {
  const long = Math.min(0.07, 0.6 * (back - front));
  const middle = (front + back) / 2;
  const kit = new Kit()
    .rbox(0.022, h, long, 0.002, DARK, 0, -base - h / 2, middle)
    .rbox(0.03, 0.006, 0.012, 0.001, MID, 0, -base - 0.7 * h, middle - 0.3 * long);
  return partMesh(kit);
}
