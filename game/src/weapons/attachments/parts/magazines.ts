// magazines.ts: larger magazines. They take the place of the gun's own shape; the mesh that moves in a reload stays.

import { BufferAttribute, type BufferGeometry, type Mesh } from 'three';
import { Kit } from '../../../world/kit';
import type { GunModelData } from '../../long-guns/model-data';
import { ALONG, partMesh, ROUND } from './part-mesh';

const STRETCH: Readonly<Record<string, number>> = { barrett: 1.45, mp5: 1.35 };
const CURVED = new Set(['ak', 'mp5']);
const LEAN = 0.35; // of what it is stretched by: a longer bottom follows the curve

/** `own` is the factory's, unpainted. What comes back is either it or a new one. */
export function magGeometry(id: string | null, own: BufferGeometry, kind: string): BufferGeometry {
  if (id === 'ext') return extended(own, kind);
  return id === 'drum' ? drum(own, kind) : own;
}

function extended(own: BufferGeometry, kind: string): BufferGeometry {
  const longer = own.clone();
  longer.userData = {}; // the clone's is the original's own: it would take its paint from there
  const { top } = place(own);
  const f = STRETCH[kind] ?? 1.5;
  const position = longer.getAttribute('position');
  for (let i = 0; i < position.count; i++) {
    const down = top - position.getY(i);
    position.setY(i, top - down * f);
    if (CURVED.has(kind)) position.setZ(i, position.getZ(i) - down * (f - 1) * LEAN);
  }
  longer.computeBoundingBox();
  longer.computeBoundingSphere();
  return longer;
}

function place(shape: BufferGeometry): { top: number; middle: number } {
  shape.computeBoundingBox();
  const { min, max } = shape.boundingBox ?? { min: { z: 0 }, max: { y: 0, z: 0 } };
  return { top: max.y, middle: (min.z + max.z) / 2 };
}

interface DrumPlace {
  down: number; // m from the magazine's top to the drum's axis
  back: number; // m from the magazine's middle to it
  neck: number; // and to the neck, which stands in the well
}

/** Between the trigger guard, the hand and the launcher under the barrel there is one free place on each rifle. */
const DRUM_AT: Readonly<Record<string, DrumPlace>> = {
  ak: { down: 0.124, back: 0.048, neck: 0.031 },
  ar: { down: 0.172, back: 0.052, neck: 0.016 },
};
const ANYWHERE: DrumPlace = { down: 0.115, back: -0.012, neck: 0 };

const BODY = 0x2b2d30;
const RIB = 0x1b1c1e;
const KNOB = 0x3a3c40;

function drum(own: BufferGeometry, kind: string): BufferGeometry {
  const { top, middle } = place(own);
  const { down, back, neck } = DRUM_AT[kind] ?? ANYWHERE;
  const [y, z] = [top - down, middle + back];
  const across = (r: number, wide: number, color: number) =>
    kit.cyl(r, wide, color, 0, y, z, 0, 0, ALONG, ROUND);
  const kit = new Kit().rbox(0.028, down, 0.05, 0.004, BODY, 0, top - down / 2, middle + neck);
  across(0.074, 0.068, BODY);
  across(0.07, 0.074, RIB);
  across(0.024, 0.078, KNOB);
  for (let i = 0; i < 6; i++) {
    const angle = (i * Math.PI) / 3;
    kit.rbox(
      0.07,
      0.006,
      0.02,
      0.001,
      RIB,
      0,
      y + 0.0735 * Math.sin(angle),
      z + 0.0735 * Math.cos(angle),
      Math.PI / 2 - angle,
    );
  }
  const shape = kit.geometry();
  shape.setAttribute('aWood', new BufferAttribute(new Float32Array(shape.getAttribute('position').count), 1));
  return shape;
}

/** The shotgun's magazine is a tube under the barrel. A model without one gets none. */
export function shotgunTube({ boxes, muzzle0 }: GunModelData): Mesh | null {
  const tube = boxes?.tube;
  if (!tube || !muzzle0) return null;
  const { min, max } = tube;
  const r = (max.y - min.y) / 2;
  const y = (max.y + min.y) / 2;
  const end = Math.min(min.z - 0.05, muzzle0.z + 0.03);
  const [low, high] = [y - r / 2, muzzle0.y + r / 2];
  const kit = new Kit()
    .cyl(0.98 * r, min.z - end, 0x2e3034, 0, y, (min.z + end) / 2, ALONG, 0, 0, ROUND)
    .cyl(1.12 * r, 0.012, 0x1a1b1d, 0, y, end + 0.006, ALONG, 0, 0, ROUND)
    .rbox(1.6 * r, high - low, 0.012, 0.002, 0x1a1b1d, 0, (low + high) / 2, end + 0.02);
  return partMesh(kit);
}
