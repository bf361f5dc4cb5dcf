// reset.ts: a car made whole where it stands, or put back at its home as new.

import { groundUnder } from '../../world/floor';
import { packAway } from '../airbags/bags';
import { wash } from '../blood-layers';
import type { Car } from '../car';
import { stir } from '../driving/parked';
import { stand } from '../driving/place';
import { forgetEscapes } from '../escape/enrol';
import { vehInit } from '../fire/vehicle';
import { dry } from '../water/reset';
import { reattach } from './bumpers';
import { fitCabin } from './flat-roof';
import { fixLoose } from './loose-parts';

/** Whole, dry and not burnt. Also what a new car begins with, before it has a body. */
export function resetDamage(car: Car): void {
  const { spec, lights, ext } = car;
  const w = [0, 1, 2, 3].map(() => ({ toe: 0, camber: 0, flat: 0, leak: 0, wear: 0 }));
  car.dmg = { engine: 1, crackT: 0, w };
  ext.f = ext.b = spec.len / 2;
  car._hitCD = 0;
  car.roofCrush = car._roofAcc = 0;
  fitCabin(car);
  forgetEscapes(car);
  fixLoose(car);
  car.tech?.repair();
  for (const bag of car.bags) packAway(bag);
  vehInit(car);
  dry(car);
  for (const lamp of lights) lamp.broken = false;
  for (const bumper of car.bumpers) reattach(car, bumper);
  car._litter = false;
  if (car.gear) car.setGear(car.gearType);
}

/** Its driver stays at the wheel, and its stains on it. */
export function repair(car: Car, quiet: boolean): void {
  renew(car, quiet);
}

export function respawn(car: Car, bags: boolean, quiet: boolean): void {
  const { game, home } = car;
  if (car.rocket) Object.assign(car.rocket, { active: false, mode: 'idle' });
  car.airbagsOn = bags && car.bags.length > 0;
  if (game.player.vehicle === car) game.exitCar();
  letGo(car);
  stand(car, { ...home, y: groundUnder(game.world, home.x, home.z, 1) }, home.heading);
  wash(car);
  renew(car, quiet);
}

function renew(car: Car, quiet: boolean): void {
  const { game } = car;
  stir(car);
  car.deform?.reset();
  car._resetDamage();
  car._resetDoors();
  car._syncMover();
  game.world.movers.sync(); // or it pushes the player as if it still faced its old way
  car.update(0);
  game.doors?.resetAttached(car);
  if (!quiet) game.audio.click();
}

/** Whoever holds on to it, and every rope. */
export function letGo(car: Car): void {
  const { grips, creatures, ropes } = car.game;
  for (const c of creatures) if (c.grip?.mover?.owner === car) grips.release(c);
  ropes.forgetOwner(car);
}
