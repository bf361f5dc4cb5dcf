// looks.ts: which wheels a car shows, and what they change.

import { type BufferGeometry, MeshStandardMaterial } from 'three';
import { patched } from '../../core/shader-steps';
import type { Car } from '../car';
import { mirrorSky } from '../mirrored-sky';
import { WHEEL_EQ, WHEEL_TYPES } from '../specs/wheel-types';
import { busWheelGeo } from './bus-wheel';
import { realWheelGeo } from './car-wheel';
import { plateLabel } from './plate-label';
import { specialWheelGeo } from './special-wheels';

export interface WheelColours {
  readonly rim: number;
  readonly tire: number;
}

const RIM = 0xa7abb0;
const BUS_RIM = 0xb4b7ba;
const TYRE = 0x1b1c1e;
const TURNS = 1.4; // x of a wheel's mass, since it is turned as well as pushed

/** Built once for a kind and its colours, and shared. */
const shapes = new Map<string, BufferGeometry>();

/** A wheel's own: it shows its own blood. Rims mirror the sky, rubber doesn't. */
export function wheelMaterial(): MeshStandardMaterial {
  const material = new MeshStandardMaterial({ vertexColors: true, roughness: 0.62, metalness: 0.12 });
  return patched(material, 'car-wheel', (shader) =>
    mirrorSky(shader, '0.6 * smoothstep(0.1, 0.3, max(vColor.r, max(vColor.g, vColor.b)))'),
  );
}

export const coloursOf = ({ spec }: Car): WheelColours => ({ rim: spec.bus ? BUS_RIM : RIM, tire: TYRE });

export function realWheels(car: Car, rim = coloursOf(car).rim, tire = TYRE): void {
  car._real = { rim, tire };
  car.wheelColor = 0xffffff; // the geometry has the colours
  car._wheelGeo();
}

/** A type that doesn't exist means the ordinary one: the menu of equipment remembers names. */
export function setWheels(car: Car, name: string): void {
  const type = WHEEL_TYPES.find((known) => known === name) ?? 'stock';
  if (type === car.wheelType) return;
  const { mass } = car.spec;
  const { rf, mass: more } = WHEEL_EQ[type];
  car.wheelType = type;
  car.wheelEq = WHEEL_EQ[type];
  car._massK = mass / (mass + 4 * more * TURNS);
  if (rf > 0) for (const wheel of car.dmg.w) wheel.flat = Math.min(rf, wheel.flat);
  car._wheelGeo();
}

export function wheelGeo(car: Car): void {
  if (!car.deform) return; // has no body yet
  for (const { x, spin } of car.wheels) {
    const side = x < 0 ? -1 : 1;
    spin.geometry = shapeOf(car, side);
    spin.clear(); // of what was printed on it
    if (car.wheelType === 'heavy') spin.add(plateLabel(car.spec, side));
  }
}

function shapeOf({ spec, wheelType: type, _real: colours }: Car, side: number): BufferGeometry {
  const { rim, tire } = colours;
  const key = [spec.kind, rim, tire, ...(type === 'stock' ? [] : [type, side])].join('-');
  const known = shapes.get(key);
  if (known) return known;
  const stock = spec.bus ? busWheelGeo : realWheelGeo;
  const shape = type === 'stock' ? stock(spec, rim, tire) : specialWheelGeo(spec, type, colours, side);
  shapes.set(key, shape);
  return shape;
}
