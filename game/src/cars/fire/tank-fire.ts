// tank-fire.ts: fire under a car sets it alight, and fire at its tank bursts that.

import { Vector3 } from 'three';
import { flat } from '../../core/maths';
import { uniform } from '../../core/random';
import { overpressure } from '../../weapons/blast/overpressure';
import { putOff } from '../../weapons/blast/put-off';
import { throughBox } from '../box';
import type { Car } from '../car';
import { blowDoors } from '../doors/blown-doors';
import { dentLocal } from '../shell/dents';
import type { HiddenTank, OpenTank } from '../specs/spec';
import { startBurn } from './ignition';
import type { FuelTank } from './records';
import { tankCenter } from './tank';

const BESIDE = 0.2; // m round a car from where fire licks under it,
const OVER = 0.5; // and over its underside
const FLAMES = 1.5; // m: they reach nothing that hangs higher above them
const CATCHES = 2.5; // s of a full fire under it
const FULL_FIRE = 3; // burning fuel
const AT_TANK = 1.4; // m

const tank = new Vector3(); // its middle in the world
const at = new Vector3();
let under = 0; // burning fuel under the car
let exposed = false; // fire reaches its tank

export function heatTank(car: Car, fuel: FuelTank, design: HiddenTank | OpenTank, h: number): void {
  const { burn, spec } = car;
  findFires(car, design);
  if (under > 0 && !burn) {
    fuel.igT += h * Math.min(1, under / FULL_FIRE);
    if (fuel.igT > CATCHES * (spec.igK ?? 1)) startBurn(car, 0.7);
  } else fuel.igT = Math.max(0, fuel.igT - h);
  const hot = (burn?.level ?? 0) + (exposed ? 0.8 : 0);
  fuel.heat = hot > 0.3 ? fuel.heat + h * hot : Math.max(0, fuel.heat - 0.2 * h);
  if (fuel.heat > fuel.boomAt && fuel.L > (spec.moto ? 1 : 2)) tankBoom(car);
}

/** Writes `under` and `exposed`. */
function findFires(car: Car, design: HiddenTank | OpenTank): void {
  const { game, mat, inv, spec, pos } = car;
  under = 0;
  exposed = false;
  const patches = game.fire?.patches;
  if (!patches?.length) return;
  tankCenter(design, tank).applyMatrix4(mat);
  const near = spec.len / 2 + spec.wid / 2 + BESIDE;
  for (let i = 0; i < patches.length; i++) {
    const patch = patches[i];
    if (patch.host === car) {
      under += patch.fuel;
      continue;
    }
    const { x, y, z, r } = patch;
    if (Math.abs(x - pos.x) > near + r || Math.abs(z - pos.z) > near + r) continue;
    if (flat(x - tank.x, z - tank.z) < AT_TANK + r && Math.abs(y - tank.y) < FLAMES) exposed = true;
    at.set(x, y, z).applyMatrix4(inv);
    if (Math.abs(at.x) >= spec.wid / 2 + BESIDE || Math.abs(at.z) >= spec.len / 2 + BESIDE) continue;
    if (at.y < spec.y0 + OVER && at.y > spec.y0 - FLAMES) under += patch.fuel;
  }
}

/** A burst tank throws its car up, and burning fuel about. What it strikes may burst in turn, so all is written before. */
export function tankBoom(car: Car): void {
  const { fuel, spec, game } = car;
  if (!fuel || !spec.fuel) return;
  const left = fuel.L;
  fuel.L = 0;
  fuel.holes.length = 0;
  fuel.done = true;
  car.dmg.engine = 0;
  const c = tankCenter(spec.fuel, new Vector3()).applyMatrix4(car.mat);
  const tnt = spec.fuel.diesel ? 2.6 : spec.moto ? 0.9 : 1.8;
  game.explode(c, { tnt, frags: spec.moto ? 40 : 90, noCar: car }); // it would throw its own car across the map
  tearOpenSoon(car, c, Math.cbrt(tnt));
  throwFuel(car, c, 1 + Math.min(2, left / 20));
  car.vy += spec.bus ? 1.5 : 4.5;
  car.pitchV += uniform(-1.5, 1.5);
  car.rollV += uniform(-1.5, 1.5);
  for (let i = 0; i < spec.windows.length; i++) car.smashWindow(i);
  startBurn(car, 1, 200);
}

const SHEET_STOPS = 0.8; // of the blast: floor and seats lie between
const BULGE = 0.3; // m

/** In the next frame, behind the fireball: by itself it takes as long as the explosion. */
function tearOpenSoon(car: Car, c: Vector3, wr: number): void {
  const inside = c.clone().applyMatrix4(car.inv);
  const tear = () => {
    if (car.game.cars.includes(car) && car.fuel?.done) tearOpen(car, inside, wr); // else it has left, or been mended
  };
  putOff(car.game, [Object.assign(tear, { alone: true })]);
}

/** Doors fly open or off, and the body swells round the tank, whose middle is `inside` in the car's frame. */
function tearOpen(car: Car, inside: Vector3, wr: number): void {
  blowDoors(car, inside.clone().applyMatrix4(car.mat), (r) => (1 - SHEET_STOPS) * overpressure(r, wr));
  dentLocal(car, inside, 0, 1, 0, BULGE / car.spec.stiff, 1.5);
}

const DROPS = 36;
const DROPS_MOTO = 16;
const CLEAR = 0.1; // m beside the body: from within, every drop would stick to it

function throwFuel({ game, spec, inv }: Car, c: Vector3, fuel: number): void {
  const { fire, world } = game;
  if (!fire) return;
  const way = new Vector3();
  const wall = new Vector3();
  const inside = c.clone().applyMatrix4(inv);
  const x = spec.wid / 2 + CLEAR;
  const z = spec.len / 2 + CLEAR;
  for (let n = spec.moto ? DROPS_MOTO : DROPS; n > 0; n--) {
    const a = uniform(0, 2 * Math.PI);
    const dx = Math.cos(a);
    const dz = Math.sin(a);
    way.set(dx, 0, dz).transformDirection(inv);
    const out = throughBox(inside, way, -x, -CLEAR, -z, x, spec.y1 + CLEAR, z);
    const y = c.y + 0.2;
    const t = Math.min(out, world.raycast(c.x, y, c.z, dx, 0, dz, out, wall) - CLEAR);
    const v = uniform(4, 12);
    fire.fuelDrop(c.x + t * dx, y, c.z + t * dz, v * dx, uniform(2, 8), v * dz, fuel);
  }
}
