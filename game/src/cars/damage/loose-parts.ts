// loose-parts.ts: small parts that may come off: an inner mirror, or a motorbike's lamps and plate.

import { type Object3D, type Quaternion, Vector3 } from 'three';
import { uniform } from '../../core/random';
import type { Car } from '../car';
import { anySpin, type FallenPart, fall, SMALL } from './falling';

export interface LoosePart {
  readonly mesh: Object3D;
  readonly r: number; // m, its middle over the ground when it lies there
  readonly parent: Object3D; // where it belongs,
  readonly p0: Vector3; // and how it is fixed there
  readonly q0: Quaternion;
  deb: FallenPart | null; // it has fallen off
}

/** A part that hangs on the car already. */
export function addLoose(car: Car, mesh: Object3D, r: number): LoosePart {
  const { parent, position, quaternion } = mesh;
  if (!parent) throw new Error('A loose part must hang on its car first.');
  const part: LoosePart = { mesh, r, parent, p0: position.clone(), q0: quaternion.clone(), deb: null };
  car.loose.push(part);
  return part;
}

/** False: it is off already. */
export function dropLoose(car: Car, part: LoosePart | null, kick: number): boolean {
  if (!part || part.deb) return false;
  const { game } = car;
  const v = car.vel(new Vector3());
  v.x += uniform(-1.5, 1.5) * kick;
  v.y += uniform(0.8, 2.3) * kick;
  v.z += uniform(-1.5, 1.5) * kick;
  game.world.scene.attach(part.mesh);
  part.deb = { v, w: anySpin(4.5, 3, 4.5), rest: 0 };
  game.audio.tink(0.5, part.mesh.position);
  return true;
}

export function moveLoose({ loose, game }: Car, h: number): void {
  for (const { mesh, deb, r } of loose) if (deb) fall(game.world, mesh, deb, r, 0, h, SMALL);
}

export function fixLoose({ loose }: Car): void {
  for (const part of loose) {
    if (!part.deb) continue;
    part.deb = null;
    part.parent.add(part.mesh);
    part.mesh.position.copy(part.p0);
    part.mesh.quaternion.copy(part.q0);
  }
}
