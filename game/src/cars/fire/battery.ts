// battery.ts: the flat battery under an electric car's floor. What goes through it, crushes it or heats it long enough
// lets it run away: it smoulders, blows out white smoke and then fire, and relights whatever is put out.

import type { Vector3 } from 'three';
import { chance, uniform } from '../../core/random';
import { segBox } from '../box';
import type { Car } from '../car';
import type { CarSpec } from '../specs/spec';
import { burstCells, smokeUnder, throwJets } from './battery-fire';
import { startBurn } from './ignition';
import type { Battery } from './records';

export const newBattery = ({ batt }: CarSpec): Battery | null =>
  batt
    ? {
        dmg: 0,
        fuse: -1,
        run: false,
        dead: false,
        t: 0,
        heat: 0,
        popT: 1,
        jets: [],
        jetT: 0,
        acc: 0,
        sacc: 0,
      }
    : null;

// ---- what harms it

const THROUGH = 2.2; // m that a bullet or fragment flies on inside the car

/** From a point of the car's frame along the unit vector d. */
export function shootBattery(car: Car, o: Vector3, d: Vector3, frag: boolean): void {
  const { batt, spec } = car;
  const box = spec.batt;
  if (!batt || batt.dead || !box) return;
  if (segBox(o, d, THROUGH, -box.hx, box.y0, box.z0, box.hx, box.y1, box.z1) < 0) return;
  smokeUnder(car, 1);
  harm(batt, frag ? 0.05 : uniform(0.22, 0.42), 0.4, 0.8, 4.8);
}

const SILL = 0.75; // m, its upper edge
const SHORTS_FROM = 14; // m/s

/** A blow at a point of the car's frame dented it `depth` m, at `impact` m/s. */
export function crashBattery(
  { batt, spec }: Car,
  _lx: number,
  ly: number,
  lz: number,
  depth: number,
  impact: number,
): void {
  const box = spec.batt;
  if (!batt || batt.dead || !box) return;
  const beside = ly < SILL && lz > box.z0 - 0.4 && lz < box.z1 + 0.4;
  if (impact > 11 && depth > 0.06 && beside) {
    harm(batt, 0.04 * (impact - 11) + 2.5 * depth, 0.5, 2, 12);
  } else if (impact > SHORTS_FROM) {
    harm(batt, 0.02 * (impact - SHORTS_FROM) + 1.2 * Math.max(0, depth - 0.3), 0.3, 4, 24);
  }
}

/** p kPa at a point of the car's frame. */
export function blastBattery({ batt }: Car, p: number, lp: Vector3): void {
  if (!batt || batt.dead || p <= 250 || lp.y >= 0.8) return;
  harm(batt, p / 1500, 0.5, 1, 6);
}

/** `k`: the chance that it begins to smoulder, for all its damage so far. Then it runs away `from` .. `to` s later. */
function harm(batt: Battery, damage: number, k: number, from: number, to: number): void {
  batt.dmg += damage;
  if (batt.run || batt.fuse >= 0) return;
  if (batt.dmg >= 1 || chance(k * batt.dmg)) batt.fuse = uniform(from, to);
}

// ---- how it burns

const SMOULDERS = 6; // puffs/s
const COOKS_FROM = 0.4; // level of the car's fire
const COOKED = 25; // s in a full one
const VENTS = 4; // s before the first flame
const VENTING = 40; // puffs/s
const BURNS = 170; // s
const OUTLASTS = 20; // s that the car burns on after it

export function runaway({ batt }: Car): void {
  if (!batt || batt.run || batt.dead) return;
  batt.run = true;
  batt.t = 0;
  batt.fuse = -1;
}

/** Deep water stops it. */
export function coolBattery({ batt }: Car): void {
  if (!batt || batt.dead) return;
  batt.run = false;
  batt.fuse = -1;
  batt.heat = 0;
  batt.jets.length = 0;
}

/** One physics substep of h s. */
export function batteryStep(car: Car, h: number): void {
  const { batt } = car;
  if (!batt) return;
  smoulder(car, batt, h);
  cook(car, batt, h);
  if (!batt.run) return;
  batt.t += h;
  if (batt.t < VENTS) {
    puff(car, batt, VENTING * h, 4);
    return;
  }
  // Again and again: neither powder nor its age puts the car out while its battery burns
  startBurn(car, 1, Math.max(190, (car.burn?.t ?? 0) + OUTLASTS));
  throwJets(car, batt, h);
  burstCells(car, batt, h);
  if (batt.t > BURNS) burnOut(car, batt);
}

function smoulder(car: Car, batt: Battery, h: number): void {
  if (batt.fuse < 0) return;
  batt.fuse -= h;
  puff(car, batt, SMOULDERS * h, 0.5);
  if (batt.fuse < 0) runaway(car);
}

function cook(car: Car, batt: Battery, h: number): void {
  if (batt.run || batt.dead || !car.burn || car.burn.level <= COOKS_FROM) return;
  batt.heat += h * car.burn.level;
  if (batt.heat > COOKED) runaway(car);
}

function puff(car: Car, batt: Battery, n: number, v: number): void {
  batt.sacc += n;
  for (; batt.sacc >= 1; batt.sacc--) smokeUnder(car, v);
}

function burnOut({ dmg }: Car, batt: Battery): void {
  batt.run = false;
  batt.dead = true;
  batt.jets.length = 0;
  dmg.engine = 0;
}
