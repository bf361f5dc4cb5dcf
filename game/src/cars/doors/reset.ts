// reset.ts: every door back on its hinges, shut and whole.

import type { Car } from '../car';

export function resetDoors(car: Car): void {
  for (const door of car.doorSt) {
    door.a = door.was = door.om = door.minA = door.sag = door.crush = 0;
    door.target = door.off = null;
    door.latched = true;
    door.jam = false;
    door.life = 1;
  }
  car.lostDoors = 0;
  if (car.body) car.body.frustumCulled = true;
  for (const { mesh } of car.cabinSlices) mesh.frustumCulled = true;
  car._doorVel.x = Number.NaN; // where it is put next, nothing swings
  car._doorPose();
  car._doorMovers();
}
