// bus.ts: the inside of the bus: rows of double seats, poles, and the driver's place.

import { DASH, DASH_TOP, METAL, PLASTIC, SEAT, SEAT_D, TRIM } from '../specs/colours';
import { BUS_DOORS } from '../specs/doors';
import { BUS_ROWS } from '../specs/seats';
import type { CarSpec } from '../specs/spec';
import { CabinKit, onBack } from './cabin-kit';
import { column } from './car';

const FLOOR = 0x3e4044;
const LINE = 0x55585c;
const LIGHT = 0xdedbd2;
const POLE = 0xa9acaf;
const FARE_BOX = 0x4a4d51;
const BUTTONS = 0x161719;
const RED = 0xd2343e; // front door
const WHITE = 0xe8e6e0; // middle door
const FACE = 0x111214;

const F = 0.44; // m, the floor
const POD_LEAN = 0.5; // rad: the gauges look up at the driver

export function busInterior(spec: CarSpec): CabinKit {
  const kit = new CabinKit();
  floor(kit, spec);
  arches(kit, spec);
  ends(kit, spec);
  for (const z of BUS_ROWS.left) doubleSeat(kit, 0.72, z);
  for (const z of BUS_ROWS.right) doubleSeat(kit, -0.72, z);
  rearRow(kit);
  poles(kit);
  driversPlace(kit, spec);
  return kit;
}

function floor(kit: CabinKit, { len, zf, zr }: CarSpec): void {
  kit.box(1.36, 0.05, len - 0.5, FLOOR, 0, F - 0.02, 0);
  const [from, to] = [0.25 - len / 2, len / 2 - 0.25];
  for (const side of [1, -1]) {
    // Beside the aisle it leaves out the wheels
    for (const [a, b] of [
      [from, zr - 0.62],
      [zr + 0.62, zf - 0.64],
      [zf + 0.64, to],
    ]) {
      kit.box(0.54, 0.05, b - a, FLOOR, 0.95 * side, F - 0.02, (a + b) / 2);
    }
    kit.box(0.22, 0.05, 1.24, FLOOR, 0.79 * side, F - 0.02, zr);
  }
  kit.box(0.04, 0.005, len - 1.2, LINE, 0, F + 0.006, -0.3);
}

function arches(kit: CabinKit, { wr, zf, zr }: CarSpec): void {
  for (const side of [1, -1]) {
    kit.arch(0.68 * side, 1.262 * side, wr, zf, wr + 0.12);
    kit.arch(0.9 * side, 1.262 * side, wr, zr, wr + 0.1);
    const span = (inner: number) => (side > 0 ? [inner, 1.29] : [-1.29, -inner]);
    const [f0, f1] = span(0.68);
    kit.solid(f0, 0.3, zf - 0.62, f1, 1.12, zf + 0.62);
    const [r0, r1] = span(0.9);
    kit.solid(r0, 0.3, zr - 0.6, r1, 1.1, zr + 0.6);
  }
}

/** Panels before and behind, sills that stop at the doorways, and the lights in the roof. */
function ends(kit: CabinKit, { len }: CarSpec): void {
  const half = len / 2;
  kit.box(2.44, 0.72, 0.03, TRIM, 0, F + 0.34, half - 0.2);
  kit.box(2.3, 0.03, 0.22, TRIM, 0, F + 0.7, half - 0.1);
  kit.box(2.44, 1.4, 0.03, TRIM, 0, F + 0.7, 0.2 - half);
  kit.box(1.7, 0.14, 0.04, PLASTIC, 0, 2.7, half - 0.08); // back of the destination sign
  const [front, middle] = BUS_DOORS;
  const sill = (x: number, a: number, b: number) => kit.box(0.06, 0.03, b - a, PLASTIC, x, 1.36, (a + b) / 2);
  sill(1.24, 0.35 - half, half - 0.35);
  sill(-1.24, 0.35 - half, middle[0]);
  sill(-1.24, middle[1], front[0]);
  for (const side of [1, -1]) kit.box(0.14, 0.02, len - 1.8, LIGHT, 0.5 * side, 3.08, -0.3);
}

function doubleSeat(kit: CabinKit, x: number, z: number): void {
  kit.box(0.06, 0.4, 0.3, METAL, x - 0.36 * Math.sign(x), F + 0.2, z);
  for (const side of [1, -1]) {
    kit.rbox(0.42, 0.1, 0.44, 0.04, SEAT, x + 0.22 * side, F + 0.46, z);
    kit.rbox(0.42, 0.56, 0.08, 0.035, SEAT, x + 0.22 * side, F + 0.78, z - 0.22, -0.12);
  }
  kit.cyl(0.014, 0.82, METAL, x, F + 1.1, z - 0.28, 0, 0, Math.PI / 2, 8);
  kit.solid(x - 0.43, F, z - 0.3, x + 0.43, F + 1.1, z + 0.22);
}

/** Over the engine. */
function rearRow(kit: CabinKit): void {
  kit.box(2.4, 0.3, 1, TRIM, 0, F + 0.15, -5.25);
  for (const x of [-0.88, -0.44, 0, 0.44, 0.88]) {
    kit.rbox(0.42, 0.1, 0.44, 0.04, SEAT, x, F + 0.62, -5.25);
    kit.rbox(0.42, 0.56, 0.08, 0.035, SEAT, x, F + 0.95, -5.5, -0.1);
  }
  kit.solid(-1.2, F, -5.75, 1.2, F + 1.2, -4.95);
}

function poles(kit: CabinKit): void {
  for (const x of [0.34, -0.34]) {
    for (const z of [3, 0.9, -1.1, -3.1, -4.75]) kit.rod([x, F, z], [x, 3.1, z], 0.018, POLE);
    kit.rod([x, 2.36, -5.2], [x, 2.36, 4.2], 0.016, POLE);
    for (const z of [-5.2, 4.2]) kit.rod([x, 2.36, z], [x, 3.1, z], 0.016, POLE);
  }
}

function driversPlace(kit: CabinKit, spec: CarSpec): void {
  const front = spec.len / 2;
  kit.box(0.95, 0.2, 1.3, TRIM, 0.6, F + 0.1, 5.15);
  kit.box(0.3, 0.36, 0.3, PLASTIC, 0.6, F + 0.38, 4.92);
  kit.rbox(0.52, 0.13, 0.52, 0.05, SEAT_D, 0.6, F + 0.62, 4.92);
  kit.rbox(0.52, 0.6, 0.13, 0.05, SEAT_D, 0.6, F + 1.02, 4.63, -0.14);
  kit.rbox(0.28, 0.17, 0.1, 0.04, SEAT_D, 0.6, F + 1.48, 4.58, -0.14);
  for (const x of [0.53, 0.67]) kit.rod([x, F + 1.28, 4.6], [x, F + 1.42, 4.585], 0.008, METAL);
  kit.box(0.04, 0.95, 0.9, TRIM, 0.1, F + 0.55, 4.95);
  kit.box(0.85, 1, 0.04, TRIM, 0.66, F + 0.6, 4.43);
  kit.solid(0.07, F, 4.4, 0.13, F + 1.05, 5.4);
  kit.solid(0.23, F, 4.4, 1.1, F + 1.1, 4.46);

  // It leaves the front door free
  kit.rbox(1.8, 0.62, 0.42, 0.04, DASH, 0.29, F + 0.32, front - 0.26);
  kit.rbox(1.76, 0.05, 0.36, 0.02, DASH_TOP, 0.29, F + 0.64, front - 0.28);
  kit.solid(-0.61, F, 5.5, 1.19, F + 0.68, 5.95);
  instruments(kit);
  column(kit, spec, 0.45, 0.035);
  kit.rbox(0.3, 0.9, 0.3, 0.03, FARE_BOX, -0.12, F + 0.45, 5.3);
  kit.solid(-0.27, F, 5.15, 0.03, F + 0.9, 5.45);
  kit.rbox(0.3, 0.07, 0.16, 0.02, BUTTONS, 0.27, F + 0.69, 5.38, -0.35);
  kit.cyl(0.04, 0.03, RED, 0.21, F + 0.735, 5.375, -0.35, 0, 0, 32);
  kit.cyl(0.04, 0.03, WHITE, 0.33, F + 0.735, 5.375, -0.35, 0, 0, 32);
}

function instruments(kit: CabinKit): void {
  const [y, z] = [F + 0.78, 5.66];
  kit.rbox(0.6, 0.3, 0.26, 0.04, DASH, 0.6, y, z, POD_LEAN);
  const on = (v: number, out = 0) => onBack(y, z, 0.26 + 2 * out, POD_LEAN, v);
  kit.box(0.5, 0.18, 0.008, PLASTIC, 0.6, ...on(0.02), POD_LEAN);
  for (const x of [0.72, 0.48]) {
    kit.dial(0.06, 0.012, FARE_BOX, x, ...on(0.02), POD_LEAN);
    kit.dial(0.054, 0.015, FACE, x, ...on(0.02), POD_LEAN);
    for (let i = 0; i <= 8; i++) {
      const angle = -2.2 + 0.55 * i;
      const [up, ahead] = on(0.02 + 0.045 * Math.cos(angle), 0.008);
      kit.mark(0.003, 0.003, x - 0.045 * Math.sin(angle), up, ahead, POD_LEAN);
    }
    const [up, ahead] = on(0.02, 0.01);
    kit.gauges.push({ x, y: up, z: ahead, tilt: POD_LEAN, long: 0.036 });
    kit.dial(0.006, 0.024, PLASTIC, x, ...on(0.02), POD_LEAN);
  }
}
