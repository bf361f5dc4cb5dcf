// edges.ts: a car that hangs at a pool's edge by a wheel, its nose or its side slips off.

import type { World } from '../../world/world';
import type { Car } from '../car';

const SLIPS = 1.5; // m/s
const TURNS = 0.2; // rad/s for each corner
const REACH = 0.4; // m: ground that is this much lower than the car carries nothing
const HANGS = 0.5; // m/s up or down, at most

const CORNERS = [
  [1, 1],
  [-1, 1],
  [1, -1],
  [-1, -1],
] as const;

/** Away from the corners that still lie on something, once its middle doesn't. */
export function slipOff(car: Car, h: number, world: World): void {
  const { pos, heading, spec, sp } = car;
  if (sp[0].ground && sp[1].ground && sp[2].ground && sp[3].ground) return;
  const reach = car.afloat ? 0 : REACH; // what it floats over doesn't hold it
  if (Math.abs(car.vy) > HANGS || !isOpen(world, pos.x, pos.y, pos.z, reach)) return;
  const s = Math.sin(heading);
  const c = Math.cos(heading);
  let aside = 0;
  let ahead = 0;
  let turn = 0; // one that hangs by two opposite corners doesn't fit in: it turns until it does
  for (const [left, front] of CORNERS) {
    const lx = (left * spec.wid) / 2;
    const lz = (front * spec.len) / 2;
    const y = pos.y + lz * car.pitch - lx * car.roll;
    if (isOpen(world, pos.x + lx * c + lz * s, y, pos.z + lz * c - lx * s, reach)) continue;
    aside -= left;
    ahead -= front;
    turn -= left * front;
  }
  const by = SLIPS * h;
  pos.x += (aside * c + ahead * s) * by;
  pos.z += (ahead * c - aside * s) * by;
  car.heading += turn * TURNS * h;
}

const isOpen = (world: World, x: number, y: number, z: number, reach: number): boolean =>
  world.groundAt(x, z, y + REACH) < y - reach;
