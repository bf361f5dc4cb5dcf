// cavity-view.ts: the inside of a body behind the holes in its skin: a wall with a cut edge, and the body's own bones and
// organs. Only where the hole is in sight, which a mask marks in the stencil buffer.

import {
  AlwaysStencilFunc,
  EqualStencilFunc,
  KeepStencilOp,
  type Material,
  ReplaceStencilOp,
  Vector3,
  Vector4,
} from 'three';
import { S } from '../../core/settings';
import { readyAnatomy } from '../anatomy/shapes/geometry';
import type { Creature } from '../creature/creature';
import { WOUND } from '../creature/wound-kind';
import type { Wound } from '../creature/wounds';
import { restLength } from '../health/rest-places';
import type { BodyDef } from '../shape/body-def';
import {
  type CavityUniforms,
  createHoleMaskMaterial,
  createWallMaterial,
  MAX_CAV,
} from '../skin/cavity-materials';
import { restNormal } from '../skin/write-marks';
import { followSkin, onSkeleton } from './on-skeleton';
import { organMaterial } from './organ-material';

const AVERAGE = 1.75; // m, a person's height

type Parts = ReturnType<typeof createParts>;

export class CavityView {
  readonly cu: CavityUniforms;
  /** Null while the anatomy of its kind is still being built, when the skin itself closes the holes, and with less gore. */
  private parts: Parts | null = null;

  constructor(readonly c: Creature) {
    this.cu = cavityUniforms(c.def);
    this.refresh();
  }

  /** Reads the body's holes again. A wound lies in the marks' texture where it lies in their list. */
  refresh(): void {
    const { c, cu } = this;
    const { slots } = c.marks;
    findHoles(slots);
    for (let n = 0; n < holes.length; n++) {
      const w = slots[holes[n]];
      const { rp } = w;
      cu.uCav.value[n].set(rp[0], rp[1], rp[2], w.hole);
      cu.uCavN.value[n].fromArray(restNormal(c.def, w));
      cu.uCavK.value[n] = w.kind === WOUND.HEAD_DEFECT ? 1 : 0;
      cu.uCavI.value[n] = holes[n];
    }
    cu.uNC.value = holes.length;
  }

  /** Once a frame, after the bones have moved. */
  sync(xrayOn: boolean): void {
    const { c } = this;
    if (S.fx.cavity) this.parts ??= createParts(c, this.cu);
    if (!this.parts) return;
    const visible = S.fx.cavity && !xrayOn;
    const { mask, wall, organs } = this.parts;
    mask.geometry = wall.geometry = c.mesh.geometry; // a cut gives the body a skin of its own
    followSkin(mask, c.mesh, visible);
    followSkin(wall, c.mesh, visible);
    followSkin(organs, c.mesh, visible);
  }

  dispose(): void {
    if (!this.parts) return;
    for (const part of Object.values(this.parts)) {
      part.removeFromParent();
      part.material.dispose();
    }
    this.parts = null;
    this.c.mats.u.uOrgansDrawn.value = false;
  }
}

export const cavityUniforms = (def: BodyDef): CavityUniforms => ({
  uCav: { value: Array.from({ length: MAX_CAV }, () => new Vector4()) },
  uCavN: { value: Array.from({ length: MAX_CAV }, () => new Vector3(0, 0, 1)) },
  uCavK: { value: new Float32Array(MAX_CAV) },
  uCavI: { value: new Int32Array(MAX_CAV) },
  uNC: { value: 0 },
  uWallScale: { value: restLength(def, def.height) / AVERAGE },
  uRib: { value: def.kind === 'human' ? 1 : 0 },
});

const holes: number[] = []; // places in the list of wounds

/** The largest, if there are too many: a small hole without an inside is the least noticeable. */
function findHoles(slots: readonly Wound[]): void {
  holes.length = 0;
  for (let i = 0; i < slots.length; i++) {
    if (slots[i].kind >= WOUND.DEFECT && !slots[i].detached) holes.push(i);
  }
  if (holes.length <= MAX_CAV) return;
  holes.sort((a, b) => slots[b].hole - slots[a].hole);
  holes.length = MAX_CAV;
}

let views = 0;

function createParts(c: Creature, cu: CavityUniforms) {
  const anatomy = readyAnatomy(c.def);
  if (!anatomy) return null;
  const { mesh, mats, def, world } = c;
  const mark = (views++ % 255) + 1; // bodies before each other must not open each other
  const parts = {
    mask: onSkeleton(mesh, mesh.geometry, marking(createHoleMaskMaterial(mats.u, cu), mark)),
    wall: onSkeleton(mesh, mesh.geometry, whereMarked(createWallMaterial(mats.u, cu), mark)),
    organs: onSkeleton(mesh, anatomy.opaque, whereMarked(organMaterial(mats.u, cu, def), mark)),
  };
  parts.mask.renderOrder = 1; // the skin comes first
  parts.wall.renderOrder = parts.organs.renderOrder = 2;
  world.scene.add(parts.mask, parts.wall, parts.organs);
  mats.u.uOrgansDrawn.value = true;
  return parts;
}

/** Only where the hole itself is in sight. */
export function marking<M extends Material>(material: M, mark: number): M {
  material.stencilWrite = true;
  material.stencilRef = mark;
  material.stencilFunc = AlwaysStencilFunc;
  material.stencilZPass = ReplaceStencilOp;
  return material;
}

export function whereMarked<M extends Material>(material: M, mark: number): M {
  material.stencilWrite = true;
  material.stencilRef = mark;
  material.stencilFunc = EqualStencilFunc;
  material.stencilZPass = KeepStencilOp;
  return material;
}
