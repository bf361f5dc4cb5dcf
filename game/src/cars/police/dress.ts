// dress.ts: turns a sedan into a patrol car, for good.

import type { Mesh, MeshBasicMaterial, PointLight } from 'three';
import type { Car } from '../car';
import { addAntennas, addSpotlight } from './equipment';
import { buildMDT, type Laptop } from './laptop';
import { addDoorText, addUnitNumber, poseDecals } from './lettering';
import { addLightBar } from './light-bar';

export interface Police {
  readonly bar: Mesh;
  readonly light: PointLight;
  readonly lbR: MeshBasicMaterial; // lenses of its red and its blue side
  readonly lbB: MeshBasicMaterial;
  readonly mdt: Laptop | null;
  /** Once a frame. `t` in s. */
  flash(t: number, on: boolean): void;
}

/** What a patrol car's panels and panes withstand. */
export interface CarArmor {
  readonly stop: number; // J: its panels stop bullets below that
  readonly glass: number; // x how much its panes bear
}

const BLACK = 0x141518;
const WHITE = 0xf1f1ef;
const BUMPER = 0x1a1b1e;
const GEAR = 0x202226;
const RIM = 0x2a2c2f;
const TYRE = 0x161719;
const WHITE_FROM = 1.025; // m, over bonnet and boot lid: the roof is white, and so are the doors

interface Extras {
  readonly mdt?: boolean; // the laptop
  readonly light?: PointLight; // that it uses, where one hangs in the scene already
}

export function dressPolice(car: Car, unit = '12', { mdt = false, light }: Extras = {}): Police {
  car.livery((_x, y, _z, door) => (door > 0 || y > WHITE_FROM ? WHITE : BLACK), BUMPER);
  car.realWheels(RIM, TYRE);
  car.setWheels('runflat');
  car.paintHex = GEAR; // its push bar is built in shades of that
  car.setGear('pushbar');
  car.armor = { stop: 1100, glass: 1.6 };
  const lights = addLightBar(car, light);
  addSpotlight(car);
  addAntennas(car);
  addDoorText(car);
  addUnitNumber(car, unit);
  const police: Police = { ...lights, mdt: mdt ? buildMDT(car) : null };
  car.police = police;
  poseDecals(car);
  return police;
}
