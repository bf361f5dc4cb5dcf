// structures.ts: what an anatomical structure is, and how a list of them gets from the rest pose onto the bones.

import type { RestPoint, SkinBone } from '../shape/body-def';
import { xformPoint } from '../skeleton/transform';

export const KIND = {
  BONE: 0, // costs a bullet energy, and may break
  ORGAN: 1,
  ARTERY: 2, // spurts unless it is internal
  VEIN: 3,
  NERVE: 4,
  CORD: 5, // spinal cord
  SHELL: 6, // bone around an organ: paid at the way in and at the way out
} as const;

export type Kind = (typeof KIND)[keyof typeof KIND];

/** Colours in the x-ray view. */
export const COLORS = {
  bone: 0xe6dcc2,
  boneBroken: 0xd8452e,
  marrow: 0x9b3a2a,
  cartilage: 0xc9d6d2,
  artery: 0xd41c1c,
  vein: 0x2b4fc4,
  nerve: 0xf0cf3c,
  cord: 0xf6e48c,
  brain: 0xdba3a3,
  brainstem: 0xc98585,
  cerebellum: 0xc98f8c,
  heart: 0x8e1a1a,
  lung: 0xe6a0a0,
  liver: 0x6e2a1c,
  spleen: 0x5c2440,
  stomach: 0xcf946e,
  kidney: 0x80302a,
  intestine: 0xd9a37e,
  trachea: 0xd6c6aa,
  pancreas: 0xe0b48a,
  bladder: 0xd8b86a,
  eye: 0xf2f2ee,
} as const;

export type NerveSlot =
  | 'optic'
  | 'plexus'
  | 'cauda'
  | 'femoral'
  | 'sciatic'
  | 'tibial'
  | 'peroneal'
  | 'radial'
  | 'median'
  | 'ulnar';

export type CordLevel = 'c_high' | 'c_low' | 't' | 'l';

export interface StructTraits {
  color?: number;
  bleed?: number; // ml/s when severed, at normal blood pressure
  internal?: boolean; // the blood stays inside the trunk
  cost?: number; // multiplies what bone costs a bullet, 1 when absent
  organ?: string; // organ slot of the physiology
  nerve?: NerveSlot;
  side?: 1 | -1 | 0; // 1 left
  level?: CordLevel;
  spine?: 'c' | 't' | 'l';
  rib?: number; // 1 to 12
  pelvis?: boolean;
  longBone?: number;
  half?: 0 | 1; // proximal, distal
  // How the x-ray view draws it; tracing sees capsules only.
  shape?:
    | 'skull'
    | 'brain'
    | 'cerebellum'
    | 'brainstem'
    | 'vert'
    | 'ringed'
    | 'flat'
    | 'heart'
    | 'lung'
    | 'liver'
    | 'stomach'
    | 'gut'
    | 'bean'
    | 'coil'
    | 'foot'
    | 'hand';
  sdf?:
    | 'jaw'
    | 'sternum'
    | 'heart'
    | 'lung'
    | 'scapula'
    | 'diaphragm'
    | 'liver'
    | 'spleen'
    | 'pelvis'
    | 'patella'
    | 'zygoma';
  clear?: boolean; // leaves room for the orbits and cheekbones
  packed?: boolean; // packed loops ...
  avoid?: 'small'; // ... around the neighbouring organs ...
  face?: 'front'; // ... folded across the front
  haustra?: boolean; // bulging wall
  ringed?: boolean; // cartilage rings
}

/** A capsule, or a sphere without b, as it is authored: in the standing rest pose. */
export interface StructSource extends StructTraits {
  id: string; // shared by all capsules of one vessel, bone or organ
  kind: Kind;
  bone: SkinBone; // that it rides on
  a: RestPoint;
  b: RestPoint | null;
  r: number; // m
}

export interface AnatomyStruct extends StructSource {
  index: number; // in the list
  la: Float32Array; // a and b in the bone's own frame
  lb: Float32Array | null;
  len: number; // m
}

/** Puts each structure into the frame of its bone. `restInv` holds the inverse rest frames, 16 numbers a bone. */
export function buildStructs(list: readonly StructSource[], restInv: Float32Array): AnatomyStruct[] {
  return list.map((source, index) => {
    const local = (p: RestPoint) => {
      const out = new Float32Array(3);
      xformPoint(restInv, 16 * source.bone, p[0], p[1], p[2], out, 0);
      return out;
    };
    const la = local(source.a);
    const lb = source.b && local(source.b);
    const len = lb ? Math.hypot(lb[0] - la[0], lb[1] - la[1], lb[2] - la[2]) : 0;
    return { ...source, index, la, lb, len };
  });
}
