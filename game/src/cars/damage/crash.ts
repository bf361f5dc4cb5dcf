// crash.ts: all that one hard contact breaks, in its order.

import { Vector3 } from 'three';
import { DROP } from '../../body/health/fluids';
import { clamp } from '../../core/maths';
import { chance, uniform } from '../../core/random';
import type { Car } from '../car';
import { vehCrash } from '../fire/vehicle';
import { breakLightsNear } from '../shell/broken-lamps';
import { dentLocal } from '../shell/dents';
import { bumperHit } from './bumpers';
import { crashDoors } from './crashed-doors';
import { absorb, meetsGear } from './gear-dents';
import { strikeSeated } from './side-blows';

const HARD = 5; // m/s
const NOD = 0.3; // rad/s for each m/s, by which the driver's head is thrown ahead or back
const HARDEST_NOD = 15; // m/s
const SCRATCH = 0.004; // m: less leaves no trace
const MOST_TOE = 0.25; // rad
const MOST_CAMBER = 0.35;

const at = new Vector3(); // in the car's frame
/**
 * Set once in `crash` and read again by `sound`, which must therefore come after it.
 */
const world = new Vector3();
const out = new Vector3();

/**
 * At (lx, ly, lz) of the car's frame its body is pushed along the unit vector d, `depth` m deep, at `impact` m/s. Who and
 * what is in it suffers also from a blow that leaves no dent.
 */
export function crash(
  car: Car,
  lx: number,
  ly: number,
  lz: number,
  dx: number,
  dy: number,
  dz: number,
  depth: number,
  impact: number,
): void {
  const { spec, game } = car;
  if (impact > HARD) {
    car.crashT = game.simTime;
    car.crashV = impact;
  }
  car._airbags(lx, lz, impact);
  car._ejectRiders(impact);
  // A blow on the nose has dz = -1, so 10 m/s adds -3 rad/s; from 15 m/s on it stays at 4.5.
  if (car.fp && car.driver) car.driver.punchPitchVel += NOD * Math.min(impact, HARDEST_NOD) * dz;
  // Has to come before the two steps that reduce `depth`: door frames are bent by the full blow,
  // not by what the gear lets through.
  crashDoors(car, lx, lz, depth, impact);
  depth = Math.min(spec.maxCrush, depth);
  const onGear = meetsGear(car, lz);
  if (onGear) depth = absorb(car, lx, ly, depth);
  vehCrash(car, lx, ly, lz, depth, impact);
  // From here on `depth` is what reaches the body, so gear that takes up nearly all of it spares
  // everything below.
  if (depth < SCRATCH) return;
  strikeSeated(car, lx, lz, depth, impact);
  at.set(lx, ly, lz);
  dentLocal(car, at, dx, dy, dz, depth, spec.dentR + 1.3 * depth);
  const guarded = onGear && car.gearEq?.guard === true && car.gearHp > 0.3;
  // A guard that still has more than 0.3 of its strength raises the dent from which lamps break
  // from 0.03 to 0.1 m.
  if (depth > (guarded ? 0.1 : 0.03)) breakLightsNear(car, at, 0.6 * spec.dentR + depth);
  strikeBumpers(car, lx, lz, depth, impact);
  bendWheels(car, lx, lz, dx, depth, impact);
  // The sign of `spec.engine` picks the end: with 1 only blows ahead of 0.18 of the length count,
  // with -1 only those as far behind. A dent of 0.2 m then costs 0.28, in a bus 0.16.
  if (spec.engine * lz > 0.18 * spec.len) {
    car.dmg.engine = Math.max(0, car.dmg.engine - depth * (spec.bus ? 0.8 : 1.4));
  }
  crackGlass(car, lx, lz, spec.bus ? impact / 1.3 : impact);
  world.set(lx, ly, lz).applyMatrix4(car.mat);
  // Against the push and somewhat upwards, so the dust flies away from the body.
  out.set(-dx, 0.6, -dz).transformDirection(car.mat);
  const pieces = Math.round(6 + 40 * depth);
  game.blood?.spray(world, out, pieces, 1, 3 + 0.3 * impact, 0.8, 0.004, 0.014, 0, DROP.DUST);
  sound(car, impact);
}

function strikeBumpers(car: Car, lx: number, lz: number, depth: number, impact: number): void {
  if (Math.abs(lz) <= car.spec.len / 2 - 0.7) return;
  for (const bumper of car.bumpers) {
    // Skips the bumper at the other end, and the front one behind gear if hardly any dent is left.
    if (lz * bumper.sg <= 0 || (bumper.sg > 0 && car.gearEq && depth < 0.02)) continue;
    // A dent of 0.2 m at 9 m/s costs 0.48 + 0.12 = 0.6, which leaves a whole bumper hanging at one
    // end. A blow in the very middle gives side 0, and `bumperHit` then draws the end.
    bumperHit(car, bumper, 2.4 * depth + (impact > 7 ? 0.12 : 0), Math.sign(lx));
  }
}

function bendWheels(car: Car, lx: number, lz: number, dx: number, depth: number, impact: number): void {
  const R = 0.9 + depth;
  car.spec.W.forEach(([x, z], i) => {
    const d = Math.hypot(lx - x, lz - z);
    if (d > R) return;
    // Fades from the full depth at the wheel to 0 at R: with a dent of 0.2 m, R is 1.1, and a
    // wheel 0.55 m away gets 0.1.
    const k = (1 - d / R) * depth;
    const wheel = car.dmg.w[i];
    wheel.toe = clamp(wheel.toe + uniform(-0.3, 0.3) * k + 0.25 * k * dx, -MOST_TOE, MOST_TOE);
    wheel.camber = clamp(wheel.camber + (chance(0.3) ? -0.5 : 0.5) * k, -MOST_CAMBER, MOST_CAMBER);
    if (impact > 9 && d < 0.7 && chance(0.5 * car.wheelEq.pop)) car._blowout(i);
  });
}

const CRACKS_FROM = 6; // m/s
const CRACKS_EVERY = 0.25; // s
const WINDSCREEN = 0;
const REAR_WINDOW = 1;

function crackGlass(car: Car, lx: number, lz: number, v: number): void {
  const { dmg, game, spec } = car;
  if (v <= CRACKS_FROM || game.simTime - dmg.crackT < CRACKS_EVERY) return;
  // Noted before a window is looked for, so a blow that finds none also holds off cracks for the
  // next 0.25 s.
  dmg.crackT = game.simTime;
  // Near an end and well off the side: at lz = 2.2 and lx = 0.9 it is the end, as 2.2 > 1.35, if
  // the car ends less than 0.5 m farther on.
  const atEnd = Math.abs(lz) > spec.len / 2 - 0.5 && Math.abs(lz) > 1.5 * Math.abs(lx);
  const window = atEnd ? (lz > 0 ? WINDSCREEN : REAR_WINDOW) : sideWindow(car, lx, lz);
  if (window < 0) return;
  const E = 30 * v * v; // J
  car._glassBlow(window, uniform(0.25, 0.75), uniform(0.15, 0.65), E);
  // Harder blows strike again: at 14 m/s the first has 5880 J, a second on the same pane 3528 J,
  // and one from the side also gives the windscreen 2352 J.
  if (v <= 12) return;
  car._glassBlow(window, uniform(0.2, 0.8), uniform(0.2, 0.8), 0.6 * E);
  if (!atEnd) car._glassBlow(WINDSCREEN, uniform(0.2, 0.8), uniform(0.1, 0.4), 0.4 * E);
}

/** The nearest on that side; -1: none. */
function sideWindow({ spec: { windows } }: Car, lx: number, lz: number): number {
  let nearest = -1;
  let least = Number.POSITIVE_INFINITY;
  windows.forEach(({ Z, o }, i) => {
    const away = Math.abs(o.z - lz);
    // The pane has to face the struck side; with lx = 0 none does, and the result is -1. Of two
    // equally near the first stays.
    if (Z.x * Math.sign(lx) <= 0.5 || away >= least) return;
    least = away;
    nearest = i;
  });
  return nearest;
}

/** `world` is where. */
function sound({ game: { audio } }: Car, impact: number): void {
  // If `audio.crash` reports that it did not play, the blow is still heard as a thud, and above 6
  // m/s with a clank.
  if (impact >= 3.5 && audio.crash(impact, world)) return;
  audio.thud(Math.min(24, 1.7 * impact), undefined, world);
  if (impact > 6) audio.clank(Math.min(1, impact / 15), world);
}
