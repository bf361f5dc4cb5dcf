// holes.ts: what holes a tank: bullets, crashes and blasts. A spark may light what runs out.

import { Vector3 } from 'three';
import { flat } from '../../core/maths';
import { chance } from '../../core/random';
import { segBox, throughBox } from '../box';
import type { Car } from '../car';
import type { HiddenTank, OpenTank } from '../specs/spec';
import { igniteLeak } from './leak';
import type { FuelHole, FuelTank } from './records';
import { tankCenter } from './tank';
import { tankBoom } from './tank-fire';

const RIFLE = 1600; // J that count as a full hit
const THROUGH = 2.2; // m that a bullet flies inside a car

/**
 * Scratch point shared by the functions below, in the car's frame; each call overwrites it, so
 * holes store plain numbers.
 */
const at = new Vector3();

/** A bullet or fragment of E J strikes the body at o and flies on along d, both in the car's frame. */
export function shootTank(car: Car, o: Vector3, d: Vector3, frag: boolean, E: number): void {
  const { fuel, spec } = car;
  if (!fuel || !spec.fuel || fuel.done) return;
  // A bullet of 800 J has a force of 0.5, a fragment of the same energy 0.15.
  const force = (E / RIFLE) * (frag ? 0.3 : 1);
  if (spec.fuel.tank) pierceTank(car, fuel, spec.fuel, o, d, frag, Math.min(2, force));
  else strikeCap(car, fuel, spec.fuel, o, force);
}

function strikeCap(
  car: Car,
  fuel: FuelTank,
  { cap, diesel, L }: HiddenTank,
  o: Vector3,
  force: number,
): void {
  const [x, y, z] = cap;
  const R = car.spec.bus ? 0.4 : 0.3;
  const off = o.distanceTo(at.set(x, y, z));
  if (off >= R) return;
  // Falls to nothing at R. On a car, a full hit 0.15 m off the cap gives 0.5 ** 1.2 = 0.44: a hole
  // of 0.08 litres/s, and 0.31 off the cap, so the fourth such hit knocks it off.
  const severity = Math.min(2, force * (1 - off / R) ** 1.2);
  const hole = addHole(fuel, x, y, z, 0.008 + 0.25 * severity ** 1.5);
  fuel.capHP -= 0.6 * severity + 0.05;
  if (fuel.capHP <= 0 && !fuel.capOff) {
    fuel.capOff = true;
    // Turns `at` itself into a world point; it is no longer the cap's place in the car's frame.
    car.game.audio.clank(0.4, at.applyMatrix4(car.mat));
  }
  if (chance((diesel ? 0.004 : 0.04) * Math.min(1.5, severity + 0.2))) igniteLeak(car, hole);
  // `L` is what the tank holds when full, `fuel.L` what is left: only a petrol tank less than a
  // quarter full can go up at once.
  const vapour = !diesel && fuel.L < 0.25 * L;
  if (vapour && chance(0.02 * severity)) tankBoom(car);
}

function pierceTank(
  car: Car,
  fuel: FuelTank,
  { tank }: OpenTank,
  o: Vector3,
  d: Vector3,
  frag: boolean,
  severity: number,
): void {
  const { x0, x1, y0, y1, z0, z1 } = tank;
  const t = segBox(o, d, THROUGH, x0, y0, z0, x1, y1, z1);
  // About one fragment in three gets through the wall.
  if (t < 0 || (frag && !chance(0.35))) return;
  at.copy(o).addScaledVector(d, t);
  const entry = addHole(fuel, at.x, at.y, at.z, 0.01 + 0.06 * severity);
  const through = throughBox(at, d, x0, y0, z0, x1, y1, z1);
  // A fragment stays inside. A bullet leaves a second, larger hole on the far side, unless it
  // merely clips an edge: 0.07 and 0.095 litres/s at severity 1.
  if (!frag && through > 0.02 && through < 2) {
    at.addScaledVector(d, through);
    addHole(fuel, at.x, at.y, at.z, 0.015 + 0.08 * severity);
  }
  if (chance(0.03 * Math.min(1.5, severity + 0.2))) igniteLeak(car, entry);
}

/** As `vehCrash`. */
export function crashTank(car: Car, lx: number, ly: number, lz: number, depth: number, impact: number): void {
  const { fuel, spec } = car;
  if (!fuel || !spec.fuel || fuel.done) return;
  if (spec.fuel.tank) {
    const { y0 } = spec.fuel.tank;
    const { x, z } = tankCenter(spec.fuel, at);
    if (impact <= 13 || depth <= 0.03 || ly <= y0 - 0.25 || Math.abs(lz - z) >= 0.45) return;
    const severity = Math.min(1.5, (impact - 13) / 10 + 4 * depth);
    // Just above the tank's floor, so it lies under the fuel's level however little is left, and
    // the tank can run dry.
    const hole = addHole(fuel, x, y0 + 0.02, z, 0.02 + 0.08 * severity);
    if (chance(0.025 * severity)) igniteLeak(car, hole);
    return;
  }
  const { cap, diesel } = spec.fuel;
  // A deeper dent reaches further: one of 0.1 m counts up to 0.8 m from the cap, whatever its
  // height.
  const near = flat(lx - cap[0], lz - cap[2]) < 0.6 + 2 * depth;
  if (impact <= 9 || depth <= 0.05 || !near) return;
  const severity = Math.min(2, (impact - 9) / 8 + 3 * depth);
  const hole = addHole(fuel, cap[0], spec.y0, cap[2], 0.05 + 0.3 * severity);
  fuel.capHP -= severity;
  if (chance((diesel ? 0.01 : 0.06) * severity)) igniteLeak(car, hole);
}

const BURSTS = 350; // kPa close to the tank

/** As `vehBlast`. */
export function blastTank(car: Car, p: number, lp: Vector3): void {
  const { fuel, spec } = car;
  if (!fuel || !spec.fuel || fuel.done) return;
  const { x, y, z } = tankCenter(spec.fuel, at);
  if (p <= BURSTS || flat(lp.x - x, lp.z - z) >= 1.6) return;
  // No chance here, unlike shots and crashes: such a blast lights the leak each time. 600 kPa tear
  // a hole of 0.4 litres/s.
  igniteLeak(car, addHole(fuel, x, y, z, 0.2 + p / 3000));
}

function addHole({ holes }: FuelTank, x: number, y: number, z: number, r: number): FuelHole {
  const hole = { x, y, z, r };
  // Holes are not merged, even at the same spot: their rates add up, so repeated hits drain the
  // tank faster.
  holes.push(hole);
  return hole;
}
