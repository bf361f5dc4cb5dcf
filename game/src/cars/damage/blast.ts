// blast.ts: an explosion near a car pushes it or rolls it over, dents and blackens the side towards it, and bursts tyres.

import { Vector3 } from 'three';
import { chance, uniform } from '../../core/random';
import { mark, UP } from '../../fx/blood/mark';
import { BR } from '../../fx/paint/brushes';
import { isShielded, SHIELDED } from '../../weapons/blast/shelter';
import type { Car } from '../car';
import { blowDoors } from '../doors/blown-doors';
import { isCarried } from '../driving/pulls';
import { vehBlast } from '../fire/vehicle';
import { dentLocal } from '../shell/dents';
import { carSurfaceHit, rayShut } from './ray';

const REACH = 9; // m from its ends
const LEAST = 8; // kPa
const FASTEST = 8; // m/s
const CLOSEST = 1; // m: no charge presses on more of a car than it would from there
const ROLLS_OVER = 3.2; // m/s
const BLACKENS = 60; // kPa

const middle = new Vector3();
const way = new Vector3(); // from the centre to the middle, in the world
const inside = new Vector3(); // the same in the car's frame
const from = new Vector3();
const turn = new Vector3();
const met = carSurfaceHit();

/** `OP`: kPa at r m from the centre. */
export function blast(car: Car, centre: Readonly<Vector3>, OP: (r: number) => number): void {
  const { spec, pos, game } = car;
  middle.set(pos.x, pos.y + (spec.y0 + spec.y1) / 2, pos.z);
  way.copy(middle).sub(centre);
  const dist = way.length();
  if (dist > spec.len / 2 + REACH) return;
  if (dist > 0) way.divideScalar(dist);
  else way.copy(UP);
  const t = rayShut(car, from.copy(centre), way, dist + 1, met);
  const r = t >= 0 ? Math.max(0.15, t) : dist;
  turn.copy(centre).addScaledVector(way, r);
  const share = isShielded(game, from, turn, r) ? SHIELDED : 1;
  const p = share * OP(r);
  if (p < LEAST) return;
  inside.copy(way).transformDirection(car.inv);
  throwAbout(car, Math.min(FASTEST, share * OP(Math.max(CLOSEST, r)) * spec.blastK));
  blowDoors(car, centre, (away) => share * OP(away));
  if (t < 0) return;
  if (met.part === 'wheel') {
    if (r < 2.5) car._blowout(met.wi);
    return;
  }
  const { p: at, rest } = met.hit;
  const depth = Math.min(0.3, (p / 1500) * 0.25) / spec.stiff;
  dentLocal(car, at, inside.x, inside.y, inside.z, depth, 0.5 + depth);
  if (p > BLACKENS) blacken(car, p);
  spec.W.forEach(([x, z], i) => {
    if (Math.hypot(x - at.x, z - at.z) < 1.2 && chance(p / 400)) car._blowout(i);
  });
  if (spec.engine * rest.z > 0.18 * spec.len) car.dmg.engine = Math.max(0, car.dmg.engine - p / 2500);
  vehBlast(car, p, at); // last: a tank that bursts is an explosion of its own
}

/** By dv m/s along `way`. The side towards the blast rises. */
function throwAbout(car: Car, dv: number): void {
  const s = Math.sin(car.heading);
  const c = Math.cos(car.heading);
  const aside = way.x * c - way.z * s;
  const ahead = way.x * s + way.z * c;
  car.push(way.x * dv, way.z * dv);
  car.vy += 0.35 * dv;
  car.spinV += (uniform(-0.25, 0.25) * dv * 4.4) / car.spec.len;
  if (dv <= ROLLS_OVER || car.spec.moto || isCarried(car)) {
    car.rollV += 1.2 * aside * dv;
    car.pitchV -= 0.6 * ahead * dv;
    return;
  }
  const tumble = car.tumble ?? car._tumbleInit();
  tumble.rest = 0;
  tumble.sleep = false;
  car.vel(tumble.V);
  car.vy = tumble.V.y += 0.45 * dv;
  turn.set(0.3 * ahead * dv, uniform(-0.075, 0.075) * dv, -0.45 * aside * dv);
  tumble.w.add(turn.applyQuaternion(tumble.Q));
}

function blacken({ game: { blood }, mover }: Car, p: number): void {
  if (!mover.blood) return;
  const { rest, rn } = met.hit;
  const face = blood.surf.bodyFace(mover.blood, rn.x, rn.y, rn.z);
  const r = Math.min(0.9, 0.25 + p / 1500);
  mark(blood.surf, face, BR.SOOT, rest, rn, UP, 1.6 * r, 1.6 * r, 0.45, Math.random(), 0.7);
  mark(blood.surf, face, BR.SOOT, rest, rn, UP, r, r, 0.7, Math.random(), 0.3);
}
