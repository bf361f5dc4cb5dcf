// shot.ts: bullets and fragments that strike a car. A window is a pane of its own, so its body is always sheet metal.

import { Vector3 } from 'three';
import { DROP } from '../../body/health/fluids';
import { chance, uniform } from '../../core/random';
import { ANY_WAY, mark } from '../../fx/blood/mark';
import { BR } from '../../fx/paint/brushes';
import { trimBefore } from '../blood-layers';
import type { Car } from '../car';
import { vehShot } from '../fire/vehicle';
import type { VehicleHit } from '../ray-vehicles';
import { breakLightsNear } from '../shell/broken-lamps';
import { rayHit } from '../shell/ray';
import { pierceTyre } from '../wheels/tyres';

const FAST = 10; // m/s: a tyre that is shot may burst
const HOLE = 0.0055; // m, half of a bullet's
const AP = 2.5; // x the energy of a bullet that pierces armour

const back = new Vector3();
const rest = new Vector3(); // copies: a lamp that breaks may ask for cars again
const restNormal = new Vector3();

/** At the world point p, flying along dir with E J. True: it passes on, at `hit.slow` x its speed. */
export function shot(
  car: Car,
  hit: VehicleHit,
  p: Vector3,
  dir: Vector3,
  frag: boolean,
  E: number,
  ap: boolean,
): boolean {
  hit.slow = 1;
  car.shotT = car.game.simTime;
  if (hit.part === 'screen') {
    car.tech?.hit(hit.su, hit.sv, 'bullet');
    return true;
  }
  if (hit.part === 'wheel') {
    strikeTyre(car, hit.wi, p, frag);
    return false;
  }
  rest.copy(hit.hit.rest);
  restNormal.copy(hit.hit.rn);
  back.copy(hit.wn).multiplyScalar(0.8).addScaledVector(dir, -0.3).normalize();
  const r = frag ? uniform(0.003, 0.007) : HOLE;
  if (hit.part === 'door') pierceTrim(car, p, dir, r);
  strikePanel(car, p, frag, r);
  const slow = frag ? 0 : throughArmour(car, ap ? AP * E : E);
  // Last: a tank that bursts throws fragments of its own. Behind an open door the body itself is struck next
  if (hit.part !== 'door') vehShot(car, hit, dir, frag, E);
  if (!frag) hit.slow = slow;
  return slow > 0;
}

function strikeTyre(car: Car, i: number, p: Vector3, frag: boolean): void {
  pierceTyre(car, i);
  if (frag) return;
  car.game.audio.impact('tire', p);
  if (Math.abs(car.speed) > FAST && chance(0.4 * car.wheelEq.pop)) car._blowout(i);
}

/** `rest`, `restNormal` and `back` say where, and which way its chips fly. */
function strikePanel(car: Car, p: Vector3, frag: boolean, r: number): void {
  const { audio, blood } = car.game;
  if (!frag || chance(0.4)) breakLightsNear(car, rest, 0.01);
  const layer = car.mover.blood;
  if (layer) {
    const face = blood.surf.bodyFace(layer, restNormal.x, restNormal.y, restNormal.z);
    mark(blood.surf, face, BR.HOLE, rest, restNormal, ANY_WAY, r, r, frag ? 0.8 : 1);
  }
  if (!frag || chance(0.3)) {
    blood?.spray(p, back, frag ? 2 : 7, 0.8, 3, 0.5, 0.003, 0.008, 0, DROP.DUST);
  }
  if (!frag) audio.impact('metal', p);
}

const trim = rayHit();

/** From the inside, an open door is struck there first. */
function pierceTrim(car: Car, p: Vector3, dir: Vector3, r: number): void {
  const layer = trimBefore(car, p, dir, trim);
  if (!layer) return;
  const { surf } = car.game.blood;
  const { x, y, z } = trim.rn;
  mark(surf, surf.bodyFace(layer, x, y, z), BR.HOLE, trim.rest, trim.rn, ANY_WAY, r, r, 1);
}

/** Share of its speed that a bullet of E J keeps behind the plates of a patrol car; 0: they hold. */
function throughArmour(car: Car, E: number): number {
  if (!car.armor || car.zoneAt(rest.x, rest.y, rest.z) !== 'panel') return 1;
  const { stop } = car.armor;
  return E < stop ? 0 : Math.sqrt((E - stop) / E);
}
