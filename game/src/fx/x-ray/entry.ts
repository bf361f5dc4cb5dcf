// entry.ts: the inside of one body, as the x-ray view draws it: two meshes on the skeleton of its skin.

import type { BufferGeometry, IUniform, SkinnedMesh } from 'three';
import { type AnatomyMaterials, createAnatomyMaterials } from '../../body/anatomy/materials';
import { type AnatomyGeometry, readyAnatomy } from '../../body/anatomy/shapes/geometry';
import type { Creature } from '../../body/creature/creature';
import { onSkeleton } from '../../body/insides/on-skeleton';
import { partAtCuts } from '../../body/insides/parted';
import { clamp01 } from '../../core/maths';
import { S } from '../../core/settings';
import { writeDamage } from './damage';

export interface XRayEntry {
  readonly anat: SkinnedMesh<BufferGeometry, AnatomyMaterials['opaque']>;
  readonly shell: SkinnedMesh<BufferGeometry, AnatomyMaterials['shell']>; // skull and diaphragm: one looks through them
  readonly mats: AnatomyMaterials;
  readonly geometry: AnatomyGeometry;
  // What the damage was last written of
  ver: number;
  arrest: boolean;
  cut: number;
}

const OVER_ALL = 3; // render order

/** Null while the anatomy of its kind is still being built. `time`: the view's clock, s, one for all bodies. */
export function createEntry(c: Creature, time: IUniform<number>): XRayEntry | null {
  const geometry = readyAnatomy(c.def);
  if (!geometry) return null;
  const mats = createAnatomyMaterials();
  mats.u.uTime = time;
  for (const material of [mats.opaque, mats.shell]) followCuts(material, c);
  mats.u.uHeartC.value.fromArray(geometry.heart);
  const anat = onSkeleton(c.mesh, geometry.opaque, mats.opaque);
  const shell = onSkeleton(c.mesh, geometry.shell, mats.shell);
  for (const part of [anat, shell]) {
    part.receiveShadow = false; // it is to be seen, also indoors
    part.visible = false;
  }
  shell.renderOrder = OVER_ALL;
  return { anat, shell, mats, geometry, ver: -1, arrest: false, cut: 0 };
}

/** Bones part where the skin was cut. */
function followCuts(material: AnatomyMaterials['opaque'], { mats: { u } }: Creature): void {
  const { onBeforeCompile } = material;
  const key = material.customProgramCacheKey();
  const { uCutMask, uCutPlanes, uCutEnds } = u;
  material.onBeforeCompile = (shader, renderer) => {
    onBeforeCompile.call(material, shader, renderer);
    Object.assign(shader.uniforms, { uCutMask, uCutPlanes, uCutEnds });
    partAtCuts(shader);
  };
  material.customProgramCacheKey = () => `${key}-parted`;
}

const PULSE_SPEED = 8; // m/s, of the wave that each heartbeat sends through the arteries
const FULL_PULSE = 80; // mmHg

/** Damage and heartbeat as they are now. */
export function prepareEntry(c: Creature, entry: XRayEntry): void {
  const { phys } = c;
  const { cardiacArrest } = phys;
  const beats = S.xray.pulse && !cardiacArrest && phys.hr > 1;
  const pulse = entry.mats.u.uBeat.value;
  pulse.x = phys.beat;
  pulse.y = beats ? clamp01(phys.map / FULL_PULSE) : 0;
  pulse.z = phys.hr / 60 / PULSE_SPEED;

  if (entry.ver === c.structVer && entry.arrest === cardiacArrest && entry.cut === c.cutMask) return;
  entry.ver = c.structVer;
  entry.arrest = cardiacArrest;
  entry.cut = c.cutMask;
  writeDamage(c, entry.mats, entry.geometry.cross);
}

export function disposeEntry({ anat, shell, mats }: XRayEntry): void {
  anat.removeFromParent();
  shell.removeFromParent();
  for (const resource of [mats.opaque, mats.shell, mats.tex]) resource.dispose();
}
