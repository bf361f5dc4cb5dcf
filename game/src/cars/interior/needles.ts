// needles.ts: the needles of a car's two gauges, speed and revs. Only its driver sees them move, and only from the seat.

import { type BufferGeometry, Group, Mesh, MeshStandardMaterial, type Object3D } from 'three';
import { approach, clamp01 } from '../../core/maths';
import { Kit } from '../../world/kit';
import type { Car } from '../car';
import { cabinLight } from './light';

/** Where a needle turns, in the car's frame, and how it lies there. */
export interface Gauge {
  readonly x: number;
  readonly y: number;
  readonly z: number;
  readonly tilt: number; // rad
  readonly long: number; // m
}

const RED = 0xc8402c;
const ALWAYS = { value: 1 };
const THIN = 0.08; // of its length
const REST = -2.2; // rad from straight up, as the driver sees it
const SWEEP = 4.4;
const FOLLOWS = 6; // 1/s
const SCALE = 1.2; // x the top speed, where the speedometer ends

// Shares of the rev counter's scale
const IDLE = 0.14;
const FULL = 0.7;
const GAS = 0.12;

/** `marks`: of their scales. They and the needles can be read at night, too. */
export function mountNeedles(car: Car, gauges: readonly Gauge[], marks: BufferGeometry): void {
  const lit = { vertexColors: true, roughness: 0.6, metalness: 0.05 }; // as the steering wheel: no shader of their own
  const material = cabinLight(new MeshStandardMaterial(lit), null, null, ALWAYS);
  car.needles = new Group();
  for (const { x, y, z, tilt, long } of gauges) {
    const needle = new Mesh(
      new Kit().box(THIN * long, long, 0.002, RED, 0, long / 2, 0).geometry(),
      material,
    );
    needle.position.set(x, y, z);
    needle.rotation.set(tilt, 0, REST);
    car.needles.add(needle);
  }
  car.needles.add(new Mesh(marks, material));
  car.needles.visible = false;
  car.body.add(car.needles);
}

export function turnNeedles({ needles, fp, driver, spec, speed, power, ctlNow }: Car, dt: number): void {
  if (!needles) return;
  needles.visible = fp && driver !== null;
  if (!needles.visible) return;
  const v = Math.abs(speed) / spec.vmax;
  const revs = power > 0 ? IDLE + FULL * v + (ctlNow.throttle ? GAS : 0) : 0;
  const [speedometer, revCounter] = needles.children;
  const share = approach(FOLLOWS, dt);
  turn(speedometer, v / SCALE, share);
  turn(revCounter, revs, share);
}

/** By a share of the way to `reading`, of its scale. */
function turn({ rotation }: Object3D, reading: number, share: number): void {
  rotation.z += (REST + SWEEP * clamp01(reading) - rotation.z) * share;
}
