// warm-up.ts: the bodies of a map's cars, one after the other, once the game can be seen, and what may be mounted later.

import { BoxGeometry, type Object3D, Vector3 } from 'three';
import { nextFrame } from '../core/waiting';
import { compileSafe } from '../fx/compile-safe';
import { appear } from '../fx/draw-unseen';
import { cabinWaterMesh } from '../fx/water/cabin-surface';
import type { Game } from '../game';
import { carAhead } from '../world/first-hit';
import { dressNow, endBareness } from './build';
import type { Car } from './car';
import { gearMesh } from './details/mount-gear';
import { Moto } from './moto/moto';
import { DeformBody } from './shell/deform-body';
import { rayHit } from './shell/ray';
import { plateLabel } from './wheels/plate-label';

/** All of the map's, unless their own or their start's turn came sooner. */
export async function dressCars(game: Game): Promise<void> {
  const bare = game.bareCars ?? [];
  game.bareCars = null; // a car that is made from now on has a body at once, unless its maker asks for a bare one
  await Promise.all(bare.map(dressSoon));
}

/** Behind the cover: those that the start needs. */
export function dressFirst({ bareCars }: Game): void {
  for (const car of bareCars ?? []) if (car.first && car.bare) dressNow(car);
}

let queue: Promise<void> = Promise.resolve();

/** Gives a bare car its body while the game goes on, after those that wait already. Resolves when it can be seen. */
export function dressSoon(car: Car): Promise<void> {
  queue = queue.then(() => dressInSteps(car)).catch((error) => console.warn(`body of a ${car.kind}`, error));
  return queue;
}

const PIECE = 4; // ms of a frame, or one step where that takes longer: what holds frames up must not add up

async function dressInSteps(car: Car): Promise<void> {
  if (!car.bare) return;
  const { game, group } = car;
  const { renderer, camera, world } = game;
  let since = performance.now();
  for (const _ of car._dress()) {
    if (performance.now() - since < PIECE) continue;
    await nextFrame();
    since = performance.now();
  }
  await nextFrame();
  endBareness(car);
  await compileSafe(renderer, group, camera, undefined, world.scene);
  world.scene.add(group);
  const { visible } = group; // a scenario may hide it
  await appear(group);
  group.visible = visible;
}

/**
 * Front gear, the print on weight plates, airbags, the water in a cabin and who rides a motorbike have shaders of their
 * own.
 */
export function* warmUpEquipment({ cars, blood }: Game): Generator<Object3D> {
  const bike = cars.find((one) => one instanceof Moto);
  if (bike?.rig) {
    const rider = bike.rig.rider.clone();
    rider.visible = true;
    yield rider;
  }
  const car = cars.find(({ spec }) => spec.car);
  if (!car) return;
  yield plateLabel(car.spec, 1);
  const gear = gearMesh(car, 'pushbar');
  if (car.mover.blood) blood.surf._patchBody(gear.material, car.mover.blood);
  yield gear;
  yield car.bags[0].mesh.clone();
  const { hull, inv } = car;
  const { cab } = car.spec;
  if (!hull || !cab) return;
  const water = cabinWaterMesh({ hull, inv, spec: { cab } });
  water.visible = true;
  yield water;
}

const DENTS = 12;
const RAYS = 40; // for each, but fewer for the first, whose every line is new

/** The browser translates what has run often: without this, the first dent of a game cost several times as much. */
export function* warmUpDents(game: Game): Generator<undefined> {
  const tin = new DeformBody(new BoxGeometry(1.8, 1.4, 4.5, 20, 16, 50));
  const hit = rayHit();
  const from = new Vector3();
  const way = new Vector3();
  yield;
  for (let n = 0; n < DENTS; n++) {
    tin.dent(0.9, 0.3, 0.3 * n - 2, -1, 0, 0, 0.1, 0.6);
    const pos = game.cars[n % game.cars.length]?.pos ?? from;
    for (let k = 0; k < Math.min(RAYS, 4 + 8 * n); k++) {
      tin.raycast(3, 0, 0.1 * k - 2, -1, 0.01 * k, 0, 4, hit);
      from.set(Math.sin(k), 0.15, Math.cos(k)).multiplyScalar(4).add(pos);
      carAhead(
        game,
        from,
        way
          .set(0.03 * k, 0.5, 0)
          .add(pos)
          .sub(from)
          .normalize(),
        8,
        null,
        true,
      );
    }
    yield;
  }
}
