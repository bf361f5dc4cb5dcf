// special-wheels.ts: what else a car may roll on: run-flat tyres on plain steel, rims with spikes, rims under weight
// plates. Spikes and plates stand on the outer face alone: at +X on the left wheels.

import type { BufferGeometry } from 'three';
import type { CarSpec } from '../specs/spec';
import type { WheelType } from '../specs/wheel-types';
import type { WheelColours } from './looks';
import { BARREL, DISC, GROOVE, shade, WheelKit } from './parts';

/**
 * Tyres of these colours get the fixed GROOVE colour; the first is the TYRE that looks.ts uses by
 * default.
 */
const BLACK_TYRES = [0x1b1c1e, 0x161719];
const RING = 0x2c2e31;
const STEEL = 0x6a6e72;
const CHROME = 0xc9ccd0;
const SPIKED_RIM = 0x26282b;
const PLATE = 0x1c1d1f;
const SECOND_PLATE = 0x2a2b2d;

const SPOKES = 6;
const SPIKES = 10;

/** Weight plates, from the wheel outwards. */
const PLATES = { r: [0.035, 0.075, 0.115], thick: 0.034, gap: 0.002 } as const; // m; r: less than the wheel's
/** From the wheel's middle to the face of the last plate, and that plate's radius, m. */
export const lastPlate = ({ wr, tw }: CarSpec) => ({
  x: tw / 2 - 0.002 + 3 * (PLATES.thick + PLATES.gap),
  r: wr - PLATES.r[2],
});

/**
 * Each call builds new geometry, which looks.ts keeps by kind, colours, type and side. The side
 * belongs in that key because spikes and plates stand on one face only. Only a run-flat wheel uses
 * `rim`; the other two have fixed rim colours.
 */
export function specialWheelGeo(
  spec: CarSpec,
  type: Exclude<WheelType, 'stock'>,
  { rim, tire }: WheelColours,
  side: number,
): BufferGeometry {
  const kit = new WheelKit();
  const groove = BLACK_TYRES.includes(tire) ? GROOVE : shade(tire, 0.82);
  // The smaller rim leaves a taller side wall: at a wheel radius of 0.35 m, a run-flat has a rim
  // of 0.21 m, the others 0.231 m.
  const rr = (type === 'runflat' ? 0.6 : 0.66) * spec.wr;
  const half = spec.tw / 2;
  kit.tyre(spec.wr, half, rr, tire, groove, type === 'runflat' ? 0.006 : 0);
  if (type === 'runflat') steelRim(kit, spec.wr, half, rr, rim);
  else spokedRim(kit, half, rr, type === 'spike' ? SPIKED_RIM : STEEL);
  // Sinks 2 mm into the tyre's face, so that no gap shows. lastPlate repeats this sum, and the
  // printed label is placed by it, so change both together.
  const x = side * (half - 0.002);
  if (type === 'spike') spikes(kit, x, side, rr);
  if (type === 'heavy') plates(kit, x, side, spec.wr);
  return kit.finish();
}

/** With round holes. Rings stiffen the tyre's side walls. */
function steelRim(kit: WheelKit, R: number, half: number, rr: number, rim: number): void {
  kit.disc(rr, 2 * half - 0.03, 0, 32, BARREL);
  for (const side of [1, -1]) {
    const x = side * (half - 0.02);
    const out = (m: number) => x + side * m;
    kit.lip((R + rr) / 2, 0.004, side * (half + 0.004), RING);
    kit.disc(rr - 0.004, 0.014, x, 32, rim);
    kit.lip(rr - 0.006, 0.012, out(0.004), rim);
    // The holes are dark studs, not cuts. Each ends 0.002 + 0.009 = 11 mm outwards from x, 4 mm in
    // front of the rim disc's face at 7 mm; any shorter than that and the disc would hide them.
    for (let i = 0; i < 8; i++) kit.bolt(0.022, 0.018, out(0.002), 0.62 * rr, (i * Math.PI) / 4, 14, BARREL);
    kit.disc(0.07, 0.02, out(0.008), 32, rim);
    kit.disc(0.04, 0.03, out(0.012), 24, STEEL);
    for (let i = 0; i < 6; i++) kit.bolt(0.009, 0.035, out(0.01), 0.075, ((i + 0.5) * Math.PI) / 3, 6, STEEL);
  }
}

function spokedRim(kit: WheelKit, half: number, rr: number, color: number): void {
  // Its floor lies at half - 0.065, so half must stay above that or the two floors would cross.
  // The brake disc stands just before the floor, and the spokes before the disc.
  kit.barrel(rr, half - 0.015, 0.05, BARREL);
  for (const side of [1, -1]) {
    const x = side * (half - 0.018);
    kit.lip(rr - 0.008, 0.012, x, color);
    kit.disc(0.78 * rr, 0.012, x - side * 0.035, 32, DISC);
    const long = rr - 0.07;
    // A spoke runs from 0.05, under the hub disc of 0.08, to rr - 0.02, the inner edge of the lip.
    const away = 0.05 + long / 2;
    for (let i = 0; i < SPOKES; i++) {
      const angle = (i / SPOKES) * 2 * Math.PI;
      const [y, z] = [away * Math.cos(angle), away * Math.sin(angle)];
      kit.box(0.026, long, 0.042, color, x - side * 0.004, y, z, angle);
    }
    kit.disc(0.08, 0.034, x, 32, color);
  }
}

function spikes(kit: WheelKit, x: number, side: number, rr: number): void {
  for (let i = 0; i < SPIKES; i++) {
    const angle = ((i + 0.5) / SPIKES) * 2 * Math.PI;
    const [y, z] = [0.72 * rr * Math.cos(angle), 0.72 * rr * Math.sin(angle)];
    kit.bolt(0.02, 0.02, x + side * 0.01, 0.72 * rr, angle, 6, STEEL);
    // The cone starts where its nut ends, at 0.085 - 0.065 = 0.02 m. How far the spikes cut is set
    // apart from this, by LONG and RING in spikes.ts.
    kit.dome(0.017, 0.001, 0.13, x + side * 0.085, 14, CHROME, y, z);
  }
  kit.disc(0.05, 0.03, x + side * 0.015, 6, STEEL);
  kit.dome(0.042, 0.002, 0.22, x + side * 0.14, 20, CHROME);
}

/** As on a barbell, with its collar. */
function plates(kit: WheelKit, x0: number, side: number, wr: number): void {
  const { r: less, thick, gap } = PLATES;
  let x = x0;
  for (const [i, narrower] of less.entries()) {
    const r = wr - narrower;
    const middle = x + (side * thick) / 2;
    kit.disc(r, thick, middle, 40, i === 1 ? SECOND_PLATE : PLATE);
    kit.lip(r - 0.012, 0.012, middle + side * 0.006, PLATE);
    kit.lip(0.55 * r, 0.006, x + side * thick, SECOND_PLATE);
    // Each plate takes 0.034 + 0.002 = 0.036 m. After three, x has moved 0.108 m outwards, as
    // lastPlate reckons, and the collar starts there.
    x += side * (thick + gap);
  }
  kit.disc(0.055, 0.06, x + side * 0.03, 32, STEEL);
  kit.box(0.02, 0.07, 0.016, STEEL, x + side * 0.05, 0.065);
}
