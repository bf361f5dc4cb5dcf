// car-wheel.ts: a car's wheel: five spokes before a brake disc.

import type { BufferGeometry } from 'three';
import type { CarSpec } from '../specs/spec';
import { BARREL, DISC, GROOVE, shade, WheelKit } from './parts';

const NUT = 0x2c2e31;
const SPOKES = 5;

export function realWheelGeo({ wr, tw, ev }: CarSpec, rim: number, tire: number): BufferGeometry {
  const half = tw / 2;
  // The rim takes 0.74 or 0.66 of the wheel's radius, which leaves 26 or 34 percent of it for the
  // tyre's wall.
  const rr = (ev ? 0.74 : 0.66) * wr; // the electric car's tyres are low
  const kit = new WheelKit();
  kit.tyre(wr, half, rr, tire, GROOVE).barrel(rr, half - 0.015, 0.05, BARREL);
  for (const side of [1, -1]) face(kit, side, half, rr, rim);
  return kit.finish();
}

function face(kit: WheelKit, side: number, half: number, rr: number, rim: number): void {
  const x = side * (half - 0.018);
  kit.lip(rr - 0.008, 0.011, x, rim);
  kit.disc(0.78 * rr, 0.012, x - side * 0.035, 32, DISC);
  kit.disc(0.075, 0.03, x, 32, rim);
  kit.disc(0.045, 0.036, x + side * 0.004, 32, shade(rim, 1.08));
  for (let i = 0; i < SPOKES; i++) {
    const angle = (i / SPOKES) * 2 * Math.PI;
    spoke(kit, x, side, angle, rr - 0.07, rim);
    // Half of the 72 degrees between two spokes is 36, so each nut sits midway between its
    // neighbours.
    kit.bolt(0.009, 0.04, x + side * 0.004, 0.058, angle + Math.PI / SPOKES, 6, NUT);
  }
}

/** A bar with a darker rib beside it. */
function spoke(kit: WheelKit, x: number, side: number, angle: number, long: number, rim: number): void {
  const [c, s] = [Math.cos(angle), Math.sin(angle)];
  // The bar's middle, m from the axle: it runs from 0.05, hidden within the hub's disc of 0.075,
  // to 0.02 short of the rim's radius.
  const away = 0.05 + long / 2;
  const beside = 0.03;
  kit.box(0.022, long, 0.05, rim, x - side * 0.004, away * c, away * s, angle);
  // A step of 0.03 at right angles to the spoke, so that the rib keeps its distance at every
  // angle.
  const [y, z] = [away * c - beside * s, away * s + beside * c];
  kit.box(0.016, 0.9 * long, 0.012, shade(rim, 0.35), x - side * 0.012, y, z, angle);
}
