// bumpers.ts: a bumper comes loose at one end, and then falls off.

import { Vector3 } from 'three';
import { either, uniform } from '../../core/random';
import { stainWithCar } from '../blood-layers';
import type { Car } from '../car';
import type { BumperMover } from '../parts';
import { anySpin, fall } from './falling';

const LOOSE = 0.55; // of its strength, below which one end hangs down

const at = new Vector3();

/** `side`: 1 it was struck on the left, -1 on the right. */
export function bumperHit(car: Car, bumper: BumperMover, damage: number, side: number): void {
  const { part } = bumper;
  if (part.deb || damage <= 0) return;
  part.hp -= damage;
  if (part.hp < LOOSE && part.hinge === 0) {
    part.hinge = -side || either(1, -1);
    car.game.audio.clank(0.8, part.mesh.getWorldPosition(at));
  }
  if (part.hp <= 0) detach(car, bumper);
}

export function detach(car: Car, bumper: BumperMover): void {
  const { part, sg } = bumper;
  if (part.deb) return;
  const { game, heading } = car;
  const { mesh } = part;
  game.world.scene.attach(mesh);
  const s = Math.sin(heading);
  const c = Math.cos(heading);
  const aside = uniform(-1.5, 1.5);
  const v = car.vel(new Vector3());
  v.x += aside * c + 1.5 * sg * s;
  v.y += uniform(1.5, 2.5);
  v.z += 1.5 * sg * c - aside * s;
  part.deb = { v, w: anySpin(3, 2, 3), rest: 0 };
  car._litter = true;
  bumper.active = false;
  if (part.blood) part.blood.matrixFn = null; // from now on its stains follow the mesh
  game.audio.clank(1, mesh.position);
}

export function reattach(car: Car, bumper: BumperMover): void {
  const { part } = bumper;
  const { mesh } = part;
  car.body.add(mesh);
  part.hp = 1;
  part.hinge = part.droop = 0;
  part.deb = null;
  mesh.rotation.set(0, 0, 0);
  bumper.active = true;
  stainWithCar(car, part);
}

/** One substep of those that lie about. */
export function moveFallen({ bumpers, game, spec }: Car, h: number): void {
  const [long, high] = spec.bumperDim;
  for (const { part } of bumpers) {
    if (part.deb) fall(game.world, part.mesh, part.deb, high / 2, long / 2 - high / 2, h);
  }
}
