// car-fittings.ts: what sedans and electric cars carry outside.

import type { Kit } from '../../world/kit';
import { keyAt, type Polygon, type WindowFrame } from '../shell/frames';
import { flankAt } from '../shell/profile';
import { leafEdge, windowBand, windowPatch } from '../shell/trims';
import { LINER_D, MIRROR } from '../specs/colours';
import type { CarSpec } from '../specs/spec';
import type { Shades } from './details';
import { SEAL } from './surface-parts';

type Side = 1 | -1;

const SIDES = [1, -1] as const;
const WAIST = 0.95; // m: above it the sides lean inwards
const CHROME = 0x9a9da0;

/** Between z0 and z1, from y0 up to ya and yb: black beside the panes, so that they read as one band of glass. */
type PillarStrip = readonly [z0: number, z1: number, y0: number, ya: number, yb: number];

const SEDAN_PILLARS: readonly PillarStrip[] = [
  [-0.24, -0.22, 1, 1.32, 1.32],
  [-0.22, -0.14, 1, 1.32, 1.32],
  [-0.14, -0.12, 1, 1.32, 1.32],
];
const ELECTRIC_PILLARS: readonly PillarStrip[] = [
  [-0.26, -0.22, 1.07, 1.47, 1.47],
  [-0.22, -0.16, 1.07, 1.47, 1.47],
  [-0.16, -0.12, 1.07, 1.47, 1.47],
  [-1.36, -1.32, 1.07, 1.29, 1.3],
  [-1.32, -1.22, 1.07, 1.3, 1.32],
];

export function pillars(kit: Kit, spec: CarSpec): void {
  for (const sg of SIDES) {
    const pane = spec.windows.find(({ o, Z }) => Z.x * sg > 0.5 && o.z > -0.1);
    if (!pane) continue;
    for (const strip of spec.ev ? ELECTRIC_PILLARS : SEDAN_PILLARS) {
      windowPatch(kit, pane, onPane(spec, pane, sg, strip), 0.0025, SEAL);
    }
  }
}

function onPane(
  spec: CarSpec,
  { o, X, Y }: WindowFrame,
  sg: Side,
  [z0, z1, y0, ya, yb]: PillarStrip,
): Polygon {
  const corners = [
    [z0, y0],
    [z1, y0],
    [z1, yb],
    [z0, ya],
  ].map(([z, y]): [number, number] => {
    const dx = sg * (spec.gwb - (y - spec.yb) * spec.tumble) - o.x;
    return [dx * X.x + (y - o.y) * X.y + (z - o.z) * X.z, dx * Y.x + (y - o.y) * Y.y + (z - o.z) * Y.z];
  });
  return sg > 0 ? corners.reverse() : corners; // u runs rearwards on the left
}

/** The opening's wall stays on the body; the leaf has an edge of its own. */
export function doorGaps(kit: Kit, spec: CarSpec, { mid }: Shades): void {
  const skinAt = (y: number, z: number) => flankAt(spec, y, z);
  const trim = spec.ev ? 0.91 : 0.855; // m, how far out the cabin's side of a leaf reaches
  for (const { region } of spec.doors) {
    if (!region) continue;
    windowBand(kit, region, 0.008, -0.1, 0.06, LINER_D, WAIST);
    leafEdge(kit, region, -0.008, trim - Math.abs(region.o.x), skinAt, mid, spec.yb);
  }
  for (const sg of SIDES) pillarLining(kit, spec, sg);
}

/** Between the walls of two openings one would see the paint's back from the cabin, up to the pillar's trim. */
function pillarLining(kit: Kit, spec: CarSpec, sg: Side): void {
  const [, [z0, z1]] = spec.ev ? ELECTRIC_PILLARS : SEDAN_PILLARS;
  const [low, high] = [WAIST - 0.1, spec.yb + 0.02];
  const z = (z0 + z1) / 2;
  const x = flankAt(spec, high, z) - 0.015;
  kit.box(0.002, high - low, z1 - z0, LINER_D, sg * x, (low + high) / 2, z);
}

export function carFittings(kit: Kit, spec: CarSpec, shades: Shades): void {
  for (const sg of SIDES) mirror(kit, spec, sg, shades);
  handles(kit, spec, shades);
  wipers(kit, spec);
  const { batt, fuel, len } = spec;
  if (batt) {
    const [x, y, z] = [2 * batt.hx, batt.y1 - batt.y0, batt.z1 - batt.z0];
    kit.rbox(x, y, z, 0.03, shades.dark, 0, (batt.y0 + batt.y1) / 2, (batt.z0 + batt.z1) / 2);
    fuelFrame(kit, spec, [0.976, 0.93, -1.98], 0.1);
  }
  if (fuel?.cap) fuelFrame(kit, spec, fuel.cap, 0.12);
  if (!spec.ev) grille(kit, len / 2, shades);
}

const FOOT = 0.06; // m of a mirror's foot within the shoulder

/** Folded out, rooted in the waist line. Where that lies lower, it stands on a foot. */
function mirror(kit: Kit, spec: CarSpec, sg: Side, { base }: Shades): void {
  const [mx, my, mz] = spec.mirror;
  const high = 0.045;
  const x = sg * (mx + 0.13);
  kit.rbox(0.16, high, 0.09, 0.02, base, sg * mx, my, mz);
  const waist = keyAt(spec.keys, mz)[3];
  if (my - high / 2 > waist) {
    const low = waist - FOOT;
    kit.rbox(0.09, my - low, 0.07, 0.02, base, sg * (mx - 0.035), (my + low) / 2, mz);
  }
  kit.rbox(0.17, 0.12, 0.08, 0.035, base, x, my + 0.065, mz - 0.01);
  kit.rbox(0.13, 0.08, 0.012, 0.004, MIRROR, x, my + 0.065, mz - 0.055);
}

/** A bar over a dark hollow for the fingers. */
function handles(kit: Kit, spec: CarSpec, { mid }: Shades): void {
  for (const { handle, sg } of spec.doors) {
    if (!handle) continue;
    const [, y, z] = handle;
    const panel = flankAt(spec, y, z);
    const low = y - 0.017;
    const high = y + 0.017;
    const lean = sg * Math.atan2(flankAt(spec, low, z) - flankAt(spec, high, z), high - low);
    kit.rbox(0.004, 0.034, 0.11, 0.002, SEAL, sg * (panel + 0.001), y - 0.006, z, 0, 0, lean);
    kit.rbox(0.03, 0.024, 0.15, 0.011, mid, sg * (panel + 0.012), y + 0.002, z, 0, 0, lean);
  }
}

/** At rest, along the windscreen's foot. */
function wipers(kit: Kit, { windows: [{ o, X, Y, Z, u0, v0 }] }: CarSpec): void {
  const at = (u: number, v: number, w: number) =>
    o.clone().addScaledVector(X, u).addScaledVector(Y, v).addScaledVector(Z, w);
  for (const root of [u0 * 0.86, u0 * 0.04]) {
    const far = root - u0 * 0.74;
    const [a, b, c] = [
      at(root, v0 - 0.03, 0.004),
      at(root - u0 * 0.4, v0 + 0.045, 0.02),
      at(far, v0 + 0.035, 0.002),
    ];
    kit.seg(a.x, a.y, a.z, b.x, b.y, b.z, 0.009, SEAL);
    const start = at(root - u0 * 0.06, v0 + 0.055, 0.002);
    kit.seg(start.x, start.y, start.z, c.x, c.y, c.z, 0.007, SEAL);
  }
}

/** Thin bars before a dark opening, in a frame. */
function grille(kit: Kit, front: number, { dark }: Shades): void {
  const [width, height, y] = [0.72, 0.115, 0.68];
  kit.rbox(width, height, 0.012, 0.004, SEAL, 0, y, front + 0.003);
  for (const k of [-0.36, -0.12, 0.12, 0.36])
    kit.rbox(width - 0.02, 0.007, 0.014, 0.003, dark, 0, y + k * height, front + 0.008);
  for (const sg of SIDES) {
    kit.rbox(width, 0.008, 0.018, 0.003, CHROME, 0, y + (sg * height) / 2, front + 0.007);
    kit.rbox(0.008, height, 0.018, 0.003, CHROME, (sg * width) / 2, y, front + 0.007);
  }
  kit.rbox(0.05, 0.05, 0.012, 0.005, CHROME, 0, y, front + 0.016, 0, 0, Math.PI / 4);
}

const BEND = 0.03; // m of a line that runs straight

/** The line round a flap in a car's side, whose middle lies at `cap`. It follows the panel over the shoulder. */
export function fuelFrame(
  kit: Kit,
  spec: CarSpec,
  [fx, fy, fz]: readonly [number, number, number],
  size: number,
): void {
  const line = 0.007;
  const sg = Math.sign(fx);
  const pieces = Math.ceil(size / BEND);
  for (const end of SIDES) {
    const [y, z] = [fy + (end * size) / 2, fz + (end * size) / 2];
    kit.box(0.004, line, size + line, SEAL, sg * flankAt(spec, y, fz), y, fz);
    for (let n = 0; n < pieces; n++) {
      const low = fy - size / 2 + (size * n) / pieces;
      const high = low + size / pieces;
      const [x0, x1] = [flankAt(spec, low, z), flankAt(spec, high, z)];
      const lean = Math.atan2(x0 - x1, high - low);
      const long = Math.hypot(x1 - x0, high - low);
      kit.box(0.004, long, line, SEAL, (sg * (x0 + x1)) / 2, (low + high) / 2, z, 0, 0, sg * lean);
    }
  }
}
