// edges.ts: a car that hangs over an edge slips off: into a pool, or down from a wall, a crate or a platform.

import { Vector3 } from 'three';
import { pull } from '../../core/gravity';
import type { World } from '../../world/world';
import type { Car } from '../car';

const SLIPS = 1.5; // m/s
const SLIDES = 12; // m/s2
const TURNS = 0.2; // rad/s for each corner
const REACH = 0.4; // m: ground that is this much lower than the car carries nothing,
const STANDS = 0.15; // or so much where it would stand on it
const HANGS = 0.5; // m/s up or down, at most

const CORNERS = [
  [1, 1],
  [-1, 1],
  [1, -1],
  [-1, -1],
] as const;

const v = new Vector3();

/** Once nothing is under its middle. */
export function slipOff(car: Car, h: number, world: World): void {
  const { pos, sp } = car;
  if (sp[0].ground && sp[1].ground && sp[2].ground && sp[3].ground) return;
  const hole = world.inHole(pos.x, pos.z);
  const reach = car.afloat ? 0 : hole ? REACH : STANDS; // what it floats over doesn't hold it
  if (Math.abs(car.vy) > HANGS || !isOpen(world, pos.x, pos.y, pos.z, reach)) return;
  if (hole) leaveCorners(car, h, world, reach);
  else if (!world.hills && !flies(car, h)) slideDown(car, h); // a bus bridges the foot of a hill, nose and tail
}

const flies = ({ vy, _vPre }: Car, h: number): boolean => vy <= _vPre.y - (pull() * h) / 2;

/** Away from the corners that still lie on something. */
function leaveCorners(car: Car, h: number, world: World, reach: number): void {
  const { pos, heading, spec } = car;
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

/** On dry land something may carry it high above the ground: there it leans to where nothing does. */
function slideDown(car: Car, h: number): void {
  const { pitch, roll, spec, sp } = car;
  const leans = spec.tilt / 2;
  let aside = 0;
  let ahead = 0;
  if (pitch < -leans && !sp[0].ground && !sp[1].ground) ahead = 1;
  else if (pitch > leans && !sp[2].ground && !sp[3].ground) ahead = -1;
  if (roll > leans && !sp[0].ground && !sp[2].ground) aside = 1;
  else if (roll < -leans && !sp[1].ground && !sp[3].ground) aside = -1;
  if (aside !== 0 || ahead !== 0) slip(car, aside, ahead, h);
}

/** Faster and faster to its left and ahead, past what its tyres hold. */
export function slip(car: Car, aside: number, ahead: number, h: number): void {
  const s = Math.sin(car.heading);
  const c = Math.cos(car.heading);
  const x = aside * c + ahead * s;
  const z = ahead * c - aside * s;
  car.vel(v);
  if (v.x * x + v.z * z < SLIPS) car.setVel(v.x + SLIDES * x * h, v.z + SLIDES * z * h);
}

const isOpen = (world: World, x: number, y: number, z: number, reach: number): boolean =>
  world.groundAt(x, z, y + REACH) < y - reach;
