// blood-layers.ts: what lands on a car stays on it.

import { Box3, type Matrix4, type Mesh, Vector3 } from 'three';
import type { BloodBody, MeshHit } from '../fx/paint/bodies';
import type { Car } from './car';
import type { BumperPart } from './parts';

/** On the shell and its parts. The windscreen's and the cabin's colliders pass on what they catch. */
export function coatBody(car: Car, shell: Mesh): void {
  const { deform, mat, mover, upper } = car;
  const blood = layer(car, shell, deform.box.clone());
  for (const m of [mover, ...upper]) m.blood = blood;
  if (!blood) return;
  blood.matrixFn = (out) => out.copy(mat);
  blood.precise = (ox, oy, oz, dx, dy, dz, maxT, out) => {
    const t = deform.raycast(ox, oy, oz, dx, dy, dz, maxT, out);
    return t >= 0 && fromWithin(out, dx, dy, dz) ? -1 : t;
  };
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
