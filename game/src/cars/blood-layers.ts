// blood-layers.ts: what lands on a car stays on it.

import { Box3, type Matrix4, type Mesh, Vector3 } from 'three';
import type { BloodBody, MeshHit } from '../fx/paint/bodies';
import { swallow } from './aboard/rays';
import type { Car } from './car';
import { leafOf, rayLeaves } from './doors/leaf-rays';
import type { BumperPart } from './parts';

/** On the shell and its parts. The windscreen's and the cabin's colliders pass on what they catch. */
export function coatBody(car: Car, shell: Mesh): void {
  const { deform, mat, mover, upper, doorSt } = car;
  const blood = layer(car, shell, deform.box.clone());
  for (const m of [mover, ...upper, ...doorSt.map(({ mv }) => mv)]) m.blood = blood;
  if (!blood) return;
  blood.matrixFn = (out) => out.copy(mat);
  blood.precise = (ox, oy, oz, dx, dy, dz, maxT, out) => {
    const t = deform.raycast(ox, oy, oz, dx, dy, dz, maxT, out);
    const body = t >= 0 && fromWithin(out, dx, dy, dz) ? -1 : t;
    const door = onDoor(car, from.set(ox, oy, oz), way.set(dx, dy, dz), body < 0 ? maxT : body, out);
    return door < 0 ? body : door;
  };
}

const from = new Vector3();
const way = new Vector3();
const n = new Vector3();

const PADDING = 0.2; // m from a door's panel to the inside of its trim, at most

/**
 * What flies along d and meets a door's panel at p, both of the world, may have come through its trim: then `out` says
 * where, and the layer that shows it is returned.
 */
export function trimBefore(car: Car, p: Vector3, d: Vector3, out: MeshHit): BloodBody | null {
  from.copy(p).addScaledVector(d, -PADDING).applyMatrix4(car.inv);
  way.copy(d).transformDirection(car.inv);
  out.on = null;
  return onDoor(car, from, way, PADDING, out) < 0 ? null : out.on;
}

/** In the car's frame: on the paint of a door that isn't shut, or on its trim, which the cabin's layers show. */
function onDoor(car: Car, o: Vector3, d: Vector3, maxT: number, out: MeshHit): number {
  const outside = rayLeaves(car, car.deform, o, d, maxT, out);
  if (!car.ideform) return outside;
  const inside = rayLeaves(car, car.ideform, o, d, outside < 0 ? maxT : outside, out);
  if (inside < 0) {
    const leaf = outside < 0 ? null : leafOf(car, out.tri);
    if (leaf && n.copy(out.rn).transformDirection(leaf).dot(d) > 0) swallow(out); // on the back of a bare frame
    return outside;
  }
  const { z } = out.rest;
  out.on = car.cabinSlices.find(({ z0, z1 }) => z >= z0 && z < z1)?.blood ?? null;
  if (!out.on) swallow(out);
  return inside;
}

/** Its inner face is the cabin's: nothing there shows on the outside. */
const fromWithin = ({ rn }: MeshHit, dx: number, dy: number, dz: number): boolean =>
  rn.x * dx + rn.y * dy + rn.z * dz > 0;

/** Each bumper can hang down, or come off. */
export function coatBumpers(car: Car): void {
  for (const bumper of car.bumpers) {
    const { mesh } = bumper.part;
    const blood = layer(car, mesh, null);
    bumper.blood = bumper.part.blood = blood;
    stainWithCar(car, bumper.part);
  }
}

/** What lands on a bumper finds it where the physics has the car. */
export function stainWithCar(car: Car, { blood, mesh }: BumperPart): void {
  if (blood) blood.matrixFn = (out: Matrix4) => out.multiplyMatrices(car.mat, mesh.matrix);
}

/** As large as a plain wheel, whatever rim it shows. */
export function coatWheels(car: Car): void {
  const { wr, tw } = car.spec;
  const box = new Box3(new Vector3(-tw / 2, -wr, -wr), new Vector3(tw / 2, wr, wr));
  for (const wheel of car.wheels) wheel.blood = layer(car, wheel.spin, box);
}

/** Clean again, inside and out. */
export function wash({ game, mover, bumpers, wheels, cabinSlices }: Car): void {
  const layers = [mover, ...bumpers.map(({ part }) => part), ...wheels, ...cabinSlices].map(
    ({ blood }) => blood,
  );
  for (const blood of layers) game.blood?.surf.clearBody(blood);
  for (const wheel of wheels) wheel.wet = 0;
}

const layer = ({ game }: Car, mesh: Mesh, box: Box3 | null): BloodBody | null =>
  game.blood?.surf.addBody(mesh, box) ?? null;
