// homes.ts: a place of its own for each car that is put back to where it was launched.

import { Vector3 } from 'three';
import { flat } from '../../core/maths';
import type { World } from '../../world/world';
import type { Car } from '../car';
import { overlaps, type Rectangle, rectangle } from './overlap';

const BETWEEN = 0.5; // m beside the next one
const FREE = 0.2; // m at both sides, whatever stands there: people get on and off
const TRIES = 60; // past eleven others on one side, where a wall stands on the other
const AT = 0.6; // m over the ground: what lies lower keeps no car out
const LEVEL = 0.3; // m

const here = rectangle();
const there = rectangle();
const normal = new Vector3();

/** Of several that were launched from one spot, the later ones get the next free places, in turn to its left and right. */
export function parkApart(launched: readonly Car[], cars: readonly Car[], world: World): void {
  const settled = cars.filter((car) => !launched.includes(car));
  for (const car of launched) {
    const { x, z, heading } = car.home;
    for (let n = 0; n < TRIES; n++) {
      const aside = (n % 2 ? 1 : -1) * Math.ceil(n / 2) * (car.spec.wid + BETWEEN);
      const home = { x: x + aside * Math.cos(heading), z: z - aside * Math.sin(heading), heading };
      if (n > 0 && !isReached(world, car, home)) continue;
      if (settled.some((other) => overlaps(lieAt(other, other.home, here), lieAt(car, home, there))))
        continue;
      car.home = home;
      break;
    }
    settled.push(car);
  }
}

function lieAt({ spec }: Car, { x, z, heading }: Car['home'], out: Rectangle): Rectangle {
  return Object.assign(out, {
    ...{ x, z, halfLength: spec.len / 2, halfWidth: spec.wid / 2 + FREE },
    ...{ fx: Math.sin(heading), fz: Math.cos(heading) },
  });
}

/** Over level ground, with no wall between. */
function isReached(world: World, { home, spec }: Car, { x, z }: Car['home']): boolean {
  const ground = world.groundAt(home.x, home.z, 1);
  if (Math.abs(world.groundAt(x, z, 1) - ground) > LEVEL) return false;
  const [dx, dz] = [x - home.x, z - home.z];
  const far = flat(dx, dz);
  const free = far + spec.wid / 2;
  const y = ground + AT;
  return world.raycast(home.x, y, home.z, dx / far, 0, dz / far, free, normal) >= free;
}
