// way-out.ts: takes somebody out of a flooded car into the water beside it.

import { Vector3 } from 'three';
import type { Human } from '../../body/human/human';
import { spotTaken } from '../aboard/elbow-room';
import type { Car } from '../car';
import type { WaterExit } from './records';

const AWAY = 0.45; // m from the car's side
const OUT = 0.5; // m from a window
const HIPS = 0.9; // m that feet are below them
const LEAVES_ALONE = 240; // substeps in which the car doesn't push: neither door nor sill flings anybody
const ALONG = [0, -0.7, 0.7, -1.4, 1.4]; // m, where there is room when there is none beside the exit
const BODY = 0.25; // m, radius

const local = new Vector3(); // in the car's frame
const spot = new Vector3(); // in the world, where the feet are put
const normal = new Vector3();
const inside = new Vector3(); // in the frame of another car

/** On its own it then floats or swims up. */
export function waterOut(car: Car, c: Human, exit: WaterExit): void {
  const seat = car.riders.findIndex((rider) => rider.c === c);
  if (seat >= 0) car._dropRider(seat);
  const k = car.aboard.indexOf(c);
  if (k >= 0) car._unboard(k);
  const heading = car.heading + ('st' in exit ? besideDoor(car, exit.st.d) : beforeWindow(car, exit.win));
  findRoom(car, c);
  const { x, y, z } = spot;
  const { rag, loco } = c;
  rag.reset(x, y, z, heading);
  loco.place(x, y, z, heading);
  loco.mode = 'stand';
  c.prevT.set(rag.T);
  c.syncPose();
  rag.noCar = car;
  rag.noCarN = LEAVES_ALONE;
  c._esc = null;
  c.setState('fallen');
  const { water, world } = car.game;
  water.bubbles(x, Math.min(y + 0.8, world.pool.water - 0.05), z, 25, 0.02);
}

type Door = Car['spec']['doors'][number];

/** Both write `local` and return the way one faces there, rad from the car's. */
function besideDoor({ spec }: Car, { sg, gap }: Door): number {
  local.set(sg * (spec.wid / 2 + AWAY), (spec.cab?.floor ?? 0) + 0.05, (gap[0] + gap[1]) / 2);
  return (sg * Math.PI) / 2;
}

function beforeWindow({ spec }: Car, win: number): number {
  const { o, X, Y, Z, u0, u1, v0, v1 } = spec.windows[win];
  local
    .copy(o)
    .addScaledVector(X, (u0 + u1) / 2)
    .addScaledVector(Y, (v0 + v1) / 2)
    .addScaledVector(Z, OUT);
  local.y = Math.max(spec.cab?.floor ?? 0, local.y - HIPS);
  if (Math.abs(Z.x) > 0.5) return (Math.sign(Z.x) * Math.PI) / 2;
  return Z.z > 0 ? 0 : Math.PI;
}

/** Beside the pool's wall one comes out further along the car, or else up over its roof. */
function findRoom(car: Car, c: Human): void {
  const { x, y, z } = local;
  for (const along of ALONG) if (hasRoom(car, c, x, y, z + along)) return;
  if (!hasRoom(car, c, 0, car.spec.y1 + 0.05, z)) hasRoom(car, c, x, y, z);
}

/** Writes `spot` in any case. */
function hasRoom(car: Car, c: Human, lx: number, ly: number, lz: number): boolean {
  const { game, mat } = car;
  const { world } = game;
  const { x, y, z } = spot.set(lx, ly, lz).applyMatrix4(mat);
  spot.y = Math.max(y, world.groundAt(x, z, y + 0.5));
  const walled = [0.4, 1.3].some((up) => world.sphere(x, spot.y + up, z, BODY, normal) > 0);
  return !walled && !spotTaken(game, c, spot) && !game.cars.some((other) => other !== car && isIn(other));
}

function isIn({ inv, spec }: Car): boolean {
  const l = inside.copy(spot).applyMatrix4(inv);
  return (
    Math.abs(l.x) < spec.wid / 2 + BODY && Math.abs(l.z) < spec.len / 2 + BODY && Math.abs(l.y) < spec.y1
  );
}
