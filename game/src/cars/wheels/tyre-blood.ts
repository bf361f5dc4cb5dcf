// tyre-blood.ts: tyres that have rolled through blood show it, and print it on the ground until they are dry.

import { Matrix4, Vector3 } from 'three';
import { S } from '../../core/settings';
import { ANY_FACE, mark, UP } from '../../fx/blood/mark';
import { BR, TREAD } from '../../fx/paint/brushes';
import type { Car } from '../car';
import type { Wheel } from '../parts';
import { hubOf } from './hub';

const DRY = 0.03; // of a soaked tyre, which prints no more
const FADES = 2.5; // m in which a tyre gives off 63 % of it
const SHORTEST = 0.3; // m from one print to the next
const LONGEST = 2; // m: it didn't roll there
const GROUND = 0.4; // m above the car's base
const LIFTED = 0.03; // m by which a body holds the tyre off the ground

const at = new Vector3();
const here = new Vector3();
const middle = new Vector3();
const way = new Vector3();
const AHEAD: Readonly<Vector3> = new Vector3(0, 0, 1); // in the wheel's frame
const inWheel = new Matrix4();

/** Wheel i takes up blood where it touches (x, y, z). `k`: 1 soaks half of it. */
export function tyreBlood(
  { wheels, spec, game }: Car,
  i: number,
  x: number,
  y: number,
  z: number,
  k: number,
): void {
  const wheel = wheels[i];
  wheel.wet = Math.min(1, wheel.wet + 0.5 * k);
  if (!wheel.blood || !game.blood) return;
  wheel.spin.updateWorldMatrix(true, false);
  at.set(x, y + 0.01, z)
    .applyMatrix4(inWheel.copy(wheel.spin.matrixWorld).invert())
    .setX(0)
    .normalize();
  const { surf } = game.blood;
  const face = surf.bodyFace(wheel.blood, at.x, at.y, at.z);
  middle.copy(at).multiplyScalar(spec.wr);
  mark(surf, face, BR.MIST, middle, at, AHEAD, 0.5 * spec.tw, 0.5 * spec.wr, 1.2);
}

/** Once a frame. */
export function tyreTracks(car: Car): void {
  for (let i = 0; i < car.wheels.length; i++) {
    const wheel = car.wheels[i];
    if (wheel.wet < DRY || !touchesGround(car, i)) wheel.last = null;
    else print(car, wheel, i);
  }
}

const touchesGround = ({ sp, _lifts }: Car, i: number): boolean => sp[i].ground && _lifts[i] < LIFTED;

function print(car: Car, wheel: Wheel, i: number): void {
  const { pos, spec, game } = car;
  hubOf(car, i, here);
  here.y = game.world.groundAt(here.x, here.z, pos.y + GROUND);
  if (!wheel.last) {
    wheel.last = here.clone();
    return;
  }
  way.subVectors(here, wheel.last).setY(0);
  const d = way.length();
  if (d < SHORTEST) return;
  if (d <= LONGEST) {
    const keeps = Math.exp(-d / FADES);
    const overlap = Math.min(0.04, 0.2 * spec.tw);
    const long = 0.5 * d + overlap + 0.01;
    const amount = 0.05 + 0.35 * wheel.wet;
    middle.addVectors(here, wheel.last).multiplyScalar(0.5);
    const seed = 0.37 * i + 0.01 * car.spin;
    way.divideScalar(d);
    const { sl } = wheel;
    if (game.blood && S.fx.bloodSmears) {
      mark(
        game.blood.surf,
        ANY_FACE,
        BR.SMEAR,
        middle,
        UP,
        way,
        long,
        0.42 * spec.tw,
        amount,
        seed,
        sl,
        keeps,
        TREAD,
        overlap,
      );
    }
    wheel.sl += d;
    wheel.wet *= keeps;
  }
  wheel.last.copy(here);
}
