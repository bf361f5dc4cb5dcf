// bus-wheel.ts: a bus's wheel: a tall tyre round a dished steel rim with holes.

import type { BufferGeometry } from 'three';
import type { CarSpec } from '../specs/spec';
import { BARREL, shade, WheelKit } from './parts';

const GROOVE = 0x0f1011;
const BLOCK = 0x111214;
const HOLE = 0x161718;
const NUT = 0x8d9195;
const CAP = 0xc9ccd0;

const SEAT = 0.13; // m, radius of the hub's seat
const RISES = 0.02; // m from the dish to there

export function busWheelGeo({ wr, tw }: CarSpec, rim: number, tire: number): BufferGeometry {
  const half = tw / 2;
  const rr = 0.58 * wr;
  const kit = new WheelKit();
  tyre(kit, wr, half, rr, tire);
  kit.disc(rr, tw - 0.03, 0, 32, BARREL);
  for (const side of [1, -1]) face(kit, side, half, rr, rim);
  return kit.finish();
}

/** Square shoulders with blocks, and deep grooves between them. */
function tyre(kit: WheelKit, R: number, half: number, rr: number, color: number): void {
  const side = [
    [rr - 0.006, half - 0.016],
    [rr + 0.03, half - 0.002],
    [R - 0.06, half + 0.006],
    [R - 0.016, half - 0.006],
    [R, half - 0.03],
  ] as const;
  kit.lathe([...side.map(([r, x]) => [r, -x] as const), ...side.toReversed()], 40, color);
  for (const at of [-0.66, -0.33, 0, 0.33, 0.66]) kit.groove(R + 0.002, 0.008, at * (half - 0.03), GROOVE);
  for (let i = 0; i < 24; i++) {
    const angle = (i / 24) * 2 * Math.PI;
    const [y, z] = [(R - 0.001) * Math.cos(angle), (R - 0.001) * Math.sin(angle)];
    for (const x of [half - 0.03, 0.03 - half]) kit.box(0.03, 0.006, 0.022, BLOCK, x, y, z, angle);
  }
}

/** Every piece lies outside the one before it. */
function face(kit: WheelKit, side: number, half: number, rr: number, rim: number): void {
  const dish = rr - 0.016;
  const holes = 0.7 * rr; // m from the axle
  const there = half - 0.012 + (RISES * (dish - holes)) / (dish - SEAT); // where the cone passes them
  const lip = shade(rim, 1.12);
  kit.lip(rr - 0.008, 0.012, side * (half - 0.016), lip);
  kit.disc(rr - 0.012, 0.008, side * (half - 0.012), 32, shade(rim, 0.8));
  kit.dome(dish, SEAT, RISES, side * (half - 0.002), 32, rim);
  for (let i = 0; i < 8; i++) {
    kit.bolt(0.03, 0.008, side * (there + 0.002), holes, ((i + 0.5) * Math.PI) / 4, 12, HOLE);
  }
  kit.disc(SEAT, 0.02, side * (half + 0.012), 32, rim);
  for (let i = 0; i < 10; i++) kit.bolt(0.013, 0.016, side * (half + 0.028), 0.1, (i * Math.PI) / 5, 6, NUT);
  kit.dome(0.068, 0.04, 0.03, side * (half + 0.035), 18, lip);
  kit.disc(0.04, 0.008, side * (half + 0.052), 18, CAP);
}
